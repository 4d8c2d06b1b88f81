#include "datacenter/MinuteDay.h"

#include <algorithm>

namespace datacenter {

using foundation::Sec1900DayStart;
using foundation::SecondsPerDay;
using foundation::TSec1900;

namespace {

constexpr int MinutesPerDay = 1440;
/// Trades up to this many minutes outside a session extend it.
constexpr int Tolerance = 5;

int MinuteOfDay(TSec1900 time) {
    return int(time % SecondsPerDay / 60);
}

/// The sessions, extended by trades just before or after them.
std::vector<TSessionSpan> UsedSessions(const TProductTradeTime& times,
                                       std::span<const TMinuteRecord> records) {
    const std::vector<TSessionSpan> sessions = TSessionAxis(times).Sessions();
    std::vector<TSessionSpan> used = sessions;
    for (const TMinuteRecord& record : records) {
        const int minute = MinuteOfDay(record.Time);
        for (size_t i = 0; i < sessions.size(); ++i) {
            const int place = minute + Tolerance < sessions[i].Start ? minute + MinutesPerDay : minute;
            if (place < sessions[i].Start - Tolerance || place > sessions[i].Stop + Tolerance) continue;
            used[i].Start = std::min(used[i].Start, place);
            if (place < sessions[i].Stop + Tolerance) used[i].Stop = std::max(used[i].Stop, place);
            break;
        }
    }
    for (size_t i = 1; i < used.size(); ++i) {
        if (sessions[i].Start > sessions[i - 1].Start)
            used[i - 1].Stop = std::min(used[i - 1].Stop, used[i].Start - 1);
    }
    return used;
}

}  // namespace

TMinuteDay::TMinuteDay(const TProductTradeTime& times, std::span<const TMinuteRecord> source,
                       TSec1900 marketNow, const TAlignContext& context)
    : volumeBefore_(context.VolumeBefore) {
    if (!source.empty() && (source.front().Time == 0 || source.front().Last == TMinuteRecord::NoPrice)) {
        if (source.front().Time == 0) header_ = source.front();
        source = source.subspan(1);
    }
    if (source.empty()) return;
    MakeAxis(times, source, context);
    minutes_.reserve(axis_.size());
    for (const TMinuteRecord& record : source) {
        // If there are two records for one minute, the first one counts.
        if (SlotOf(record.Time) >= int(minutes_.size())) Take(record);
    }
    if (minutes_.empty()) return;
    FillTo(context.CompleteDay ? int(axis_.size()) : MinutesBegun(marketNow));
}

int TMinuteDay::MinutesBegun(TSec1900 marketNow) const {
    return int(std::upper_bound(axis_.begin(), axis_.end(), marketNow) - axis_.begin());
}

int TMinuteDay::FollowClock(TSec1900 marketNow) {
    const int held = int(minutes_.size());
    if (held == 0 || MinutesBegun(marketNow) <= held) return -1;
    FillTo(MinutesBegun(marketNow));
    return held;
}

void TMinuteDay::MakeAxis(const TProductTradeTime& times, std::span<const TMinuteRecord> records,
                          const TAlignContext& context) {
    slots_.assign(MinutesPerDay, -1);
    TSec1900 day = Sec1900DayStart(records.front().Time);
    std::vector<TSessionSpan> sessions = UsedSessions(times, records);
    // Over a weekend, only the night session of the coming Monday exists so far.
    if (GetTradingDayOf(times, day) != day && context.TradingDay == 0 && !sessions.empty())
        sessions.resize(1);
    for (const TSessionSpan& session : sessions) {
        for (int minute = session.Start; minute <= session.Stop; ++minute) {
            TSec1900 time = day + TSec1900(minute) * 60;
            if (context.TradingDay != 0 && day < context.TradingDay && time > context.JoinEnd) {
                day = context.TradingDay;
                time = day + TSec1900(minute) * 60;
            }
            // After an evening session, the trading day continues on the next calendar day.
            if (!axis_.empty() && time < axis_.back()) {
                day += SecondsPerDay;
                time += SecondsPerDay;
            }
            if (!axis_.empty() && time == axis_.back()) continue;
            qint16& slot = slots_[size_t(minute % MinutesPerDay)];
            if (slot < 0) slot = qint16(axis_.size());
            axis_.push_back(time);
        }
    }
}

int TMinuteDay::SlotOf(TSec1900 time) const {
    return slots_.empty() ? -1 : slots_[size_t(MinuteOfDay(time))];
}

void TMinuteDay::FillTo(int count) {
    while (int(minutes_.size()) < count) {
        TMinuteRecord record = minutes_.back();
        record.Time = axis_[minutes_.size()];
        record.SignedVolume = 0;
        minutes_.push_back(record);
    }
}

int TMinuteDay::Take(const TMinuteRecord& minute) {
    const int slot = SlotOf(minute.Time);
    if (slot < 0) return -1;
    const int first = std::min(slot, int(minutes_.size()));
    if (minutes_.empty() && slot > 0) {
        // The first trade came later than the first minute. The minutes before it get a record too, so that
        // the line begins at the left edge of the chart.
        TMinuteRecord lead = minute;
        lead.Time = axis_.front();
        lead.Volume = volumeBefore_.value_or(0);
        lead.SignedVolume = 0;
        if (volumeBefore_) lead.Last = TMinuteRecord::NoPrice;
        minutes_.push_back(lead);
    }
    minutes_.resize(size_t(std::min(slot, int(minutes_.size()))));
    FillTo(slot);
    minutes_.push_back(minute);
    minutes_.back().Time = axis_[size_t(slot)];
    return first;
}

}  // namespace datacenter
