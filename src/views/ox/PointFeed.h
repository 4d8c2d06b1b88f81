#pragma once

#include "feeds/BarFeed.h"
#include "feeds/DayFeed.h"
#include "views/ox/Boxes.h"

namespace views {

enum class EOXSource { Ticks, Minutes, Bars };

/// Loads the prices for a point-and-figure chart, oldest first: ticks or minutes, one day after the other
/// into the past, or hourly bars.
class TPointFeed : public QObject {
    Q_OBJECT
public:
    TPointFeed(const datacenter::TMarketServices& services, QObject* parent = nullptr);

    /// If code and source are the same as before, the prices stay, and only the newest are requested.
    void Load(const datacenter::TQuoteCode& code, EOXSource source);
    /// Loads everything again from the server, also what is stored on this computer.
    void Refresh();
    void Clear();
    /// Loads one more day, or some more bars, further back; `Changed` follows. Skips days without trades.
    void LoadOlder();
    bool HasOlder() const { return hasOlder_; }
    bool IsLoading() const;

    const std::vector<TOXPoint>& Points() const { return points_; }

    void TakeHistory(const datacenter::THisEventParam& answer);
    void TakeQuote(const datacenter::TDailyHQ& change);
    void QuotesUpdated();

Q_SIGNALS:
    /// All points are new, or older ones were added.
    void Changed();
    /// The points from this index on are new or have changed.
    void Grown(int from);

private:
    void TakeToday();
    void TakeOlder();
    void TakeBars();
    /// Replaces the points from this index on.
    void Follow(size_t from, const std::vector<TOXPoint>& newest);
    feeds::TDayFeed& Today() { return source_ == EOXSource::Ticks ? ticks_ : minutes_; }
    feeds::TDayFeed& Older() { return source_ == EOXSource::Ticks ? olderTicks_ : olderMinutes_; }

    EOXSource source_ = EOXSource::Bars;
    feeds::TBarFeed bars_;
    feeds::TDayFeed ticks_, minutes_, olderTicks_, olderMinutes_;
    std::vector<TOXPoint> points_;
    size_t newestStart_ = 0;  // index of today's first point, or of the first bar in `bars_`
    foundation::TSec1900 today_ = 0;
    foundation::TSec1900 dayBefore_ = 0;  // next day to load, further back
    bool isAnew_ = false;                 // the next answer replaces all points
    int emptyDays_ = 0;
    bool hasOlder_ = false;
};

}  // namespace views
