#pragma once

class QIcon;
class QWidget;

namespace tradeprog {

/// The program's picture, for its windows too.
QIcon ProgramIcon();

/// A click on it brings the window back. Nothing where the desktop has no place for such pictures.
void AddTrayIcon(QWidget& window);

}  // namespace tradeprog
