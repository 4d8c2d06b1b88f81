#include "controls/chart/PageMarks.h"
#include "controls/skin/Pictures.h"
#include "controls/TextFont.h"
#include "foundation/TextTables.h"
#include "kline/painters/SeriesPainters.h"
#include "kline/strips/Strips.h"
#include "kline/tools/DrawingMode.h"

namespace kline {

using controls::TPicture;
using controls::TXGraphic;
using foundation::K;

namespace {

constexpr double PictureSide = 16;

void PaintButton(TXGraphic& graphic, TChart& chart, TPicture picture, const QPointF& at, const QString& hint,
                 std::function<void()> click) {
    const QRectF area(at, QSizeF(PictureSide, PictureSide));
    PaintGround(graphic, chart, area);
    controls::DrawPicture(graphic.Painter(), picture, area);
    chart.HotAreas.push_back({area, std::move(click), {}, hint});
}

/// Paints a small handle in the middle of the right edge, which enlarges the chart or restores its size.
void PaintCollapseHandle(TXGraphic& graphic, TChart& chart) {
    const QRectF handle(chart.Size.width() - 10, std::floor(chart.Size.height() / 2) - 20, 10, 40);
    graphic.FillRect(handle, chart.Look.BackColor);
    graphic.SetPenColor(chart.Look.GridColor);
    graphic.DrawFrame(handle);
    PaintArrowHead(graphic, chart, handle.center(), chart.Collapsed ? -2 : 2);
    chart.HotAreas.push_back({handle, [&chart] {
                                  chart.Collapsed = !chart.Collapsed;
                                  chart.MarkForRepaint(ERepaint::Everything);
                                  Raise(chart.Events.OnToggle);
                              }});
}

void PaintSettingsButton(TXGraphic& graphic, TChart& chart) {
    const QRectF settings(chart.Size.width() - 19, 1, PictureSide, PictureSide);
    controls::DrawPicture(graphic.Painter(), TPicture::pz, settings);
    chart.HotAreas.push_back(
        {settings,
         [&chart] { Raise(chart.Events.OnOptionsClick); },
         {},
         K("str11"),
         [settings](TXGraphic& to) { controls::DrawPicture(to.Painter(), TPicture::pz2, settings); }});
}

void PaintCaptionBox(TXGraphic& graphic, TChart& chart) {
    const QString text = K("str150");
    const auto font = controls::TTextFont::Get(QFont(K("str42"), 9, QFont::Bold));
    const double width = font->Width(text) + 4;
    const QRectF box(chart.Size.width() - 22 - width, 1, width, font->Height());
    if (box.bottom() <= chart.HeaderHeight + 1) {
        const auto paint = [=](TXGraphic& to, const QColor& color) {
            to.TextOutAt(*font, text, box.topLeft() + QPointF(2, 0), color);
        };
        graphic.SetPenColor(chart.Look.GridColor);
        graphic.DrawFrame(box);
        paint(graphic, QColor(165, 167, 170));
        chart.HotAreas.push_back(
            {box,
             [&chart, box] { Raise(chart.Events.OnMenu, EChartMenu::Caption, box.bottomLeft()); },
             {},
             K("str12"),
             [paint](TXGraphic& to) { paint(to, QColor(228, 229, 230)); }});
    }
}

}  // namespace

void PaintTopStrip(TXGraphic& graphic, TChart& chart) {
    controls::PaintOwnCodeMark(graphic, chart, chart.Strips.SelfCodeMark, [&chart] {
        chart.Strips.SelfCodeMark = !chart.Strips.SelfCodeMark;
        chart.MarkForRepaint(ERepaint::Everything);
        Raise(chart.Events.OnSelfCode, chart.Strips.SelfCodeMark);
    });
    if (!chart.Collapsed) controls::PaintActiveMark(graphic, chart);
    if (chart.Size.width() > 100) {
        PaintSettingsButton(graphic, chart);
        if (!chart.IsCompact()) PaintCaptionBox(graphic, chart);
    }
    if (chart.Look.NewStyle && !chart.Practice.IsOn && chart.Strips.ShowCollapseHandle)
        PaintCollapseHandle(graphic, chart);
    const double right = chart.Size.width();
    if (chart.Practice.IsOn)
        PaintButton(graphic, chart, TPicture::buy, {right - 19, 41}, QStringLiteral("模拟交易"),
                    [&chart] { Raise(chart.Events.OnTradeClick); });
    if (chart.Panes.empty() || !chart.Strips.ShowDrawPictures) return;
    const double title = chart.Panes.front()->TitleRect.top();
    PaintButton(graphic, chart, TPicture::comment, {right - 40, title}, QStringLiteral("Ctrl+d"),
                [&chart] { chart.Drawing->ArmCalloutOnce(); });
    PaintButton(graphic, chart, TPicture::eraser, {right - 19, title}, {},
                [&chart] { chart.Drawing->ArmEraser(); });
}

}  // namespace kline
