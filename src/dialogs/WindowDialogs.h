#pragma once

#include <QPointer>

#include "dialogs/Note.h"

namespace dialogs {

/// Shows messages, questions and file dialogs as windows. Each program creates one object at its start and
/// passes it to `foundation::SetDialogs`. Only for the user-interface thread.
class TWindowDialogs : public foundation::IDialogs {
public:
    void ShowMessage(const QString& text, const QString& title) override;
    void Tell(const QString& text, foundation::EMessageKind kind) override;
    bool AskYesNo(const QString& text, const QString& title, const QString& yes, const QString& no) override;
    bool AskBeforeDestroying(const QString& text) override;
    QString AskOpenFile(const QString& title, const QString& folder, const QString& filter) override;
    QString AskSaveFile(const QString& title, const QString& folder, const QString& filter) override;
    bool OpenDocument(const QString& target) override;

    /// Lets `Tell` show its messages in a note beside this window, as long as the window exists. The note
    /// doesn't take the keyboard focus. For programs in which users type without looking at the screen.
    /// Messages and questions without a title of their own get this one, too.
    void TellBeside(QWidget& window, const QString& title = QStringLiteral("提示"));
    /// Lets `Tell` show message boxes again. For the end of the program, when a note would close unread.
    void TellInFront() { delete note_; }

    /// False for a program that runs while the user works in another one. Its boxes open over its own window,
    /// or at the left edge of the screen if that is hidden, and get the keyboard focus only by a click.
    bool TakesFocus = true;

private:
    bool Ask(const QString& text, const QString& title, const QString& yes, const QString& no,
             bool isDestructive = false);

    QPointer<QWidget> asker_;  // the window that was active before the last box
    QPointer<TNote> note_;
};

/// Adds the ending of the first pattern in a filter like "网页 (*.HTML *.HTM)", unless the file name matches
/// one of the patterns. Qt would take the ".25" of "12.25" for an ending.
QString WithEnding(const QString& file, const QString& filter);

}  // namespace dialogs
