#include "tradeprog/money/PasswordForm.h"

#include <QBoxLayout>
#include <QButtonGroup>
#include <QFormLayout>
#include <QLineEdit>
#include <QPointer>
#include <QPushButton>
#include <QRadioButton>

#include <algorithm>

#include "controls/PreventDoublePress.h"
#include "controls/skin/Theme.h"
#include "dialogs/Note.h"
#include "dialogs/Warn.h"
#include "tradeprog/core/Operations.h"
#include "tradeprog/order/OrderDesk.h"
#include "trading/LineRequest.h"

namespace tradeprog::money {

namespace theme = controls::theme;

namespace {
enum EKind : int { FundTransfer = 1, Logon = 2 };
}

TFormModifyPassword::TFormModifyPassword(TOrderDesk& desk, QWidget* parent)
    : TFormVSkin(parent),
      desk_(desk),
      EditOldPassword(new QLineEdit),
      EditNewPassword(new QLineEdit),
      EditNewPasswordAgain(new QLineEdit),
      RadioGroup1(new QButtonGroup(this)),
      ButtonModifyPassword(new QPushButton) {
    SetChanging(false);
    setWindowTitle(QStringLiteral("修改密码"));
    btnMin->hide();
    btnNormal->hide();
    ClosesByEscape = true;
    dialogs::KeepFreeOfNotes(*this);
    auto* fields = new QFormLayout;
    fields->setSpacing(theme::Spacing);
    fields->addRow(QStringLiteral("当前密码"), EditOldPassword);
    fields->addRow(QStringLiteral("新密码"), EditNewPassword);
    fields->addRow(QStringLiteral("新密码确认"), EditNewPasswordAgain);
    for (QLineEdit* edit : {EditOldPassword, EditNewPassword, EditNewPasswordAgain})
        edit->setEchoMode(QLineEdit::Password);
    auto* kinds = new QHBoxLayout;
    for (const auto& [caption, kind] : {std::pair(QStringLiteral("操盘指令密码"), Logon),
                                        std::pair(QStringLiteral("资金调拨密码"), FundTransfer)}) {
        auto* choice = new QRadioButton(caption);
        RadioGroup1->addButton(choice, kind);
        kinds->addWidget(choice);
    }
    RadioGroup1->button(Logon)->setChecked(true);
    auto* cancel = new QPushButton(QStringLiteral("取消"));
    auto* buttons = new QHBoxLayout;
    buttons->addStretch();
    for (QPushButton* button : {ButtonModifyPassword, cancel})
        buttons->addWidget(button);
    controls::PreventDoublePress(*ButtonModifyPassword);
    controls::PressByEnter(*cancel);
    auto* column = new QVBoxLayout(pnlClient);
    column->setContentsMargins(theme::Margin, theme::Margin, theme::Margin, theme::Margin);
    column->setSpacing(theme::Margin);
    column->addLayout(fields);
    column->addLayout(kinds);
    column->addLayout(buttons);
    setMinimumWidth(340);
    EditOldPassword->setFocus();

    connect(EditOldPassword, &QLineEdit::returnPressed, EditNewPassword,
            [this] { EditNewPassword->setFocus(); });
    connect(EditNewPassword, &QLineEdit::returnPressed, EditNewPasswordAgain,
            [this] { EditNewPasswordAgain->setFocus(); });
    connect(EditNewPasswordAgain, &QLineEdit::returnPressed, this,
            [this] { RadioGroup1->checkedButton()->setFocus(); });
    connect(ButtonModifyPassword, &QPushButton::clicked, this,
            &TFormModifyPassword::ButtonModifyPasswordClick);
    connect(cancel, &QPushButton::clicked, this, &QDialog::reject);
}

void TFormModifyPassword::ButtonModifyPasswordClick() {
    const QString old = EditOldPassword->text(), password = EditNewPassword->text();
    if (old.isEmpty()) return dialogs::Warn(QStringLiteral("请输入旧密码"), EditOldPassword);
    if (password.isEmpty()) return dialogs::Warn(QStringLiteral("请输入新密码"), EditNewPassword);
    if (EditNewPasswordAgain->text() != password)
        return dialogs::Warn(QStringLiteral("两次密码输入不一致, 请重新输入。"), EditNewPassword);
    // A logon sends the password unescaped. One that is escaped here would lock the user out.
    if (trading::EscapeProtocolText(password) != password || !trading::IsFieldText(password))
        return dialogs::Warn(QStringLiteral("密码含有不能使用的字符"), EditNewPassword);
    // For transfers, it is entered on the screen keyboard, which only has digits.
    const bool isNumber =
        std::ranges::all_of(password, [](QChar digit) { return digit >= u'0' && digit <= u'9'; });
    if (RadioGroup1->checkedId() == FundTransfer && !isNumber)
        return dialogs::Warn(QStringLiteral("资金调拨密码只能使用数字"), EditNewPassword);
    if (!trading::IsFieldText(old)) return dialogs::Warn(QStringLiteral("当前密码不正确"), EditOldPassword);
    if (isChanging_ || desk_.IsAsking(OpPassword)) return;
    SetChanging(true);
    const int kind = RadioGroup1->checkedId();
    desk_.Ask(this, OpPassword, {QString::number(kind), desk_.Logon().User, old, password, {}},
              [this, kind, password](const TServerAnswer& answer) {
                  TakeAnswer(answer, kind == Logon ? password : QString());
              });
}

void TFormModifyPassword::SetChanging(bool on) {
    isChanging_ = on;
    ButtonModifyPassword->setEnabled(!on);
    ButtonModifyPassword->setText(on ? QStringLiteral("请等候，正在修改密码....") : QStringLiteral("确认"));
}

void TFormModifyPassword::TakeAnswer(const TServerAnswer& answer, const QString& password) {
    const bool isUnknown = answer.Fate == trading::EFate::Unknown;
    const bool isChanged = answer.IsSuccess();
    if (isUnknown && !password.isEmpty()) return TryPassword(password);
    if (isChanged && !password.isEmpty()) desk_.SetPassword(password);
    Finish(isUnknown ? QStringLiteral("没有收到答复，不知道密码是否已经修改。请先用新密码试一次转帐。")
                     : answer.Text,
           isChanged);
}

void TFormModifyPassword::TryPassword(const QString& password) {
    desk_.Ask(
        this, OpFunds, {desk_.Logon().User, password, {}}, [this, password](const TServerAnswer& answer) {
            const bool isKnown = !ReadFunds(answer.Text).isEmpty() || answer.Says(u"已结算");
            if (answer.IsAnswered() && isKnown) {
                desk_.SetPassword(password);
                return Finish(QStringLiteral("密码修改成功"), true);
            }
            Finish(answer.IsAnswered() && trading::IsPasswordRefused(answer.Text)
                       ? QStringLiteral("密码没有修改，请重试。")
                       : QStringLiteral("没有收到答复，不知道密码是否已经修改。委托被拒绝时请重新登录。"),
                   false);
        });
}

void TFormModifyPassword::Finish(const QString& text, bool isChanged) {
    SetChanging(false);
    const QPointer<TFormModifyPassword> form(this);
    if (isActiveWindow())
        dialogs::Warn(text, EditOldPassword);
    else  // the user may be typing an order
        foundation::GetDialogs().Tell(
            text, isChanged ? foundation::EMessageKind::UntilClosed : foundation::EMessageKind::Urgent);
    if (form && isChanged) accept();
}

void TFormModifyPassword::reject() {
    if (!isChanging_) TFormVSkin::reject();
}

}  // namespace tradeprog::money
