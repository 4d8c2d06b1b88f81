#pragma once

#include <QColor>
#include <QToolButton>

namespace controls {

/// The dark button of the chart toolbars.
class TXBitbtn : public QToolButton {
public:
    explicit TXBitbtn(QWidget* parent = nullptr);

    struct TFace {
        QColor Color, ColorTo;  // from top to bottom
        QColor Border;
        QColor Font;
    };
    TFace Normal{{0, 0, 0}, {85, 85, 85}, {153, 153, 153}, {220, 220, 220}};
    TFace Hot{{0, 0, 0}, {85, 85, 85}, {153, 153, 153}, {255, 255, 255}};
    TFace Down{{255, 255, 255}, {192, 192, 192}, {153, 153, 153}, {0, 0, 0}};

protected:
    void paintEvent(QPaintEvent* event) override;
};

}  // namespace controls
