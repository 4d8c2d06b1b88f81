#pragma once

class QWidget;

namespace tradeprog {
class TOrderDesk;
struct TClientSettings;
}  // namespace tradeprog

/// Small windows of the menu that only tell something.
namespace tradeprog::papers {

/// 客户信息: asks the server first; a failure is told instead.
void ShowClientInfo(TOrderDesk& desk, QWidget* parent);
/// 客服热线: the program's version and the exchange's telephone lines.
void ShowHotline(const TClientSettings& settings, QWidget* parent);
/// 关于我们: a picture of the installation.
void ShowAboutPicture(QWidget* parent);

}  // namespace tradeprog::papers
