#include "details/BigOrderForm.h"

#include <QHBoxLayout>
#include <QLabel>
#include <QPushButton>
#include <QSpinBox>

#include <limits>

#include "details/DetailTexts.h"
#include "dialogs/OkCancelForm.h"

namespace details {

namespace {

class TFrmDD : public dialogs::TOkCancelForm {
public:
    TFrmDD(QWidget* parent, int lots) : TOkCancelForm(Text("BillsExtract"), parent), lots_(new QSpinBox) {
        lots_->setRange(0, std::numeric_limits<int>::max());
        lots_->setValue(lots);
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
    int Lots() const { return lots_->value(); }

private:
    QSpinBox* lots_;
};

}  // namespace

std::optional<int> AskBigOrderLots(QWidget* parent, int present) {
    TFrmDD form(parent, present);
    if (form.exec() != QDialog::Accepted) return std::nullopt;
    return form.Lots();
}

}  // namespace details
