#include "kline/indicators/SeriesFilling.h"

#include "formula/LineLook.h"
#include "kline/indicators/TradingSignals.h"

#include <array>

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

/// Writes the values from `from` on, and drops what an older, longer calculation left.
void WriteValues(TValuesList& list, const script::TValue& values, int from, int count) {
    for (int bar = from; bar < count; ++bar) {
        const double value = values.IsSeries() ? values.Series()[bar] : values.ToDouble();
        if (bar < list.GetCount())
            list.SetValue(bar, value);
        else
            list.Add(value);
    }
    list.Truncate(count);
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
    for (const auto& series : pane.Series) {
        const IOutputLine* line = script.FindOutputLine(series->Name);
        if (!line) continue;
        // A history with fewer bars than the series: nothing in it is of use.
        const bool isLive = live && series->GetCount() <= count;
        if (!isLive) series->Clear();
        const int from = isLive ? std::max(series->GetCount() - 1, 0) : 0;
        if (auto* kLine = dynamic_cast<TKLineSeries*>(series.get())) {
            WriteBars(*kLine, bars, priceDivisor, from);
            continue;
        }
        if (!HasValuesFor(line->GetValue(), count)) continue;
        auto& single = static_cast<TSingleSeries&>(*series);  // all others are
        WriteValues(single.Values, line->GetValue(), from, count);
        if (auto* two = dynamic_cast<TDblValueSeries*>(series.get())) {
            const bool hasSecond = HasValuesFor(line->GetSecondValues(), count);
            WriteValues(two->SecondValues, hasSecond ? line->GetSecondValues() : line->GetValue(), from,
                        count);
        }
    }
}

void FillSignals(TSubGraphic& pane, std::span<const TKLineBar> bars, double priceDivisor) {
    TSignalBlock block;
    block.Compute(bars);
    const std::tuple<QString, const std::vector<double>*, int> lines[]{
        {QStringLiteral("x"), &block.Avg5, TSignalBlock::FastShift},
        {QStringLiteral("y"), &block.Avg8, TSignalBlock::MiddleShift},
        {QStringLiteral("z"), &block.Avg13, TSignalBlock::SlowShift},
    };
    for (const auto& series : pane.Series)
        for (const auto& [name, averages, shift] : lines) {
            auto* line = dynamic_cast<TSingleSeries*>(series.get());
            if (!line || line->Name != name) continue;
            // Each value belongs to a bar further right, the last ones to bars to come.
            line->Clear();
            if (averages->empty()) continue;
            for (int i = 0; i < shift; ++i)
                line->AddValue(NoValue);
            for (const double value : *averages)
                line->AddValue(value);
        }
    pane.Signals.PriceDivisor = priceDivisor;
    pane.Signals.Codes.assign(block.Signal.rbegin(), block.Signal.rend());
    pane.Signals.Block = std::move(block);
}

}  // namespace kline
