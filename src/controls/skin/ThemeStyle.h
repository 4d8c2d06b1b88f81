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
        int Arrow;  // length of each arrow button
        int Thumb;  // preferred length; limited by the track between the arrows
    };
    /// Returns the sizes for a scroll bar of this length.
    virtual TBarParts MeasureBar(const QStyleOptionSlider& bar, int length) const;
    /// Returns the length of a thumb that shows which part of the contents is visible.
    static int ThumbFor(const QStyleOptionSlider& bar, int track);
};

}  // namespace controls
