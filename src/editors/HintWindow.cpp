#include "editors/HintWindow.h"

#include <QGuiApplication>
#include <QPainter>
#include <QScreen>

#include "controls/skin/Theme.h"

namespace editors {

namespace {

constexpr QColor BodyColor{0, 0, 128};
constexpr QColor TitleColor{0, 128, 128};
constexpr QColor FrameColor{255, 140, 0};
constexpr QColor SquareColor{255, 210, 83};
constexpr QColor TextColor{255, 251, 240};
constexpr int SquareSize = 14;
constexpr int LineGap = 5;
constexpr int TextMargin = 10;

}  // namespace

THosShowHint::THosShowHint(QWidget* parent)
    : QWidget(parent, Qt::ToolTip | Qt::FramelessWindowHint | Qt::WindowStaysOnTopHint) {
    setAttribute(Qt::WA_ShowWithoutActivating);
    setFont(controls::UiFont());
    end_.setSingleShot(true);
    connect(&end_, &QTimer::timeout, this, &QWidget::hide);
}

int THosShowHint::LineHeight() const {
    return std::max(fontMetrics().height(), SquareSize + 2);
}

void THosShowHint::ActivateHint(const QPoint& mouse, const QString& text) {
    if (text.isEmpty()) return;
    lines_ = text.split(u'\n');
    int width = 0;
    for (const QString& line : lines_)
        width = std::max(width, fontMetrics().horizontalAdvance(line));
    const int gaps = lines_.size() > 1 ? int(lines_.size()) - 1 : 1;
    resize(width + 2 * TextMargin + SquareSize, int(lines_.size()) * LineHeight() + gaps * LineGap);

    const QScreen* screen = QGuiApplication::screenAt(mouse);
    const QRect area = (screen ? screen : QGuiApplication::primaryScreen())->availableGeometry();
    opensRight_ = mouse.x() < area.center().x();
    opensDown_ = mouse.y() < area.center().y();
    const int gap = opensRight_ && opensDown_ ? 12 : 5;  // the mouse pointer covers that side
    const int top = opensDown_ ? mouse.y() + gap : mouse.y() - gap - height();
    move(opensRight_ ? mouse.x() + gap : mouse.x() - gap - this->width(),
         std::max(std::min(top, area.bottom() - height()), area.top()));  // keeps a tall hint on screen
    show();
    update();
    end_.start(ShowTime);
}

void THosShowHint::PaintArrow(QPainter& painter, const QRect& square) const {
    // Drawn for a hint at the lower right of the mouse, and mirrored for the other sides.
    const QPolygonF arrow{{QPointF(-4, -4), QPointF(2, -4), QPointF(0, -2), QPointF(4, 2), QPointF(2, 4),
                           QPointF(-2, 0), QPointF(-4, 2)}};
    painter.save();
    painter.setRenderHint(QPainter::Antialiasing);
    painter.translate(QRectF(square).center());
    painter.scale(opensRight_ ? 1 : -1, opensDown_ ? 1 : -1);
    painter.setPen(Qt::NoPen);
    painter.setBrush(Qt::black);
    painter.drawPolygon(arrow);
    painter.restore();
}

void THosShowHint::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    const int lineHeight = LineHeight();
    const int titleHeight = lines_.size() > 1 ? lineHeight + LineGap / 2 : height();
    QRect title(0, 0, width(), titleHeight);
    painter.fillRect(title, TitleColor);
    painter.fillRect(0, titleHeight, width(), height() - titleHeight, BodyColor);
    const QRect square(opensRight_ ? 1 : width() - SquareSize - 1, (titleHeight - SquareSize) / 2, SquareSize,
                       SquareSize);
    painter.fillRect(square, SquareColor);
    PaintArrow(painter, square);
    controls::DrawFrame(painter, rect(), FrameColor);
    if (lines_.size() > 1) painter.fillRect(0, titleHeight, width(), 1, FrameColor);

    painter.setPen(TextColor);
    title.adjust(opensRight_ ? SquareSize : 0, 0, opensRight_ ? 0 : -SquareSize, 0);
    painter.drawText(title, Qt::AlignCenter, lines_.front());
    for (int i = 1; i < lines_.size(); ++i) {
        const QRect line(TextMargin, i * (lineHeight + LineGap), width() - TextMargin, lineHeight);
        painter.drawText(line, Qt::AlignLeft | Qt::AlignVCenter, lines_[i]);
    }
}

}  // namespace editors
