#pragma once

#include <QColor>
#include <QFont>
#include <QPainter>
#include <QPainterPath>
#include <QPen>

#include <cmath>
#include <optional>
#include <span>

namespace controls {

class TTextFont;

/// A half goes to the even neighbour: the one way in which the system turns a position into a whole pixel.
inline int RoundPixel(double value) {
    return int(std::lrint(value));
}

/// The painter through which every grid, chart and value board draws. All pixel rules live here:
///
/// - Positions are logical pixels and are rounded to device pixels, halves to even, so nothing blurs at any
///   scale.
/// - A fill covers left..right and top..bottom without the right and bottom edge.
/// - A pen of width 1 draws a hairline: as many whole device pixels as fit into a logical one, so it is one
///   pixel thick below a scale of 2, two from there on. It begins at its position; wider pens lie around it.
/// - Plain mode (the start) is for crisp grids and frames: a line leaves out its end pixel, a rectangle's
///   outline lies inside its fill, and the inside takes the back colour.
/// - GDI+ mode (`SetGdiPlus`) keeps pen and brush colours of its own, blends them with `Alpha`, paints end
///   pixels, draws an outline at x + width and y + height too, and leaves the inside alone. With
///   `SetSmoothing` its slanted lines and polygons are anti-aliased; upright and level ones stay sharp.
/// - Curves, ellipses and texts are anti-aliased in both modes.
///
/// Make one per paint. Set colours after choosing the mode.
class TXGraphic {
public:
    enum class TAlign { Near, Centre, Far };

    /// Draws onto an image or pixmap.
    explicit TXGraphic(QPaintDevice* surface);
    /// Draws through an open painter, whose scale and shift must not change in the wrapper's life.
    explicit TXGraphic(QPainter& painter);
    ~TXGraphic();
    TXGraphic(const TXGraphic&) = delete;
    TXGraphic& operator=(const TXGraphic&) = delete;

    /// Opacity of colours that are set from now on in GDI+ mode, 0 to 255.
    int Alpha = 255;
    /// For paper: light pen colours that are set from now on turn dark.
    bool InvertLight = false;

    void SetGdiPlus(bool on) { gdiPlus_ = on; }
    bool IsGdiPlus() const { return gdiPlus_; }
    void SetSmoothing(bool on) { smoothing_ = on; }

    void SetPenColor(const QColor& color);
    QColor GetPenColor() const;
    void SetPenWidth(double width);
    double GetPenWidth() const;
    void SetDotted(bool on);
    void SetBrushColor(const QColor& color);
    /// The colour of texts; in GDI+ mode texts and fills share one brush.
    void SetFontColor(const QColor& color);
    /// The colour of the "back" fills and of the inside of plain rectangles; also the plain brush colour.
    void SetBackColor(const QColor& color);

    void Clear(const QColor& color);
    void FillRect(const QRectF& r);
    void FillRect(const QRectF& r, const QColor& color);
    /// From top to bottom.
    void FillGradient(const QRectF& r, const QGradientStops& stops);
    /// Outline with the pen; in plain mode the inside takes the back colour.
    void DrawRect(const QRectF& r);
    /// The outline alone.
    void DrawFrame(const QRectF& r);
    void DrawLine(double x1, double y1, double x2, double y2);
    void DrawLineBetween(const QPointF& a, const QPointF& b) { DrawLine(a.x(), a.y(), b.x(), b.y()); }
    /// One open line through all points: far cheaper than a line for each.
    void DrawPolyline(std::span<const QPointF> points);
    /// Outline with the pen; in plain mode filled with the brush.
    void DrawEllipse(const QRectF& r);
    void FillPolygon(std::span<const QPointF> points);
    void FillPath(const QPainterPath& path);
    void DrawImage(const QPixmap& picture, const QRectF& target);

    void SetClipRect(const QRectF& r);
    void ResetClip();

    /// Size of a text of one or more lines; x and y are 0.
    QRectF MeasureText(const QFont& font, const QString& text) const;
    void SetTextAlignment(TAlign alignment) { alignment_ = alignment; }
    void SetLineAlignment(TAlign alignment) { lineAlignment_ = alignment; }
    /// The top left corner of the text at the point, opaque in the font colour.
    void TextOutAt(const QFont& font, const QString& text, const QPointF& p) {
        WriteText(font, text, p, fontColor_);
    }
    /// The quick way for many texts in one font.
    void TextOutAt(const TTextFont& font, const QString& text, const QPointF& p, const QColor& color);
    /// With the brush of GDI+ mode, placed in the rectangle by both alignments, neither wrapped nor clipped.
    void DrawStringInRect(const QFont& font, const QString& text, const QRectF& r);

    /// Width and height of the surface in logical pixels.
    QSizeF Size() const { return size_; }
    /// The thickness of a hairline in logical pixels, at most 1.
    double Hairline() const { return hairline_ / scaleX_; }
    /// The nearest position that starts a device pixel.
    QPointF Snap(const QPointF& p) const;
    QRectF Snap(const QRectF& r) const;
    double SnapX(double x) const { return (DeviceX(x) - shiftX_) / scaleX_; }
    double SnapY(double y) const { return (DeviceY(y) - shiftY_) / scaleY_; }
    /// The largest width within this one that has a hairline in its very middle: below a scale of 2 an odd
    /// number of device pixels.
    double OddWidth(double width) const {
        const int beside = std::max(RoundPixel(width * scaleX_) - hairline_, 0) / 2;
        return (2 * beside + hairline_) / scaleX_;
    }
    /// For what the wrapper lacks. Leave the painter's transformation and clip as they are.
    QPainter& Painter() { return *painter_; }

private:
    struct TTool {
        QColor Pen;
        QColor Brush;
        double Width = 1;
        bool Dotted = false;
    };

    void Start();
    const TTool& Tool() const { return gdiPlus_ ? gdiPlusTool_ : plainTool_; }
    TTool& Tool() { return gdiPlus_ ? gdiPlusTool_ : plainTool_; }
    QColor Blend(QColor color) const;
    int DeviceX(double x) const { return RoundPixel(x * scaleX_ + shiftX_); }
    int DeviceY(double y) const { return RoundPixel(y * scaleY_ + shiftY_); }
    bool IsHairline() const { return Tool().Width <= 1; }
    int DevicePenWidth() const { return IsHairline() ? hairline_ : RoundPixel(Tool().Width * scaleX_); }
    /// What the pen covers before a line's position.
    int DevicePenReach() const { return IsHairline() ? 0 : DevicePenWidth() / 2; }
    int DotLength() const { return std::max(1, RoundPixel(scaleX_)); }
    void FillDevice(int left, int top, int right, int bottom, const QColor& color);
    QPen DevicePen() const;
    void Line(const QPointF& a, const QPointF& b);
    void SetAntialiasing(bool on);
    void WriteText(const QFont& font, const QString& text, const QPointF& p, const QColor& color);

    /// The pixels of an image surface: narrow opaque fills are written there without the painter, which is
    /// several times faster for the many wicks and sticks of a chart.
    struct TPixels {
        static constexpr int Widest = 16;  // the painter is faster with long rows
        quint32* Start = nullptr;
        qsizetype Stride = 0;
        QRect All, Clip;

        void Fill(int left, int top, int right, int bottom, quint32 value) const;
    };

    std::optional<QPainter> own_;
    QPainter* painter_;
    TPixels pixels_;
    QSizeF size_;
    double scaleX_ = 1;
    double scaleY_ = 1;
    double shiftX_ = 0;
    double shiftY_ = 0;
    int hairline_ = 1;  // device pixels
    bool gdiPlus_ = false;
    bool smoothing_ = false;
    bool antialiasing_ = false;
    TTool plainTool_{Qt::black, Qt::white};
    TTool gdiPlusTool_{Qt::transparent, Qt::transparent};
    QColor backColor_{Qt::black};
    QColor fontColor_{Qt::black};
    TAlign alignment_ = TAlign::Near;
    TAlign lineAlignment_ = TAlign::Near;
};

/// Edges included, also those of a rectangle without width or height.
inline bool PointInRect(const QPointF& p, const QRectF& r) {
    return p.x() >= r.left() && p.x() <= r.right() && p.y() >= r.top() && p.y() <= r.bottom();
}

}  // namespace controls
