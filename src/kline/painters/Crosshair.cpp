#include "kline/painters/Crosshair.h"

#include "foundation/TextTables.h"
#include "foundation/Times.h"
#include "kline/BarStream.h"

namespace kline {

using datacenter::EPeriodKind;

namespace {

constexpr int FiveMinutes = 300;

controls::TChartTag ValueTag(const TChart& chart, const TSubGraphic& pane, double y) {
    if (y < pane.PlotRect.top() || y > pane.PlotRect.bottom()) return {};
    const QString text =
        ValueText(pane, pane.Left, pane.Left.YToValue(y), chart.Bars(pane.IsOverlay).Decimals);
    return {text, QFont(foundation::K("StrConst400"), 9), QColor(76, 115, 131), Qt::white, {}};
}

controls::TChartTag DateTag(const TChart& chart, int offset) {
    quint32 time = chart.Bars().BarTime(chart.FirstBar + offset);
    if (time != 0 && chart.Look.ShowBarEndTime && chart.PeriodKind == EPeriodKind::FiveMinuteBars)
        time += quint32(chart.PeriodMultiplier * FiveMinutes);
    QFont font = ScaledFont(foundation::K("StrConst400"), chart.Size.height() * 0.02, 9, 13);
    font.setBold(true);
    return {BarTimeText(chart.PeriodKind, time), font, chart.Look.BackColor, chart.Look.ValueColor, {}};
}

}  // namespace

QString BarTimeText(EPeriodKind kind, quint32 time) {
    if (kind > EPeriodKind::Year) return {};
    if (time == 0) return QStringLiteral("--/--/-- --:--");
    const QDateTime moment = foundation::FromSec1900(time);
    if (kind == EPeriodKind::Ticks) return moment.toString(QStringLiteral("MM-dd HH:mm:ss"));
    if (kind < EPeriodKind::Day) return moment.toString(QStringLiteral("MM-dd HH:mm"));
    const QDate date = moment.date();
    QString text = QStringLiteral("%1/%2/%3").arg(date.year(), 4).arg(date.month(), 2).arg(date.day(), 2);
    const QString weekday = WeekdayCaption(date.dayOfWeek() % 7 + 1);
    if (!weekday.isEmpty()) text += u'(' + weekday + u')';
    return text;
}

std::optional<controls::TCrosshair> LayoutCrosshair(const TChart& chart) {
    TSubGraphic* pane = chart.Pane(chart.CursorPane);
    if (!chart.CrosshairOn || !pane || chart.DataBarCount == 0) return std::nullopt;
    const int newest = chart.NewestOffset();
    const int bar = std::clamp(chart.CursorBar, newest, std::max(newest, chart.DataBarCount - 1));
    QPointF point = chart.CursorPos;
    if (chart.Look.SnapCrosshair || !chart.CursorFromMouse)
        point.setX(chart.BarToX(bar) + (chart.BodyWidth - 1) / 2);
    const QRectF& plot = pane->PlotRect;
    const QRectF plots(QPointF(plot.left(), chart.PlotTop()), QPointF(plot.right(), chart.PlotBottom()));
    if (!controls::PointInRect(point, plots)) return std::nullopt;

    controls::TCrosshair cross;
    cross.Point = point;
    cross.Color = chart.Look.FrameColor;
    cross.Value = ValueTag(chart, chart.TopPane(*pane), point.y());
    cross.Moment = DateTag(chart, bar);
    cross.Place(plot, plots, chart.Size);
    return cross;
}

}  // namespace kline
