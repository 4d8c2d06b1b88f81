#include "pages/ChartPeriods.h"

#include <algorithm>

namespace pages {

using datacenter::EPeriodKind;

namespace {

constexpr auto Second = EPeriodKind::Ticks;
constexpr auto Minute = EPeriodKind::MinuteBars;
constexpr auto FiveMinutes = EPeriodKind::FiveMinuteBars;

constexpr TPeriod Periods[] = {
    {Second, 1, 2, -1, -1, "StrConst939", 0},
    {Second, 5, 3, -5, -1, "StrConst940", 1},
    {Second, 10, 4, -10, -1, "StrConst941", 2},
    {Second, 20, 5, -20, -1, "StrConst942", 3},
    {Second, 30, 6, -30, -1, "StrConst943", 4},
    {Minute, 1, 7, 301, 0, "StrConst53", 5},
    {Minute, 2, 8, 302, 1, "StrConst947", 6},
    {Minute, 3, 9, 303, 2, "StrConst54", 7},
    {FiveMinutes, 1, 10, 101, 3, "StrConst55", 8},
    {FiveMinutes, 2, 11, 102, 4, "StrConst56", 9},
    {FiveMinutes, 3, 12, 103, 5, "StrConst57", 10},
    {FiveMinutes, 6, 13, 106, 6, "StrConst58", 11},
    {FiveMinutes, 12, 14, 112, 7, "StrConst59", 12},
    {FiveMinutes, 24, 15, 124, 8, "StrConst60", 13},
    {FiveMinutes, 36, 16, 136, 9, "", 14},
    {FiveMinutes, 48, 17, 148, 10, "", 15},
    {EPeriodKind::Day, 1, 18, 1, 11, "StrConst61", 16},
    {EPeriodKind::Week, 1, 19, 2, 12, "StrConst62", 17},
    {EPeriodKind::Month, 1, 20, 3, -1, "StrConst63", 18},
    {EPeriodKind::Month, 3, 21, 33, -1, "StrConst948", 19},
    {EPeriodKind::Year, 1, 22, 4, -1, "StrConst64", 20},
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

const TPeriod* FindPeriodByCode(int code) {
    return Find([&](const TPeriod& period) { return period.Code == code; });
}

const TPeriod* FindPeriodByMenuTag(int tag) {
    return Find([&](const TPeriod& period) { return period.MenuTag == tag; });
}

const TPeriod* FindPeriodByStrip(int position) {
    return position < 0 ? nullptr
                        : Find([&](const TPeriod& period) { return period.StripPosition == position; });
}

int PeriodCode(EPeriodKind kind, int multiplier) {
    if (kind == EPeriodKind::Month && multiplier != 1) multiplier = 3;
    if (kind == EPeriodKind::Week || kind == EPeriodKind::Year) multiplier = 1;
    const TPeriod* period = FindPeriod(kind, multiplier);
    return period ? period->Code : 18;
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
