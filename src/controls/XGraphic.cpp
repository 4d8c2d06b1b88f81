#include "controls/XGraphic.h"

#include "controls/TextFont.h"

#include <QVarLengthArray>
#include <QWidget>

namespace controls {

namespace {

QStringList SplitLines(const QString& text) {
    QString plain = text;
    plain.remove(u'\r');
    if (plain.endsWith(u'\n')) plain.chop(1);
    return plain.split(u'\n');
}

double PlaceIn(double start, double room, double size, TXGraphic::TAlign alignment) {
    switch (alignment) {
        case TXGraphic::TAlign::Centre:
            return start + (room - size) / 2;
        case TXGraphic::TAlign::Far:
            return start + room - size;
        default:
            return start;
    }
}

}  // namespace

TXGraphic::TXGraphic(QPaintDevice* surface) : painter_(&own_.emplace(surface)) {
    Start();
    if (surface->devType() != QInternal::Image) return;
    const auto& image = static_cast<const QImage&>(*surface);
    if (image.format() != QImage::Format_RGB32 && image.format() != QImage::Format_ARGB32_Premultiplied)
        return;
    // Not `bits`, which would copy the pixels if another image shares them.
    pixels_.Start = const_cast<quint32*>(reinterpret_cast<const quint32*>(image.constBits()));
    pixels_.Stride = image.bytesPerLine() / qsizetype(sizeof(quint32));
    pixels_.All = pixels_.Clip = image.rect();
}

TXGraphic::TXGraphic(QPainter& painter) : painter_(&painter) {
    Start();
}

TXGraphic::~TXGraphic() {
    if (!own_) SetAntialiasing(false);
}

void TXGraphic::Start() {
    const QTransform& transform = painter_->deviceTransform();
    scaleX_ = transform.m11();
    scaleY_ = transform.m22();
    shiftX_ = transform.dx();
    shiftY_ = transform.dy();
    hairline_ = std::max(int(scaleX_), 1);
    painter_->setRenderHint(QPainter::Antialiasing, false);
    const QPaintDevice* device = painter_->device();
    const double ratio = dynamic_cast<const QWidget*>(device) ? 1 : device->devicePixelRatioF();
    size_ = QSizeF(device->width(), device->height()) / ratio;
}

QColor TXGraphic::Blend(QColor color) const {
    color.setAlpha(Alpha);
    return color;
}

void TXGraphic::SetPenColor(const QColor& color) {
    QColor pen = color;
    if (InvertLight && std::min({color.red(), color.green(), color.blue()}) > 127)
        pen.setRgba(color.rgba() ^ 0xFFFFFF);
    Tool().Pen = gdiPlus_ ? Blend(pen) : pen;
}

QColor TXGraphic::GetPenColor() const {
    return QColor(Tool().Pen.rgb());
}

void TXGraphic::SetPenWidth(double width) {
    Tool().Width = gdiPlus_ ? width : RoundPixel(width);
}

double TXGraphic::GetPenWidth() const {
    return Tool().Width;
}

void TXGraphic::SetDotted(bool on) {
    Tool().Dotted = on;
}

void TXGraphic::SetBrushColor(const QColor& color) {
    Tool().Brush = gdiPlus_ ? Blend(color) : color;
}

void TXGraphic::SetFontColor(const QColor& color) {
    fontColor_ = color;
    gdiPlusTool_.Brush = Blend(color);
}

void TXGraphic::SetBackColor(const QColor& color) {
    backColor_ = color;
    plainTool_.Brush = color;
}

void TXGraphic::SetAntialiasing(bool on) {
    if (antialiasing_ == on) return;
    antialiasing_ = on;
    painter_->setRenderHint(QPainter::Antialiasing, on);
}

QPointF TXGraphic::Snap(const QPointF& p) const {
    return {SnapX(p.x()), SnapY(p.y())};
}

QRectF TXGraphic::Snap(const QRectF& r) const {
    return {Snap(r.topLeft()), Snap(r.bottomRight())};
}

void TXGraphic::TPixels::Fill(int left, int top, int right, int bottom, quint32 value) const {
    left = std::max(left, Clip.left());
    top = std::max(top, Clip.top());
    const int width = std::min(right, Clip.right() + 1) - left;
    if (width <= 0) return;
    quint32* row = Start + top * Stride + left;
    for (int rows = std::min(bottom, Clip.bottom() + 1) - top; rows > 0; --rows, row += Stride)
        std::fill_n(row, width, value);
}

void TXGraphic::FillDevice(int left, int top, int right, int bottom, const QColor& color) {
    if (right <= left || bottom <= top) return;
    if (pixels_.Start && right - left <= TPixels::Widest && color.alpha() == 255) {
        pixels_.Fill(left, top, right, bottom, color.rgb());
        return;
    }
    SetAntialiasing(false);
    painter_->fillRect(QRectF((left - shiftX_) / scaleX_, (top - shiftY_) / scaleY_, (right - left) / scaleX_,
                              (bottom - top) / scaleY_),
                       color);
}

void TXGraphic::Clear(const QColor& color) {
    FillRect({QPointF(), size_}, QColor(color.rgb()));
}

void TXGraphic::FillRect(const QRectF& r) {
    FillRect(r, Tool().Brush);
}

void TXGraphic::FillRect(const QRectF& r, const QColor& color) {
    FillDevice(DeviceX(r.left()), DeviceY(r.top()), DeviceX(r.right()), DeviceY(r.bottom()), color);
}

void TXGraphic::FillGradient(const QRectF& r, const QGradientStops& stops) {
    const QRectF snapped = Snap(r);
    QLinearGradient gradient(snapped.topLeft(), snapped.bottomLeft());
    gradient.setStops(stops);
    SetAntialiasing(false);
    painter_->fillRect(snapped, gradient);
}

QPen TXGraphic::DevicePen() const {
    QPen pen(Tool().Pen, DevicePenWidth());
    pen.setCosmetic(true);
    pen.setCapStyle(gdiPlus_ ? Qt::SquareCap : Qt::FlatCap);
    pen.setJoinStyle(Qt::MiterJoin);
    if (Tool().Dotted) {
        pen.setCapStyle(Qt::FlatCap);
        const double dot = double(DotLength()) / (IsHairline() ? hairline_ : 1);  // in pen widths
        pen.setDashPattern({dot, 2 * dot});
    }
    return pen;
}

void TXGraphic::Line(const QPointF& a, const QPointF& b) {
    const int ax = DeviceX(a.x()), ay = DeviceY(a.y());
    const int bx = DeviceX(b.x()), by = DeviceY(b.y());
    if (!Tool().Dotted && (ax == bx || ay == by)) {
        const int width = DevicePenWidth(), reach = DevicePenReach();
        const int end = gdiPlus_ ? hairline_ : 0;
        // The pixels from the start to the end of a line, in ascending order. Only GDI+ mode paints the end
        // pixel.
        const auto run = [this, end](int from, int to) {
            return to >= from ? std::pair(from, to + end) : std::pair(to + hairline_ - end, from + hairline_);
        };
        if (ay == by) {
            const auto [left, right] = run(ax, bx);
            FillDevice(left, ay - reach, right, ay - reach + width, Tool().Pen);
        } else {
            const auto [top, bottom] = run(ay, by);
            FillDevice(ax - reach, top, ax - reach + width, bottom, Tool().Pen);
        }
        return;
    }
    if (pixels_.Start && IsHairline() && Tool().Pen.alpha() == 255 && (ax == bx || ay == by)) {
        const int dot = DotLength();
        const QRgb color = Tool().Pen.rgb();
        if (ay == by)
            for (int x = std::min(ax, bx); x < std::max(ax, bx); x += 3 * dot)
                pixels_.Fill(x, ay, x + dot, ay + hairline_, color);
        else
            for (int y = std::min(ay, by); y < std::max(ay, by); y += 3 * dot)
                pixels_.Fill(ax, y, ax + hairline_, y + dot, color);
        return;
    }
    const QPointF points[] = {a, b};
    DrawPolyline(points);
}

void TXGraphic::DrawLine(double x1, double y1, double x2, double y2) {
    Line({x1, y1}, {x2, y2});
}

void TXGraphic::DrawPolyline(std::span<const QPointF> points) {
    const bool smooth = gdiPlus_ && smoothing_;
    // Anti-aliased lines go through the middle of a pixel, and so do hairlines of several pixels. Other lines
    // are given by the start of the pixel.
    const double middle = IsHairline() ? hairline_ / 2.0 : 0.5;
    const double centre = smooth || middle > 0.5 ? middle : 0;
    QVarLengthArray<QPointF, 512> centres;
    centres.reserve(qsizetype(points.size()));
    for (const QPointF& p : points) {
        centres.append(
            {(DeviceX(p.x()) + centre - shiftX_) / scaleX_, (DeviceY(p.y()) + centre - shiftY_) / scaleY_});
    }
    SetAntialiasing(smooth);
    painter_->setPen(DevicePen());
    painter_->drawPolyline(centres.constData(), int(centres.size()));
}

void TXGraphic::DrawRect(const QRectF& r) {
    if (!gdiPlus_) FillRect(r, backColor_);
    DrawFrame(r);
}

void TXGraphic::DrawFrame(const QRectF& r) {
    const int left = DeviceX(r.left()), top = DeviceY(r.top());
    int right = DeviceX(r.right()), bottom = DeviceY(r.bottom());
    const QColor& pen = Tool().Pen;
    const int width = DevicePenWidth();
    const int before = DevicePenReach();
    if (gdiPlus_) {
        right += hairline_;
        bottom += hairline_;
    }
    if (right <= left || bottom <= top) return;
    if (Tool().Dotted) {
        const QPointF corners[] = {r.topLeft(), r.topRight(), r.bottomRight(), r.bottomLeft(), r.topLeft()};
        DrawPolyline(corners);
        return;
    }
    // The corners belong to the horizontal sides, so that a translucent pen paints each pixel once.
    const int innerTop = top - before + width;
    const int innerBottom = bottom - hairline_ - before;
    const int lastLeft = right - hairline_ - before;
    FillDevice(left - before, top - before, lastLeft + width, innerTop, pen);
    if (innerBottom < innerTop) return;
    FillDevice(left - before, innerBottom, lastLeft + width, innerBottom + width, pen);
    FillDevice(left - before, innerTop, left - before + width, innerBottom, pen);
    if (lastLeft > left - before) FillDevice(lastLeft, innerTop, lastLeft + width, innerBottom, pen);
}

void TXGraphic::DrawEllipse(const QRectF& r) {
    SetAntialiasing(true);
    QPen pen(Tool().Pen, std::max(Tool().Width, Hairline()));
    painter_->setPen(pen);
    painter_->setBrush(gdiPlus_ ? QBrush(Qt::NoBrush) : QBrush(Tool().Brush));
    const double half = Hairline() / 2;
    painter_->drawEllipse(gdiPlus_ ? r.translated(half, half) : r.adjusted(half, half, -half, -half));
}

void TXGraphic::FillPolygon(std::span<const QPointF> points) {
    SetAntialiasing(smoothing_ || !gdiPlus_);
    painter_->setPen(Qt::NoPen);
    painter_->setBrush(Tool().Brush);
    painter_->drawPolygon(points.data(), int(points.size()));
}

void TXGraphic::FillPath(const QPainterPath& path) {
    SetAntialiasing(true);
    painter_->fillPath(path, Tool().Brush);
}

void TXGraphic::DrawImage(const QPixmap& picture, const QRectF& target) {
    painter_->setRenderHint(QPainter::SmoothPixmapTransform);
    painter_->drawPixmap(Snap(target), picture, picture.rect());
}

void TXGraphic::SetClipRect(const QRectF& r) {
    painter_->setClipRect(Snap(r));
    pixels_.Clip = pixels_.All & QRect(QPoint(DeviceX(r.left()), DeviceY(r.top())),
                                       QPoint(DeviceX(r.right()) - 1, DeviceY(r.bottom()) - 1));
}

void TXGraphic::ResetClip() {
    painter_->setClipping(false);
    pixels_.Clip = pixels_.All;
}

QRectF TXGraphic::MeasureText(const QFont& font, const QString& text) const {
    const auto prepared = TTextFont::Get(font);
    if (!text.contains(u'\n')) return QRectF(0, 0, prepared->Width(text), prepared->Height());
    const QStringList lines = SplitLines(text);
    int width = 0;
    for (const QString& line : lines)
        width = std::max(width, prepared->Width(line));
    return QRectF(0, 0, width, double(lines.size()) * prepared->Height());
}

void TXGraphic::WriteText(const QFont& font, const QString& text, const QPointF& p, const QColor& color) {
    const auto prepared = TTextFont::Get(font);
    if (!text.contains(u'\n')) {
        prepared->Draw(*painter_, p.x(), p.y(), text, color);
        return;
    }
    double y = p.y();
    for (const QString& line : SplitLines(text)) {
        prepared->Draw(*painter_, p.x(), y, line, color);
        y += prepared->Height();
    }
}

void TXGraphic::TextOutAt(const TTextFont& font, const QString& text, const QPointF& p, const QColor& color) {
    font.Draw(*painter_, p.x(), p.y(), text, color);
}

void TXGraphic::DrawStringInRect(const QFont& font, const QString& text, const QRectF& r) {
    const auto prepared = TTextFont::Get(font);
    const QStringList lines = text.contains(u'\n') ? SplitLines(text) : QStringList(text);
    double y = PlaceIn(r.top(), r.height(), double(lines.size()) * prepared->Height(), lineAlignment_);
    for (const QString& line : lines) {
        const double x = PlaceIn(r.left(), r.width(), prepared->Width(line), alignment_);
        WriteText(font, line, {x, y}, gdiPlusTool_.Brush);
        y += prepared->Height();
    }
}

}  // namespace controls
