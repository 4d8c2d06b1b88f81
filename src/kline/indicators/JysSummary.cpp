#include "kline/indicators/JysSummary.h"

#include "foundation/TextTables.h"
#include "pages/ChartPeriods.h"

#include <algorithm>

namespace kline {

using datacenter::EPeriodKind;
using datacenter::TKLineBar;
using feeds::TBarFeed;

namespace {

constexpr int RecomputeDelay = 1000;

struct TFeedSize {
    EPeriodKind Kind;
    int Screens;  // size of the first load, in multiples of `BarUnit`
};
constexpr TFeedSize Feeds[]{
    {EPeriodKind::MinuteBars, 3}, {EPeriodKind::FiveMinuteBars, 48}, {EPeriodKind::Day, 5}};

const pages::TPeriod& PeriodAt(int index) {
    return *pages::FindPeriodByStrip(index);
}

/// The feed whose bars make up the period.
int FeedOf(int period) {
    const EPeriodKind kind = PeriodAt(period).Kind;
    return kind == EPeriodKind::MinuteBars ? 0 : kind == EPeriodKind::FiveMinuteBars ? 1 : 2;
}

}  // namespace

TJYSALLKline::TJYSALLKline(const datacenter::TMarketServices& services, QObject* parent)
    : QObject(parent), services_(services) {
    recompute_.setSingleShot(true);
    recompute_.setInterval(RecomputeDelay);
    connect(&recompute_, &QTimer::timeout, this, &TJYSALLKline::ComputeTexts);
    for (int i = 0; i < int(feeds_.size()); ++i) {
        feeds_[size_t(i)] = new TBarFeed(services, this);
        const auto takeAll = [this, i] {
            FoldPeriods(i, false);
            ComputeTexts();
        };
        connect(feeds_[size_t(i)], &TBarFeed::Loaded, this, takeAll);
        connect(feeds_[size_t(i)], &TBarFeed::Extended, this, takeAll);
        connect(feeds_[size_t(i)], &TBarFeed::Grown, this, [this, i] {
            FoldPeriods(i, true);
            if (!recompute_.isActive()) recompute_.start();
        });
    }
}

void TJYSALLKline::SetActive(bool active) {
    if (active == isActive_) return;
    isActive_ = active;
    if (active)
        Reload();
    else
        std::ranges::for_each(feeds_, &TBarFeed::Clear);
}

void TJYSALLKline::SetChart(const datacenter::TQuoteCode& code, EPeriodKind kind, int multiplier) {
    chartKind_ = kind;
    chartMultiplier_ = multiplier;
    const bool isOther = code != code_;
    code_ = code;
    if (isOther && isActive_) return Reload();
    if (std::exchange(cursorOffset_, 0) > 0) ComputeTexts();
}

void TJYSALLKline::Reload() {
    recompute_.stop();
    cursorOffset_ = 0;
    for (int i = 0; i < PeriodCount; ++i) {
        periods_[size_t(i)] = {};
        texts_[size_t(i)] = TextOf(i);
    }
    Q_EMIT Updated();
    if (!isActive_ || code_.IsEmpty()) return;
    for (size_t i = 0; i < feeds_.size(); ++i)
        feeds_[i]->Load({code_, Feeds[i].Kind, 1}, Feeds[i].Screens * BarUnit, true);
}

void TJYSALLKline::TakeQuote(const datacenter::TDailyHQ& change) {
    if (!isActive_) return;
    for (TBarFeed* feed : feeds_)
        feed->TakeQuote(change);
}

void TJYSALLKline::TakeHistory(const datacenter::THisEventParam& answer) {
    if (!isActive_ || answer.Id.Code != code_) return;
    for (TBarFeed* feed : feeds_)
        feed->TakeHistory(answer);
}

void TJYSALLKline::QuotesUpdated() {
    if (isActive_) std::ranges::for_each(feeds_, &TBarFeed::QuotesUpdated);
}

void TJYSALLKline::FoldPeriods(int feed, bool onlyEnd) {
    const std::vector<TKLineBar>& base = feeds_[size_t(feed)]->Bars();
    for (int i = 0; i < PeriodCount; ++i) {
        if (FeedOf(i) != feed) continue;
        TPeriod& period = periods_[size_t(i)];
        if (onlyEnd && period.IsReady)
            period.Bars.FoldEnd(services_.Codes, base);
        else
            period.Bars.Fold(services_.Codes, {code_, PeriodAt(i).Kind, PeriodAt(i).Multiplier}, base);
        period.IsReady = true;
    }
}

void TJYSALLKline::ComputeTexts() {
    for (TPeriod& period : periods_)
        period.Signals.Compute(period.Bars.Bars());
    for (int i = 0; i <= MaxPeriodIndex(); ++i)
        texts_[size_t(i)] = TextOf(i);
    Q_EMIT Updated();
}

QString TJYSALLKline::TextOf(int index) {
    const TPeriod& period = periods_[size_t(index)];
    const QString caption = foundation::KList("StrConst937").value(index);
    if (!period.IsReady) return caption + QStringLiteral(":..");
    const std::vector<quint8>& signal = period.Signals.Signal;
    const QStringList& names = foundation::KList("str50");
    const int newest = int(signal.size()) - 1 - BarsAfterCursor(index);
    for (int bar = newest; bar >= 0; --bar) {
        const QString name = names.value(signal[size_t(bar)]);
        if (!name.isEmpty()) return QStringLiteral("%1(%2):%3").arg(caption).arg(bar - newest).arg(name);
    }
    return caption + QStringLiteral(":--");
}

int TJYSALLKline::BarsAfterCursor(int index) const {
    if (cursorOffset_ <= 0) return 0;
    const pages::TPeriod& period = PeriodAt(index);
    if (period.Kind == chartKind_ && period.Multiplier == chartMultiplier_) return cursorOffset_;
    const std::vector<TKLineBar>& bars = periods_[size_t(index)].Bars.Bars();
    return int(bars.end() - std::ranges::upper_bound(bars, cursorTime_, {}, &TKLineBar::Time));
}

int TJYSALLKline::MaxPeriodIndex() const {
    const pages::TPeriod* period = pages::FindPeriod(chartKind_, chartMultiplier_);
    const bool isLimited = cursorOffset_ > 0 && period && period->StripPosition >= 0;
    return isLimited ? period->StripPosition : PeriodCount - 1;
}

void TJYSALLKline::SetCursor(int barsAfter, quint32 time) {
    cursorOffset_ = std::max(barsAfter, 0);
    cursorTime_ = time;
    if (!isActive_) return;
    for (int i = 0; i <= MaxPeriodIndex() && cursorOffset_ > 0; ++i) {
        const std::vector<TKLineBar>& bars = periods_[size_t(i)].Bars.Bars();
        if (!bars.empty() && time < bars.front().Time)
            feeds_[size_t(FeedOf(i))]->RequestOlder(TBarFeed::MaxStep);
    }
    ComputeTexts();
}

}  // namespace kline
