#include "shell/LoginForm.h"

#include <QCheckBox>
#include <QCloseEvent>
#include <QComboBox>
#include <QFormLayout>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>

#include <algorithm>

#include "controls/skin/Theme.h"
#include "foundation/ValueFile.h"
#include "platform/Secrets.h"
#include "shell/Config.h"

namespace shell {

namespace theme = controls::theme;

TfrmLogin::TfrmLogin(datacenter::TMarketData& market, QWidget* parent)
    : TFormVSkin(parent),
      market_(market),
      fields_(new QWidget),
      server_(new QComboBox),
      user_(new QLineEdit),
      password_(new QLineEdit),
      remember_(new QCheckBox(QStringLiteral("记住密码"))),
      state_(new QLabel),
      login_(new QPushButton(QStringLiteral("登录"))),
      cancel_(new QPushButton(QStringLiteral("取消"))) {
    setWindowTitle(QStringLiteral("登录"));
    resize(320, 256 + theme::CaptionHeight);
    btnMin->hide();
    btnNormal->hide();
    user_->setInputMethodHints(Qt::ImhLatinOnly);
    password_->setEchoMode(QLineEdit::Password);
    state_->setWordWrap(true);
    state_->setTextFormat(Qt::PlainText);
    state_->setMinimumHeight(36);
    login_->setDefault(true);

    auto* form = new QFormLayout(fields_);
    form->setContentsMargins({});
    form->setVerticalSpacing(theme::Spacing + 2);
    form->addRow(QStringLiteral("服务器"), server_);
    form->addRow(QStringLiteral("用户名"), user_);
    form->addRow(QStringLiteral("密　码"), password_);
    form->addRow(QString(), remember_);
    auto* buttons = new QHBoxLayout;
    buttons->addStretch();
    buttons->addWidget(login_);
    buttons->addWidget(cancel_);
    auto* column = new QVBoxLayout(pnlClient);
    column->setContentsMargins(20, 18, 20, 16);
    column->addWidget(fields_);
    column->addWidget(state_);
    column->addStretch();
    column->addLayout(buttons);

    QString error;
    servers_ = datacenter::LoadLoginServers(&error);
    for (const datacenter::TLoginServer& server : servers_)
        server_->addItem(server.Name.isEmpty() ? server.Host : server.Name);
    const foundation::TValueFile& settings = foundation::GetConfig();
    server_->setCurrentIndex(std::max(0, server_->findText(settings.ReadText(config::Server))));
    user_->setText(settings.ReadText(config::User));
    password_->setText(platform::UnprotectText(settings.ReadText(config::Password)));
    remember_->setChecked(!password_->text().isEmpty());
    FillDemoLogin();
    connect(server_, &QComboBox::currentIndexChanged, this, &TfrmLogin::FillDemoLogin);
    if (servers_.empty())
        SetStep(EStep::Asking, error.isEmpty() ? QStringLiteral("没有可用的登录服务器。") : error, true);
    (user_->text().isEmpty() ? user_ : password_)->setFocus();

    connect(login_, &QPushButton::clicked, this, &TfrmLogin::Login);
    connect(cancel_, &QPushButton::clicked, this,
            [this] { step_ == EStep::Asking ? void(close()) : GoBack(); });
    connect(&market_, &datacenter::TMarketData::Connected, this, [this] {
        if (step_ == EStep::Connecting) Q_EMIT Ready();
    });
}

void TfrmLogin::FillDemoLogin() {
    if (server_->currentIndex() < 0 || !password_->text().isEmpty()) return;
    const datacenter::TLoginServer& server = servers_[server_->currentIndex()];
    if (server.DemoUser.isEmpty() || !(user_->text().isEmpty() || user_->text() == server.DemoUser)) return;
    user_->setText(server.DemoUser);
    password_->setText(server.DemoPassword);
}

QString TfrmLogin::GetStateText() const {
    return state_->text();
}

void TfrmLogin::Login() {
    if (step_ != EStep::Asking || server_->currentIndex() < 0) return;
    if (user_->text().trimmed().isEmpty() || password_->text().isEmpty()) {
        SetStep(EStep::Asking, QStringLiteral("请输入用户名和密码。"), true);
        return;
    }
    SetStep(EStep::LoggingIn, QStringLiteral("正在登录..."));
    market_.Login(servers_[server_->currentIndex()], user_->text().trimmed(), password_->text(),
                  [this](const datacenter::TLoginAnswer& answer) { TakeAnswer(answer); });
}

void TfrmLogin::TakeAnswer(const datacenter::TLoginAnswer& answer) {
    if (!answer.Accepted) {
        SetStep(EStep::Asking, answer.Message.isEmpty() ? QStringLiteral("登录失败。") : answer.Message,
                true);
        password_->setFocus();
        password_->selectAll();
        return;
    }
    const bool hasQuotes = std::any_of(answer.Servers.begin(), answer.Servers.end(), [](const auto& server) {
        return server.Type < datacenter::ServerKindCount;
    });
    if (!hasQuotes) {
        SetStep(EStep::Asking, QStringLiteral("登录服务器没有给出行情服务器。"), true);
        return;
    }

    foundation::TValueFile& settings = foundation::GetConfig();
    settings.WriteText(config::Server, server_->currentText());
    settings.WriteText(config::User, user_->text().trimmed());
    settings.WriteText(config::Password,
                       remember_->isChecked() ? platform::ProtectText(password_->text()) : QString());
    foundation::SaveConfig();
    SetStep(EStep::Connecting, QStringLiteral("正在连接行情服务器..."));
    market_.Start();
}

void TfrmLogin::SetStep(EStep step, const QString& text, bool isError) {
    step_ = step;
    fields_->setEnabled(step == EStep::Asking);
    login_->setEnabled(step == EStep::Asking && !servers_.empty());
    state_->setText(text);
    QPalette colors = state_->palette();
    colors.setColor(QPalette::WindowText, isError ? theme::ErrorText : theme::DimText);
    state_->setPalette(colors);
}

void TfrmLogin::GoBack() {
    market_.CancelLogin();
    if (step_ == EStep::Connecting) market_.Shutdown();
    SetStep(EStep::Asking, {});
    password_->setFocus();  // else 取消 would keep the focus, and end the program when pressed again
}

void TfrmLogin::closeEvent(QCloseEvent* event) {
    TFormVSkin::closeEvent(event);
    Q_EMIT Cancelled();
}

}  // namespace shell
