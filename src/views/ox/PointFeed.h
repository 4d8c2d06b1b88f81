#pragma once

#include "feeds/BarFeed.h"
#include "feeds/DayFeed.h"
#include "views/ox/Boxes.h"

namespace views {

enum class EOXSource { Ticks, Minutes, Bars };

/// The prices of a point-and-figure chart, oldest first: ticks or minutes day by day into the past, or bars
/// of an hour.
class TPointFeed : public QObject {
    Q_OBJECT
public:
    TPointFeed(const datacenter::TMarketServices& services, QObject* parent = nullptr);

    /// Of the same code and source, what is there stays, and only the newest is asked for.
    void Load(const datacenter::TQuoteCode& code, EOXSource source);
    /// Asks the server again for everything, also for what this computer keeps.
    void Refresh();
    void Clear();
    /// One day, or some bars, further back; `Changed` follows. Days without trade are passed over.
    void LoadOlder();
    bool HasOlder() const { return hasOlder_; }
    bool IsLoading() const;

    const std::vector<TOXPoint>& Points() const { return points_; }

    void TakeHistory(const datacenter::THisEventParam& answer);
    void TakeQuote(const datacenter::TDailyHQ& change);
    void QuotesUpdated();

Q_SIGNALS:
    /// All points, or those in front.
    void Changed();
    /// Points from that place on, the last one of before included when it has not ended.
    void Grown(int from);

private:
    void TakeToday();
    void TakeOlder();
    void TakeBars();
    /// Puts the newest ones in place of those from there on.
    void Follow(size_t from, const std::vector<TOXPoint>& newest);
    feeds::TDayFeed& Today() { return source_ == EOXSource::Ticks ? ticks_ : minutes_; }
    feeds::TDayFeed& Older() { return source_ == EOXSource::Ticks ? olderTicks_ : olderMinutes_; }

    EOXSource source_ = EOXSource::Bars;
    feeds::TBarFeed bars_;
    feeds::TDayFeed ticks_, minutes_, olderTicks_, olderMinutes_;
    std::vector<TOXPoint> points_;
    size_t newestStart_ = 0;  // of today's points, or of the bars that the feed holds
    foundation::TSec1900 today_ = 0;
    foundation::TSec1900 dayBefore_ = 0;  // the next one further back
    bool isAnew_ = false;                 // the next answer takes the place of everything
    int emptyDays_ = 0;
    bool hasOlder_ = false;
};

}  // namespace views
