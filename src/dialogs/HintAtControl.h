#pragma once

#include <QString>

class QWidget;

namespace dialogs {

/// Shows a text in a balloon at the control. Returns when the balloon has closed, which happens after a click
/// elsewhere or after some seconds. The result says whether the user has ticked its check box "不再显示".
bool ShowHintAtControl(QWidget* control, const QString& text, bool withCheckBox);

}  // namespace dialogs
