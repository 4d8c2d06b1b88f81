#include "shell/Splash.h"

#include <QCoreApplication>
#include <QPainter>
#include <QScreen>

#include "controls/skin/Theme.h"
#include "shell/Brand.h"

namespace shell {
namespace {
constexpr QSize Size{760, 400};
constexpr int Edge = 36;
}  // namespace

TSplash::TSplash() : QWidget(nullptr, Qt::FramelessWindowHint) {
    setWindowTitle(QStringLiteral("Quillon"));
    setWindowIcon(Logo(64, 1));
    setFixedSize(Size);
    move(screen()->availableGeometry().center() - rect().center());
}

void TSplash::SetState(const QString& text) {
    state_ = text;
    update();
}

void TSplash::Seat(QWidget& window) const {
    window.move(geometry().right() - window.width() - Edge, geometry().center().y() - window.height() / 2);
}

void TSplash::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    PaintBanner(painter, rect());
    painter.drawPixmap(Edge, Edge, Logo(48, devicePixelRatioF()));
    painter.setPen(controls::theme::BrightText);
    painter.setFont(controls::UiFont(17));
    painter.drawText(Edge + 62, Edge + 36, QStringLiteral("Quillon"));
    painter.setFont(controls::UiFont(4));
    painter.drawText(Edge, Edge + 92, QStringLiteral("行情终端"));
    painter.setFont(controls::UiFont());
    painter.setPen(controls::theme::DimText);
    painter.drawText(Edge, Edge + 116, QStringLiteral("Oxbow Produce Exchange"));
    painter.drawText(rect().adjusted(Edge, Edge, -Edge, -Edge + 8), Qt::AlignLeft | Qt::AlignBottom,
                     QStringLiteral("版本 %1").arg(QCoreApplication::applicationVersion()));
    painter.setPen(controls::theme::Text);
    painter.drawText(rect().adjusted(Edge, Edge + 132, -Edge, -Edge), Qt::AlignLeft | Qt::AlignTop, state_);
}

}  // namespace shell
