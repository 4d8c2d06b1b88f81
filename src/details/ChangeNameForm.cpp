#include "details/ChangeNameForm.h"

#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QVBoxLayout>

#include "dialogs/OkCancelForm.h"
#include "foundation/QuickLabelTexts.h"

namespace details {

namespace {

QString LabelText(const char* name) {
    return foundation::QuickLabelTexts().Texts.value(QLatin1String(name));
}

class TFrmChangeName : public dialogs::TOkCancelForm {
public:
    explicit TFrmChangeName(QWidget* parent)
        : TOkCancelForm(LabelText("CNCap"), parent), name_(new QLineEdit) {
        Contents->addWidget(new QLabel(LabelText("CNL")));
        Contents->addWidget(name_);
        ButtonOk->setText(LabelText("CNS"));
        ButtonCancel->setText(LabelText("CNC"));
        name_->setFocus();
    }
    QString Name() const { return name_->text().trimmed(); }

private:
    QLineEdit* name_;
};

}  // namespace

QString AskNewProductName(QWidget* parent) {
    TFrmChangeName form(parent);
    return form.exec() == QDialog::Accepted ? form.Name() : QString();
}

}  // namespace details
