#include "controls/chart/XBitbtn.h"

#include "controls/XGraphic.h"
#include "foundation/TextTables.h"

namespace controls {

TXBitbtn::TXBitbtn(QWidget* parent) : QToolButton(parent) {
    setFont(QFont(foundation::K("StrConst795"), 9));
    setFocusPolicy(Qt::NoFocus);
}

void TXBitbtn::paintEvent(QPaintEvent*) {
    const TFace& face = isDown() || isChecked() ? Down : underMouse() && isEnabled() ? Hot : Normal;
    QPainter painter(this);
    TXGraphic graphic(painter);
    graphic.FillGradient(rect(), {{0, face.Color}, {1, face.ColorTo}});
    graphic.SetPenColor(face.Border);
    graphic.DrawFrame(rect());
    graphic.SetGdiPlus(true);
    graphic.Alpha = isEnabled() ? 255 : 110;
    graphic.SetFontColor(face.Font);
    graphic.SetTextAlignment(TXGraphic::TAlign::Centre);
    graphic.SetLineAlignment(TXGraphic::TAlign::Centre);
    graphic.DrawStringInRect(font(), text(), rect());
}

}  // namespace controls
