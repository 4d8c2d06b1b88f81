#include "quotetable/dialogs/MemoCode.h"

#include <QBoxLayout>
#include <QLabel>
#include <QPushButton>

#include "dialogs/OkCancelForm.h"
#include "quotetable/dialogs/CodeChooser.h"
#include "quotetable/dialogs/CodePicker.h"
#include "quotetable/dialogs/MemoOptions.h"
#include "quotetable/model/PriceTexts.h"

namespace quotetable {

namespace {

/// The options for another code: currency and weight unit are its own, the others stay the same.
TMemoUnits ForOtherCode(TMemoUnits units) {
    units.Currency = units.Weight = TMemoUnits().Currency;
    return units;
}

class TSelectedMemoCodeForm : public dialogs::TOkCancelForm {
public:
    TSelectedMemoCodeForm(TPriceGlobalData& model, const TMemoCodeInfo& present, QWidget* parent)
        : TOkCancelForm(PriceText(cUSelectCaption), parent),
          chooser_(new TCodeChooser(model, false)),
          options_(new TMemoOptions(model)) {
        Contents->addWidget(chooser_, 1);
        Contents->addWidget(options_);
        connect(chooser_, &TCodeChooser::Chosen, this, &QDialog::accept);
        connect(chooser_, &TCodeChooser::CodeChanged, this, [this, present] {
            const TPriceCode code = chooser_->GetCode();
            ButtonOk->setEnabled(!code.IsEmpty());
            TMemoUnits units = ForOtherCode(options_->GetUnits());
            if (code == present.Code) {
                units.Currency = present.Units.Currency;
                units.Weight = present.Units.Weight;
            }
            options_->Show(code, units);
        });
        btnNormal->show();
        resize(640, 500);
        chooser_->SetCode(present.Code);
        options_->Show(chooser_->GetCode(), present.Units);
        chooser_->setFocus();
    }

    TMemoCodeInfo GetInfo() const { return {chooser_->GetCode(), options_->GetUnits()}; }

private:
    TCodeChooser* chooser_;
    TMemoOptions* options_;
};

class TFormCodeMemoEditor : public dialogs::TOkCancelForm {
public:
    TFormCodeMemoEditor(TPriceGlobalData& model, const TMemoCodeInfo& present, QWidget* parent)
        : TOkCancelForm(PriceText(cCodeMemoEditorCaption), parent),
          model_(model),
          code_(present.Code),
          Panel2(new QLabel),
          options_(new TMemoOptions(model)) {
        auto* choose = new QPushButton(PriceText(cCodeMemoEditorButton2CaptionId));
        choose->setAutoDefault(false);  // Enter confirms, also when a code was just chosen
        auto* row = new QHBoxLayout;
        row->addWidget(Panel2, 1);
        row->addWidget(choose);
        Contents->addLayout(row);
        Contents->addWidget(options_);
        connect(choose, &QPushButton::clicked, this, [this] {
            const TPriceCode code = SelectPriceCode(model_, this);
            if (!code.IsEmpty()) Show({code, ForOtherCode(options_->GetUnits())});
        });
        Show(present);
        resize(480, sizeHint().height());
    }

    TMemoCodeInfo GetInfo() const { return {code_, options_->GetUnits()}; }

private:
    void Show(const TMemoCodeInfo& info) {
        code_ = info.Code;
        Panel2->setText(model_.Data().Prices().GetNameText(code_.Code));
        options_->Show(code_, info.Units);
    }

    TPriceGlobalData& model_;
    TPriceCode code_;
    QLabel* Panel2;
    TMemoOptions* options_;
};

template <typename TForm>
std::optional<TMemoCodeInfo> Ask(TPriceGlobalData& model, const TMemoCodeInfo& present, QWidget* parent) {
    TForm form(model, present, parent);
    if (form.exec() != QDialog::Accepted || form.GetInfo().Code.IsEmpty()) return std::nullopt;
    return form.GetInfo();
}

}  // namespace

std::optional<TMemoCodeInfo> SelectMemoCode(TPriceGlobalData& model, const TMemoCodeInfo& present,
                                            QWidget* parent) {
    return Ask<TSelectedMemoCodeForm>(model, present, parent);
}

std::optional<TMemoCodeInfo> EditCodeMemo(TPriceGlobalData& model, const TMemoCodeInfo& present,
                                          QWidget* parent) {
    return Ask<TFormCodeMemoEditor>(model, present, parent);
}

}  // namespace quotetable
