#pragma once

class QEvent;
class QFocusEvent;
class QObject;
class QWidget;

namespace dialogs {

/// Whether the focus changed only because the window was deactivated or activated, or a menu opened or
/// closed.
bool IsOfWindow(const QFocusEvent& event);

/// Whether the event moves the focus to a text field by Enter or by the program, also while the window was
/// blocked by a question. Not when it is moved by a click, or returns together with the window. The
/// application object then treats it like a Tab, which selects the text, so that typing replaces it.
bool IsReached(QObject& receiver, const QEvent& event);

/// Moves the focus to the field that the user has to fill in next, with its text selected. The field may have
/// the focus already.
void FocusAndSelect(QWidget& field);

/// To be called by a message box that has swallowed a key meant for a field of the window below. The text in
/// that field is then incomplete; it is selected when the user returns, so that he types it again.
void NoteSwallowedKey(const QWidget& box);
/// Whether keys meant for this window were swallowed since the last `FocusAndSelect` one of its fields.
bool HasSwallowedKeys(const QWidget& window);

}  // namespace dialogs
