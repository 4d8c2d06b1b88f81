#include "kline/indicators/SeriesFilling.h"

#include "formula/LineLook.h"
#include "foundation/TextTables.h"
#include "kline/indicators/TradingSignals.h"

#include <array>
#include <map>

#include "controls/Colors.h"

namespace kline {

using namespace controls;
using datacenter::TKLineBar;
using formula::IOutputLine;

namespace {

constexpr int ShortSticks = 101;  // an old line type that charts draw as dots

std::unique_ptr<TSeries> MakeRightAxis(int drawnType) {
    static constexpr std::pair<int, ESeriesKind> kinds[]{
        {1, ESeriesKind::Line},       {2, ESeriesKind::Sticks},     {3, ESeriesKind::ColorSticks},
        {4, ESeriesKind::LineSticks}, {5, ESeriesKind::DashedLine}, {6, ESeriesKind::Dots},
        {13, ESeriesKind::TwoValues}, {15, ESeriesKind::TwoValues}, {100, ESeriesKind::Text},
    };
    auto series = std::make_unique<TDoubleY>();
    for (const auto& [type, kind] : kinds)
        if (type == drawnType) series->BaseKind = kind;
    return series;
}

std::unique_ptr<TSeries> MakeOne(const IOutputLine& line) {
    switch (line.GetLineType()) {
        case formula::LineTypeLine:
            return std::make_unique<TLineSeries>();
        case formula::LineTypeVolumeStick:
            return std::make_unique<TStickSeries>();
        case formula::LineTypeColorStick:
            return std::make_unique<TColorStickSeries>();
        case formula::LineTypeLineStick:
            return std::make_unique<TLineStickSeries>();
        case formula::LineTypeDashed:
            return std::make_unique<TDashStickSeries>();
        case formula::LineTypeDots:
        case ShortSticks:
            return std::make_unique<TPointDotSeries>();
        case formula::LineTypeKLine:
            return std::make_unique<TKLineSeries>();
        case formula::LineTypeBarKLine:
            return std::make_unique<TUSAKLineSeries>();
        case formula::LineTypeText: {
            auto series = std::make_unique<TDrawTextSeries>();
            series->Text = line.GetText();
            series->SetFontSize(line.GetTextSize());
            return series;
        }
        case formula::LineTypeIcon: {
            auto series = std::make_unique<TDrawIconSeries>();
            series->Icon = line.GetIconIndex();
            return series;
        }
        case formula::LineTypePartLine:
            return std::make_unique<TPartLineSeries>();
        case formula::LineTypeStickLine: {
            auto series = std::make_unique<TDrawStickLine>();
            series->StickWidth = line.GetParam(0);
            series->StickFilled = qRound(line.GetParam(1)) == 0;
            return series;
        }
        default:
            return line.GetLineType() >= formula::SecondScale
                       ? MakeRightAxis(line.GetLineType() - formula::SecondScale)
                       : nullptr;
    }
}

/// Writes the values from `from` on.
void WriteValues(TValuesList& list, const script::TValue& values, int from, int count) {
    for (int bar = from; bar < count; ++bar) {
        const double value = values.IsSeries() ? values.Series()[bar] : values.ToBarValue();
        if (bar < list.GetCount())
            list.SetValue(bar, value);
        else
            list.Add(value);
    }
}

bool HasValuesFor(const script::TValue& values, int count) {
    if (values.IsSeries()) return values.Series().Size() >= count;
    return values.IsNumber() || values.IsBoolean();
}

void WriteBars(TKLineSeries& series, std::span<const TKLineBar> bars, double divisor, int from) {
    for (int i = from; i < int(bars.size()); ++i) {
        const TKLineBar& bar = bars[size_t(i)];
        const TBarValues values{bar.Open / divisor, bar.High / divisor, bar.Low / divisor,
                                bar.Close / divisor};
        if (i < series.GetCount())
            series.SetBar(i, values);
        else
            series.AddBar(values);
    }
}

/// An average of the trading signals, and the line that shows it. Each value is drawn `Shift` bars to the
/// right, the last ones beyond the newest bar.
struct TSignalLine {
    const char* Name;
    std::vector<double> TSignalBlock::*Averages;
    int Shift;
};
constexpr TSignalLine SignalLines[]{
    {"x", &TSignalBlock::Avg5, TSignalBlock::FastShift},
    {"y", &TSignalBlock::Avg8, TSignalBlock::MiddleShift},
    {"z", &TSignalBlock::Avg13, TSignalBlock::SlowShift},
};

const TSignalLine* FindSignalLine(const QString& name) {
    const auto found = std::ranges::find_if(
        SignalLines, [&name](const TSignalLine& line) { return name == QLatin1StringView(line.Name); });
    return found == std::end(SignalLines) ? nullptr : found;
}

void WriteAverages(TValuesList& list, const std::vector<double>& averages, int shift) {
    if (averages.empty()) return;
    while (list.GetCount() < shift)
        list.Add(NoValue);
    const int from = std::max(list.GetCount() - shift - 1, 0);
    list.Truncate(shift + from);
    for (auto i = size_t(from); i < averages.size(); ++i)
        list.Add(averages[i]);
}

/// Finds a line by its name. Averages of two prices may share one: `before` lines are then skipped.
const IOutputLine* FindLine(const formula::TParseScript& script, const QString& name, int before) {
    for (int i = 0; i < script.GetOutputCount(); ++i)
        if (script.GetOutputLine(i)->GetDisplayName() == name && before-- == 0)
            return script.GetOutputLine(i);
    return nullptr;
}

}  // namespace

std::vector<std::unique_ptr<TSeries>> MakeSeries(const formula::TParseScript& script) {
    std::vector<std::unique_ptr<TSeries>> result;
    size_t nextColor = 0;
    for (int i = 0; i < script.GetOutputCount(); ++i) {
        const IOutputLine& line = *script.GetOutputLine(i);
        std::unique_ptr<TSeries> series = MakeOne(line);
        if (!series) continue;
        const int color = line.GetColor();  // red in the low byte
        series->Color = ColorFromRef(quint32(color < 0 ? formula::AutomaticColor(nextColor++) : color));
        series->SetPenWidth(line.GetLineWidth());
        series->Name = line.GetDisplayName();
        result.push_back(std::move(series));
    }
    return result;
}

void FillSeries(TSubGraphic& pane, const formula::TParseScript& script, std::span<const TKLineBar> bars,
                double priceDivisor, bool live) {
    const auto count = int(bars.size());
    const bool hasSignals = pane.IndicatorName == foundation::K("str10");
    if (hasSignals) {
        pane.Signals.PriceDivisor = priceDivisor;
        if (live)
            pane.Signals.Block.Update(bars);
        else
            pane.Signals.Block.Compute(bars);
    }
    std::map<QString, int> sameNames;
    for (const auto& series : pane.Series) {
        const IOutputLine* line = FindLine(script, series->Name, sameNames[series->Name]++);
        if (!line) continue;
        if (!live) series->Clear();
        const int from = std::max(series->GetCount() - 1, 0);
        if (auto* kLine = dynamic_cast<TKLineSeries*>(series.get())) {
            WriteBars(*kLine, bars, priceDivisor, from);
            continue;
        }
        auto& single = static_cast<TSingleSeries&>(*series);  // all but K-line series are
        if (const TSignalLine* signal = hasSignals ? FindSignalLine(series->Name) : nullptr) {
            WriteAverages(single.Values, pane.Signals.Block.*signal->Averages, signal->Shift);
            continue;
        }
        if (!HasValuesFor(line->GetValue(), count)) continue;
        WriteValues(single.Values, line->GetValue(), from, count);
        if (auto* two = dynamic_cast<TDblValueSeries*>(series.get())) {
            const bool hasSecond = HasValuesFor(line->GetSecondValues(), count);
            WriteValues(two->SecondValues, hasSecond ? line->GetSecondValues() : line->GetValue(), from,
                        count);
        }
    }
}

}  // namespace kline
