#include "kline/labels/SignalLabels.h"

#include "controls/skin/Pictures.h"
#include "controls/TextFont.h"
#include "foundation/Texts.h"
#include "foundation/TextTables.h"

namespace kline {

using controls::TSingleSeries;
using controls::TTextFont;
using foundation::K;

namespace {

constexpr QColor Red{255, 0, 0}, Green{0, 219, 0}, Yellow{255, 255, 0}, DarkYellow{255, 204, 5};

/// NaN where the series has no value, so that no average includes the number that marks such bars.
double At(const TSingleSeries& series, int bar) {
    const double value = series.ValueFromNewest(std::clamp(bar, 0, std::max(series.GetCount() - 1, 0)));
    return controls::HasValue(value) ? value : std::numeric_limits<double>::quiet_NaN();
}

struct TLegend {
    const char* Caption;
    const char* Before;  // caption of the value one bar earlier
    QColor Color;
    std::function<double(int bar)> Value;  // scaled price
};

/// Colour of the last decision at or before the bar: long, short, or the end of either.
QColor DecisionColor(const TChart& chart, const TSignals& signals, int bar) {
    for (; bar < signals.Count(); ++bar) {
        const int code = signals.CodeOf(bar);
        if (code == 1) return Red;
        if (code == 11) return Green;
        if (code == 3 || code == 13) return DarkYellow;
    }
    return chart.Look.ValueColor;
}

std::vector<TLegend> Legends(const TChart& chart, const TSubGraphic& pane) {
    const TSingleSeries *x = nullptr, *y = nullptr, *z = nullptr;
    for (const auto& series : pane.Series) {
        const auto* line = dynamic_cast<const TSingleSeries*>(series.get());
        if (!line || line->GetCount() == 0) continue;
        if (line->Name == QLatin1String("x")) x = line;
        if (line->Name == QLatin1String("y")) y = line;
        if (line->Name == QLatin1String("z")) z = line;
    }
    if (!x || !y || !z) return {};
    switch (chart.Look.SignalStyle) {
        case 1:
            return {{"str151", "str152", chart.Look.ValueColor,
                     [=](int bar) { return (At(*x, bar + 3) + At(*y, bar + 5) + At(*z, bar + 8)) / 3; }}};
        case 2:
            return {{"str43", "str44", x->Color,
                     [=](int bar) { return (2 * At(*x, bar + 3) + At(*y, bar + 5)) / 3; }},
                    {"str45", "str46", y->Color,
                     [=](int bar) { return (At(*y, bar + 5) + 2 * At(*z, bar + 8)) / 3; }}};
        default:
            return {{"str43", "str44", x->Color, [=](int bar) { return At(*x, bar + 3); }},
                    {"str45", "str46", y->Color, [=](int bar) { return At(*y, bar + 5); }},
                    {"str47", "str48", z->Color, [=](int bar) { return At(*z, bar + 8); }}};
    }
}

/// Paints the signals' texts, each up to six lines away from its bar if another text is in the way.
void PaintTexts(controls::TXGraphic& graphic, TChart& chart, const TSubGraphic& pane) {
    const QStringList& texts = foundation::KList(chart.Look.AltSignalTexts ? "str156" : "str50");
    const auto font = TTextFont::Get(QFont(QStringLiteral("Times New Roman"), 8));
    const TChartBars bars = chart.Bars(pane.IsOverlay);
    const QRectF& plot = pane.PlotRect;
    graphic.SetClipRect(plot);
    constexpr int MostMoves = 12;
    for (int offset = chart.NewestOffset(); offset <= chart.OldestOffset(); ++offset) {
        const int index = chart.FirstBar + offset, code = index < 0 ? 0 : pane.Signals.CodeOf(index);
        const datacenter::TKLineBar* bar = index < 0 ? nullptr : bars.Bar(index);
        const QString text = texts.value(code);
        if (!bar || text.isEmpty()) continue;
        const bool below = code == 1 || code == 5 || code == 6 || code == 12 || code == 13;
        QColor color = code < 10 ? Red : Green;
        if (code == 13 && chart.Look.AltSignalTexts) color = chart.Look.ColourVariant ? DarkYellow : Yellow;
        const double x = chart.BarToX(offset) + chart.BodyWidth * 0.5;
        const QPointF from(
            x, below ? std::min(pane.Left.ValueToY(bars.Value(bar->Low)), plot.bottom() - 10 - font->Height())
                     : std::max(pane.Left.ValueToY(bars.Value(bar->High)), plot.top() + 10 + font->Height()));
        const QPointF to = from + (below ? QPointF(-5, 10) : QPointF(-10, -10));
        QRectF area(x - 10, below ? from.y() + 10 : from.y() - 10 - font->Height(), font->Width(text),
                    font->Height());
        bool isFree = chart.Labels.Take(area);
        for (int move = 1; !isFree && move <= MostMoves; ++move) {  // up and down by turns
            area.translate(0, (move % 2 == 0 ? move : -move) * font->Height());
            isFree = plot.contains(area) && chart.Labels.Take(area);
        }
        if (!isFree) continue;
        graphic.SetPenColor(color);
        graphic.DrawLineBetween(from, to);
        graphic.TextOutAt(*font, text, area.topLeft(), color);
    }
    graphic.ResetClip();
}

QStringList BoxLines(const TChart& chart, const TSubGraphic& pane) {
    const TSignalBlock& block = pane.Signals.Block;
    const auto entry = qsizetype(block.Signal.size()) - 1 - std::max(chart.FirstBar, 0);
    if (entry < 0) return {};
    const auto at = size_t(entry);
    const double divisor = pane.Signals.PriceDivisor > 0 ? pane.Signals.PriceDivisor : 1;
    const int decimals = chart.Bars(pane.IsOverlay).Decimals;
    const auto price = [&](double scaled) { return foundation::FixedText(scaled / divisor, decimals); };
    QStringList lines{QString::number(entry + 1) + K("str35") + u' ' + K("str36") +
                      QString::number(block.TradeCount[at]) + QStringLiteral(" 理想") + K("str37") +
                      price(double(block.Profit[at]))};
    const QString state = foundation::KList("str50").value(block.Signal[at]);
    if (!state.isEmpty()) lines.append(K("str38") + state);
    if (block.StopLine[at] != TSignalBlock::NoLine) lines.append(K("str39") + price(block.StopLine[at]));
    if (block.MidLine[at] != TSignalBlock::NoLine) lines.append(K("str40") + price(block.MidLine[at]));
    return lines;
}

void PaintPictureButton(controls::TXGraphic& graphic, TChart& chart, controls::TPicture picture,
                        const QRectF& area) {
    controls::DrawPicture(graphic.Painter(), picture, area);
    chart.HotAreas.push_back({area, [&chart] {
                                  chart.Strips.ShowSignalBox = !chart.Strips.ShowSignalBox;
                                  chart.MarkForRepaint(ERepaint::Everything);
                              }});
}

void PaintBox(controls::TXGraphic& graphic, TChart& chart, const TSubGraphic& pane) {
    const QRectF& plot = pane.PlotRect;
    if (!chart.Strips.ShowSignalBox) {
        const QSize size = controls::PictureSize(controls::TPicture::reshow);
        return PaintPictureButton(
            graphic, chart, controls::TPicture::reshow,
            {plot.right() - size.width() - 4, plot.top(), double(size.width()), double(size.height())});
    }
    const QStringList lines = BoxLines(chart, pane);
    if (lines.isEmpty()) return;
    const auto font = TTextFont::Get(QFont(QStringLiteral("Times New Roman"), 8));
    double width = 0;
    for (const QString& line : lines)
        width = std::max<double>(width, font->Width(line) + 16);
    const double height = double(lines.size()) * font->Height();
    if (plot.width() < 2 * width || plot.height() < 2 * height) return;
    // The box is in the half of the plot that the newest bar leaves free.
    const TChartBars bars = chart.Bars(pane.IsOverlay);
    const bool isLow = pane.Left.ValueToY(bars.BarClose(std::max(chart.FirstBar, 0))) > plot.center().y();
    const bool atTop = chart.Strips.SignalBoxPlace == 2 || (chart.Strips.SignalBoxPlace == 1 && isLow);
    const QRectF box(plot.right() - 1 - width, atTop ? plot.top() : plot.bottom() - height, width, height);
    chart.Labels.Take(box);
    QColor ground = chart.Look.BackColor;
    ground.setAlpha(180);
    graphic.FillRect(box, ground);
    double y = box.top();
    for (const QString& line : lines) {
        graphic.TextOutAt(*font, line, {box.right() - 2 - font->Width(line), y}, Yellow);
        y += font->Height();
    }
    PaintPictureButton(graphic, chart, controls::TPicture::close,
                       {box.left() + 1, box.bottom() - 11, 10, 10});
    chart.HotAreas.push_back(
        {box, {}, [&chart](const QPointF& at) { Raise(chart.Events.OnMenu, EChartMenu::SignalBox, at); }});
}

}  // namespace

void PaintSignalLegend(controls::TXGraphic& graphic, const TChart& chart, const TSubGraphic& pane, int bar,
                       const QFont& font) {
    const double divisor = pane.Signals.PriceDivisor > 0 ? pane.Signals.PriceDivisor : 1;
    const auto price = [&, decimals = chart.Bars(pane.IsOverlay).Decimals](double scaled) {
        return std::isnan(scaled) ? QString() : foundation::FixedText(scaled / divisor, decimals);
    };
    const auto prepared = TTextFont::Get(font);
    double x = pane.TitleRect.left() + 2 + prepared->Width(pane.Title()) + 15;
    const double end = pane.TitleRect.right() - 3;
    const bool isCombined = chart.Look.SignalStyle == 1;
    for (const TLegend& legend : Legends(chart, pane)) {
        const QColor color = isCombined ? DecisionColor(chart, pane.Signals, bar) : legend.Color;
        std::vector<std::pair<QString, QColor>> texts{{K(legend.Caption), legend.Color},
                                                      {price(legend.Value(bar)), color}};
        if (pane.TitleRect.width() > 700 || isCombined) {
            texts.push_back({QStringLiteral("  ") + K(legend.Before), legend.Color});
            texts.push_back({price(legend.Value(bar + 1)), color});
        }
        double width = 0;
        for (const auto& [text, ink] : texts)
            width += prepared->Width(text);
        if (x + width > end) return;
        for (const auto& [text, ink] : texts) {
            graphic.TextOutAt(*prepared, text, {x, pane.TitleRect.top()}, ink);
            x += prepared->Width(text);
        }
        x += 15;
    }
}

void PaintSignalTexts(controls::TXGraphic& graphic, TChart& chart) {
    for (const auto& pane : chart.Panes) {
        if (!pane->SignalPane || pane->PlotRect.isEmpty()) continue;
        PaintBox(graphic, chart, *pane);
        if (chart.Common->SignalTexts) PaintTexts(graphic, chart, *pane);
    }
}

}  // namespace kline
