#include "controls/chart/Series.h"

namespace controls {

namespace {

constexpr double None = std::numeric_limits<double>::infinity();

/// The values of a window that counts back from the newest value.
std::span<const double> Window(const TValuesList& list, int start, int count) {
    const int end = list.GetCount() - std::max(start, 0);
    if (end <= 0 || count <= 0) return {};
    const int first = std::max(0, end - count);
    return list.Values().subspan(size_t(first), size_t(end - first));
}

double Largest(std::span<const double> values, double best = -None) {
    for (const double value : values) {
        if (value > best && HasValue(value)) best = value;
    }
    return best;
}

double Smallest(std::span<const double> values, bool skipZero, double best = None) {
    for (const double value : values) {
        if (value < best && HasValue(value) && !(skipZero && value == 0)) best = value;
    }
    return best;
}

double OrNoValue(double best) {
    return std::abs(best) == None ? NoValue : best;
}

}  // namespace

int TSeries::GetVisibleCount(int start, int count) const {
    return std::clamp(GetCount() - std::max(start, 0), 0, std::max(count, 0));
}

void TKLineSeries::AddBar(const TBarValues& bar) {
    Opens.Add(bar.Open);
    Highs.Add(bar.High);
    Lows.Add(bar.Low);
    Closes.Add(bar.Close);
}

void TKLineSeries::SetBar(int position, const TBarValues& bar) {
    Opens.SetValue(position, bar.Open);
    Highs.SetValue(position, bar.High);
    Lows.SetValue(position, bar.Low);
    Closes.SetValue(position, bar.Close);
}

TBarValues TKLineSeries::GetBar(int position) const {
    return {Opens.GetValue(position), Highs.GetValue(position), Lows.GetValue(position),
            Closes.GetValue(position)};
}

void TKLineSeries::Clear() {
    for (TValuesList* list : {&Opens, &Highs, &Lows, &Closes})
        list->Clear();
}

double TKLineSeries::GetMax(int start, int count) const {
    double best = -None;
    for (const TValuesList* list : {&Highs, &Opens, &Closes, &Lows})
        best = Largest(Window(*list, start, count), best);
    return OrNoValue(best);
}

double TKLineSeries::GetMin(int start, int count, bool) const {
    double best = None;
    for (const TValuesList* list : {&Lows, &Opens, &Closes, &Highs})
        best = Smallest(Window(*list, start, count), false, best);
    return OrNoValue(best);
}

double TSingleSeries::GetMax(int start, int count) const {
    return OrNoValue(Largest(Window(Values, start, count)));
}

double TSingleSeries::GetMin(int start, int count, bool skipZero) const {
    const double smallest = OrNoValue(Smallest(Window(Values, start, count), skipZero));
    const ESeriesKind kind = DrawnKind();
    const bool standsOnZero =
        kind == ESeriesKind::Sticks || kind == ESeriesKind::ColorSticks || kind == ESeriesKind::LineSticks;
    return standsOnZero && !skipZero && smallest != NoValue ? std::min(smallest, 0.0) : smallest;
}

void TDrawTextSeries::SetFontSize(int code) {
    FontSize = code == 2 ? 10 : code == 3 ? 12 : 8;
}

QString IconText(int icon) {
    // Every Chinese font has these symbols.
    static const QString symbols = QStringLiteral("▲▼●◆★■○◇☆□△▽↑↓←→√×");
    return symbols.mid(std::abs(icon - 1) % symbols.size(), 1);
}

void TDblValueSeries::Clear() {
    Values.Clear();
    SecondValues.Clear();
}

double TDblValueSeries::GetMax(int start, int count) const {
    return OrNoValue(Largest(Window(SecondValues, start, count), Largest(Window(Values, start, count))));
}

double TDblValueSeries::GetMin(int start, int count, bool skipZero) const {
    const double second = Smallest(Window(SecondValues, start, count), skipZero);
    return OrNoValue(skipZero ? second : Smallest(Window(Values, start, count), false, second));
}

}  // namespace controls
