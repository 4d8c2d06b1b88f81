#pragma once

#include <QTimer>

#include "intraday/board/MinuteBoard.h"
#include "intraday/chart/DailyChart.h"
#include "intraday/chart/SlotGraphic.h"
#include "intraday/page/DailyView.h"
#include "pages/LiveWatch.h"
#include "pages/PageInterfaces.h"

class QMenu;

namespace intraday {

using TDailyGraphic = TGraphicOf<TDailyChart>;

/// The page "分时走势": the minutes of a code's trading day, with the value window and the menu. With `mini`,
/// the small page "分时小图".
class TDailyPanel : public QWidget,
                    public pages::TPageComponent,
                    public pages::INotification,
                    public pages::ICodeReset {
public:
    explicit TDailyPanel(datacenter::TMarketServices& services, QWidget* parent = nullptr, bool mini = false);
    ~TDailyPanel() override;

    QList<datacenter::TQuoteCode> GetCodes() override;
    void SetCode(const datacenter::TQuoteCode& code) override;
    datacenter::TQuoteCode GetCode() override { return view_.Code(); }
    void OnRealHQ(const datacenter::TDailyHQ& change) override;
    void OnQuotesUpdated() override;
    void OnHisData(const datacenter::THisEventParam& answer) override;
    void LoadSettings(QDomElement node) override;
    void Reload() override { ShowCode(view_.Code()); }
    void SaveSettings(QDomElement node) override;
    void SetStyle(const QString& style) override;
    QString GetStyleFile() override { return styleFile_; }
    void SetActive(bool active) override;
    void SetUseSelfCode(bool on) override;
    bool GetUseSelfCode() override { return chart_.Chart.OwnCode; }

    qintptr Notify(QObject* sender, int code, quintptr data, quintptr param) override;
    QString GetCaption() override;
    void CodeReset(const datacenter::TQuoteCode& code) override;

    TDailyGraphic& Graphic() { return chart_; }
    TDailyView& View() { return view_; }
    /// Fills the menu of the right mouse button.
    void FillMenu(QMenu& menu);

protected:
    void resizeEvent(QResizeEvent* event) override;

private:
    void ConnectChart();
    void ShowCode(const datacenter::TQuoteCode& code, foundation::TSec1900 day = 0);
    void ShowAgain(bool ask = true);
    void ShowCursorValues(bool compared, int slot);
    void ToggleMaximized();
    void ChooseCode();
    void ChooseCompared();
    void EndCompare();
    /// Brings the other code to the front, also in the value window and in the lines of the order book.
    void ToggleCompare();
    bool TakeEscape();
    void ChooseDay();
    void AskBasePrice();
    void ConfirmBasePrice(double price);
    void FillIndicators(QMenu& menu);
    void ToggleSeries(TDailySubGraphic& pane, TDailySeries& series);
    void LoadBoard();
    /// Leaves room for the value window, so that it covers nothing.
    void KeepRoom();

    datacenter::TMarketServices& services_;
    TDailyGraphic chart_;
    TDailyView view_;
    TDailyEGHintForm board_;
    pages::TLiveWatch live_;
    QTimer repaint_;  // delays repaints, so that many changes cost one
    QTimer clock_;
    const bool mini_;
    bool boardPlaced_ = false;
    int boardSlot_ = 0;          // the minute in the value window, also while the mouse is outside the chart
    bool useLocalCode_ = false;  // the page begins with the code in its settings
    bool hadCaption_ = true;     // whether the title was shown before a comparison, which needs it
    QString style_;              // name of the style applied last, or the one in the settings
    QString savedStyle_;         // style for which the loaded settings were saved
    QString styleFile_;
};

class TMiniDailyPanel : public TDailyPanel {
public:
    explicit TMiniDailyPanel(datacenter::TMarketServices& services, QWidget* parent = nullptr)
        : TDailyPanel(services, parent, true) {}
};

}  // namespace intraday
