#pragma once

#include <QProxyStyle>

class QStyleOptionSlider;

namespace controls {

/// Draws the standard widgets in the theme's colours; ApplyTheme sets it.
class TThemeStyle : public QProxyStyle {
    Q_OBJECT
public:
    TThemeStyle();

    void drawPrimitive(PrimitiveElement element, const QStyleOption* option, QPainter* painter,
                       const QWidget* widget) const override;
    void drawControl(ControlElement element, const QStyleOption* option, QPainter* painter,
                     const QWidget* widget) const override;
    void drawComplexControl(ComplexControl control, const QStyleOptionComplex* option, QPainter* painter,
                            const QWidget* widget) const override;
    QRect subControlRect(ComplexControl control, const QStyleOptionComplex* option, SubControl subControl,
                         const QWidget* widget) const override;
    int pixelMetric(PixelMetric metric, const QStyleOption* option, const QWidget* widget) const override;
    int styleHint(StyleHint hint, const QStyleOption* option, const QWidget* widget,
                  QStyleHintReturn* returnData) const override;

protected:
    struct TBarParts {
        int Arrow;  // length of each arrow's cell
        int Thumb;  // wished for; the track between the arrows limits it
    };
    /// Of a scroll bar that is `length` long.
    virtual TBarParts MeasureBar(const QStyleOptionSlider& bar, int length) const;
    /// Thumb of a track that stands for all that there is to scroll through.
    static int ThumbFor(const QStyleOptionSlider& bar, int track);
};

}  // namespace controls
