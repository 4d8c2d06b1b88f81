#pragma once

#include "datacenter/SessionAxis.h"
#include "intraday/chart/SlotChart.h"

namespace intraday {

/// The intraday chart: a slot for each minute of one or more trading days, also for minutes still to come.
class TDailyChart : public TSlotChart {
public:
    std::vector<datacenter::TSessionSpan> Sessions;  // of one day
    std::vector<int> DayStarts{0};                   // first slot of each day, oldest first
    std::vector<quint32> Dates;                      // calendar date on which each day begins
    bool ShowDate = false;                           // an earlier day is shown, not the current one

    int SlotsPerDay() const;

    bool IsEmpty() const override { return Sessions.empty(); }
    TWindow Window() const override;
    std::vector<TTimeMark> TimeMarks() const override;
    std::vector<int> LineStarts() const override { return DayStarts; }
    std::vector<int> Breaks() const override;

private:
    /// Date of the newest minute, if it isn't the one on which its trading day began; else empty.
    QString NewestDate() const;
    bool HasDates() const;
};

/// A mark on one day's time axis: one for every `step` minutes of trading, and one at the end.
struct TDayMark {
    int Slot = 0;
    int Minute = 0;           // of the day
    bool IsBoundary = false;  // a session begins or the day ends there
};
std::vector<TDayMark> DayMarks(const std::vector<datacenter::TSessionSpan>& sessions, int step);

}  // namespace intraday
