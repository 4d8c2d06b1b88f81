#include "controls/skin/SkinControl2013.h"

#include <QAbstractScrollArea>
#include <QApplication>
#include <QPainter>
#include <QPointer>
#include <QScrollBar>
#include <QStyleOption>

#include "controls/skin/Pictures.h"
#include "controls/skin/Theme.h"
#include "controls/skin/ThemeStyle.h"

namespace controls {

namespace {

constexpr int ArrowSize = 17;
constexpr QColor FrameLine{56, 56, 56};

/// Where to draw the picture in the cell: at its own size, or smaller if it doesn't fit, and vertically
/// centred.
QRectF PictureRect(TPicture picture, const QRect& cell) {
    const QSize size = PictureSize(picture).boundedTo(cell.size());
    return {QPointF(cell.left(), cell.top() + (cell.height() - size.height()) / 2), QSizeF(size)};
}

class TSkinStyle2013 : public TThemeStyle {
public:
    int pixelMetric(PixelMetric metric, const QStyleOption* option, const QWidget* widget) const override {
        if (metric == PM_ScrollBarExtent) return ArrowSize;
        if (metric == PM_DefaultFrameWidth && qobject_cast<const QAbstractScrollArea*>(widget)) return 2;
        return TThemeStyle::pixelMetric(metric, option, widget);
    }

    void drawPrimitive(PrimitiveElement element, const QStyleOption* option, QPainter* painter,
                       const QWidget* widget) const override {
        switch (element) {
            case PE_PanelScrollAreaCorner:
                painter->fillRect(option->rect, Qt::black);
                return;
            case PE_Frame:
                DrawFrame(*painter, option->rect, QColor(128, 128, 128));
                DrawFrame(*painter, option->rect.adjusted(1, 1, -1, -1),
                          option->palette.color(QPalette::Base));
                return;
            case PE_PanelLineEdit:
                painter->fillRect(option->rect, option->palette.base());
                DrawFrame(*painter, option->rect, FrameLine);
                DrawFrame(*painter, option->rect.adjusted(1, 1, -1, -1), Qt::black);
                return;
            default:
                TThemeStyle::drawPrimitive(element, option, painter, widget);
        }
    }

    void drawComplexControl(ComplexControl control, const QStyleOptionComplex* option, QPainter* painter,
                            const QWidget* widget) const override {
        const auto* bar = qstyleoption_cast<const QStyleOptionSlider*>(option);
        if (control != CC_ScrollBar || !bar) {
            TThemeStyle::drawComplexControl(control, option, painter, widget);
            return;
        }
        const bool horizontal = bar->orientation == Qt::Horizontal;
        const QRect& rect = bar->rect;
        QLinearGradient ground(rect.topLeft(), horizontal ? rect.bottomLeft() : rect.topRight());
        ground.setColorAt(horizontal ? 1 : 0, QColor(40, 40, 40));
        ground.setColorAt(horizontal ? 0 : 1, QColor(23, 23, 23));
        painter->fillRect(rect, ground);
        DrawFrame(*painter, rect, FrameLine);

        DrawArrow(*painter, TPicture::leftorupbutton,
                  subControlRect(control, option, SC_ScrollBarSubLine, widget), horizontal);
        DrawArrow(*painter, TPicture::rightorbottom,
                  subControlRect(control, option, SC_ScrollBarAddLine, widget), horizontal);
        if (!(bar->state & State_Enabled) || bar->maximum <= bar->minimum) return;

        const QRect thumb = subControlRect(control, option, SC_ScrollBarSlider, widget);
        if (horizontal) {
            DrawPicture(*painter, TPicture::moverect, PictureRect(TPicture::moverect, thumb));
            return;
        }
        const QRect box = thumb.adjusted(1, 0, -1, 0);
        QLinearGradient face(box.topLeft(), box.bottomLeft());
        face.setColorAt(0, QColor(70, 70, 70));
        face.setColorAt(1, QColor(53, 53, 53));
        painter->fillRect(box, face);
        DrawFrame(*painter, box, QColor(77, 77, 77));
    }

protected:
    TBarParts MeasureBar(const QStyleOptionSlider& bar, int length) const override {
        const int arrow = qMin(ArrowSize, length / 2);
        // The thumb of a horizontal bar is a picture of a fixed size.
        const int thumb = bar.orientation == Qt::Horizontal
                              ? PictureSize(TPicture::moverect).width()
                              : qMax(ArrowSize, ThumbFor(bar, length - 2 * arrow));
        return {arrow, thumb};
    }

private:
    static void DrawArrow(QPainter& painter, TPicture picture, const QRect& cell, bool horizontal) {
        if (horizontal) {
            DrawPicture(painter, picture, PictureRect(picture, cell));
            return;
        }
        // The picture points left, and up when it is turned by 90 degrees.
        const QSizeF size = QSizeF(PictureSize(picture)).boundedTo(QSizeF(cell.size()));
        painter.save();
        painter.translate(QRectF(cell).center());
        painter.rotate(90);
        DrawPicture(painter, picture, QRectF(QPointF(-size.width() / 2, -size.height() / 2), size));
        painter.restore();
    }
};

QStyle* SkinStyle() {
    static QPointer<TSkinStyle2013> style;
    if (!style) {
        style = new TSkinStyle2013;
        style->setParent(qApp);
    }
    return style;
}

}  // namespace

TSkinControl2013::TSkinControl2013(QWidget* owner) : QObject(owner) {
    connect(owner, &QObject::destroyed, this, [this] { controls_.clear(); });
}

TSkinControl2013::~TSkinControl2013() {
    SetSkinEnabled(false);
}

void TSkinControl2013::Attach(QWidget* control) {
    controls_.append(control);
    connect(control, &QObject::destroyed, this, [this, control] { controls_.removeOne(control); });
    if (enabled_) control->setStyle(SkinStyle());
}

void TSkinControl2013::SetSkinEnabled(bool on) {
    if (enabled_ == on) return;
    enabled_ = on;
    for (QWidget* control : std::as_const(controls_))
        control->setStyle(on ? SkinStyle() : nullptr);
}

void TSkinScrollBar2013::AttachScrollBars(QAbstractScrollArea* control) {
    Attach(control);
    Attach(control->horizontalScrollBar());
    Attach(control->verticalScrollBar());
}

void TSkinScControl2013::AttachScrollBar(QScrollBar* scrollBar) {
    Attach(scrollBar);
}

void TSkinEdit2013::AttachControl(QWidget* edit) {
    Attach(edit);
}

}  // namespace controls
