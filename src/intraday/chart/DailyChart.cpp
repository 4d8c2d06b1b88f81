#include "intraday/chart/DailyChart.h"

#include "foundation/Times.h"
#include "intraday/ChartTexts.h"

namespace intraday {

namespace {

int MinutesPerStep(int slotsPerDay) {
    return slotsPerDay > 1200 ? 120 : slotsPerDay > 700 ? 60 : slotsPerDay > 240 ? 30 : 15;
}

QString DateText(quint32 time) {
    const int date = foundation::Sec1900ToYmd(time), year = date / 10000;
    const QString day = FormatNumbers(Text(daily::MonthAndDay), {date / 100 % 100, date % 100});
    const bool isThisYear = year == foundation::Sec1900ToYmd(foundation::BeijingNow()) / 10000;
    return isThisYear ? day : QString::number(year) + u'年' + day;
}

}  // namespace

std::vector<TDayMark> DayMarks(const std::vector<datacenter::TSessionSpan>& sessions, int step) {
    std::vector<TDayMark> marks;
    // Minutes of trading are counted across the breaks. Each session has one slot more than minutes.
    int traded = 0, before = 0;
    for (const auto& session : sessions) {
        const int length = session.Length() - 1;
        for (; traded < length; traded += step)
            marks.push_back({before + traded, session.Start + traded, traded == 0});
        traded -= length;
        before += session.Length();
    }
    if (!sessions.empty()) marks.push_back({before - 1, sessions.back().Stop, true});
    return marks;
}

int TDailyChart::SlotsPerDay() const {
    int count = 0;
    for (const auto& session : Sessions)
        count += session.Length();
    return count;
}

TSlotChart::TWindow TDailyChart::Window() const {
    return {0, std::max(DayStarts.back() + SlotsPerDay(), ValueCount()) - 1};
}

std::vector<TTimeMark> TDailyChart::TimeMarks() const {
    const std::vector<TDayMark> minutes = DayMarks(Sessions, MinutesPerStep(SlotsPerDay()));
    std::vector<TTimeMark> marks;
    for (size_t day = 0; day < DayStarts.size(); ++day) {
        const int start = DayStarts[day];
        const bool isFirst = start == DayStarts.front(), isLast = start == DayStarts.back();
        if (HasDates()) {
            marks.push_back({start, day < Dates.size() ? DateText(Dates[day]) : QString(), isFirst, true});
        }
        for (const TDayMark& mark : minutes) {
            const bool isEnd = &mark == &minutes.back();
            // Only the last day has a label at its end. Others would touch that of the next day's beginning.
            const bool isLabelled = (!isEnd || isLast) && (DayStarts.size() < 3 || mark.IsBoundary);
            marks.push_back(
                {start + mark.Slot, isLabelled ? ClockText(mark.Minute) : QString(), isEnd && isLast});
        }
    }
    // The newest minute may have another date than the first one of its trading day, as after midnight.
    if (const QString newest = NewestDate(); HasDates() && !newest.isEmpty())
        marks.push_back({Window().Last, newest, true, true, true});
    return marks;
}

QString TDailyChart::NewestDate() const {
    const quint32 end = Main.Minutes.GetRecord(ValueCount()).Time;
    const quint32 newest = end - (end > 0);  // midnight ends the day before
    const bool isOther = newest != 0 && !Dates.empty() && foundation::Sec1900DayStart(newest) > Dates.back();
    return isOther ? DateText(newest) : QString();
}

bool TDailyChart::HasDates() const {
    return DayStarts.size() > 1 || ShowDate || !NewestDate().isEmpty();
}

std::vector<int> TDailyChart::Breaks() const {
    std::vector<int> breaks;
    for (const int start : DayStarts) {
        int slot = start - 1;
        for (const auto& session : Sessions) {
            slot += session.Length();
            if (&session != &Sessions.back()) breaks.push_back(slot);
        }
    }
    return breaks;
}

}  // namespace intraday
