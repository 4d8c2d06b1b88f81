#include "kline/ChartHost.h"

#include "foundation/Texts.h"
#include "foundation/Times.h"

namespace kline {

using datacenter::TKLineBar;

const TKLineBar* TChartBars::Bar(int bar) const {
    const int position = Count() - 1 - std::max(bar, 0);
    return position >= 0 ? &Bars[size_t(position)] : nullptr;
}

double TChartBars::Value(qint32 price) const {
    return price / foundation::PowerOf10(Decimals);
}

double TChartBars::BarClose(int bar) const {
    const TKLineBar* found = Bar(bar);
    return found ? Value(found->Close) : 0;
}

quint32 TChartBars::BarVolume(int bar) const {
    const TKLineBar* found = Bar(bar);
    return found ? found->Volume : 0;
}

quint32 TChartBars::BarHold(int bar) const {
    const TKLineBar* found = Bar(bar);
    return found ? found->OpenInterest : 0;
}

quint32 TChartBars::BarTime(int bar) const {
    const TKLineBar* found = Bar(bar);
    return found ? found->Time + quint32(TimeShift) : 0;
}

bool TChartBars::BarFalls(int bar) const {
    const TKLineBar* found = Bar(bar);
    if (!found) return false;
    if (found->Close != found->Open) return found->Close < found->Open;
    const TKLineBar* before = Bar(std::max(bar, 0) + 1);
    return before && before->Close > found->Close;
}

int TChartBars::FindBarByTime(quint32 time) const {
    if (Bars.empty() || time < Bars.front().Time) return -1;
    const auto found = std::ranges::lower_bound(Bars, time, {}, &TKLineBar::Time);
    return int(Bars.end() - found) - 1;
}

int TChartBars::FindBarByDay(quint32 day) const {
    const quint32 end = day + foundation::SecondsPerDay - quint32(TimeShift);
    const auto later = std::ranges::lower_bound(Bars, end, {}, &TKLineBar::Time);
    return later == Bars.begin() ? -1 : int(Bars.end() - later);
}

}  // namespace kline
