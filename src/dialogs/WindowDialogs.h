#pragma once

#include <QPointer>

#include "dialogs/Note.h"

namespace dialogs {

/// Messages, questions and file choices in windows. Programs make one at their start and hand it to
/// foundation::SetDialogs. User-interface thread only.
class TWindowDialogs : public foundation::IDialogs {
public:
    void ShowMessage(const QString& text, const QString& title) override;
    void Tell(const QString& text, foundation::EMessageKind kind) override;
    bool AskYesNo(const QString& text, const QString& title, const QString& yes, const QString& no) override;
    bool AskBeforeDestroying(const QString& text) override;
    QString AskOpenFile(const QString& title, const QString& folder, const QString& filter) override;
    QString AskSaveFile(const QString& title, const QString& folder, const QString& filter) override;
    bool OpenDocument(const QString& target) override;

    /// For the window of a program in which one types blindly: as long as it lives, what comes by itself is
    /// told in a note of its own, which takes no keys.
    void TellBeside(QWidget& window, const QString& title = QStringLiteral("提示"));

    /// False for a program beside the one that the user works in: boxes come up over its own window, or at
    /// the screen's left while that is hidden, and take no key before a click.
    bool TakesFocus = true;

private:
    bool Ask(const QString& text, const QString& title, const QString& yes, const QString& no,
             bool isDestructive = false);

    QPointer<QWidget> asker_;  // the latest
    QPointer<TNote> note_;
};

/// A file name that fits none of the patterns in "网页 (*.HTML *.HTM)" gets the first one's ending: a name
/// like "12.25" has none of its own.
QString WithEnding(const QString& file, const QString& filter);

}  // namespace dialogs
