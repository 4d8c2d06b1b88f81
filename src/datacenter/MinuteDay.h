#pragma once

#include <optional>
#include <span>
#include <vector>

#include "datacenter/SessionAxis.h"

namespace datacenter {

/// What a caller knows about the day of its minutes.
struct TAlignContext {
    bool CompleteDay = false;  // no minute will follow: the day is filled up to its end
    /// Of what was before the first minute only the volume is known: the line begins there.
    std::optional<quint32> VolumeBefore = {};
    /// A Monday with the night session from before the weekend: minutes after `JoinEnd` belong to it.
    foundation::TSec1900 TradingDay = 0, JoinEnd = 0;
};

/// A trading day with one record for each minute of its sessions, so that a record's place is its minute.
/// Minutes without trades repeat the one before.
class TMinuteDay {
public:
    TMinuteDay() = default;
    /// `source` as a server answers it, header first. The day is filled up to `marketNow`.
    TMinuteDay(const TProductTradeTime& times, std::span<const TMinuteRecord> source,
               foundation::TSec1900 marketNow, const TAlignContext& context = {});

    const std::vector<TMinuteRecord>& Minutes() const { return minutes_; }
    /// The first record of the source; zeros when it had no header.
    const TMinuteRecord& Header() const { return header_; }
    /// Start of each minute of the day.
    const std::vector<foundation::TSec1900>& Axis() const { return axis_; }

    /// Puts a new or changed minute in its place; what stood there or later is gone. The answer is the first
    /// slot that changed, -1 when the minute lies outside the day.
    int Take(const TMinuteRecord& minute);
    /// Minutes may pass without a trade: the day reaches up to `marketNow` as if it was made then. Answers as
    /// Take.
    int FollowClock(foundation::TSec1900 marketNow);

private:
    void MakeAxis(const TProductTradeTime& times, std::span<const TMinuteRecord> records,
                  const TAlignContext& context);
    int SlotOf(foundation::TSec1900 time) const;
    void FillTo(int count);
    int MinutesBegun(foundation::TSec1900 marketNow) const;

    std::vector<foundation::TSec1900> axis_;
    std::vector<qint16> slots_;  // by minute of the day
    std::vector<TMinuteRecord> minutes_;
    TMinuteRecord header_;
    std::optional<quint32> volumeBefore_;
};

}  // namespace datacenter
