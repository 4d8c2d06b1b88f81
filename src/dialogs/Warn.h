#pragma once

#include "foundation/Dialogs.h"

class QWidget;

namespace dialogs {

/// Tells the user what is wrong with his input, then moves the focus to the field `place`, if it still
/// exists. `place` may be nullptr.
void Warn(const QString& text, QWidget* place);

/// Moves the focus to the field in which the next order or the like begins. Enter does nothing there until
/// the user presses another key or clicks in the window: he may press it out of habit, as if to close a
/// message, and would then type the next price into the quantity.
void BeginNext(QWidget& first);

/// `foundation::AskAndRecheck` for something that the user has typed. Afterwards the focus moves to `first`,
/// the field in which the next or the corrected input begins. If it stayed on the button, his digits would be
/// lost, and his Enter would ask the same question again. If the field no longer exists, the answer is no.
bool AskAndRecheck(const QString& question, const std::function<QString()>& getChange,
                   foundation::EAnswers answers, QWidget& first);

}  // namespace dialogs
