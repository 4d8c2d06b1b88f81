#include "quotetable/dialogs/Prompts.h"

#include <QAction>
#include <QBoxLayout>
#include <QFormLayout>
#include <QGroupBox>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QPushButton>
#include <QRadioButton>
#include <QRegularExpressionValidator>

#include "controls/NumberLine.h"
#include "controls/skin/ColorCheckBox.h"
#include "dialogs/OkCancelForm.h"
#include "dialogs/Warn.h"
#include "foundation/Dialogs.h"
#include "quotetable/dialogs/MarketPane.h"
#include "quotetable/dialogs/TitleModeChooser.h"
#include "quotetable/model/PriceTexts.h"
#include "quotetable/model/QuoteModel.h"

namespace quotetable {

namespace {

class TFormPrompt : public dialogs::TOkCancelForm {
public:
    TFormPrompt(const QString& message, const QString& boxCaption, bool checked, QWidget* parent)
        : TOkCancelForm(PriceText(cFormPromptCaption), parent),
          box_(new controls::TColorCheckBox(boxCaption)) {
        box_->setChecked(checked);
        auto* text = new QLabel(message);
        text->setTextFormat(Qt::PlainText);
        text->setWordWrap(true);
        Contents->addWidget(text);
        Buttons->insertWidget(0, box_);
        ButtonCancel->setDefault(true);
        ButtonCancel->setFocus();
        resize(502, 177);
    }

    bool IsBoxChecked() const { return box_->isChecked(); }

private:
    controls::TColorCheckBox* box_;
};

}  // namespace

bool ConfirmSectorDelete(TPriceGlobalData& model, const QStringList& names, QWidget* parent) {
    if (names.isEmpty() || model.Reminders.NoDeletePrompt) return true;
    TFormPrompt form(FormatPriceText(cPromptBeforeDeleteMarket, names.join(u',')),
                     PriceText(cFormPromptCheckBox1Caption), false, parent);
    if (form.exec() != QDialog::Accepted) return false;
    model.Reminders.NoDeletePrompt = form.IsBoxChecked();
    return true;
}

std::optional<bool> AskToReplaceCodes(QWidget* parent) {
    constexpr int append = QDialog::Accepted + 1;
    class TFormReplaceCodes : public dialogs::TOkCancelForm {
    public:
        explicit TFormReplaceCodes(QWidget* parent)
            : TOkCancelForm(PriceText(cQueryImportCodesHint), parent) {
            Contents->addWidget(new QLabel(PriceText(cQueryImportCodes)));
            ButtonOk->setText(QStringLiteral("是"));
            auto* no = new QPushButton(QStringLiteral("否"));
            no->setMinimumSize(ButtonOk->minimumSize());
            connect(no, &QPushButton::clicked, this, [this] { done(append); });
            Buttons->insertWidget(Buttons->indexOf(ButtonCancel), no);
            no->setDefault(true);
            no->setFocus();
        }
    };
    const int answer = TFormReplaceCodes(parent).exec();
    return answer == QDialog::Rejected ? std::nullopt : std::optional(answer == QDialog::Accepted);
}

namespace {

class TFormInputBox2 : public dialogs::TOkCancelForm {
public:
    TFormInputBox2(const QString& caption, const QString& prompt, const QString& value, QWidget* parent)
        : TOkCancelForm(caption.trimmed(), parent), Edit1(new QLineEdit(value)) {
        auto* text = new QLabel(prompt.trimmed());
        text->setTextFormat(Qt::PlainText);
        RefuseListMarks(*Edit1);
        Edit1->selectAll();
        Contents->addWidget(text);
        Contents->addWidget(Edit1);
        resize(420, sizeHint().height());
        Edit1->setFocus();
    }

    QLineEdit* Edit1;
};

}  // namespace

void RefuseListMarks(QLineEdit& edit) {
    edit.setValidator(new QRegularExpressionValidator(QRegularExpression(QStringLiteral("[^=,$*]*")), &edit));
}

std::optional<QString> InputQuery2(const QString& caption, const QString& prompt, const QString& value,
                                   QWidget* parent) {
    TFormInputBox2 form(caption, prompt, value, parent);
    if (form.exec() != QDialog::Accepted) return std::nullopt;
    return form.Edit1->text();
}

std::optional<QString> AskForTitleModeName(const QString& value, QWidget* parent, EPriceText caption) {
    std::optional<QString> name =
        InputQuery2(PriceText(caption), PriceText(cQueryNewTitleModeNameCaption), value, parent);
    if (name) name = name->trimmed();
    return name && !name->isEmpty() ? name : std::nullopt;
}

namespace {

class TFrmAutoScrollSetting : public dialogs::TOkCancelForm {
public:
    TFrmAutoScrollSetting(const TAutoScroll& scroll, QWidget* parent)
        : TOkCancelForm(PriceText(cUnitAutoScrollSettingFormCaption), parent),
          LabeledEdit1(new controls::TNumberLine(QString::number(scroll.Interval))),
          LabeledEdit2(new controls::TNumberLine(QString::number(scroll.Rows))),
          RadioButton1(new QRadioButton(PriceText(cUnitAutoScrollSettingMoveByScreen))),
          RadioButton2(new QRadioButton(PriceText(cUnitAutoScrollSettingMoveByLine))) {
        auto* form = new QFormLayout;
        form->addRow(PriceText(cUnitAutoScrollSettingSetTime), LabeledEdit1);
        Contents->addLayout(form);
        auto* group = new QGroupBox(PriceText(cUnitAutoScrollSettingMode));
        auto* modes = new QVBoxLayout(group);
        modes->addWidget(RadioButton1);
        modes->addWidget(RadioButton2);
        auto* rows = new QWidget;
        auto* row = new QHBoxLayout(rows);
        row->setContentsMargins({});
        row->addWidget(new QLabel(PriceText(cUnitAutoScrollSettingMoveOfLines)));
        row->addWidget(LabeledEdit2, 1);
        modes->addWidget(rows);
        Contents->addWidget(group);
        (scroll.Type == TAutoScroll::ByRows ? RadioButton2 : RadioButton1)->setChecked(true);
        rows->setEnabled(RadioButton2->isChecked());
        connect(RadioButton2, &QRadioButton::toggled, rows, &QWidget::setEnabled);
        resize(320, sizeHint().height());
    }

    void Take(TAutoScroll& scroll) const {
        scroll.Interval = LabeledEdit1->text().toInt();
        scroll.Type = RadioButton2->isChecked() ? TAutoScroll::ByRows : TAutoScroll::ByPage;
        if (const int rows = LabeledEdit2->text().toInt(); rows > 0) scroll.Rows = rows;
    }

protected:
    void OkClick() override {
        const bool isTooShort = LabeledEdit1->text().toInt() < TAutoScroll::ShortestInterval,
                   hasNoRows = RadioButton2->isChecked() && LabeledEdit2->text().toInt() < 1;
        QLineEdit* const wrong = isTooShort ? LabeledEdit1 : hasNoRows ? LabeledEdit2 : nullptr;
        if (!wrong) return accept();
        foundation::GetDialogs().ShowMessage(
            wrong == LabeledEdit1
                ? QStringLiteral("时间间隔至少为 %1 毫秒").arg(TAutoScroll::ShortestInterval)
                : QStringLiteral("滚动行数至少为 1"),
            PriceText(cUCodeDispRemark));
        wrong->selectAll();
        wrong->setFocus();
    }

private:
    QLineEdit* LabeledEdit1;
    QLineEdit* LabeledEdit2;
    QRadioButton* RadioButton1;
    QRadioButton* RadioButton2;
};

}  // namespace

bool ShowAutoScrollSetting(TAutoScroll& scroll, QWidget* parent) {
    TFrmAutoScrollSetting form(scroll, parent);
    if (form.exec() != QDialog::Accepted) return false;
    form.Take(scroll);
    return true;
}

TMarketHandle ShowSelectMarketDialog(TPriceGlobalData& model, QWidget* parent) {
    class TFormSelectMarkets : public dialogs::TOkCancelForm {
    public:
        TFormSelectMarkets(const TPriceGlobalData& model, QWidget* parent)
            : TOkCancelForm(PriceText(cSelectedMarketCaption), parent),
              choices_(BuildMarketSelection(model, SectorFolder(model), true, false)),
              pane_(new TMarketPane(model, choices_, false)) {
            // "套利" can't be chosen. It has only the user's spreads, and all of them already.
            std::erase_if(choices_, [](const TMarketChoice& choice) { return choice.Id == ArbitrageSector; });
            Contents->addWidget(pane_);
            connect(pane_, &TPickerPane::Chosen, this, &QDialog::accept);
            pane_->FillList();
            resize(606, 360);
            pane_->setFocus();
        }
        const TMarketChoice* Choice() const { return pane_->ChoiceOf(pane_->List->currentItem()); }

    private:
        std::vector<TMarketChoice> choices_;
        TMarketPane* pane_;
    };

    TFormSelectMarkets form(model, parent);
    if (form.exec() != QDialog::Accepted || !form.Choice()) return TMarketHandle::None;
    const TMarketInfo* market = model.Markets().FindMarketRecord(form.Choice()->Id, form.Choice()->Name);
    return market ? market->Handle : TMarketHandle::None;
}

namespace {

class TFormNewMarket : public dialogs::TOkCancelForm {
public:
    TFormNewMarket(TPriceGlobalData& model, QWidget* parent)
        : TOkCancelForm(PriceText(cUnitPriceNewMarketCaption), parent),
          model_(model),
          modes_(CollectTitleModes(model, {})),
          CheckListBox1(new QListWidget),
          Edit1(new QLineEdit(model.Markets().NewSectorName())) {
        CheckListBox1->setSelectionMode(QAbstractItemView::MultiSelection);
        for (const TTitleMode& mode : modes_)
            CheckListBox1->addItem(mode.Name);
        CheckListBox1->setCurrentRow(0);
        CheckListBox1->setContextMenuPolicy(Qt::ActionsContextMenu);
        const auto add = [this](EPriceText caption, auto run) {
            auto* action = new QAction(PriceText(caption), CheckListBox1);
            connect(action, &QAction::triggered, CheckListBox1, run);
            CheckListBox1->addAction(action);
        };
        add(cUnitVisibleMarketsN1Caption, &QListWidget::selectAll);
        add(cUnitVisibleMarketsN2Caption, &QListWidget::clearSelection);
        RefuseListMarks(*Edit1);
        Edit1->selectAll();
        Contents->addWidget(CheckListBox1, 1);
        auto* row = new QHBoxLayout;
        row->addWidget(new QLabel(PriceText(cUnitPriceNewMarketPanel1Caption)));
        row->addWidget(Edit1, 1);
        Contents->addLayout(row);
        connect(Edit1, &QLineEdit::textChanged, this, &TFormNewMarket::EnableOk);
        connect(CheckListBox1, &QListWidget::itemSelectionChanged, this, &TFormNewMarket::EnableOk);
        resize(480, 320);
        Edit1->setFocus();
    }

    TMarketHandle Added = TMarketHandle::None;

protected:
    void OkClick() override {
        TTitleModes modes;
        for (int row = 0; row < CheckListBox1->count(); ++row)
            if (CheckListBox1->item(row)->isSelected()) modes.push_back(modes_[size_t(row)]);
        QString error = PriceText(cErrorMarketNameIsNull);
        const TMarketInfo* added = Edit1->text().trimmed().isEmpty()
                                       ? nullptr
                                       : model_.Markets().AddSector(Edit1->text(), modes, &error);
        if (added) {
            Added = added->Handle;
            accept();
            return;
        }
        dialogs::Warn(error, Edit1);
    }

private:
    void EnableOk() {
        ButtonOk->setEnabled(!Edit1->text().isEmpty() && !CheckListBox1->selectedItems().isEmpty());
    }

    TPriceGlobalData& model_;
    const TTitleModes modes_;
    QListWidget* CheckListBox1;
    QLineEdit* Edit1;
};

}  // namespace

TMarketHandle ShowNewMarketDialog(TPriceGlobalData& model, QWidget* parent) {
    TFormNewMarket form(model, parent);
    form.exec();
    return form.Added;
}

}  // namespace quotetable
