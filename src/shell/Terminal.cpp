#include "shell/Terminal.h"

#include "dialogs/Application.h"
#include "foundation/Dialogs.h"
#include "foundation/TextTables.h"
#include "foundation/ValueFile.h"
#include "foundation/ZBManager.h"
#include "platform/HttpClient.h"
#include "shell/AutoSave.h"
#include "shell/Config.h"
#include "shell/StatusStrip.h"

namespace shell {

TTerminal::TTerminal(const pages::TPageRegistry& registry, const pages::TPartRegistry& parts) {
    QString damage;
    foundation::LoadLanguageTable(&damage);
    if (damage.isEmpty()) damage = foundation::GetConfig().GetLoadError();
    if (!damage.isEmpty())
        foundation::GetDialogs().ShowMessage(damage +
                                             QStringLiteral("\n在修复或删除该文件之前，设置不会保存。"));
    foundation::LoadKconstTexts();
    const foundation::TValueFile& settings = foundation::GetConfig();
    if (settings.ReadBool(config::ProxyUse))
        platform::SetHttpProxy(settings.ReadText(config::ProxyHost),
                               quint16(settings.ReadInteger(config::ProxyPort)));
    main_ = std::make_unique<TfrmMarketMain>(market_, registry, parts);
    connect(main_.get(), &TfrmMarketMain::EndWanted, this, &TTerminal::EndWanted);
}

TTerminal::~TTerminal() = default;

void TTerminal::Start() {
    splash_ = std::make_unique<TSplash>();
    splash_->show();
    login_ = new TfrmLogin(market_, splash_.get());
    splash_->Seat(*login_);
    connect(&market_, &datacenter::TMarketData::StatusChanged, splash_.get(), [this] { ShowProgress(); });
    // The login window closes only when all message boxes over it are closed.
    connect(login_, &TfrmLogin::Ready, login_, &QDialog::accept);
    connect(login_, &QDialog::accepted, this, &TTerminal::OpenMainForm);
    connect(login_, &TfrmLogin::Cancelled, this, [this] { Q_EMIT EndWanted(false); });
    dialogs::BringToFront(*login_);  // else the splash or another program would keep the keyboard focus
}

void TTerminal::ShowProgress() {
    QStringList lines;
    for (const datacenter::TSessionStatus& session : market_.GetStatus()) {
        const bool isTryingAgain = session.Retries > 0 && session.State != datacenter::ESessionState::Ready;
        lines += session.Name +
                 (!isTryingAgain ? QStringLiteral("服务器") + TStatusStrip::StateText(session.State)
                  : session.HasBadTable ? QStringLiteral("服务器发来的代码表已损坏，请联系交易所。正在重试")
                                        : QStringLiteral("服务器连接不上，正在重试：") + session.Loss);
    }
    splash_->SetState(lines.join(u'\n'));
}

void TTerminal::OpenMainForm() {
    main_->Start();
    // The login window is emitting this signal, so it can't be deleted yet.
    login_->disconnect(this);
    login_->deleteLater();
    splash_->hide();
    new TAutoSave([this] { Save(); }, main_.get());
}

void TTerminal::BringToFront() {
    dialogs::BringToFront(main_->isVisible() || login_ == nullptr ? static_cast<QWidget&>(*main_) : *login_);
}

void TTerminal::Save() {
    QString error;
    const auto* application = qobject_cast<dialogs::TApplication*>(qApp);
    const bool sound = application == nullptr || !application->Errors.HappenedOnce();
    if (sound && main_->isVisible()) main_->GetWorkspace().Save(&error);
    foundation::KLineIndicators().SaveAgain(error.isEmpty() ? &error : nullptr);
    // Damaged files aren't overwritten. The user was told at the start.
    if (!foundation::IsConfigurationDamaged())
        for (bool (*save)(QString*) : {&foundation::SaveLanguageTable, &foundation::SaveConfig})
            save(error.isEmpty() ? &error : nullptr);
    if (!error.isEmpty()) foundation::ReportUnsaved(error);
}

void TTerminal::End() {
    foundation::ForgetUnsaved();
    Save();
    main_->EndParts();
    main_->hide();
    if (splash_ != nullptr) splash_->hide();
    market_.Shutdown();
    foundation::SaveConfig();  // settings that the parts have changed while ending
}

}  // namespace shell
