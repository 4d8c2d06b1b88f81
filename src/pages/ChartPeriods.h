#pragma once

#include "datacenter/QuoteCode.h"

#include <span>

namespace pages {

/// A period for K-lines that the user can choose, with its numbers and names in menus, settings and other
/// pages.
struct TPeriod {
    datacenter::EPeriodKind Kind = datacenter::EPeriodKind::Day;
    int Multiplier = 1;
    int MenuTag = 1;           // tag of its menu item or button
    int StripPosition = -1;    // in the chart's period strip; -1: none
    const char* Caption = "";  // key in the file Kconst
    int ViewSlot = -1;         // in foundation::ChartViewState; -1: the number of visible bars isn't saved

    friend bool operator==(const TPeriod& a, const TPeriod& b) {
        return a.Kind == b.Kind && a.Multiplier == b.Multiplier;
    }
};

/// All periods, in the order of the menus.
std::span<const TPeriod> ChartPeriods();

/// Returns nullptr if there is no such period.
const TPeriod* FindPeriod(datacenter::EPeriodKind kind, int multiplier);
const TPeriod* FindPeriodByMenuTag(int tag);
const TPeriod* FindPeriodByStrip(int position);

/// The name under which the panes of a period are saved, such as "5min" or "1day"; empty for seconds and
/// years.
QString PeriodLayoutName(datacenter::EPeriodKind kind, int multiplier);
/// Length of one bar in seconds; 0 for months and years.
int PeriodSeconds(datacenter::EPeriodKind kind, int multiplier);

}  // namespace pages
