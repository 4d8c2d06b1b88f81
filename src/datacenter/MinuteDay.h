#pragma once

#include <optional>
#include <span>
#include <vector>

#include "datacenter/SessionAxis.h"

namespace datacenter {

/// Further information on the day of the minutes.
struct TAlignContext {
    bool CompleteDay = false;  // the day is over: its minutes are filled up to the end
    /// The volume before the first minute, if its price is unknown. The line then begins at the first minute.
    std::optional<quint32> VolumeBefore = {};
    /// For a Monday that includes the night session before the weekend: its date, and the end of that
    /// session. Later minutes belong to the Monday itself.
    foundation::TSec1900 TradingDay = 0, JoinEnd = 0;
};

/// A trading day with one record for each minute of its sessions, so that the index of a record gives its
/// minute. Minutes without trades repeat the record before them.
class TMinuteDay {
public:
    TMinuteDay() = default;
    /// `source` is a server's answer, with the header first. The day is filled up to `marketNow`.
    TMinuteDay(const TProductTradeTime& times, std::span<const TMinuteRecord> source,
               foundation::TSec1900 marketNow, const TAlignContext& context = {});

    const std::vector<TMinuteRecord>& Minutes() const { return minutes_; }
    /// The header of the source; zeros if it had none.
    const TMinuteRecord& Header() const { return header_; }
    /// Start time of each minute of the day.
    const std::vector<foundation::TSec1900>& Axis() const { return axis_; }

    /// Stores a new or changed minute and removes those after it. Returns the index of the first record that
    /// changed, -1 if the minute is outside the day.
    int Take(const TMinuteRecord& minute);
    /// Adds the minutes that have passed without a trade, up to `marketNow`. Returns the index of the first
    /// new record, -1 if there is none.
    int FollowClock(foundation::TSec1900 marketNow);

private:
    void MakeAxis(const TProductTradeTime& times, std::span<const TMinuteRecord> records,
                  const TAlignContext& context);
    int SlotOf(foundation::TSec1900 time) const;
    void FillTo(int count);
    int MinutesBegun(foundation::TSec1900 marketNow) const;

    std::vector<foundation::TSec1900> axis_;
    std::vector<qint16> slots_;  // index in `axis_` by minute of the day
    std::vector<TMinuteRecord> minutes_;
    TMinuteRecord header_;
    std::optional<quint32> volumeBefore_;
};

}  // namespace datacenter
