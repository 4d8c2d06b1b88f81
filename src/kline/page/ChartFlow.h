#pragma once

#include "feeds/BarFeed.h"
#include "kline/Chart.h"
#include "kline/indicators/DataCA.h"
#include "kline/page/PaneLayouts.h"

#include <QElapsedTimer>
#include <QTimer>

#include <unordered_map>

namespace kline {

/// What a K-line chart shows, without its window: the bars of its code, of a code that it is compared with
/// and of those that indicators read, and the indicators of its panes over them.
///
/// Its page passes on what it hears of the market.
class TChartFlow : public QObject, public IChartHost {
    Q_OBJECT
public:
    TChartFlow(const datacenter::TMarketServices& services, TChart& chart, QObject* parent = nullptr);
    ~TChartFlow() override;

    /// Another code or period. Held bars are used again unless `force` is set. What is shown already stays as
    /// it is, with the place that the user has scrolled to.
    void Show(const datacenter::TDataID& id, bool force = false);
    /// The bars of the code are fetched anew, as at the beginning of a day. What is shown stays until they
    /// are there, and the user's place, a replay and a practice stay altogether.
    void Renew(const datacenter::TQuoteCode& code);
    const datacenter::TDataID& Id() const { return main_.Id(); }
    const feeds::TBarFeed& MainBars() const { return main_; }
    TDataCA& Indicators() { return indicators_; }
    /// Every code whose quotes the chart follows.
    QList<datacenter::TQuoteCode> GetCodes() const;

    /// Bars that a newly loaded chart shows.
    int DisplayCount = 120;
    /// Seconds from the clock of the bars to the one that the user wants to see.
    int TimeShift = 0;

    // Panes.
    void SetPanes(const TPaneLayout& panes);
    TPaneLayout GetPanes() const;
    void SetPaneIndicator(int pane, const QString& name);
    /// After a change of the catalogue.
    void ReloadIndicators();
    void Recalculate();

    // A second code over the main one.
    void StartCompare(const datacenter::TQuoteCode& code);
    void StopCompare();
    bool Compares() const { return !compared_.Id().Code.IsEmpty(); }
    const datacenter::TQuoteCode& ComparedCode() const { return compared_.Id().Code; }
    /// Of the two, the one that lies on top.
    const datacenter::TQuoteCode& CodeInView() const;
    void SetSharedScale(bool on);
    /// Of the main code alone: two codes take both sides.
    int AxisSide() const { return Compares() ? axisSideBefore_ : chart_.AxisSide; }
    void SetAxisSide(int side) { (Compares() ? axisSideBefore_ : chart_.AxisSide) = side; }

    /// Scrolls to the day, and loads so far back. `DayReached` follows.
    void GoToDay(quint32 day);

    /// Shows these bars and leaves the market alone until `EndReplay`.
    void StartReplay(std::vector<datacenter::TKLineBar> bars);
    void Replay(std::vector<datacenter::TKLineBar> bars);
    void EndReplay();
    bool IsReplaying() const { return isReplaying_; }

    /// On: the chart keeps its bars and takes those that the user projects. Off: it follows the market again.
    void SetPractice(bool on);

    void TakeHistory(const datacenter::THisEventParam& answer);
    void TakeQuote(const datacenter::TDailyHQ& change);
    void QuotesUpdated();

    TChartBars GetBars(bool compared) const override;
    int RequestMoreBars(int count) override { return main_.RequestOlder(count); }
    void ProjectedBarChanged() override;

Q_SIGNALS:
    /// The first answer for a code and period has been shown; without bars there are none.
    void Loaded();
    /// The picture is out of date.
    void Changed();
    void DayReached(bool found);
    /// Another code is compared, or none.
    void ComparedChanged();
    /// The catalogue has no such indicator; its first one stands in the pane.
    void IndicatorMissing(const QString& name);

private:
    int Decimals(const datacenter::TQuoteCode& code) const;
    void TakeMain();
    void TakeOlderForPractice();
    void TakeCompared();
    /// Where the compared code's older bars are still to come nothing is shown of it.
    void AlignCompared();
    void TakeSource(const feeds::TBarFeed& feed);
    /// At most once a second.
    void RedrawLater();
    void RedrawLive();
    void ClearSeries();
    void ShowNewest();
    void KeepAllInView(int before);
    void LoadOrReplace(TSubGraphic& pane, QString name);
    /// Other codes are wanted as far back as the main one.
    void ReachBackWithMain(feeds::TBarFeed& feed);
    /// Of the newest bar; 0 without any.
    quint32 NewestTime() const;
    /// Who looks at older bars keeps them in view when others have come since that newest one.
    void KeepView(quint32 newest);
    void CalculatePane(TSubGraphic& pane);
    /// The user's models over the bars of now, when they are switched on.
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
    bool isRenewing_ = false;                          // the main code's bars
    std::vector<datacenter::TKLineBar> practiceBars_;  // without the one that is being edited
    quint32 practiceBegin_ = 0;                        // the newest bar then
    std::vector<int> projected_;                       // of the practice bars, counted from the newest
    bool sharedScale_ = false;
    int axisSideBefore_ = 0;  // while two codes are compared
    std::optional<quint32> wantedDay_;
    bool modelsWait_ = false;
    QTimer redraw_;
    QElapsedTimer lastDraw_;
};

}  // namespace kline
