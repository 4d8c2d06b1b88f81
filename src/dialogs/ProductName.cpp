#include "dialogs/ProductName.h"

#include <QBoxLayout>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>

#include "dialogs/OkCancelForm.h"
#include "foundation/QuickLabelTexts.h"

namespace dialogs {

namespace {

class TFrmChangeName : public TOkCancelForm {
public:
    explicit TFrmChangeName(QWidget* parent)
        : TOkCancelForm(Text(QStringLiteral("CNCap"), QStringLiteral("更改品种名称")), parent),
          Edit1(new QLineEdit) {
        Contents->addWidget(new QLabel(Text(QStringLiteral("CNL"), QStringLiteral("更改为："))));
        Contents->addWidget(Edit1);
        ButtonOk->setText(Text(QStringLiteral("CNS"), ButtonOk->text()));
        ButtonCancel->setText(Text(QStringLiteral("CNC"), ButtonCancel->text()));
    }

    QLineEdit* Edit1;

private:
    static QString Text(const QString& key, const QString& builtIn) {
        return foundation::QuickLabelTexts().Texts.value(key, builtIn);
    }
};

}  // namespace

QString AskNewProductName(QWidget* parent) {
    TFrmChangeName form(parent);
    return form.exec() == QDialog::Accepted ? form.Edit1->text().trimmed() : QString();
}

}  // namespace dialogs
