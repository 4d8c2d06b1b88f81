#include "kline/strips/Strips.h"

#include "controls/skin/Pictures.h"
#include "controls/TextFont.h"
#include "foundation/TextTables.h"
#include "kline/painters/Axes.h"

namespace kline {

using controls::TPicture;
using controls::TTextFont;
using controls::TXGraphic;
using foundation::K;

namespace {

constexpr double StripHeight = 22;
const QString Plus = QStringLiteral("+");

/// An item of the indicator list: "MACD(趋势)" is the indicator MACD, shown as "趋势".
struct TIndicatorName {
    explicit TIndicatorName(const QString& item) : Key(item), Text(item) {
        const qsizetype open = item.indexOf(u'('), close = item.lastIndexOf(u')');
        if (open <= 0 || close <= open + 1) return;
        Key = item.first(open);
        Text = item.sliced(open + 1, close - open - 1);
    }
    QString Key, Text;
};

void PickIndicator(TChart& chart, int item) {
    TSubGraphic* main = chart.Pane(0);
    if (!main || item >= chart.Strips.IndicatorListItems.size()) return;
    chart.Strips.IndicatorListItem = item;
    if (chart.Strips.IndicatorListItems[item] != Plus) return Raise(chart.Events.OnIndicatorPick, item);
    Raise(chart.Events.OnIndicatorMenu, *main);
}

void PaintIndicatorTabs(TXGraphic& graphic, TChart& chart, double y) {
    const auto font = TTextFont::Get(QFont(K("str42"), 9));
    const double height = std::min<double>(font->Height() + 2, StripHeight - 4);
    double x = 8;
    for (int i = 0; i < chart.Strips.IndicatorListItems.size(); ++i) {
        const TIndicatorName name(chart.Strips.IndicatorListItems[i]);
        const QRectF tab(x, y + 2, font->Width(name.Text) + 8, height);
        if (tab.right() > chart.Size.width() - 4) return;
        const bool isShown = !chart.Panes.empty() && chart.Panes.front()->IndicatorName == name.Key;
        if (isShown)
            graphic.FillRect(tab, QColor(14, 98, 205));
        else
            controls::DrawPicture(graphic.Painter(), TPicture::LGTitle, tab);
        graphic.TextOutAt(*font, name.Text, {tab.left() + 4, tab.top() + (height - font->Height()) / 2},
                          Qt::white);
        chart.HotAreas.push_back({tab, [&chart, i] { PickIndicator(chart, i); },
                                  [&chart, i](const QPointF& at) {
                                      chart.Strips.IndicatorListItem = i;
                                      Raise(chart.Events.OnMenu, EChartMenu::IndicatorList, at);
                                  }});
        x = tab.right() + 1;
    }
}

QColor SignalColor(const QString& text, bool variant) {
    const QStringList& signals = foundation::KList("str50");
    const auto has = [&](int code) {
        return !signals.value(code).isEmpty() && text.contains(signals.value(code));
    };
    if (has(1)) return {255, 0, 0};
    if (has(11)) return {0, 219, 0};
    if (has(3) || has(13)) return variant ? QColor(255, 204, 5) : QColor(255, 255, 0);
    return variant ? QColor(0, 136, 255) : QColor(183, 255, 255);
}

void PaintPeriodStrip(TXGraphic& graphic, TChart& chart, double y) {
    const double end = chart.Size.width() - 18;
    const QRectF refresh(end, y + 2, 16, 16);
    controls::DrawPicture(graphic.Painter(), TPicture::refresh, refresh);
    chart.HotAreas.push_back({refresh, [&chart] { Raise(chart.Events.OnPeriodRefresh); }, {}, K("str137")});
    const auto font = TTextFont::Get(QFont(K("StrConst31"), 9));
    double x = 8;
    for (int i = int(chart.Strips.PeriodTexts.size()) - 1; i >= 0; --i) {
        const QString& text = chart.Strips.PeriodTexts[i];
        const QRectF box(x, y + 1, font->Width(text) + 8, 18);
        const double top = box.top() + (box.height() - font->Height()) / 2;
        if (box.right() > end - font->Width(QStringLiteral("..."))) {
            graphic.TextOutAt(*font, QStringLiteral("..."), {x, top}, chart.Look.ValueColor);
            return;
        }
        const bool isGrey = i > chart.Strips.MaxPeriodIndex;
        graphic.SetPenColor(isGrey ? QColor(128, 128, 128) : QColor(203, 203, 203));
        graphic.DrawFrame(box);
        graphic.TextOutAt(*font, text, {x + 4, top},
                          isGrey ? QColor(128, 128, 128) : SignalColor(text, chart.Look.ColourVariant));
        chart.HotAreas.push_back({box, [&chart, i] { Raise(chart.Events.OnPeriodButton, i); }});
        x = box.right() + 2;
    }
}

}  // namespace

void PaintStrips(TXGraphic& graphic, TChart& chart) {
    if (chart.TopMargin < StripHeight) return;
    double y = chart.HeaderHeight;
    if (chart.Strips.ShowIndicatorList) {
        PaintIndicatorTabs(graphic, chart, y);
        y += StripHeight;
    }
    if (chart.Strips.ShowPeriodStrip && y + StripHeight <= chart.HeaderHeight + chart.TopMargin)
        PaintPeriodStrip(graphic, chart, y);
}

QString CountdownText(int seconds) {
    return QStringLiteral("%1分%2秒").arg(seconds / 60, 2).arg(seconds % 60, 2);
}

QRect CountdownArea(const TChart& chart) {
    if (chart.Strips.Countdown < 0 || chart.Panes.empty() || chart.CodeText.isEmpty() || !chart.ShowValueAxis)
        return {};
    const QRectF& plot = chart.Panes.back()->PlotRect;
    const auto font = TTextFont::Get(chart.ValueFont());
    const QSize size(font->Width(CountdownText(chart.Strips.Countdown)) + 4, font->Height());
    const bool hasSwitches =
        std::ranges::any_of(chart.Panes, [](const auto& pane) { return pane->SignalPane; });
    // Beside the plot, below the value labels. With a single row of dates, the switches for the trading
    // signals may be there: then the countdown is inside the plot.
    if (hasSwitches && !chart.HasTwoDateRows())
        return {QPoint(int(plot.left()) + 2, int(plot.bottom()) - size.height()), size};
    const double x = chart.AxisSide == 1 ? plot.right() + 4 : plot.left() - size.width() - 8;
    return {QPoint(int(std::clamp(x, 0.0, std::max(chart.Size.width() - size.width(), 0.0))),
                   int(plot.bottom()) - size.height()),
            size};
}

void PaintCountdown(TXGraphic& graphic, const TChart& chart) {
    const QRect area = CountdownArea(chart);
    if (area.isEmpty()) return;
    graphic.TextOutAt(*TTextFont::Get(chart.ValueFont()), CountdownText(chart.Strips.Countdown),
                      QPointF(area.topLeft()) + QPointF(2, 0), chart.Look.ValueColor);
}

}  // namespace kline
