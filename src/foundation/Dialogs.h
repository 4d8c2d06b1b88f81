#pragma once

#include <QString>

#include <functional>

class QObject;

namespace foundation {

/// How long a message that comes by itself stays on the screen.
enum class EMessageKind {
    Urgent,  // may need an action of the user: stays above later messages until he closes it
    UntilClosed,
    Passing,  // closes by itself: the user needn't read it, for example that something has succeeded
};

/// The interface for questions to the user and for opening documents. Libraries without windows use it, and
/// tests replace it to give the answers. The windows are in dialogs/.
class IDialogs {
public:
    virtual ~IDialogs() = default;

    virtual void ShowMessage(const QString& text, const QString& title = QStringLiteral("提示")) = 0;
    /// Shows a message that comes by itself, such as a notice or the answer to an order, while the user may
    /// be typing. In both trading programs it appears beside the input fields and doesn't take the focus.
    virtual void Tell(const QString& text, EMessageKind /*kind*/ = EMessageKind::UntilClosed) {
        ShowMessage(text);
    }
    virtual bool AskYesNo(const QString& text, const QString& title = QStringLiteral("提示"),
                          const QString& yes = QStringLiteral("是"),
                          const QString& no = QStringLiteral("否")) = 0;
    /// Asks before something is deleted for good: Enter answers no.
    virtual bool AskBeforeDestroying(const QString& text) { return AskYesNo(text); }
    /// Returns an empty text if the user cancels. The filter has Qt's form: "文本 (*.txt)".
    virtual QString AskOpenFile(const QString& title, const QString& folder, const QString& filter) = 0;
    virtual QString AskSaveFile(const QString& title, const QString& folder, const QString& filter) = 0;
    /// Opens a file, folder or web address with the desktop's program for it.
    virtual bool OpenDocument(const QString& target) = 0;
};

/// Returns the object of `SetDialogs`. Without one, messages go to the log and every question is answered
/// with no.
IDialogs& GetDialogs();
/// Sets the object that shows the dialogs. The caller owns it, and passes nullptr before deleting it.
void SetDialogs(IDialogs* dialogs);

/// The two buttons of a question, the one for yes first.
enum class EAnswers {
    YesNo,        // 是, 否
    OkCancel,     // 确定, 取消
    NoByDefault,  // 是, 否; Enter answers no, as something is deleted for good
};

/// Asks a question about money, an order or a deletion. The question may stay open for hours, so when the
/// user has said yes, `getChange` checks whether what he was asked about is still the same. If it returns a
/// text, that is shown to him, and the answer is no. The answer is also no, without a message, if `asker`,
/// the window or page that acts, was deleted meanwhile.
bool AskAndRecheck(const QString& question, const std::function<QString()>& getChange,
                   EAnswers answers = EAnswers::YesNo, const QObject* asker = nullptr);

/// Returns a `getChange` for `AskAndRecheck` that reports when the day has changed since this call: the
/// prices in the question are old then.
std::function<QString()> MakeDayCheck();

/// Reports that settings could not be written. Each different error is logged once, but the user is told only
/// of the first, and again after ten minutes without any. The message is delayed to the event loop, as the
/// caller may be handling a counter's answer.
void ReportUnsaved(const QString& error);
/// To be called before a program saves for the last time: a failure is told then even if it was told before.
void ForgetUnsaved();
/// Shows the delayed message now; for the end of a program, when the event loop no longer runs.
void TellUnsaved();

}  // namespace foundation
