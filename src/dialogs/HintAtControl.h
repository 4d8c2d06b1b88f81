#pragma once

#include <QString>

class QWidget;

namespace dialogs {

/// Shows a balloon at the control and returns when it has gone: after a click beside it, or by itself after a
/// while. The answer is the state of its check box "不再显示"; false when it was not shown.
bool ShowHintAtControl(QWidget* control, const QString& text, bool withCheckBox);

}  // namespace dialogs
