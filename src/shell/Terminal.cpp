#include "shell/Terminal.h"

#include "foundation/Dialogs.h"
#include "foundation/Log.h"
#include "foundation/TextTables.h"
#include "foundation/ValueFile.h"

namespace shell {

TTerminal::TTerminal(const pages::TPageRegistry& registry) {
    QString error;
    if (!foundation::LoadLanguageTable(&error)) foundation::GetDialogs().ShowMessage(error);
    if (foundation::GetConfig().GetLoadState() == platform::EXmlLoad::Damaged)
        foundation::GetDialogs().ShowMessage(foundation::GetConfig().GetLoadError());
    foundation::LoadKconstTexts();
    main_ = std::make_unique<TfrmMarketMain>(market_, registry);
    connect(main_.get(), &TfrmMarketMain::EndWanted, this, &TTerminal::EndWanted);
}

TTerminal::~TTerminal() = default;

void TTerminal::Start() {
    splash_ = std::make_unique<TSplash>();
    splash_->show();
    login_ = new TfrmLogin(market_, splash_.get());
    splash_->Seat(*login_);
    connect(login_, &TfrmLogin::Ready, this, &TTerminal::OpenMainForm);
    connect(login_, &TfrmLogin::Cancelled, this, [this] { Q_EMIT EndWanted(false); });
    login_->show();
}

void TTerminal::OpenMainForm() {
    main_->Start();
    // The signal comes from inside the login window.
    login_->disconnect(this);
    login_->deleteLater();
    splash_->hide();
}

void TTerminal::BringToFront() {
    dialogs::BringToFront(main_->isVisible() || login_ == nullptr ? static_cast<QWidget&>(*main_) : *login_);
}

void TTerminal::End(bool saveDesktops) {
    if (saveDesktops && main_->isVisible()) main_->Save();
    main_->hide();
    if (splash_ != nullptr) splash_->hide();
    for (bool (*save)(QString*) : {&foundation::SaveLanguageTable, &foundation::SaveConfig}) {
        QString error;
        if (!save(&error)) foundation::WriteLog(error);
    }
    market_.Shutdown();
}

}  // namespace shell
