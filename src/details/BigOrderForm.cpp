#include "details/BigOrderForm.h"

#include <QHBoxLayout>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>

#include <algorithm>
#include <cmath>

#include "controls/InputText.h"
#include "controls/StepEdit.h"
#include "details/DetailTexts.h"
#include "dialogs/OkCancelForm.h"
#include "foundation/Dialogs.h"

namespace details {

namespace {

class TLotsEdit : public controls::TStepEdit {
public:
    explicit TLotsEdit(int lots) : TStepEdit(QString::number(lots)) { AddArrows(); }
    void StepBy(int steps) override {
        const double lots = std::max(std::trunc(text().toDouble()) + steps, 0.0);
        controls::SetInputText(*this, QString::number(lots, 'f', 0));
    }
};

class TFrmDD : public dialogs::TOkCancelForm {
public:
    TFrmDD(QWidget* parent, int lots)
        : TOkCancelForm(Text("BillsExtract"), parent), lots_(new TLotsEdit(lots)) {
        lots_->selectAll();
        lots_->setFixedWidth(110);
        auto* line = new QHBoxLayout;
        line->addWidget(new QLabel(Text("ExtractCondition")));
        line->addWidget(lots_);
        line->addWidget(new QLabel(Text("Bills")));
        line->addStretch();
        Contents->addLayout(line);
        ButtonOk->setText(Text("conf"));
        ButtonCancel->setText(Text("cancel"));
        lots_->setFocus();
    }
    int Lots() const { return lots_->text().trimmed().toInt(); }

protected:
    /// Accepts only whole lots: "2.5" must not become 25.
    void OkClick() override {
        bool isNumber = false;
        if (lots_->text().trimmed().toInt(&isNumber) >= 0 && isNumber) return accept();
        foundation::GetDialogs().ShowMessage(Text("LotsError"));
        lots_->selectAll();
        lots_->setFocus();
    }

private:
    QLineEdit* lots_;
};

}  // namespace

std::optional<int> AskBigOrderLots(QWidget* parent, int present) {
    TFrmDD form(parent, present);
    if (form.exec() != QDialog::Accepted) return std::nullopt;
    return form.Lots();
}

}  // namespace details
