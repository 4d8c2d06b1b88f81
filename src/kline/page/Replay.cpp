#include "kline/page/Replay.h"

#include "foundation/Times.h"

namespace kline {

using datacenter::TKLineBar;
using foundation::Sec1900DayStart;

bool TReplay::Start(const datacenter::TDataID& period, std::vector<datacenter::TTickRecord> ticks,
                    std::span<const TKLineBar> base) {
    period_ = period;
    seconds_ = datacenter::MakeSecondBars(ticks, codes_.GetPriceDecimals(period_.Code));
    next_ = 0;
    if (seconds_.empty()) return false;
    const quint32 day = Sec1900DayStart(seconds_.front().Time);
    base_.assign(base.begin(), base.end());
    std::erase_if(base_, [day](const TKLineBar& bar) { return bar.Time >= day; });
    clock_ = seconds_.front().Time;
    folded_.Fold(codes_, period_, base_);
    TakeTrades();
    return true;
}

void TReplay::Advance(int seconds) {
    clock_ += quint32(seconds);
    SkipBreak();
    TakeTrades();
}

void TReplay::SkipBreak() {
    datacenter::TProductTradeTime times;
    codes_.GetProductTradeTime(period_.Code, times);
    const int minute = int(clock_ % foundation::SecondsPerDay / 60);
    for (size_t i = 0; i + 1 < times.Sessions.size(); ++i) {
        const auto &session = times.Sessions[i], &following = times.Sessions[i + 1];
        if (session.Start != session.Stop && following.Start != following.Stop && session.Stop < minute &&
            minute < following.Start)
            clock_ = Sec1900DayStart(clock_) + following.Start * 60u;
    }
}

void TReplay::TakeTrades() {
    const size_t before = next_;
    for (; next_ < seconds_.size() && seconds_[next_].Time <= clock_; ++next_) {
        const TKLineBar& second = seconds_[next_];
        datacenter::FoldBar(codes_, datacenter::BasePeriod(period_), base_, second, totals_);
        base_.back().Amount = datacenter::AmountOf(totals_.Turnover, codes_.GetPriceDecimals(period_.Code));
    }
    if (next_ != before) folded_.FoldEnd(codes_, base_);
}

}  // namespace kline
