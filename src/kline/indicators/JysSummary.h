#pragma once

#include "feeds/BarFeed.h"
#include "kline/indicators/TradingSignals.h"

#include <QTimer>

#include <array>

namespace kline {

/// The trading signals of one code over thirteen periods at once, from one minute to one week, as the texts
/// of the period strip. Loads its own bars; the chart page passes quotes and history on to it.
class TJYSALLKline : public QObject {
    Q_OBJECT
public:
    static constexpr int PeriodCount = 13;
    using TTexts = std::array<QString, PeriodCount>;

    explicit TJYSALLKline(const datacenter::TMarketServices& services, QObject* parent = nullptr);

    /// Switching on loads the code.
    void SetActive(bool active);
    bool IsActive() const { return isActive_; }
    /// Loads another code if the strip is on. Another code or period ends the cursor mode.
    void SetChart(const datacenter::TQuoteCode& code, datacenter::EPeriodKind kind, int multiplier);
    /// Loads everything again, as for the strip's refresh button.
    void Reload();

    /// For all quotes and history that the page gets; those of other codes are ignored.
    void TakeQuote(const datacenter::TDailyHQ& change);
    void TakeHistory(const datacenter::THisEventParam& answer);
    void QuotesUpdated();

    /// Cursor mode: the texts apply to the chart's bar at `time`, with `barsAfter` newer ones; 0 ends it.
    void SetCursor(int barsAfter, quint32 time);

    const TTexts& PeriodTexts() const { return texts_; }
    /// Periods with a higher index are shown grey.
    int MaxPeriodIndex() const;

    /// The number of bars that the chart shows; the size of the first load depends on it.
    int BarUnit = 40;

Q_SIGNALS:
    /// The texts changed.
    void Updated();

private:
    struct TPeriod {
        datacenter::TFoldedBars Bars;
        TSignalBlock Signals;
        bool IsReady = false;
    };

    void FoldPeriods(int feed, bool onlyEnd);
    void ComputeTexts();
    QString TextOf(int period);
    int BarsAfterCursor(int period) const;

    datacenter::TMarketServices services_;
    datacenter::TQuoteCode code_;
    datacenter::EPeriodKind chartKind_ = datacenter::EPeriodKind::Day;
    int chartMultiplier_ = 1;
    std::array<feeds::TBarFeed*, 3> feeds_;  // minutes, five minutes, days
    std::array<TPeriod, PeriodCount> periods_;
    TTexts texts_;
    QTimer recompute_;  // started by a live change, so that many changes cost one computation
    int cursorOffset_ = 0;
    quint32 cursorTime_ = 0;
    bool isActive_ = false;
};

}  // namespace kline
