#include "kline/labels/StatisticsBox.h"

#include "controls/TextFont.h"
#include "foundation/Texts.h"
#include "foundation/TextTables.h"
#include "foundation/Times.h"

namespace kline {

using datacenter::EPeriodKind;
using foundation::K;

namespace {

QString DayText(EPeriodKind kind, quint32 time) {
    const QDateTime moment = foundation::FromSec1900(time);
    if (kind < EPeriodKind::Day) return moment.toString(QStringLiteral("MM.dd HH:mm"));
    const QDate date = moment.date();
    if (kind == EPeriodKind::Day)
        return foundation::FormatText(K("StrConst398"),
                                      {QString::number(date.month()), QString::number(date.day())});
    return QStringLiteral("%1.%2.%3").arg(date.year(), 4).arg(date.month(), 2).arg(date.day(), 2);
}

}  // namespace

QStringList StatisticsLines(const TChart& chart, int oldestOffset, int newestOffset) {
    const TChartBars bars = chart.Bars();
    const int newest = std::max(newestOffset + chart.FirstBar, 0);
    const int oldest = std::min(std::max(oldestOffset + chart.FirstBar, newest), bars.Count() - 1);
    if (oldest < newest || bars.BarTime(oldest) == 0 || bars.BarClose(oldest) == 0 ||
        bars.BarClose(newest) == 0)
        return {};
    double closes = 0;
    quint64 volume = 0;
    for (int bar = newest; bar <= oldest; ++bar) {
        closes += bars.BarClose(bar);
        volume += bars.BarVolume(bar);
    }
    const int count = oldest - newest + 1;
    const double change = bars.BarClose(newest) - bars.BarClose(oldest);
    const qint64 hold = qint64(bars.BarHold(newest)) - qint64(bars.BarHold(oldest));
    QStringList lines{
        QStringLiteral("%1 - %2(%3)")
            .arg(DayText(chart.PeriodKind, bars.BarTime(oldest)),
                 DayText(chart.PeriodKind, bars.BarTime(newest)))
            .arg(count),
        K("StrConst907") + foundation::FixedText(closes / count, bars.Decimals),
        K("StrConst402") + foundation::FixedText(change, bars.Decimals),
        K("StrConst403") + foundation::FixedText(change / bars.BarClose(oldest) * 100, 2) + u'%'};
    if (bars.BarClose(oldest) < 0) lines.removeLast();  // of a spread: the percentage has the wrong sign
    const int volumeDecimals = chart.Panes.front()->VolumeDecimals;
    const auto text = [&](qint64 value) { return foundation::ScaledIntToText(value, volumeDecimals); };
    if (volume != 0) lines.append(K("StrConst405") + text(qint64(volume)));
    if (hold != 0) lines.append(K("StrConst406") + text(hold));
    if (!K("StrConst407").isEmpty()) lines.append(K("StrConst407"));
    return lines;
}

void PaintStatistics(controls::TXGraphic& graphic, const TChart& chart, const QPointF& from,
                     const QPointF& to) {
    const TSubGraphic* pane = chart.Pane(chart.PaneIndexAt(from));
    if (!pane || pane->OverlayPane) return;
    const QRectF range = QRectF(from, to).normalized() & pane->PlotRect;
    if (range.width() < chart.BodyWidth + 1) return;
    QStringList lines = StatisticsLines(chart, chart.XToBar(range.left()), chart.XToBar(range.right()));
    if (lines.isEmpty()) return;
    // With Ctrl, a range drawn to the left zooms out.
    if (to.x() < from.x()) lines.last().replace(QStringLiteral("放大"), QStringLiteral("缩小"));

    const auto paintBox = [&](const QRectF& box) {
        QColor ground = chart.Look.BackColor;
        ground.setAlpha(155);
        graphic.Painter().fillRect(graphic.Snap(box), ground);
        graphic.SetPenColor(chart.Look.FrameColor);
        graphic.DrawFrame(box);
    };
    paintBox(range);
    const auto font = controls::TTextFont::Get(QFont(K("StrConst31"), 12));
    double width = 0;
    for (const QString& line : lines)
        width = std::max<double>(width, font->Width(line));
    const QSizeF size(width + 8, font->Height() * double(lines.size()) + 6);
    QRectF text(range.center() - QPointF(size.width(), size.height()) / 2, size);
    if (size.width() > range.width() || size.height() > range.height()) {
        const QRectF& plot = pane->PlotRect;
        const double below = range.bottom() + 5;
        text.moveTop(std::max(std::min(below, plot.bottom() - size.height()), plot.top()));
        text.moveLeft(
            std::clamp(text.left(), plot.left(), std::max(plot.left(), plot.right() - size.width())));
        paintBox(text);
    }
    double y = text.top() + 3;
    for (const QString& line : lines) {
        graphic.TextOutAt(*font, line, {text.center().x() - font->Width(line) / 2, y},
                          chart.Look.TitleFont.Color);
        y += font->Height();
    }
}

}  // namespace kline
