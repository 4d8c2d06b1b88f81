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

/// Rounds a position to a whole pixel, halves to the even one. The whole system rounds positions like this.
inline int RoundPixel(double value) {
    return int(std::lrint(value));
}

/// The painter of all grids, charts and value boards. It contains all pixel rules:
///
/// - Positions are logical pixels. They are rounded to device pixels, halves to even, so nothing is blurred.
/// - A fill covers left..right and top..bottom, without the right and bottom edge.
/// - A pen of width 1 draws a hairline: as many whole device pixels as fit into a logical one, so one below a
///   scale of 2, two below 3, and so on. It begins at its position; wider pens are centred on theirs.
/// - Plain mode, the default, is for crisp grids and frames: a line leaves out its end pixel, a rectangle's
///   outline is inside its fill, and the inside gets the back colour.
/// - GDI+ mode (`SetGdiPlus`) has pen and brush colours of its own and blends them with `Alpha`. Lines have
///   their end pixels, outlines extend to x + width and y + height, and the inside is left alone. With
///   `SetSmoothing`, slanted lines and polygons are anti-aliased; vertical and horizontal ones stay sharp.
/// - Curves, ellipses and texts are anti-aliased in both modes.
///
/// Create one for each paint event, and set colours after the mode.
class TXGraphic {
public:
    enum class TAlign { Near, Centre, Far };

    /// Draws onto an image or pixmap.
    explicit TXGraphic(QPaintDevice* surface);
    /// Draws with an active painter, whose scale and translation must not change while this object exists.
    explicit TXGraphic(QPainter& painter);
    ~TXGraphic();
    TXGraphic(const TXGraphic&) = delete;
    TXGraphic& operator=(const TXGraphic&) = delete;

    /// The opacity of colours that are set from now on in GDI+ mode, 0 to 255.
    int Alpha = 255;
    /// For printing: light pen colours that are set from now on become dark.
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
    /// Sets the colour of texts, and in GDI+ mode also that of fills.
    void SetFontColor(const QColor& color);
    /// Sets the colour inside rectangles in plain mode, and the brush colour of that mode.
    void SetBackColor(const QColor& color);

    void Clear(const QColor& color);
    void FillRect(const QRectF& r);
    void FillRect(const QRectF& r, const QColor& color);
    /// Fills the rectangle with a gradient from top to bottom.
    void FillGradient(const QRectF& r, const QGradientStops& stops);
    /// Draws the outline with the pen; in plain mode, fills the inside with the back colour.
    void DrawRect(const QRectF& r);
    /// Draws only the outline.
    void DrawFrame(const QRectF& r);
    void DrawLine(double x1, double y1, double x2, double y2);
    void DrawLineBetween(const QPointF& a, const QPointF& b) { DrawLine(a.x(), a.y(), b.x(), b.y()); }
    /// Draws one open line through all points, which is much faster than a line for each.
    void DrawPolyline(std::span<const QPointF> points);
    /// Draws the outline with the pen; in plain mode, fills the inside with the brush.
    void DrawEllipse(const QRectF& r);
    void FillPolygon(std::span<const QPointF> points);
    void FillPath(const QPainterPath& path);
    void DrawImage(const QPixmap& picture, const QRectF& target);

    void SetClipRect(const QRectF& r);
    void ResetClip();

    /// The size of a text of one or more lines; x and y are 0.
    QRectF MeasureText(const QFont& font, const QString& text) const;
    void SetTextAlignment(TAlign alignment) { alignment_ = alignment; }
    void SetLineAlignment(TAlign alignment) { lineAlignment_ = alignment; }
    /// Writes a text with its top left corner at the point, in the opaque font colour.
    void TextOutAt(const QFont& font, const QString& text, const QPointF& p) {
        WriteText(font, text, p, fontColor_);
    }
    /// Writes a text faster, for many texts in one font.
    void TextOutAt(const TTextFont& font, const QString& text, const QPointF& p, const QColor& color);
    /// Writes a text with the brush of GDI+ mode, placed in the rectangle by both alignments. It is neither
    /// wrapped nor clipped.
    void DrawStringInRect(const QFont& font, const QString& text, const QRectF& r);

    /// Width and height of the surface in logical pixels.
    QSizeF Size() const { return size_; }
    /// The thickness of a hairline in logical pixels, at most 1.
    double Hairline() const { return hairline_ / scaleX_; }
    /// The nearest position at which a device pixel begins.
    QPointF Snap(const QPointF& p) const;
    QRectF Snap(const QRectF& r) const;
    double SnapX(double x) const { return (DeviceX(x) - shiftX_) / scaleX_; }
    double SnapY(double y) const { return (DeviceY(y) - shiftY_) / scaleY_; }
    /// The largest width up to this one that has a hairline exactly in its middle. Below a scale of 2, that
    /// is an odd number of device pixels.
    double OddWidth(double width) const {
        const int beside = std::max(RoundPixel(width * scaleX_) - hairline_, 0) / 2;
        return (2 * beside + hairline_) / scaleX_;
    }
    /// The painter itself, for what this class lacks. Its transformation and clipping must not be changed.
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
    /// How many device pixels the pen covers before a line's position.
    int DevicePenReach() const { return IsHairline() ? 0 : DevicePenWidth() / 2; }
    int DotLength() const { return std::max(1, RoundPixel(scaleX_)); }
    void FillDevice(int left, int top, int right, int bottom, const QColor& color);
    QPen DevicePen() const;
    void Line(const QPointF& a, const QPointF& b);
    void SetAntialiasing(bool on);
    void WriteText(const QFont& font, const QString& text, const QPointF& p, const QColor& color);

    /// The pixels of an image surface. Narrow opaque fills are written directly to them, which is several
    /// times faster than the painter for the many wicks and sticks of a chart.
    struct TPixels {
        static constexpr int Widest = 16;  // for longer rows the painter is faster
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

/// Whether the point is in the rectangle or on its edges, even if it has no width or height.
inline bool PointInRect(const QPointF& p, const QRectF& r) {
    return p.x() >= r.left() && p.x() <= r.right() && p.y() >= r.top() && p.y() <= r.bottom();
}

}  // namespace controls
