#pragma once

class QWidget;

namespace tradeprog {

/// A click on it brings the window back. Nothing where the desktop has no place for such pictures.
void AddTrayIcon(QWidget& window);

}  // namespace tradeprog
