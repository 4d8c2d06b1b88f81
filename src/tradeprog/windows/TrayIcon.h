#pragma once

class QIcon;
class QWidget;

namespace tradeprog {

/// The program's icon, which its windows use, too.
QIcon ProgramIcon();

/// Adds an icon to the system tray, if the desktop has one. A click on it brings the window to the front.
void AddTrayIcon(QWidget& window);

}  // namespace tradeprog
