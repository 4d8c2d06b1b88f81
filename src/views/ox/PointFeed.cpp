#include "views/ox/PointFeed.h"

namespace views {

using datacenter::EPeriodKind;
using feeds::TBarFeed;
using feeds::TDayFeed;

namespace {
constexpr int HourInFiveMinutes = 12, BarCount = 400, MostEmptyDays = 10;

std::vector<TOXPoint> PointsOf(const TDayFeed& day, size_t from = 0) {
    std::vector<TOXPoint> points;
    const auto add = [&](const auto& records) {
        for (size_t i = from; i < records.size(); ++i)
            points.push_back({records[i].Time, records[i].Last});
    };
    add(day.Ticks());
    add(day.Minutes());
    return points;
}

std::vector<TOXPoint> PointsOf(const TBarFeed& feed, size_t from = 0) {
    std::vector<TOXPoint> points;
    for (size_t i = from; i < feed.Bars().size(); ++i)
        points.push_back({feed.Bars()[i].Time, feed.Bars()[i].Close});
    return points;
}

}  // namespace

TPointFeed::TPointFeed(const datacenter::TMarketServices& services, QObject* parent)
    : QObject(parent),
      bars_(services),
      ticks_(services, EPeriodKind::Ticks),
      minutes_(services, EPeriodKind::Minutes),
      olderTicks_(services, EPeriodKind::Ticks),
      olderMinutes_(services, EPeriodKind::Minutes) {
    for (TDayFeed* day : {&ticks_, &minutes_}) {
        connect(day, &TDayFeed::Loaded, this, &TPointFeed::TakeToday);
        connect(day, &TDayFeed::Grown, this, [this, day] {
            if (day->Day() != today_) return TakeToday();
            const size_t known = points_.size() - newestStart_;
            // The newest minute may still change; ticks don't.
            const size_t from = known > 0 && source_ == EOXSource::Minutes ? known - 1 : known;
            Follow(newestStart_ + from, PointsOf(*day, from));
        });
    }
    for (TDayFeed* day : {&olderTicks_, &olderMinutes_})
        connect(day, &TDayFeed::Loaded, this, &TPointFeed::TakeOlder);
    connect(&bars_, &TBarFeed::Loaded, this, &TPointFeed::TakeBars);
    connect(&bars_, &TBarFeed::Extended, this, &TPointFeed::TakeBars);
    connect(&bars_, &TBarFeed::Grown, this, [this](int changed) {
        const size_t count = bars_.Bars().size(), from = count - std::min(size_t(changed), count);
        Follow(newestStart_ + from, PointsOf(bars_, from));
    });
}

void TPointFeed::Clear() {
    bars_.Clear();
    for (TDayFeed* day : {&ticks_, &minutes_, &olderTicks_, &olderMinutes_})
        day->Clear();
    points_.clear();
    newestStart_ = 0;
    today_ = dayBefore_ = 0;
    hasOlder_ = isAnew_ = false;
}

bool TPointFeed::IsLoading() const {
    return bars_.IsWaiting() || ticks_.IsLoading() || minutes_.IsLoading() || olderTicks_.IsLoading() ||
           olderMinutes_.IsLoading();
}

void TPointFeed::Load(const datacenter::TQuoteCode& code, EOXSource source) {
    if (source != source_ || code != (source == EOXSource::Bars ? bars_.Id().Code : Today().Code())) Clear();
    source_ = source;
    if (source == EOXSource::Bars)
        return bars_.Load({code, EPeriodKind::FiveMinuteBars, HourInFiveMinutes}, BarCount, true);
    Today().Load(code);
}

void TPointFeed::Refresh() {
    isAnew_ = true;
    if (source_ == EOXSource::Bars) return Load(bars_.Id().Code, source_);
    Today().Refresh();
}

void TPointFeed::TakeBars() {
    const std::vector<TOXPoint> points = PointsOf(bars_);
    hasOlder_ = bars_.HasOlder();
    if (isAnew_ || !points.empty()) {
        // Bars that are loaded again begin later than those before. The older ones are kept, unless there is
        // a gap.
        const quint32 first = points.empty() ? 0 : points.front().Time;
        const auto from = std::ranges::lower_bound(points_, first, {}, &TOXPoint::Time);
        newestStart_ = isAnew_ || from == points_.end() ? 0 : size_t(from - points_.begin());
        points_.resize(newestStart_);
        points_.insert(points_.end(), points.begin(), points.end());
    }
    isAnew_ = false;
    Q_EMIT Changed();
}

void TPointFeed::TakeToday() {
    if (std::exchange(isAnew_, false) || Today().Day() != today_) {
        today_ = Today().Day();
        dayBefore_ = Today().DayBefore();
        newestStart_ = 0;
        emptyDays_ = 0;
        hasOlder_ = true;
        Older().Clear();
    }
    const std::vector<TOXPoint> points = PointsOf(Today());
    points_.resize(newestStart_);
    points_.insert(points_.end(), points.begin(), points.end());
    Q_EMIT Changed();
}

void TPointFeed::LoadOlder() {
    if (IsLoading() || !hasOlder_) return;
    if (source_ == EOXSource::Bars) {
        hasOlder_ = bars_.RequestOlder(BarCount) > 0;
        return;
    }
    Older().Load(Today().Code(), dayBefore_);
}

void TPointFeed::TakeOlder() {
    dayBefore_ = Older().DayBefore();
    const std::vector<TOXPoint> points = PointsOf(Older());
    if (points.empty()) {
        hasOlder_ = ++emptyDays_ < MostEmptyDays;
        if (hasOlder_) return LoadOlder();
    }
    if (!points.empty()) emptyDays_ = 0;
    points_.insert(points_.begin(), points.begin(), points.end());
    newestStart_ += points.size();
    Q_EMIT Changed();
}

void TPointFeed::Follow(size_t from, const std::vector<TOXPoint>& newest) {
    points_.resize(std::min(from, points_.size()));
    points_.insert(points_.end(), newest.begin(), newest.end());
    Q_EMIT Grown(int(from));
}

void TPointFeed::TakeHistory(const datacenter::THisEventParam& answer) {
    if (source_ == EOXSource::Bars) return bars_.TakeHistory(answer);
    Today().TakeHistory(answer);
    Older().TakeHistory(answer);
}

void TPointFeed::TakeQuote(const datacenter::TDailyHQ& change) {
    if (source_ == EOXSource::Bars) return bars_.TakeQuote(change);
    Today().TakeQuote(change);
}

void TPointFeed::QuotesUpdated() {
    if (source_ == EOXSource::Bars) return bars_.QuotesUpdated();
    Today().QuotesUpdated();
    Older().QuotesUpdated();
}

}  // namespace views
