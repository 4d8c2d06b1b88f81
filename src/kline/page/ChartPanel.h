#pragma once

#include "kline/BaseGraphic.h"
#include "kline/indicators/JysSummary.h"
#include "kline/page/ChartFlow.h"
#include "kline/page/CursorBoard.h"
#include "kline/page/PageState.h"
#include "kline/page/PracticeControl.h"
#include "kline/page/ReplayControl.h"
#include "kline/page/ToolStrip.h"
#include "pages/LiveWatch.h"
#include "pages/PageInterfaces.h"

namespace kline {

/// The K-line page of a desktop. It joins the chart control with the data behind it (`Flow`), its settings
/// (`State`), and what the user does with it (`ChartCommands.h`).
class TChartPanel : public QWidget,
                    public pages::TPageComponent,
                    public pages::INotification,
                    public pages::ICodeReset {
    Q_OBJECT
public:
    TChartPanel(datacenter::TMarketServices& services, std::shared_ptr<TChartCommons> commons,
                QWidget* parent = nullptr, bool mini = false);
    ~TChartPanel() override;

    datacenter::TMarketServices& Services() { return services_; }
    TXBaseGaphic& Canvas() { return canvas_; }
    TChart& Chart() { return canvas_.Chart; }
    TChartFlow& Flow() { return flow_; }
    TPageState& State() { return state_; }
    bool IsMini() const { return canvas_.Chart.Mini; }

    void SetPeriod(datacenter::EPeriodKind kind, int multiplier);
    /// Code and period as they are now; `force` asks the servers again.
    void Load(bool force = false);
    /// False without a layout of that name.
    bool ApplyLayout(const QString& name);
    /// From a menu: for the active pane, without one for the indicator list.
    void ChooseIndicator(const QString& name, const QString& caption);
    /// For this chart alone.
    void ChooseStyle(const QString& style);
    TReplayControl& Replay() { return replay_; }
    TPracticeControl& Practice() { return practice_; }
    /// After asking, as it may take a while.
    void GoToDay(const QDate& day);
    void ShowCalendar();
    void ShowOptions();
    /// A text that goes by itself.
    void ShowHint(const QPoint& at, const QString& text);

    // After a change of what they depend on.
    void UpdateTimes();
    void UpdateStyle();
    void AxisSideChanged() { board_.PlaceAnew(); }
    void UpdateCountdown();
    void UpdatePeriodStrip();
    /// Keeps the number of visible bars for the code and period.
    /// The user's answer to what the mouse wheel is for: another code, or zooming.
    void SetWheelForCode(bool on);
    void StoreView();
    void Redraw();

    QList<datacenter::TQuoteCode> GetCodes() override;
    void SetCode(const datacenter::TQuoteCode& code) override;
    datacenter::TQuoteCode GetCode() override { return code_; }
    void OnRealHQ(const datacenter::TDailyHQ& change) override;
    void OnQuotesUpdated() override;
    void OnHisData(const datacenter::THisEventParam& answer) override;
    void LoadSettings(QDomElement node) override;
    void Reload() override;
    void SaveSettings(QDomElement node) override;
    void SetStyle(const QString& style) override;
    QString GetStyleFile() override { return state_.Style; }
    void SetActive(bool active) override;
    void SetUseSelfCode(bool on) override;

    qintptr Notify(QObject* sender, int code, quintptr data, quintptr param) override;
    QString GetCaption() override;
    void CodeReset(const datacenter::TQuoteCode& code) override;

protected:
    void resizeEvent(QResizeEvent* event) override;
    /// Who goes to another page has left practice, replay and drawing tools.
    void hideEvent(QHideEvent* event) override;

private:
    void ConnectChart();
    void ConnectMainWindow();
    void ChartZoomed();
    void ToggleSeries(TSubGraphic& pane, controls::TSeries& series);
    void ShowNextIndicator(const TSubGraphic& pane);
    bool TakeEscape();
    /// The catalogue has changed an indicator, and maybe its name.
    void TakeIndicator(const QString& before, const QString& now);
    void TellMissing(const QString& indicator);
    /// What the user made of the shown panes goes into their layout.
    void KeepPanes();
    bool ShowLayout(const QString& name);
    /// Under which the period keeps panes of its own; empty: it has none.
    QString PeriodPanes() const;
    void ShowPeriodPanes();
    void ReadSettings(const QDomElement& page, int layoutNumber);
    QString CodeCaption(const datacenter::TQuoteCode& code) const;
    TChartCommons& Common() const { return *canvas_.Chart.Common; }
    void ShowTitle();
    int StoredView() const;

    datacenter::TMarketServices& services_;
    TXBaseGaphic canvas_{this};
    TChartFlow flow_;
    TReplayControl replay_;
    TPracticeControl practice_{*this};
    TJYSALLKline summary_;
    pages::TLiveWatch live_;
    TCursorBoard board_;
    TPageState state_;
    std::unique_ptr<TToolStrip> tools_;
    QTimer countdown_;
    datacenter::TQuoteCode code_;
    QStringList missing_;  // indicators that the user has not been told about
};

}  // namespace kline
