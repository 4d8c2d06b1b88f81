#include "pages/ChartPeriods.h"

#include <algorithm>

namespace pages {

using datacenter::EPeriodKind;

namespace {

constexpr auto Second = EPeriodKind::Ticks;
constexpr auto Minute = EPeriodKind::MinuteBars;
constexpr auto FiveMinutes = EPeriodKind::FiveMinuteBars;

constexpr TPeriod Periods[] = {
    {Second, 1, -1, -1, "StrConst939", 0},
    {Second, 5, -5, -1, "StrConst940", 1},
    {Second, 10, -10, -1, "StrConst941", 2},
    {Second, 20, -20, -1, "StrConst942", 3},
    {Second, 30, -30, -1, "StrConst943", 4},
    {Minute, 1, 301, 0, "StrConst53", 5},
    {Minute, 2, 302, 1, "StrConst947", 6},
    {Minute, 3, 303, 2, "StrConst54", 7},
    {FiveMinutes, 1, 101, 3, "StrConst55", 8},
    {FiveMinutes, 2, 102, 4, "StrConst56", 9},
    {FiveMinutes, 3, 103, 5, "StrConst57", 10},
    {FiveMinutes, 6, 106, 6, "StrConst58", 11},
    {FiveMinutes, 12, 112, 7, "StrConst59", 12},
    {FiveMinutes, 24, 124, 8, "StrConst60", 13},
    {FiveMinutes, 36, 136, 9, "", 14},
    {FiveMinutes, 48, 148, 10, "", 15},
    {EPeriodKind::Day, 1, 1, 11, "StrConst61", 16},
    {EPeriodKind::Week, 1, 2, 12, "StrConst62", 17},
    {EPeriodKind::Month, 1, 3, -1, "StrConst63", 18},
    {EPeriodKind::Month, 3, 33, -1, "StrConst948", 19},
    {EPeriodKind::Year, 1, 4, -1, "StrConst64", 20},
};

template <typename TMatch>
const TPeriod* Find(TMatch&& matches) {
    const auto found = std::ranges::find_if(Periods, matches);
    return found == std::end(Periods) ? nullptr : found;
}

}  // namespace

std::span<const TPeriod> ChartPeriods() {
    return Periods;
}

const TPeriod* FindPeriod(EPeriodKind kind, int multiplier) {
    return Find(
        [&](const TPeriod& period) { return period.Kind == kind && period.Multiplier == multiplier; });
}

const TPeriod* FindPeriodByMenuTag(int tag) {
    return Find([&](const TPeriod& period) { return period.MenuTag == tag; });
}

const TPeriod* FindPeriodByStrip(int position) {
    return position < 0 ? nullptr
                        : Find([&](const TPeriod& period) { return period.StripPosition == position; });
}

QString PeriodLayoutName(EPeriodKind kind, int multiplier) {
    switch (kind) {
        case EPeriodKind::MinuteBars:
            return QStringLiteral("%1min").arg(multiplier);
        case EPeriodKind::FiveMinuteBars:
            return QStringLiteral("%1min").arg(multiplier * 5);
        case EPeriodKind::Day:
            return QStringLiteral("%1day").arg(multiplier);
        case EPeriodKind::Week:
            return QStringLiteral("%1week").arg(multiplier);
        case EPeriodKind::Month:
            return QStringLiteral("%1month").arg(multiplier);
        default:
            return {};
    }
}

int PeriodSeconds(EPeriodKind kind, int multiplier) {
    switch (kind) {
        case EPeriodKind::Ticks:
            return multiplier;
        case EPeriodKind::MinuteBars:
            return multiplier * 60;
        case EPeriodKind::FiveMinuteBars:
            return multiplier * 300;
        case EPeriodKind::Day:
            return 86400;
        case EPeriodKind::Week:
            return 604800;
        default:
            return 0;
    }
}

}  // namespace pages
