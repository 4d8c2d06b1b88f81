#pragma once

#include <QTimer>

#include "datacenter/MarketData.h"
#include "dialogs/FormVSkin.h"
#include "shell/ComponentList.h"
#include "shell/KeyboardWizard.h"
#include "shell/KeyRouter.h"
#include "shell/ProgramParts.h"
#include "shell/Workspace.h"

namespace shell {

class TMainMenu;
class TStatusStrip;

/// The main window, with the desktops between caption bar and status strip. Pages use it through
/// `IMainFormV3`.
class TfrmMarketMain : public dialogs::TFormVSkin, public pages::IMainFormV3 {
    Q_OBJECT
public:
    TfrmMarketMain(datacenter::TMarketData& market, const pages::TPageRegistry& registry,
                   const pages::TPartRegistry& parts);
    ~TfrmMarketMain() override;

    /// After the login: opens the desktops and shows the window maximised.
    void Start();

    TWorkspace& GetWorkspace() { return *workspace_; }
    const datacenter::TMarketData& GetMarket() const { return market_; }
    const pages::TPageRegistry& GetRegistry() const { return loader_.GetRegistry(); }
    void OpenKeyboardWizard(const QString& text = {});
    void AskNewDesktop();
    /// Asks the user whether to end the program, and emits `EndWanted` if he agrees. Shows a message instead
    /// if a part of the program has a reason to stay.
    void AskToEnd(bool restart);
    void EndParts() { parts_->End(); }

    QList<QObject*> GetComponentList() override;
    void RefreshCodeViews() override;
    void SetActiveComponent(QObject* page) override;
    void StepCode(QObject* page, int direction) override;
    void OpenCodeInView(QObject* component, const datacenter::TQuoteCode& code) override;
    void ChooseCode(QObject* component, const datacenter::TQuoteCode& code) override;
    void MaximizeComponent(QWidget* page, bool on) override;
    bool AskYesNo(const QString& text, const QString& title, const QString& yes, const QString& no) override;
    QString GetLangText(const QString& key, const QString& builtIn) override;
    void ApplyUIFont(QWidget* widget) override;
    QList<QWidget*> GetAllControls() override;
    bool GetNewsBig5() override;
    void AddNetLog(const QString& text) override;
    void SetTicker(const QList<pages::TTickerLine>& lines, std::function<void(const QString&)> open) override;
    void ShowInfo(const QString& text) override;
    QString GetLoginUser() override;
    bool HasRight(const QString& name) override;
    void BroadcastNotification(QObject* target, int code, quintptr data, quintptr param) override;

Q_SIGNALS:
    /// The user has confirmed that the program shall end or restart.
    void EndWanted(bool restart);

protected:
    void closeEvent(QCloseEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;

private:
    void BuildCaptionBar();
    void TickStatus();
    void Sweep();
    bool SendKey(int key);

    datacenter::TMarketData& market_;
    TComponentList components_;
    TPageLoader loader_;
    TCodeSweep sweep_;
    TCodeSearch search_;
    controls::TTabControlExHead* desktopTitles_;
    controls::TTabControlEx* desktops_;
    TStatusStrip* status_;
    TKeyboardWizard* wizard_;
    TWorkspace* workspace_;
    TMainMenu* menu_;
    QSplitter* panels_;  // the desktops, and below them the panels of the program's parts
    std::unique_ptr<TProgramParts> parts_;
    QTimer timer_;  // calls `TickStatus` and `Sweep`
};

}  // namespace shell
