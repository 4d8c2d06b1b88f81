#include "dialogs/OkCancelForm.h"

#include <QAbstractButton>
#include <QBoxLayout>
#include <QPushButton>

#include "controls/skin/Theme.h"

namespace dialogs {

namespace theme = controls::theme;

TOkCancelForm::TOkCancelForm(const QString& title, QWidget* parent)
    : TFormVSkin(parent ? parent->window() : GetMainForm()),
      Contents(new QVBoxLayout),
      Buttons(new QHBoxLayout),
      ButtonOk(new QPushButton(QStringLiteral("确定"))),
      ButtonCancel(new QPushButton(QStringLiteral("取消"))) {
    setWindowTitle(title);
    btnMin->hide();
    btnNormal->hide();
    Contents->setSpacing(theme::Spacing);
    Buttons->setSpacing(theme::Spacing);
    Buttons->addStretch();
    for (QPushButton* button : {ButtonOk, ButtonCancel}) {
        button->setMinimumSize(76, theme::ButtonHeight);
        Buttons->addWidget(button);
    }
    ButtonOk->setDefault(true);
    connect(ButtonOk, &QPushButton::clicked, this, &TOkCancelForm::OkClick);
    connect(ButtonCancel, &QPushButton::clicked, this, &QDialog::reject);

    auto* column = new QVBoxLayout(pnlClient);
    column->setContentsMargins(theme::Margin, theme::Margin, theme::Margin, theme::Margin);
    column->setSpacing(theme::Margin);
    column->addLayout(Contents, 1);
    column->addLayout(Buttons);
}

void TOkCancelForm::IgnoreEnter() {
    ButtonOk->setDefault(false);
    for (QPushButton* button : findChildren<QPushButton*>())
        button->setAutoDefault(false);
}

}  // namespace dialogs
