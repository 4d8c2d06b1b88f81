#pragma once

#include "dialogs/FormVSkin.h"
#include "tradeprog/core/PriceServer.h"
#include "tradeprog/windows/QueryPages.h"

class QLabel;
class QStackedWidget;
class QTabBar;
class QToolButton;

namespace tradeprog {

class TOrderPanel;
class TQuoteLadder;
class TUnitEasy;

/// The trade client after the logon: the query pages, and beside them where orders are entered.
class TMainForm : public dialogs::TFormVSkin {
    Q_OBJECT
public:
    TMainForm(TTradeServer& server, const TLogon& logon);
    ~TMainForm() override;

    TOrderDesk& GetDesk() { return desk_; }

Q_SIGNALS:
    void Ended();

protected:
    void closeEvent(QCloseEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void btnMinClick() override { showMinimized(); }

private:
    void AddPage(const QString& caption, TQueryPage* page);
    void BuildPages();
    QWidget* BuildOrderSide();
    QWidget* BuildStatusBar();
    void BuildKeys();
    TQueryPage* ActivePage() const;
    void ShowPage();
    void Refresh();
    void Export();
    void ShowUser();
    void ShowStatus();
    void ShowResponse(const QString& text);
    void TakeLadder(ESide side);
    void OpenQuickWindow();
    /// Widths of all lists, options and the window's size.
    void Store();
    void End();

    TTradeServer& server_;
    TOrderDesk desk_;
    TPriceServer prices_;
    QTabBar* PageControl1;
    QStackedWidget* pages_;
    QWidget* orderSide_;
    TOrderPanel* panel_;
    TQuoteLadder* ladder_;
    QToolButton* toggleLadder_;
    bool showLadder_ = true;
    QString status_;  // of the exchange
    QLabel *PanelUser, *PanelFutureStatus, *PanelHint, *PanelResponse;
    std::unique_ptr<TUnitEasy> easy_;
    bool ended_ = false;
};

}  // namespace tradeprog
