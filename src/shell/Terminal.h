#pragma once

#include "shell/LoginForm.h"
#include "shell/MarketMain.h"
#include "shell/Splash.h"

namespace shell {

/// One run of the terminal, from the login window to the saved desktops.
class TTerminal : public QObject {
    Q_OBJECT
public:
    /// Reads the settings of the program folder and makes every service and window.
    explicit TTerminal(const pages::TPageRegistry& registry, const pages::TPartRegistry& parts);
    ~TTerminal() override;

    /// Shows the splash and the login window, and after the login the main window.
    void Start();
    /// Brings the login window or the main window to the front, whichever is open.
    void BringToFront();
    /// Saves the settings, and also the desktops unless an unhandled error may have damaged them.
    void Save();
    /// Saves and closes everything.
    void End();

    TfrmLogin* GetLoginForm() const { return login_; }
    TfrmMarketMain& GetMainForm() { return *main_; }
    datacenter::TMarketData& GetMarket() { return market_; }

Q_SIGNALS:
    void EndWanted(bool restart);

private:
    void ShowProgress();
    void OpenMainForm();

    datacenter::TMarketData market_;
    std::unique_ptr<TfrmMarketMain> main_;
    std::unique_ptr<TSplash> splash_;
    QPointer<TfrmLogin> login_;  // child of the splash
};

}  // namespace shell
