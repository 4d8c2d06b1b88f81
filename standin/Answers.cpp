#include "standin/Answers.h"

#include <algorithm>

#include "datacenter/RecordRange.h"

namespace standin {

using datacenter::EPeriodKind;
using datacenter::THisRequest;
using datacenter::TNewsItem;
using datacenter::TRecordRange;

namespace {

constexpr int NewsKept = 120;
constexpr int NewsCategories = 25;
constexpr TSec1900 NewsInterval = 600;

constexpr qint32 Newest = -1;

template <typename TRecord>
TAnswer Cut(const std::vector<TRecord>& records, const TRecordRange& range) {
    return {range.Position, datacenter::WriteRecords(range.Of(records))};
}

template <typename TRecord>
TAnswer AnswerDay(const std::vector<TRecord>& records, const THisRequest& request, qint32 start) {
    return Cut(records, datacenter::RangeOfDay(int(records.size()), request, start));
}

/// Computes only the days that are asked for: years of day bars take a while.
TAnswer AnswerDayBars(const TMarketFormula& code, const THisRequest& request, TSec1900 now) {
    const std::vector<TSec1900> days = code.DaysWithBar(now, code.DaysKept(EPeriodKind::Day));
    const TRecordRange range = datacenter::RangeOfBars(static_cast<int>(days.size()), request);
    std::vector<datacenter::TKLineBar> bars;
    for (int i = range.First; i < range.End; ++i)
        bars.push_back(code.DayBar(days[i], now));
    return {range.Position, datacenter::WriteRecords(std::span<const datacenter::TKLineBar>(bars))};
}

/// The trading day that a request for ticks or minutes means; 0 if the exchange keeps none of that day.
TSec1900 RequestedDay(const TMarketFormula& code, const THisRequest& request, TSec1900 now) {
    if (request.From == Newest) return code.LatestDayWithTrades(now);
    const TSec1900 day = foundation::Sec1900DayStart(static_cast<TSec1900>(request.From));
    // On a market with joined weekends, the trades of Friday night are kept under the Saturday. A request for
    // the Sunday gets them too.
    const bool isJoined = code.JoinsWeekend() && foundation::DayOfWeek(day) == 7;
    const TSec1900 wanted = isJoined ? day - foundation::SecondsPerDay : day;
    TSec1900 kept = code.TradingDay(now);
    const int days = code.DaysKept(EPeriodKind::Ticks);
    for (int i = 0; i < days && kept >= wanted; ++i, kept = code.TradingDayBefore(kept))
        if (kept == wanted) return kept;
    return 0;
}

}  // namespace

TAnswer AnswerHistory(const TMarketFormula& code, EPeriodKind kind, const THisRequest& request, qint32 start,
                      TSec1900 now) {
    switch (kind) {
        case EPeriodKind::Ticks:
        case EPeriodKind::Minutes: {
            const TSec1900 day = RequestedDay(code, request, now);
            if (day == 0) return {};
            return kind == EPeriodKind::Ticks ? AnswerDay(code.Ticks(day, now), request, start)
                                              : AnswerDay(code.Minutes(day, now), request, start);
        }
        case EPeriodKind::MinuteBars:
        case EPeriodKind::FiveMinuteBars: {
            const auto bars = code.Bars(kind, now, code.DaysKept(kind));
            return Cut(bars, datacenter::RangeOfBars(static_cast<int>(bars.size()), request));
        }
        case EPeriodKind::Day:
            return AnswerDayBars(code, request, now);
        default:
            return {};
    }
}

TAnswer AnswerNews(qint32 category, const THisRequest& request, TSec1900 now) {
    if (category < -1 || category >= NewsCategories) return {};
    static const QStringList topics =
        QStringLiteral("产区天气平稳 果品到货增加 库存小幅下降 运输恢复正常 成交保持活跃").split(u' ');
    // One title every ten minutes, each in the next category.
    const TSec1900 latest = now / NewsInterval;
    const TSec1900 step = category < 0 ? 1 : NewsCategories;
    const TSec1900 newest = category < 0 ? latest : latest - (latest - category) % NewsCategories;

    std::vector<TNewsItem> items;
    for (int i = NewsKept - 1; i >= 0; --i) {
        const TSec1900 number = newest - i * step;
        items.push_back({number * NewsInterval,
                         QStringLiteral("第%1号快讯：%2").arg(number).arg(topics[number % topics.size()]),
                         QString::number(number)});
    }
    // A further page is requested by the position where the previous one ended, and ends `Count` before that.
    const int end = request.From == Newest
                        ? NewsKept
                        : std::clamp(std::max(request.From, 0) - std::max(request.Count, 0), 0, NewsKept);
    return Cut(items, datacenter::RangeOfBars(end, {0, Newest, request.Count}));
}

}  // namespace standin
