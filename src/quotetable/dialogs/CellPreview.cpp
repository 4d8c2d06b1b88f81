#include "quotetable/dialogs/CellPreview.h"

#include <QPainter>

#include "controls/grid/CellPainter.h"
#include "controls/XGraphic.h"

namespace quotetable {

TCellPreview::TCellPreview(TKind kind, QWidget* parent) : QAbstractButton(parent), kind_(kind) {
    setMinimumSize(160, 36);
    setCursor(Qt::PointingHandCursor);
}

void TCellPreview::SetOptions(const controls::TGridDisplayOptions& options) {
    options_ = options;
    update();
}

void TCellPreview::paintEvent(QPaintEvent*) {
    controls::TCellInfo cell;
    if (kind_ == Title) {
        cell.Kind = controls::TCellKind::Fixed;
        cell.Alignment = controls::TCellAlignment::Centre;
        cell.BackColor = options_.FixedColor;
        cell.TextColor = options_.FixedFont.Color;
        cell.Text = options_.FixedFont.Font.family();
    } else {
        cell.Alignment = controls::TCellAlignment::Right;
        cell.BackColor = options_.BackGroundColor;
        cell.TextColor = Qt::red;
        cell.Text = QStringLiteral("▲88.168");
    }
    QPainter painter(this);
    controls::TXGraphic graphic(painter);
    graphic.FillRect(rect(), cell.BackColor);
    controls::MakePriceGridDraw(options_.GDIPlusEnabled, graphic, options_)->DrawCell(rect(), cell);
}

}  // namespace quotetable
