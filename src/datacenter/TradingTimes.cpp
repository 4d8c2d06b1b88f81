#include "datacenter/TradingTimes.h"

#include <algorithm>
#include <limits>

namespace datacenter {

using foundation::Sec1900DayStart;
using foundation::Sec1900ToDayNumber;
using foundation::SecondsPerDay;
using foundation::TSec1900;

namespace {

std::array<bool, 7> TradingWeekdays(const TProductTradeTime& times) {
    std::array<bool, 7> on{true, true, true, true, true, false, false};
    if (times.TradeDays[0] > 0) {
        for (size_t day = 0; day < on.size(); ++day)
            on[day] = on[day] || times.TradeDays[day] == 1;
    } else if (times.WeekendTrade) {
        on.fill(true);
    }
    return on;
}

quint32 MonthNumber(TSec1900 time) {
    const int date = foundation::Sec1900ToYmd(time);
    return static_cast<quint32>(date / 10000 * 12 + date / 100 % 100 - 1);
}

/// At least 1, and nothing that could overflow: no bar within a day is longer than the day.
quint32 Multiplier(const TDataID& id) {
    return static_cast<quint32>(std::clamp<qint32>(id.Multiplier, 1, SecondsPerDay));
}

int MinuteOfDay(TSec1900 time) {
    return static_cast<int>(time % SecondsPerDay / 60);
}

/// Numbers the minutes of a day's sessions in a row and finds them back on the clock.
class TSessionMinutes {
public:
    explicit TSessionMinutes(const TProductTradeTime& times) : times_(times) {}

    bool IsEmpty() const {
        return std::none_of(times_.Sessions.begin(), times_.Sessions.end(),
                            [](const auto& session) { return session.Start < session.Stop; });
    }
    /// A minute outside the sessions counts as the nearest session minute before it.
    int NumberOf(int minute) const {
        int number = 0, nearest = -1, before = 0;
        for (const auto& session : times_.Sessions) {
            if (session.Start >= session.Stop) continue;
            const int inside = std::min<int>(minute, session.Stop - 1);
            if (minute >= session.Start && inside > nearest) {
                nearest = inside;
                number = before + inside - session.Start;
            }
            before += session.Stop - session.Start;
        }
        return number;
    }
    int MinuteOf(int number) const {
        for (const auto& session : times_.Sessions) {
            const int length = std::max(0, session.Stop - session.Start);
            if (number < length) return session.Start + number;
            number -= length;
        }
        return 0;
    }

private:
    const TProductTradeTime& times_;
};

qint32 Saturated(qint64 value) {
    return static_cast<qint32>(
        std::clamp<qint64>(value, std::numeric_limits<qint32>::min(), std::numeric_limits<qint32>::max()));
}

}  // namespace

bool IsTradeWeekday(const TProductTradeTime& times, TSec1900 time) {
    return times.WeekendTrade || foundation::DayOfWeek(time) <= 5;
}

TSec1900 AdjustToTradingDay(const TProductTradeTime& times, TSec1900 time, int step) {
    const std::array<bool, 7> on = TradingWeekdays(times);
    TSec1900 day = Sec1900DayStart(time);
    while (!on[foundation::DayOfWeek(day) - 1])
        day = step < 0 ? day + SecondsPerDay : day - SecondsPerDay;
    return day;
}

TSec1900 GetTradingDayStart(const TCodeHandler& codes, const TQuoteCode& code, TSec1900 time) {
    TProductTradeTime times;
    codes.GetProductTradeTime(code, times);
    return AdjustToTradingDay(times, time ? time : codes.ToLocalTime(code, foundation::PcNow()), 1);
}

TSec1900 GetNoticeTime(const TCodeHandler& codes, const TDailyHQ& notice) {
    const TSec1900 now = foundation::PcNow();
    TSec1900 time = Sec1900DayStart(now) + notice.Hour * 3600u + notice.Minute * 60u + notice.Second;
    // A notice from just before midnight may be read just after it, and the other way round.
    if (time > now + SecondsPerDay / 2) time -= SecondsPerDay;
    if (time + SecondsPerDay / 2 < now) time += SecondsPerDay;
    return codes.ToLocalTime(notice.Code, time);
}

bool IsSameKLinePeriod(const TDataID& id, TSec1900 a, TSec1900 b) {
    const quint32 multiplier = Multiplier(id);
    const bool sameDay = Sec1900ToDayNumber(a) == Sec1900ToDayNumber(b);
    const auto sameStep = [&](quint32 seconds) {
        return sameDay && a % SecondsPerDay / seconds == b % SecondsPerDay / seconds;
    };
    switch (id.Kind) {
        case EPeriodKind::Ticks:
            return sameStep(multiplier);
        case EPeriodKind::Minutes:
            return sameStep(60);
        case EPeriodKind::MinuteBars:
            return sameStep(60 * multiplier);
        case EPeriodKind::FiveMinuteBars:
            return sameStep(300 * multiplier);
        case EPeriodKind::Day:
            return sameDay;
        // Day 0 was a Monday.
        case EPeriodKind::Week:
            return Sec1900ToDayNumber(a) / 7 == Sec1900ToDayNumber(b) / 7;
        case EPeriodKind::Month:
            return MonthNumber(a) / multiplier == MonthNumber(b) / multiplier;
        case EPeriodKind::Year:
            return MonthNumber(a) / 12 == MonthNumber(b) / 12;
        case EPeriodKind::News:
        case EPeriodKind::Nothing:
            break;
    }
    return false;
}

TBarMatch IsSameKLineBar(const TCodeHandler& codes, const TDataID& id, TSec1900 a, TSec1900 b) {
    const quint32 multiplier = Multiplier(id);
    if (id.Kind != EPeriodKind::MinuteBars && id.Kind != EPeriodKind::FiveMinuteBars) {
        const TSec1900 start = id.Kind == EPeriodKind::Ticks     ? b - b % SecondsPerDay % multiplier
                               : id.Kind == EPeriodKind::Minutes ? b - b % 60
                                                                 : Sec1900DayStart(b);
        return {IsSameKLinePeriod(id, a, b), start};
    }

    const int length = static_cast<int>(multiplier * (id.Kind == EPeriodKind::MinuteBars ? 1 : 5));
    TProductTradeTime times;
    codes.GetProductTradeTime(id.Code, times);
    const TSessionMinutes sessions(times);
    if (sessions.IsEmpty())
        return {IsSameKLinePeriod(id, a, b), b - b % SecondsPerDay % (static_cast<quint32>(length) * 60)};

    const int barA = sessions.NumberOf(MinuteOfDay(a)) / length;
    const int barB = sessions.NumberOf(MinuteOfDay(b)) / length;
    return {Sec1900ToDayNumber(a) == Sec1900ToDayNumber(b) && barA == barB,
            Sec1900DayStart(b) + static_cast<quint32>(sessions.MinuteOf(barB * length)) * 60};
}

void UpdateLastKLineBar(const TCodeHandler& codes, const TQuotePrices& prices, std::vector<TKLineBar>& bars,
                        const TDataID& id, const TDailyHQ& notice, qint32& previousAmount) {
    const TQuoteRecord* quote = prices.GetQuoteRecord(id.Code);
    if (!quote) return;
    const TSec1900 time = GetNoticeTime(codes, notice);
    const qint32 last = quote->Last;
    if (bars.empty() || !IsSameKLinePeriod(id, bars.back().Time, time)) {
        TKLineBar bar;
        bar.Time = time;
        bar.Open = bar.High = bar.Low = bar.Close = bar.Average = last;
        bar.OpenInterest = quote->OpenInterest;
        bar.Volume = quote->LastVolume;
        bar.Amount = Saturated(qint64(last) * quote->LastVolume);
        bars.push_back(bar);
        return;
    }

    TKLineBar& bar = bars.back();
    bar.High = std::max(bar.High, last);
    bar.Low = std::min(bar.Low, last);
    bar.Close = last;
    bar.OpenInterest = quote->OpenInterest;
    const auto volume = static_cast<quint32>(notice.Value);
    if (notice.Field == FieldVolume && volume >= quote->Volume && volume > bar.Volume) {
        bar.Volume += quote->LastVolume;
        bar.Amount = Saturated(qint64(bar.Amount) + quote->Amount - previousAmount);
        previousAmount = quote->Amount;
    }
    bar.Average = static_cast<qint32>((qint64(bar.Open) + bar.High + bar.Low + bar.Close) / 4);
}

void AddPriceStat(std::vector<TPriceStatRow>& rows, qint32 price, qint32 volume, qint32 openInterestChange,
                  int side) {
    const qint32 change = openInterestChange > volume    ? volume
                          : openInterestChange < -volume ? -volume
                                                         : openInterestChange;
    const qint32 share = side == 0 ? volume : side == 2 ? volume / 2 : 0;
    auto row =
        std::find_if(rows.begin(), rows.end(), [price](const auto& item) { return item.Price == price; });
    if (row == rows.end()) row = rows.insert(row, {price, 0, 0, 0});
    row->Volume += volume;
    row->OpenInterestChange += change;
    row->Share += share;
}

}  // namespace datacenter
