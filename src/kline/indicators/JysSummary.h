#pragma once

#include "feeds/BarFeed.h"
#include "kline/indicators/TradingSignals.h"

#include <QTimer>

#include <array>

namespace kline {

/// The trading signals of one code over thirteen periods at once, from one minute to one week, as the texts
/// of the period strip. Loads and keeps bars of its own; the chart page that shows the strip feeds it.
class TJYSALLKline : public QObject {
    Q_OBJECT
public:
    static constexpr int PeriodCount = 13;
    using TTexts = std::array<QString, PeriodCount>;

    explicit TJYSALLKline(const datacenter::TMarketServices& services, QObject* parent = nullptr);

    /// Switching on loads the code.
    void SetActive(bool active);
    bool IsActive() const { return isActive_; }
    /// Loads when another code comes while the strip is on. A new period ends the cursor mode.
    void SetChart(const datacenter::TQuoteCode& code, datacenter::EPeriodKind kind, int multiplier);
    /// Starts the loading anew, as the strip's refresh picture does.
    void Reload();

    /// What the page hears; other codes are left alone.
    void TakeQuote(const datacenter::TDailyHQ& change);
    void TakeHistory(const datacenter::THisEventParam& answer);
    void QuotesUpdated();

    /// Cursor mode: the texts hold for a bar of the chart that has `barsAfter` newer ones; 0 ends it.
    void SetCursor(int barsAfter, quint32 time);

    const TTexts& PeriodTexts() const { return texts_; }
    /// Periods above it are shown greyed.
    int MaxPeriodIndex() const;

    /// Bars that the chart shows; sets how much the first loading asks for.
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
    QTimer recompute_;  // runs from a live change on, so that a burst costs one computation
    int cursorOffset_ = 0;
    quint32 cursorTime_ = 0;
    bool isActive_ = false;
};

}  // namespace kline
