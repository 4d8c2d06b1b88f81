#pragma once

#include <QPointer>
#include <QTimer>

#include "dialogs/FormVSkin.h"
#include "tradeprog/core/PriceServer.h"
#include "tradeprog/windows/KeyCommands.h"
#include "tradeprog/windows/QueryPages.h"

class QAction;
class QLabel;
class QMenu;
class QMenuBar;
class QSplitter;

namespace tradeprog {

class TOptionsPage;
class TOrderSidebar;
class TPageControl;
class TStatusBar;
class TUnitEasy;

/// The main window of the trade client: the query pages, with the order panel beside them. The other parts of
/// the client are added through the functions below; the window owns all widgets that it is given.
class TMainForm : public dialogs::TFormVSkin {
    Q_OBJECT
public:
    TMainForm(TTradeServer& server, const TLogon& logon, const TPushTimes& times = {});
    ~TMainForm() override;

    TOrderDesk& GetDesk() { return desk_; }

    /// Shows the price board above the pages. The user can resize and hide it.
    void SetBoard(QWidget* board);
    /// Begins an order for a code of the price board: a click on a bid field sells, on an ask field buys.
    void TakeBoardCode(const QString& code, int field);

    /// Adds a page before the one with the caption `before`, or before the options. `key` shows the page, or
    /// refreshes it if it is shown already. A page without a tab can be shown with `ShowPage`.
    void AddPage(const QString& caption, TQueryPage* page, const QKeySequence& key = {}, bool hasTab = true,
                 const QString& before = {});
    void SetTabVisible(const TQueryPage* page, bool on);
    void ShowPage(TQueryPage* page);
    /// Adds a menu entry; without a menu's caption, to the menu bar itself.
    void AddCommand(const QString& menu, QAction* action);
    /// Adds an entry to the context menu of all lists that exist so far.
    void AddListCommand(QAction* action);
    /// Adds a group to the page 选项.
    void AddOptions(QWidget* group);

    /// `warning` is called when the user ends the program. It returns what he would lose, in one sentence, or
    /// an empty text.
    void AddEndWarning(std::function<QString()> warning) { endWarnings_.append(std::move(warning)); }
    /// Shown in the window title, after the program's name.
    void SetDateText(const QString& text);
    /// Sets the opacity of this window and of the quick-order window; 1 is opaque.
    void SetOpacity(double opacity);

    /// Saves the options, the window's size and the column widths of all lists.
    void Store();
    /// Ends the program without a question.
    void End();

Q_SIGNALS:
    void Ended();

protected:
    void closeEvent(QCloseEvent* event) override;
    bool eventFilter(QObject* watched, QEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void btnMinClick() override { showMinimized(); }

private:
    QWidget* BuildTopBar();
    void BuildPages();
    void FollowPrices();
    void FollowDesk();
    /// What the user would lose with the end of the program, one sentence each.
    QStringList GetLosses() const;
    void ShowActivePage();
    /// Updates the shown page without messages to the user.
    void FollowActivePage();
    void Refresh();
    void ShowAwaited();
    void ShowDownload(const QString& caption, int percent);
    void ShowWorking(const QString& text);
    void Export();
    void ShowUser();
    void ShowResponse(const QString& text);
    /// Clears the message about a failed connection.
    void ForgetFailure();
    TUnitEasy& QuickWindow();
    void OpenQuickWindow();
    /// Handles the keys that were typed for this window while another one had the focus.
    void TypeOn();

    TTradeServer& server_;
    TOrderDesk desk_;
    TPriceServer prices_;
    const QString title_;
    TKeyCommands keys_;
    QMenuBar* menuBar_;
    QMenu* helpMenu_;
    QLabel* PanelProgressBar;
    QSplitter* splitter_;
    TOrderSidebar* sidebar_;
    TPageControl* pages_;
    TStatusBar* statusBar_;
    QLabel* Panel_del;  // message that is shown while the window is disabled
    TOptionsPage* options_;
    QString status_;          // state of the exchange
    TClientSettings stored_;  // as they were loaded or last saved
    std::unique_ptr<TUnitEasy> easy_;
    QList<std::function<QString()>> endWarnings_;
    std::vector<std::unique_ptr<QKeyEvent>> typedAhead_;
    QPointer<QWidget> focusBefore_;  // had the focus when the window was disabled
    QTimer followOrders_;
    bool ended_ = false;
};

}  // namespace tradeprog
