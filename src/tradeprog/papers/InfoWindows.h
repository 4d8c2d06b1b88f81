#pragma once

class QWidget;

namespace tradeprog {
class TOrderDesk;
struct TClientSettings;
}  // namespace tradeprog

/// Small windows of the menu that only show information.
namespace tradeprog::papers {

/// 客户信息: what the server knows about the client. If that can't be loaded, a message tells so.
void ShowClientInfo(TOrderDesk& desk, QWidget* parent);
/// 客服热线: the program's version and the exchange's phone numbers.
void ShowHotline(const TClientSettings& settings, QWidget* parent);
/// 关于我们: the picture About.jpg from the program folder.
void ShowAboutPicture(QWidget* parent);

}  // namespace tradeprog::papers
