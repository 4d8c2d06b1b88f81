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
class TOrderSide;
class TPageControl;
class TStatusBar;
class TUnitEasy;

/// The trade client after the logon: the query pages, and beside them where orders are entered. What else the
/// client has joins through the calls below; all widgets given here belong to the window from then on.
class TMainForm : public dialogs::TFormVSkin {
    Q_OBJECT
public:
    TMainForm(TTradeServer& server, const TLogon& logon, const TPushTimes& times = {});
    ~TMainForm() override;

    TOrderDesk& GetDesk() { return desk_; }

    /// Above the pages, behind a splitter; the user can hide it.
    void SetBoard(QWidget* board);
    /// Begins an order for a code of the board: a field of bids sells to it, a field of asks buys from it.
    void TakeBoardCode(const QString& code, int field);

    /// A page in front of the one with the caption `before`, else of the options. `key` shows it, and asks
    /// anew when it is shown. Without a tab it is there for ShowPage.
    void AddPage(const QString& caption, TQueryPage* page, const QKeySequence& key = {}, bool hasTab = true,
                 const QString& before = {});
    void SetTabVisible(const TQueryPage* page, bool on);
    void ShowPage(TQueryPage* page);
    /// Without a menu's caption the entry stands in the bar itself.
    void AddCommand(const QString& menu, QAction* action);
    /// To the menu of every list that is there.
    void AddListCommand(QAction* action);
    /// A group on the page 选项.
    void AddOptions(QWidget* group);

    /// A sentence on what ends with the program, asked when the user leaves; empty when there is nothing.
    void AddEndWarning(std::function<QString()> warning) { endWarnings_.append(std::move(warning)); }
    /// Behind the title in the caption.
    void SetDateText(const QString& text);
    /// Of this window and of the quick-order window; 1 hides nothing.
    void SetOpacity(double opacity);

    /// Widths of all lists, options and the window's size.
    void Store();
    /// Without a question.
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
    /// What ends with the program, a sentence for each.
    QStringList GetLosses() const;
    void ShowActivePage();
    /// Asks anew what the page shows, without a word to the user.
    void FollowActivePage();
    void Refresh();
    void ShowAwaited();
    void ShowDownload(const QString& caption, int percent);
    void ShowWorking(const QString& text);
    void Export();
    void ShowUser();
    void ShowResponse(const QString& text);
    /// The server answers again.
    void ForgetFailure();
    TUnitEasy& QuickWindow();
    void OpenQuickWindow();
    /// What was typed while another window still had the keyboard.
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
    TOrderSide* side_;
    TPageControl* pages_;
    TStatusBar* statusBar_;
    QLabel* Panel_del;  // while the window takes nothing else
    TOptionsPage* options_;
    QString status_;  // of the exchange
    std::unique_ptr<TUnitEasy> easy_;
    QList<std::function<QString()>> endWarnings_;
    std::vector<std::unique_ptr<QKeyEvent>> typedAhead_;
    QPointer<QWidget> focusBefore_;  // the window took nothing else
    QTimer followOrders_;
    bool ended_ = false;
};

}  // namespace tradeprog
