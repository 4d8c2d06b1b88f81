#include "kline/Crosshair.h"

#include "controls/TextFont.h"
#include "foundation/TextTables.h"
#include "foundation/Times.h"
#include "kline/BarStream.h"

namespace kline {

namespace {

QSizeF TagSize(const QFont& font, const QString& text) {
    const auto prepared = controls::TTextFont::Get(font);
    return QSizeF(prepared->Width(text) + 4, prepared->Height() + 2);
}

void PaintTag(controls::TXGraphic& graphic, const QRectF& tag, const QFont& font, const QString& text,
              const QColor& ground, const QColor& color) {
    if (text.isEmpty()) return;
    graphic.FillRect(tag, ground);
    graphic.DrawFrame(tag);
    graphic.SetFontColor(color);
    graphic.TextOutAt(font, text, tag.topLeft() + QPointF(2, 1));
}

}  // namespace

QRegion TCrosshair::Area() const {
    QRegion area;
    for (const QRectF& part : {Across, Upright, ValueTag, DateTag}) {
        if (!part.isEmpty()) area += part.toAlignedRect().adjusted(-1, -1, 1, 1);
    }
    return area;
}

QString BarTimeText(int periodKind, quint32 time) {
    if (periodKind < 0 || periodKind > 7) return {};
    if (time == 0) return QStringLiteral("--/--/-- --:--");
    const QDateTime moment = foundation::FromSec1900(time);
    if (periodKind == 0) return moment.toString(QStringLiteral("MM-dd HH:mm:ss"));
    if (periodKind < 4) return moment.toString(QStringLiteral("MM-dd HH:mm"));
    const QDate date = moment.date();
    QString text = QStringLiteral("%1/%2/%3").arg(date.year(), 4).arg(date.month(), 2).arg(date.day(), 2);
    const QString weekday = WeekdayCaption(date.dayOfWeek() % 7 + 1);
    if (!weekday.isEmpty()) text += u'(' + weekday + u')';
    return text;
}

std::optional<TCrosshair> LayoutCrosshair(const TChart& chart) {
    TSubGraphic* pane = chart.Pane(chart.ActivePane);
    if (!chart.CrosshairOn || !pane || chart.CodeText.isEmpty()) return std::nullopt;
    const QRectF& plot = pane->PlotRect;
    TCrosshair cross;
    cross.Point = chart.CursorPos;
    const int newest = chart.NewestOffset();
    const int bar = std::clamp(chart.CursorBar, newest, std::max(newest, chart.DataBarCount - 1));
    if (chart.Look.SnapCrosshair || !chart.CursorFromMouse)
        cross.Point.setX(chart.BarToX(bar) + (chart.BodyWidth - 1) / 2);
    const double x = cross.Point.x(), y = cross.Point.y();
    if (x < plot.left() || x > plot.right() || y < chart.PlotTop() || y > chart.PlotBottom())
        return std::nullopt;

    cross.Across = QRectF(plot.left(), y, plot.width(), 1);
    cross.Upright = QRectF(x, chart.PlotTop(), 1, chart.PlotBottom() - chart.PlotTop());

    const TSubGraphic& top = chart.TopPane(*pane);
    const QString family = foundation::K("StrConst400");
    if (y >= plot.top() && y <= plot.bottom()) {
        cross.ValueFont = QFont(family, 9);
        cross.Value = ValueText(top, top.Left, top.Left.YToValue(y), chart.Bars(top.IsOverlay).Decimals);
        const QSizeF size = TagSize(cross.ValueFont, cross.Value);
        const bool fits = x + 2 + size.width() < plot.right();
        cross.ValueTag =
            QRectF(QPointF(fits ? x + 2 : x - 2 - size.width(),
                           y - 2 - size.height() < chart.PlotTop() ? y + 3 : y - 2 - size.height()),
                   size);
    }

    const TChartBars bars = chart.Bars();
    quint32 time = bars.BarTime(chart.FirstBar + bar);
    if (time != 0 && chart.Look.ShowBarEndTime && chart.PeriodKind == 3)
        time += quint32(chart.PeriodMultiplier * 300);
    cross.Date = BarTimeText(chart.PeriodKind, time);
    cross.DateFont = ScaledFont(family, chart.Size.height() * 0.02, 9, 13);
    cross.DateFont.setBold(true);
    const QSizeF size = TagSize(cross.DateFont, cross.Date);
    const double left = std::max(std::min(x + 2, plot.right() - 1 - size.width()), 0.0);
    cross.DateTag =
        QRectF(QPointF(left, std::min(chart.PlotBottom() + 1, chart.Size.height() - size.height())), size);
    return cross;
}

void PaintCrosshair(controls::TXGraphic& graphic, const TChart& chart, const TCrosshair& cross) {
    const TChartLook& look = chart.Look;
    graphic.SetGdiPlus(false);
    graphic.SetPenColor(look.FrameColor);
    graphic.DrawLine(cross.Across.left(), cross.Point.y(), cross.Across.right(), cross.Point.y());
    graphic.DrawLine(cross.Point.x(), cross.Upright.top(), cross.Point.x(), cross.Upright.bottom());
    PaintTag(graphic, cross.ValueTag, cross.ValueFont, cross.Value, QColor(76, 115, 131), Qt::white);
    PaintTag(graphic, cross.DateTag, cross.DateFont, cross.Date, look.BackColor, look.ValueColor);
}

}  // namespace kline
