#include "tradeprog/windows/LogonForm.h"

#include <QAbstractButton>
#include <QCheckBox>
#include <QComboBox>
#include <QFormLayout>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QRandomGenerator>

#include "controls/NumberLine.h"
#include "controls/PreventDoublePress.h"
#include "controls/skin/ColorCheckBox.h"
#include "controls/skin/Theme.h"
#include "dialogs/Warn.h"
#include "foundation/Dialogs.h"
#include "platform/Paths.h"
#include "tradedialogs/ServerSettings.h"
#include "tradeprog/core/DayLog.h"
#include "tradeprog/core/Operations.h"

namespace tradeprog {

using dialogs::Warn;

namespace {

constexpr int MostTries = 3;

}  // namespace

TLogonForm::TLogonForm(TTradeServer& server) : server_(server) {
    setWindowTitle(QStringLiteral("Oxbow农产品交易客户端"));
    btnNormal->hide();
    ServerList = new QComboBox;
    EditUserName = new QLineEdit;
    EditUserName->setInputMethodHints(Qt::ImhLatinOnly);
    EditUserPassword = new QLineEdit;
    EditUserPassword->setEchoMode(QLineEdit::Password);
    EditRand = new controls::TNumberLine;
    EditRand->setMaxLength(6);
    Label4 = new QLabel;
    Label4->setToolTip(QStringLiteral("点击更换验证码"));
    Label4->setStyleSheet(QStringLiteral("background:white;color:maroon;font-weight:bold;padding:2px 6px"));
    Label4->installEventFilter(this);
    CheckBoxSaveUserName = new controls::TColorCheckBox(QStringLiteral("记住账号"));
    ButtonLogon = new QPushButton(QStringLiteral("确  定"));
    ButtonServerOption = new QPushButton(QStringLiteral("通讯设置"));
    ButtonCancel = new QPushButton(QStringLiteral("取消登录"));
    for (QPushButton* button : {ButtonLogon, ButtonServerOption, ButtonCancel})
        controls::PressByEnter(*button);
    ButtonCancel->hide();

    auto* code = new QHBoxLayout;
    code->addWidget(EditRand, 1);
    code->addWidget(Label4);
    auto* form = new QFormLayout;
    form->setVerticalSpacing(10);
    form->addRow(QStringLiteral("服务器"), ServerList);
    form->addRow(QStringLiteral("用户名"), EditUserName);
    form->addRow(QStringLiteral("密  码"), EditUserPassword);
    form->addRow(QStringLiteral("验证码"), code);
    form->addRow(QString(), CheckBoxSaveUserName);
    auto* buttons = new QHBoxLayout;
    buttons->addWidget(ButtonServerOption);
    buttons->addWidget(ButtonCancel);
    const TClientSettings settings = LoadLocalParams();
    buttons->addWidget(NewLink(QStringLiteral("进入网站"), settings.UserHttpStr));
    buttons->addWidget(NewLink(QStringLiteral("客户服务"), settings.ServiceHttpStr));
    buttons->addStretch();
    buttons->addWidget(ButtonLogon);
    auto* layout = new QVBoxLayout(pnlClient);
    layout->setContentsMargins(40, 20, 40, 16);
    layout->addLayout(form);
    layout->addStretch();
    layout->addLayout(buttons);
    setFixedSize(443, 262 + controls::theme::CaptionHeight);

    const TRememberedLogon last = LoadLogon();
    CheckBoxSaveUserName->setChecked(last.Save);
    FillServers(last.Server);
    FillUser();
    NewVerificationCode();
    ShowPicture();

    connect(ServerList, &QComboBox::textActivated, this, [this](const QString& name) {
        tradeprog::ServerList().SaveLast(name);
        EditUserName->setText(RememberedUser(name));
    });
    connect(EditUserName, &QLineEdit::returnPressed, EditUserPassword,
            [this] { EditUserPassword->setFocus(); });
    connect(EditUserPassword, &QLineEdit::returnPressed, EditRand, [this] { EditRand->setFocus(); });
    connect(EditRand, &QLineEdit::returnPressed, this, &TLogonForm::SendLogon);
    connect(ButtonLogon, &QPushButton::clicked, this, &TLogonForm::SendLogon);
    connect(ButtonServerOption, &QPushButton::clicked, this, &TLogonForm::ChangeServers);
    connect(ButtonCancel, &QPushButton::clicked, this, [this] {
        server_.Drop(OpLogon);
        ShowSending(false);
    });
}

void TLogonForm::FillServers(const QString& chosen) {
    QStringList names = tradeprog::ServerList().GetNames();
    names.sort();
    ServerList->clear();
    ServerList->addItems(names);
    ServerList->setCurrentIndex(int(names.indexOf(chosen)));
}

void TLogonForm::FillUser() {
    if (CheckBoxSaveUserName->isChecked()) EditUserName->setText(RememberedUser(ServerList->currentText()));
}

void TLogonForm::ShowPicture() {
    const QPixmap picture(platform::AppPath(QStringLiteral("交易客户端.jpg")));
    if (picture.isNull()) return;
    QPalette colors = pnlClient->palette();
    colors.setBrush(QPalette::Window, picture.scaled(width(), height() - controls::theme::CaptionHeight,
                                                     Qt::IgnoreAspectRatio, Qt::SmoothTransformation));
    pnlClient->setPalette(colors);
    pnlClient->setAutoFillBackground(true);
}

QWidget* TLogonForm::NewLink(const QString& caption, const QString& address) {
    auto* link = new QLabel(QStringLiteral("<a href='#' style='color:%1'>%2</a>")
                                .arg(controls::theme::Accent.lighter().name(), caption));
    link->setToolTip(address);
    link->setHidden(address.isEmpty());
    connect(link, &QLabel::linkActivated, this, [address] {
        if (!foundation::GetDialogs().OpenDocument(address))
            foundation::GetDialogs().ShowMessage(QStringLiteral("无法打开 %1").arg(address));
    });
    return link;
}

void TLogonForm::ChangeServers() {
    trading::TServerList servers = tradeprog::ServerList();
    QString name = ServerList->currentText();
    const bool confirmed = tradedialogs::ShowServerSettings(servers, name, this);
    FillServers(name);  // the dialog saves changes at once, even if it is cancelled
    if (confirmed) FillUser();
}

void TLogonForm::showEvent(QShowEvent* event) {
    TFormVSkin::showEvent(event);
    if (ServerList->currentIndex() < 0)
        ServerList->setFocus();
    else
        (EditUserName->text().isEmpty() ? EditUserName : EditUserPassword)->setFocus();
}

bool TLogonForm::eventFilter(QObject* watched, QEvent* event) {
    if (watched == Label4 && event->type() == QEvent::MouseButtonRelease &&
        static_cast<QMouseEvent*>(event)->button() == Qt::LeftButton)
        NewVerificationCode();
    return TFormVSkin::eventFilter(watched, event);
}

void TLogonForm::NewVerificationCode() {
    code_ = QRandomGenerator::global()->bounded(1000, 9999);
    Label4->setText(QStringLiteral(" %1 ").arg(code_));
}

bool TLogonForm::CheckInputs() {
    const QString user = EditUserName->text().trimmed(), password = EditUserPassword->text();
    if (user.isEmpty()) return Warn(QStringLiteral("用户名不允许为空"), EditUserName), false;
    const bool fullWidth = user[0] >= u'\uFF01' && user[0] <= u'\uFF5E';
    if (fullWidth || !trading::IsFieldText(user))
        return Warn(QStringLiteral("用户名格式不正确"), EditUserName), false;
    if (!trading::IsFieldText(password))
        return Warn(QStringLiteral("密码含有不能使用的字符"), EditUserPassword), false;
    if (EditRand->text().isEmpty()) return Warn(QStringLiteral("验证码不允许为空"), EditRand), false;
    if (EditRand->text().toInt() != code_) {
        const bool last = tries_++ == MostTries;
        Warn(last ? QStringLiteral("三次验证失败，强制关闭客户端！") : QStringLiteral("验证码不正确"),
             EditUserPassword);
        if (last) {
            reject();
            return false;
        }
        EditRand->clear();
        EditUserPassword->clear();
        NewVerificationCode();
        return false;
    }
    if (ServerList->currentIndex() < 0) return Warn(QStringLiteral("请选择服务器！"), ServerList), false;
    return true;
}

void TLogonForm::SendLogon() {
    if (!ButtonLogon->isEnabled() || !CheckInputs()) return;
    const trading::TServerList servers = tradeprog::ServerList();
    const QString server = ServerList->currentText();
    logon_ = {EditUserName->text().trimmed(), EditUserPassword->text(), {}};
    SaveLogon({CheckBoxSaveUserName->isChecked(), server, logon_.User});
    AppLog().SetUser(logon_.User);
    server_.Configure(servers.ReadServer(server), servers.ReadProxy());
    const bool sent =
        server_.Request(this, QStringLiteral("%1|2|%2|%3").arg(OpLogon).arg(logon_.User, logon_.Password),
                        [this](const TServerAnswer& answer) { TakeAnswer(answer); });
    if (sent) ShowSending(true);
}

void TLogonForm::ShowSending(bool on) {
    ButtonLogon->setEnabled(!on);
    ButtonLogon->setText(on ? QStringLiteral("正在登录...") : QStringLiteral("确  定"));
    ButtonServerOption->setHidden(on);
    ButtonCancel->setVisible(on);
}

void TLogonForm::TakeAnswer(const TServerAnswer& answer) {
    ShowSending(false);
    const QString status = answer.Text.section(u'\t', 0, 0),
                  notice = answer.Text.section(u'\t', 1, 1).section(u'|', 2, 2);
    if (!answer.IsAnswered() || !trading::SaysSuccess(status)) return Warn(status, EditUserPassword);
    const QStringList fields = status.split(u'|');
    logon_.DisplayName = fields[0];
    accept();
    // `accept` has opened the main window, beside which these messages appear.
    foundation::IDialogs& dialogs = foundation::GetDialogs();
    if (fields.value(2) != u'1' && fields.value(4) == u'1')
        dialogs.Tell(QStringLiteral("你当前密码只是临时有效，请尽早修改密码."));
    if (!notice.isEmpty()) dialogs.Tell(notice);
}

}  // namespace tradeprog
