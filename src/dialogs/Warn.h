#pragma once

#include "foundation/Dialogs.h"

class QWidget;

namespace dialogs {

/// Tells the user what is wrong with his input, and leads him there, unless the window is gone by then.
/// `place` may be nullptr.
void Warn(const QString& text, QWidget* place);

/// foundation::AskAndRecheck, for what the user has typed. Whatever he answers, he goes on in `first`, where
/// the next or the corrected input begins: left on the button, his digits would be lost, and his Enter would
/// ask again for what he has refused. When that field is gone by then, the answer is no.
bool AskAndRecheck(const QString& question, const std::function<QString()>& getChange,
                   foundation::EAnswers answers, QWidget& first);

}  // namespace dialogs
