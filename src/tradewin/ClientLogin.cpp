#include "tradewin/ClientLogin.h"

#include <QBoxLayout>
#include <QComboBox>
#include <QFormLayout>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>

#include "controls/PreventDoublePress.h"
#include "controls/skin/ColorCheckBox.h"
#include "controls/skin/Theme.h"
#include "dialogs/Warn.h"
#include "tradedialogs/ServerSettings.h"

namespace tradewin {

namespace theme = controls::theme;
using dialogs::Warn;

namespace {
const QString UserKey = QStringLiteral("LoginUser"), SaveKey = QStringLiteral("SaveLoginInfo"),
              ConfirmKey = QStringLiteral("AutoConfirmBill");
}

TfrmClientLogin::TfrmClientLogin(trading::TTradeSession& session, QWidget* parent)
    : TFormVSkin(parent),
      session_(session),
      cbbServerList(new QComboBox),
      edtLoginUser(new QLineEdit),
      edtLoginPwd(new QLineEdit),
      chkSaveLoginInfo(new controls::TColorCheckBox(QStringLiteral("保存帐户信息"))),
      chkAutoConfirmBill(new controls::TColorCheckBox(QStringLiteral("自动确认结算单"), this)),
      btnServerSet(new QPushButton(QStringLiteral("通讯设置"))),
      btnLogin(new QPushButton(QStringLiteral("登录(&L)"))),
      btnCancel(new QPushButton(QStringLiteral("取消(&C)"))),
      StatusBar1(new QLabel) {
    setWindowTitle(QStringLiteral("帐户登录"));
    btnMin->hide();
    btnNormal->hide();
    chkAutoConfirmBill->hide();
    edtLoginUser->setInputMethodHints(Qt::ImhLatinOnly);
    edtLoginPwd->setEchoMode(QLineEdit::Password);
    cbbServerList->setMinimumContentsLength(18);
    StatusBar1->setFixedHeight(theme::ButtonHeight);

    auto* form = new QFormLayout;
    form->setSpacing(theme::Spacing);
    form->addRow(QStringLiteral("服务器："), cbbServerList);
    form->addRow(QStringLiteral("帐  户："), edtLoginUser);
    form->addRow(QStringLiteral("密  码："), edtLoginPwd);
    form->addRow(QString(), chkSaveLoginInfo);
    auto* buttons = new QHBoxLayout;
    buttons->setSpacing(theme::Spacing);
    buttons->addWidget(btnServerSet);
    buttons->addStretch();
    buttons->addWidget(btnLogin);
    buttons->addWidget(btnCancel);
    auto* column = new QVBoxLayout(pnlClient);
    column->setContentsMargins(20, 16, 20, 4);
    column->setSpacing(theme::Margin);
    column->addLayout(form);
    column->addLayout(buttons);
    column->addWidget(StatusBar1);
    for (QPushButton* button : {btnServerSet, btnLogin, btnCancel}) {
        button->setMinimumSize(76, theme::ButtonHeight);
        controls::PressByEnter(*button);  // in a field, Enter goes to the next one
    }

    connect(cbbServerList, &QComboBox::textActivated, this, [this](const QString& name) {
        LoadAccountFields();
        session_.Servers().SaveLast(name);
    });
    connect(btnServerSet, &QPushButton::clicked, this, &TfrmClientLogin::SetServers);
    connect(edtLoginUser, &QLineEdit::returnPressed, edtLoginPwd, [this] { edtLoginPwd->setFocus(); });
    connect(edtLoginPwd, &QLineEdit::returnPressed, btnLogin, &QPushButton::click);
    connect(btnLogin, &QPushButton::clicked, this, &TfrmClientLogin::Login);
    connect(btnCancel, &QPushButton::clicked, this, &QDialog::reject);

    LoadServers();
    const bool isFirst = session_.Accounts().empty();
    cbbServerList->setEnabled(isFirst);
    btnServerSet->setEnabled(isFirst);
    if (!isFirst) StatusBar1->setText(QStringLiteral("换服务器需要重新启动程序"));
    setFixedSize(360, sizeHint().height());
}

void TfrmClientLogin::LoadServers() {
    cbbServerList->clear();
    cbbServerList->addItems(session_.Servers().GetNames());
    if (const QString last = session_.Servers().GetLast(); !last.isEmpty())
        cbbServerList->setCurrentIndex(cbbServerList->findText(last));
    LoadAccountFields();
    (edtLoginUser->text().isEmpty() ? edtLoginUser : edtLoginPwd)->setFocus();
}

void TfrmClientLogin::LoadAccountFields() {
    edtLoginUser->clear();
    edtLoginPwd->clear();
    const QString server = cbbServerList->currentText();
    if (!server.isEmpty()) {
        const std::vector<trading::TTradeAccount>& accounts = session_.Accounts();
        const QString user = session_.Servers().ReadOption(server, UserKey).trimmed();
        const auto lost = std::ranges::find(accounts, true, &trading::TTradeAccount::IsLost);
        if (lost != accounts.end())
            edtLoginUser->setText(lost->Name);
        else if (std::ranges::find(accounts, user, &trading::TTradeAccount::Name) == accounts.end())
            edtLoginUser->setText(user);
        chkSaveLoginInfo->setChecked(session_.Servers().ReadOption(server, SaveKey).toInt() != 0);
        chkAutoConfirmBill->setChecked(session_.Servers().ReadOption(server, ConfirmKey).toInt() != 0);
    }
}

void TfrmClientLogin::SetServers() {
    QString name = cbbServerList->currentText();
    tradedialogs::ShowServerSettings(session_.Servers(), name, this);
    LoadServers();
}

void TfrmClientLogin::Login() {
    const QString server = cbbServerList->currentText(), user = edtLoginUser->text().trimmed(),
                  password = edtLoginPwd->text().trimmed();
    if (server.isEmpty()) return Warn(QStringLiteral("请选择服务器！"), cbbServerList);
    if (user.isEmpty()) return Warn(QStringLiteral("帐户名不能为空！"), edtLoginUser);
    if (password.isEmpty()) return Warn(QStringLiteral("密码不能为空！"), edtLoginPwd);

    const trading::TLoginResult result = session_.Login(
        server, user, password, [this](const QString& status) { StatusBar1->setText(status); });
    StatusBar1->setText(result.Status);
    if (result.Ok) {
        // The first account, so that it is the first one again tomorrow: order windows preselect it, and the
        // forward contracts' page belongs to it.
        SaveAccount(server, session_.Accounts().front().Name);
        return accept();
    }
    edtLoginPwd->clear();
    if (!result.Message.isEmpty()) Warn(result.Message, edtLoginPwd);
}

void TfrmClientLogin::SaveAccount(const QString& server, const QString& user) {
    const auto flag = [](const QCheckBox* box) { return QString::number(int(box->isChecked())); };
    session_.Servers().SaveLast(server);
    session_.Servers().WriteOptions(server, {{UserKey, chkSaveLoginInfo->isChecked() ? user : QString()},
                                             {SaveKey, flag(chkSaveLoginInfo)},
                                             {ConfirmKey, flag(chkAutoConfirmBill)}});
}

}  // namespace tradewin
