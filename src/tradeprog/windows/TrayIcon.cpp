#include "tradeprog/windows/TrayIcon.h"

#include <QPainter>
#include <QSystemTrayIcon>
#include <QWidget>

#include "controls/skin/Theme.h"
#include "dialogs/FormVSkin.h"

namespace tradeprog {

QIcon ProgramIcon() {
    QPixmap picture(64, 64);
    picture.fill(Qt::transparent);
    QPainter painter(&picture);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    painter.setBrush(controls::theme::Accent);
    painter.drawRoundedRect(4, 4, 56, 56, 12, 12);
    painter.setBrush(Qt::white);
    for (const auto& [x, top] : {std::pair(16, 34), std::pair(28, 24), std::pair(40, 14)})
        painter.drawRect(x, top, 8, 50 - top);
    return picture;
}

void AddTrayIcon(QWidget& window) {
    if (!QSystemTrayIcon::isSystemTrayAvailable()) return;
    auto* icon = new QSystemTrayIcon(ProgramIcon(), &window);
    icon->setToolTip(window.windowTitle());
    QObject::connect(icon, &QSystemTrayIcon::activated, &window,
                     [&window] { dialogs::BringToFront(window); });
    QObject::connect(&window, &QWidget::windowTitleChanged, icon, &QSystemTrayIcon::setToolTip);
    icon->show();
}

}  // namespace tradeprog
