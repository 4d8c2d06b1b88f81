#pragma once

#include "datacenter/QuoteCode.h"

#include <span>

namespace pages {

/// A period that the user can choose for K-lines, with every name it has in menus, settings and other pages.
struct TPeriod {
    datacenter::EPeriodKind Kind = datacenter::EPeriodKind::Day;
    int Multiplier = 1;
    int MenuTag = 1;           // of its menu item or button
    int StripPosition = -1;    // in the chart's period strip; -1: not there
    const char* Caption = "";  // Kconst key
    int ViewSlot = -1;         // in foundation::ChartViewState; -1: its number of visible bars isn't kept

    friend bool operator==(const TPeriod& a, const TPeriod& b) {
        return a.Kind == b.Kind && a.Multiplier == b.Multiplier;
    }
};

/// In the order of the menus.
std::span<const TPeriod> ChartPeriods();

/// nullptr when no period has it.
const TPeriod* FindPeriod(datacenter::EPeriodKind kind, int multiplier);
const TPeriod* FindPeriodByMenuTag(int tag);
const TPeriod* FindPeriodByStrip(int position);

/// "5min", "1day", under which a period keeps its own panes; empty for seconds and years.
QString PeriodLayoutName(datacenter::EPeriodKind kind, int multiplier);
/// Length of one bar; 0 for months and years.
int PeriodSeconds(datacenter::EPeriodKind kind, int multiplier);

}  // namespace pages
