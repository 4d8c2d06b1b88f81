#include "gallery/chart/SampleChart.h"

#include "foundation/Texts.h"
#include "foundation/TextTables.h"
#include "kline/tools/DrawingMode.h"
#include "standin/MarketBook.h"

using namespace controls;
using namespace kline;

namespace {

constexpr foundation::TSec1900 Now = 4006943100;  // 2026-12-22 14:25

std::vector<double> Average(std::span<const double> values, int count) {
    std::vector<double> averages(values.size(), NoValue);
    double sum = 0;
    for (size_t i = 0; i < values.size(); ++i) {
        sum += values[i];
        if (i >= size_t(count)) sum -= values[i - size_t(count)];
        if (i + 1 >= size_t(count)) averages[i] = sum / count;
    }
    return averages;
}

std::vector<double> Smoothed(std::span<const double> values, int count) {
    std::vector<double> smoothed(values.size());
    for (size_t i = 0; i < values.size(); ++i)
        smoothed[i] = i == 0 ? values[0] : smoothed[i - 1] + (values[i] - smoothed[i - 1]) * 2 / (count + 1);
    return smoothed;
}

template <typename TKind>
TKind& Add(TSubGraphic& pane, const QString& name, std::span<const double> values, const QColor& color,
           int penWidth = 1) {
    auto series = std::make_unique<TKind>();
    series->Name = name;
    series->Color = color;
    series->SetPenWidth(penWidth);
    for (const double value : values)
        series->AddValue(value);
    TKind& added = *series;
    pane.Series.push_back(std::move(series));
    return added;
}

TSubGraphic& AddPane(std::vector<std::unique_ptr<TSubGraphic>>& panes, const QString& name, double share) {
    panes.push_back(std::make_unique<TSubGraphic>());
    panes.back()->IndicatorName = name;
    panes.back()->HeightPercent = share;
    return *panes.back();
}

/// Merges groups of 2 to 14 bars. The bars of the stand-in exchange have very small bodies and nearly equal
/// volumes.
std::vector<datacenter::TKLineBar> Merged(std::span<const datacenter::TKLineBar> bars) {
    std::vector<datacenter::TKLineBar> merged;
    for (size_t i = 0, run = 0; i < bars.size(); ++run) {
        datacenter::TKLineBar bar = bars[i++];
        for (size_t rest = 1 + run * 7 % 13; rest > 0 && i < bars.size(); --rest, ++i) {
            bar.High = std::max(bar.High, bars[i].High);
            bar.Low = std::min(bar.Low, bars[i].Low);
            bar.Close = bars[i].Close;
            bar.Volume += bars[i].Volume;
        }
        merged.push_back(bar);
    }
    return merged;
}

}  // namespace

TSampleChart::TSampleChart(QWidget* parent) : TXBaseGaphic(parent) {
    Chart.Host = this;
    Chart.CodeText = QStringLiteral("铜03");
    Chart.HeaderHeight = 20;
    Chart.TitleHeight = 16;
    Chart.RightGap = 2;
    Chart.BarCount = 120;
    Chart.Active = true;
}

TChartBars TSampleChart::GetBars(bool compared) const {
    return {compared ? compared_ : bars_, decimals_, 0};
}

TSampleChart::TPanes TSampleChart::MakePanes(const TChartBars& bars) {
    TPanes panes;
    std::vector<double> closes, volumes, highs, lows;
    auto kLine = std::make_unique<TKLineSeries>();
    const double divisor = foundation::PowerOf10(bars.Decimals);
    for (const datacenter::TKLineBar& bar : bars.Bars) {
        kLine->AddBar({bar.Open / divisor, bar.High / divisor, bar.Low / divisor, bar.Close / divisor});
        closes.push_back(bar.Close / divisor);
        highs.push_back(bar.High / divisor);
        lows.push_back(bar.Low / divisor);
        volumes.push_back(bar.Volume);
    }

    TSubGraphic& main = AddPane(panes, QStringLiteral("K线"), 46);
    main.Series.push_back(std::move(kLine));
    const std::vector<double> fast = Average(closes, 5), slow = Average(closes, 20);
    Add<TLineSeries>(main, QStringLiteral("MA5"), fast, Qt::white);
    Add<TLineSeries>(main, QStringLiteral("MA20"), slow, QColor(255, 255, 0));
    std::vector<double> buys(closes.size(), NoValue), sells = buys;
    for (size_t i = 1; i < closes.size(); ++i) {
        if (slow[i - 1] == NoValue || (fast[i] > slow[i]) == (fast[i - 1] > slow[i - 1])) continue;
        (fast[i] > slow[i] ? buys[i] : sells[i]) = fast[i] > slow[i] ? lows[i] : highs[i];
    }
    auto& texts = Add<TDrawTextSeries>(main, {}, sells, QColor(0, 255, 0));
    texts.Text = QStringLiteral("卖出");
    texts.SetFontSize(2);
    Add<TDrawIconSeries>(main, {}, buys, Qt::magenta).Icon = 1;

    TSubGraphic& volume = AddPane(panes, foundation::K("str5"), 16);
    Add<TStickSeries>(volume, QStringLiteral("VOL"), volumes, Qt::white);
    Add<TLineSeries>(volume, QStringLiteral("MA5"), Average(volumes, 5), QColor(255, 255, 0));

    TSubGraphic& macd = AddPane(panes, QStringLiteral("MACD"), 18);
    const std::vector<double> ema12 = Smoothed(closes, 12), ema26 = Smoothed(closes, 26);
    std::vector<double> diff(closes.size()), sticks(closes.size());
    for (size_t i = 0; i < diff.size(); ++i)
        diff[i] = ema12[i] - ema26[i];
    const std::vector<double> dea = Smoothed(diff, 9);
    for (size_t i = 0; i < diff.size(); ++i)
        sticks[i] = 2 * (diff[i] - dea[i]);
    Add<TColorStickSeries>(macd, QStringLiteral("MACD"), sticks, Qt::white);
    Add<TLineSeries>(macd, QStringLiteral("DIFF"), diff, Qt::white);
    Add<TDashStickSeries>(macd, QStringLiteral("DEA"), dea, QColor(255, 255, 0));

    TSubGraphic& other = AddPane(panes, QStringLiteral("区间"), 20);
    auto& spans = Add<TDrawStickLine>(other, QStringLiteral("SPAN"), highs, QColor(0, 160, 255));
    spans.StickWidth = 5;
    spans.StickFilled = false;
    for (const double low : lows)
        spans.AddSecondValue(low);
    Add<TPointDotSeries>(other, QStringLiteral("DOT"), closes, QColor(255, 160, 0), 4);
    std::vector<double> rises(closes.size(), NoValue), before = rises;
    for (size_t i = 1; i < slow.size(); ++i) {
        if (slow[i - 1] != NoValue && slow[i] > slow[i - 1]) {
            rises[i] = slow[i];
            before[i] = slow[i - 1];
        }
    }
    auto& part = Add<TPartLineSeries>(other, QStringLiteral("UP"), rises, Qt::red, 2);
    for (const double value : before)
        part.AddSecondValue(value);
    return panes;
}

void TSampleChart::ShowBars(const datacenter::TQuoteCode& code, datacenter::EPeriodKind kind, int days,
                            int limit) {
    const standin::TMarketBook book;
    const standin::TMarketFormula* formula = book.Find(code);
    bars_ = formula ? Merged(formula->Bars(kind, Now, days)) : std::vector<datacenter::TKLineBar>();
    if (int(bars_.size()) > limit) bars_.erase(bars_.begin(), bars_.end() - limit);
    decimals_ = formula ? formula->Instrument().Record.Decimals : 0;
    compared_ = bars_;
    // The compared code moves in the opposite direction.
    for (size_t i = 0; i < bars_.size(); ++i) {
        const auto mirrored = [&](qint32 price) { return 2 * bars_.front().Close - price; };
        const datacenter::TKLineBar& bar = bars_[i];
        compared_[i].Open = mirrored(bar.Open);
        compared_[i].Close = mirrored(bar.Close);
        compared_[i].High = mirrored(bar.Low);
        compared_[i].Low = mirrored(bar.High);
    }
    Chart.PeriodKind = kind;
    Chart.FirstBar = 0;
    Chart.Panes = MakePanes(GetBars(false));
    RequestRepaint();
}

void TSampleChart::ShowPriceOnly() {
    Chart.Panes.resize(1);
    Chart.Panes.front()->HeightPercent = 100;
    Chart.Panes.front()->Series.resize(2);
    RequestRepaint();
}

void TSampleChart::ShowSignals() {
    TSubGraphic& pane = *Chart.Panes.front();
    const std::span<const double> closes = pane.KLineSeries()->Closes.Values();
    const std::vector<double> fast = Average(closes, 5), slow = Average(closes, 13);
    pane.Series.resize(1);
    Add<TLineSeries>(pane, QStringLiteral("x"), fast, Qt::white);
    Add<TLineSeries>(pane, QStringLiteral("y"), Average(closes, 8), QColor(255, 255, 0));
    Add<TLineSeries>(pane, QStringLiteral("z"), slow, Qt::magenta);
    pane.SignalPane = true;
    for (size_t i = 0; i < fast.size(); ++i)
        pane.Signals.Block.Signal.push_back(std::abs(fast[i] - slow[i]) < 0.02 ? 3
                                            : fast[i] > slow[i]                ? 1
                                                                               : 11);
    Chart.RightGap = 10;
    RequestRepaint();
}

void TSampleChart::ShowDrawings(bool on) {
    kline::TDrawingMode& drawing = *Chart.Drawing;
    drawing.SetFile({});
    if (!on) return;
    drawing.AskText = [](const QColor& color) {
        return kline::TCalloutText{QStringLiteral("突破前高 放量"), 10, color};
    };
    Chart.Layout(size());
    kline::TChartInput input(Chart);
    const QRectF plot = Chart.Panes.front()->PlotRect;
    // In rows of six.
    const auto kinds = kline::ToolKinds();
    for (size_t i = 0; i < kinds.size(); ++i) {
        const double width = plot.width() / 6, height = plot.height() / 4;
        const QPointF at = plot.topLeft() + QPointF(width * double(i % 6) + 20, height * double(i / 6) + 15);
        const QPointF from = at + QPointF(0, height * 0.6), to = at + QPointF(width * 0.5, 0);
        drawing.Color = QColor::fromHsv(int(i) * 47 % 360, 160, 255);
        drawing.Arm(kinds[i].Kind);
        input.MouseDown({from, Qt::LeftButton});
        input.MouseMove({to});
        input.MouseUp({to, Qt::LeftButton});
        if (kinds[i].Points < 3) continue;
        input.MouseDown({at + QPointF(width * 0.7, height * 0.5), Qt::LeftButton});
        input.MouseUp({at + QPointF(width * 0.7, height * 0.5), Qt::LeftButton});
    }
    drawing.Disarm();
    RequestRepaint();
}

void TSampleChart::Compare(bool on) {
    TPanes others = on ? MakePanes(GetBars(true)) : TPanes(Chart.Panes.size());
    for (size_t i = 0; i < Chart.Panes.size(); ++i) {
        if (others[i]) others[i]->IsOverlay = true;
        Chart.Panes[i]->OverlayPane = std::move(others[i]);
    }
    Chart.AxisSide = on ? 2 : 0;
    RequestRepaint();
}
