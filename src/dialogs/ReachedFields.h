#pragma once

class QEvent;
class QFocusEvent;
class QObject;
class QWidget;

namespace dialogs {

/// The focus stays in its window, which is left for another one or for a menu, or is back from there.
bool IsOfWindow(const QFocusEvent& event);

/// Whether a field in which one types is reached by this event: by Enter or by the program, also while its
/// window waited behind a question. Not by a click, nor when the focus only comes back with the window. The
/// application object makes a Tab of it, which selects the text: what is typed takes its place.
bool IsReached(QObject& receiver, const QEvent& event);

/// Leads the user to a field that he has to fill, or fills next; he may be there already.
void LeadTo(QWidget& field);

/// The box has taken a key that was meant for a field below it. What stands there is a fragment: it is
/// selected when the user is back, as he types it anew.
void MissKey(const QWidget& box);
/// Whether keys for this window were missed since the program led him to a field of it.
bool HasMissedKeys(const QWidget& window);

}  // namespace dialogs
