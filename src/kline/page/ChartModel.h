#pragma once

#include "feeds/BarFeed.h"
#include "kline/Chart.h"
#include "kline/indicators/DataCA.h"
#include "kline/page/PaneLayouts.h"

#include <QElapsedTimer>
#include <QTimer>

#include <unordered_map>

namespace kline {

/// Loads and updates the data of a K-line chart: the bars of its code, of a compared code and of those that
/// indicators read, and the indicators of its panes.
///
/// The page passes quotes and history on to it.
class TChartModel : public QObject, public IChartHost {
    Q_OBJECT
public:
    TChartModel(const datacenter::TMarketServices& services, TChart& chart, QObject* parent = nullptr);
    ~TChartModel() override;

    /// Shows another code or period. Loaded bars are used again unless `force` is set. If nothing changes,
    /// the chart isn't scrolled either.
    void Show(const datacenter::TDataID& id, bool force = false);
    /// Loads the bars of the code again, as at the beginning of a day. The old ones stay visible until then,
    /// and the scroll position, a replay and practice trading are kept.
    void Renew(const datacenter::TQuoteCode& code);
    const datacenter::TDataID& Id() const { return main_.Id(); }
    const feeds::TBarFeed& MainBars() const { return main_; }
    TDataCA& Indicators() { return indicators_; }
    /// Every code whose quotes the chart follows.
    QList<datacenter::TQuoteCode> GetCodes() const;

    /// Bars that a newly loaded chart shows.
    int DisplayCount = 120;
    /// Sets their number, and shows as many of the present chart.
    void ShowBars(int count);
    /// Seconds to add to the bars' times for the time zone that the user has chosen.
    int TimeShift = 0;

    // Panes.
    void SetPanes(const TPaneLayout& panes);
    TPaneLayout GetPanes() const;
    void SetPaneIndicator(int pane, const QString& name);
    /// To be called after a change of the catalogue.
    void ReloadIndicators();
    void Recalculate();

    // A second code over the main one.
    void StartCompare(const datacenter::TQuoteCode& code);
    void StopCompare();
    bool Compares() const { return !compared_.Id().Code.IsEmpty(); }
    const datacenter::TQuoteCode& ComparedCode() const { return compared_.Id().Code; }
    /// The one of both codes that is drawn on top.
    const datacenter::TQuoteCode& CodeInView() const;
    void SetSharedScale(bool on);
    /// Side of the value axis when no code is compared. Two codes use both sides.
    int AxisSide() const { return Compares() ? axisSideBefore_ : chart_.AxisSide; }
    void SetAxisSide(int side) { (Compares() ? axisSideBefore_ : chart_.AxisSide) = side; }

    /// Loads the bars back to this day, and scrolls to it. `DayReached` follows.
    void GoToDay(quint32 day);

    /// Shows these bars instead of live ones until `EndReplay`.
    void StartReplay(std::vector<datacenter::TKLineBar> bars);
    void Replay(std::vector<datacenter::TKLineBar> bars);
    void EndReplay();
    bool IsReplaying() const { return isReplaying_; }

    /// While practice trading is on, the chart ignores live bars and takes those that the user projects.
    void SetPractice(bool on);

    void TakeHistory(const datacenter::THisEventParam& answer);
    void TakeQuote(const datacenter::TDailyHQ& change);
    void QuotesUpdated();

    TChartBars GetBars(bool compared) const override;
    int RequestMoreBars(int count) override { return main_.RequestOlder(count); }
    void ProjectedBarChanged() override;

Q_SIGNALS:
    /// The first bars for a code and period are shown, or there are none.
    void Loaded();
    /// The chart has to be repainted.
    void Changed();
    void DayReached(bool found);
    /// Another code is compared, or none any more.
    void ComparedChanged();
    /// The catalogue has no such indicator. The pane shows its first one instead.
    void IndicatorMissing(const QString& name);

private:
    void SetBars(const datacenter::TQuoteCode& code, std::span<const datacenter::TKLineBar> bars);
    void TakeMain();
    void TakeOlderForPractice();
    void TakeCompared();
    void AlignCompared();
    void TakeSource(const feeds::TBarFeed& feed);
    /// Shows live changes, at most once a second.
    void RedrawLater();
    void RedrawLive();
    void ClearSeries();
    void ShowNewest();
    void KeepAllInView(int before);
    void LoadOrReplace(TSubGraphic& pane, QString name);
    /// Loads another code as far back as the main one.
    void ReachBackWithMain(feeds::TBarFeed& feed);
    /// Time of the newest bar; 0 without bars.
    quint32 NewestTime() const;
    /// If the user looks at older bars, keeps them visible although new ones have come after `newest`.
    void KeepView(quint32 newest);
    void CalculatePane(TSubGraphic& pane);
    /// Evaluates the user's trade models with the current bars, if they are switched on.
    void RunTradeModels();
    void MakeOverlayPane(TSubGraphic& pane);
    void MarkSignalPanes();
    void FollowSources();
    void Repaint();

    datacenter::TMarketServices services_;
    TChart& chart_;
    TDataCA indicators_;
    feeds::TBarFeed main_, compared_;
    std::unordered_map<datacenter::TQuoteCode, std::unique_ptr<feeds::TBarFeed>> sources_;
    bool isReplaying_ = false;
    bool isRenewing_ = false;                          // the main code's bars are being loaded again
    std::vector<datacenter::TKLineBar> practiceBars_;  // without the one that is being edited
    quint32 practiceBegin_ = 0;                        // time of the newest bar when practice began
    std::vector<int> projected_;                       // numbers of the projected bars, from the newest
    bool sharedScale_ = false;
    int axisSideBefore_ = 0;  // from before two codes were compared
    std::optional<quint32> wantedDay_;
    bool modelsWait_ = false;
    QTimer redraw_;
    QElapsedTimer lastDraw_;
};

}  // namespace kline
