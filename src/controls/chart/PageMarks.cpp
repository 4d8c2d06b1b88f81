#include "controls/chart/PageMarks.h"

#include "controls/skin/Pictures.h"
#include "controls/XGraphic.h"

namespace controls {

void PaintOwnCodeMark(TXGraphic& graphic, TChartSurface& chart, bool ownCode, std::function<void()> click) {
    const TPicture picture = ownCode ? TPicture::selfcode_2 : TPicture::selfcode_1;
    const QRectF area(QPointF(), PictureSize(picture));
    DrawPicture(graphic.Painter(), picture, area);
    chart.HotAreas.push_back(
        {area,
         std::move(click),
         {},
         ownCode ? QStringLiteral("本页使用自己的代码") : QStringLiteral("本页跟随桌面的代码")});
}

QRect ActiveMarkRect(const TChartSurface& chart) {
    const QSize size = PictureSize(TPicture::active);
    return {QPoint(int(chart.Size.width() - size.width()) / 2, 0), size};
}

void PaintActiveMark(TXGraphic& graphic, const TChartSurface& chart) {
    if (chart.Active) DrawPicture(graphic.Painter(), TPicture::active, ActiveMarkRect(chart));
}

}  // namespace controls
