#pragma once

#include <QObject>

#include "dialogs/ListSearch.h"

class QDateTimeEdit;
class QKeyEvent;
class QWidget;

namespace dialogs {

/// Whether this is a field for numbers, dates, passwords or codes, or a list of codes. In these, no input
/// method is used, as it would turn digits into other characters, and keypad keys are digits even without
/// NumLock. Fields and lists for codes have to set the hint `Qt::ImhLatinOnly`.
bool IsTypedPlainly(const QWidget& field);

/// Whether a mouse event has to be ignored. A middle click into such a field would paste the text that was
/// last selected in any program, and move the focus there while the user is typing elsewhere. A double click
/// with the right or middle button would have the same effect in a list as one with the left button.
bool IsStray(const QObject& receiver, const QEvent& event);

/// Decides what keypads, arrow keys, input methods and the mouse wheel do in the fields and lists of all
/// windows. The application object has one such object.
class TInputRules : public QObject {
public:
    TInputRules();

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    /// Moves on to the next part of a date or time when the user types a separator, of whatever kind. Qt
    /// itself moves on behind the last digit of a part, and would do so again at the separator. Returns false
    /// for other keys.
    bool EndPart(QDateTimeEdit& date, const QKeyEvent& press);

    TListSearch search_;
    int typedPart_ = -1;  // in which the latest key typed a digit; -1 if it did something else
};

}  // namespace dialogs
