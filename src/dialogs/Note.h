#pragma once

#include <QDeadlineTimer>
#include <QTextCursor>
#include <QTimer>

#include "dialogs/FormVSkin.h"
#include "foundation/Dialogs.h"

class QPlainTextEdit;
class QPushButton;

namespace dialogs {

/// Marks a form in which orders or codes are typed, or a button or tabs that open one. Notes don't cover it.
void KeepFreeOfNotes(QWidget& form);
bool IsKeptFreeOfNotes(const QWidget& form);
/// Marks an area with lists. Notes cover it only if they would cover one of those forms otherwise, or if the
/// messages that should be in view need the room.
void PreferFreeOfNotes(QWidget& lists);

/// Shows messages that arrive unasked, such as the result of an order, while the user may be typing. The note
/// stays on top of all windows without covering a `KeepFreeOfNotes` form or a question, and never takes the
/// keyboard focus, so that no key closes it unread. Messages are added while it is open: urgent and passing
/// ones on top, then the newest. It can also be scrolled and closed while a question is open.
class TNote : public TFormVSkin {
    Q_OBJECT
public:
    /// In milliseconds: how long the note can't be closed at first, and how long passing messages stay.
    inline static int UnreadFor = 1500, PassingFor = 6000;

    /// Opens in a corner of the owner, or of the screen if the owner is hidden.
    TNote(const QString& title, QWidget& owner);

    /// `Passing` messages vanish by themselves, and with the last one the note, unless it holds others.
    void Add(const QString& text, foundation::EMessageKind kind = foundation::EMessageKind::UntilClosed);
    /// The corner of the owner where notes open if nothing is in the way, with room for the highest ones.
    QRect GetUsualPlace() const;

private:
    struct TPasser {
        QTextCursor Text;
        int Height;
        QDeadlineTimer End;
    };

    /// Returns the selected entry.
    QTextCursor Insert(const QString& entry, foundation::EMessageKind kind);
    /// Removes the passing messages whose time is over.
    void DropPassing();
    /// Colours the title bar, so that a note with an urgent message looks different at a glance.
    void MarkUrgent(bool isUrgent);
    /// The height of a message, with the gap below it.
    int HeightOf(const QString& entry) const;
    /// The height of the messages that should be in view: the urgent and passing ones, and the newest.
    int NeededHeight() const;
    /// By how much the note is too low for these, and for some older messages.
    int MissingHeight() const;
    /// The height of a note with messages of this height.
    int HeightFor(int messages) const;
    int LargestHeight() const;
    /// Keeps the note in place and clickable when other windows open, move or close.
    void Follow();
    /// Moves the note to the place where it covers least, and gives it the height that it has room for.
    void FindPlace();
    void EnableClosing(bool on);

    QPlainTextEdit* text_;
    QPushButton* close_;
    QTimer unread_, passing_, follow_;
    QList<TPasser> passers_;                       // `Passing` messages, the oldest first
    QRect owner_;                                  // its geometry when the note was placed
    int urgentEnd_ = 0;                            // position in the text behind the urgent messages
    int urgent_ = 0, gathered_ = 0, tallest_ = 0;  // heights of the urgent messages, of all, of the tallest
    int newest_ = 0;   // height of the newest message that stays; 0 if it is urgent
    int missing_ = 0;  // pixels by which the note is lower than its messages need
};

}  // namespace dialogs
