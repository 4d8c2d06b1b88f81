#pragma once

class QEvent;
class QFocusEvent;
class QObject;
class QWidget;

namespace dialogs {

/// Whether the focus changed only because the window was deactivated or activated, or a menu opened or
/// closed.
bool IsOfWindow(const QFocusEvent& event);

/// Whether Enter or the program moves the focus to a text field, also while a question blocks the window. The
/// application object then makes it a move by Tab, which selects the text, so that typing replaces it.
/// Returns false for a click, and for a field that had the focus when the user left the window. Has to be
/// called for every event, as it remembers that field.
bool IsReached(QObject& receiver, const QEvent& event);

/// Moves the focus to the field that the user has to fill in next, with its text selected. The field may have
/// the focus already.
void FocusAndSelect(QWidget& field);

/// Selects the text of the field that had the focus when the user returns to the window that he has left, as
/// he types it again after other work.
void SelectOnReturn(QWidget& window);

/// To be called by a message box that has swallowed a key meant for a field of the window below. The text in
/// that field is then incomplete; it is selected when the user returns, so that he types it again.
void NoteSwallowedKey(const QWidget& box);

}  // namespace dialogs
