#pragma once

#include <QString>

#include <functional>

class QObject;

namespace foundation {

/// How long news stays on the screen.
enum class ENews {
    Urgent,  // he has to act on it, or not any more: nothing else pushes it out of sight until it is closed
    UntilClosed,
    Passing,  // a success: nothing is lost when nobody reads it
};

/// Questions to the user and documents opened for them, behind one interface: libraries without windows
/// report through it, tests answer in the user's place. The windows themselves live in dialogs/.
class IDialogs {
public:
    virtual ~IDialogs() = default;

    virtual void ShowMessage(const QString& text, const QString& title = QStringLiteral("提示")) = 0;
    /// What comes by itself, like a notice or the answer to an order, while the user may be typing the next
    /// one. A program in which one types blindly shows it beside the fields and leaves him the keyboard.
    virtual void Tell(const QString& text, ENews /*news*/ = ENews::UntilClosed) { ShowMessage(text); }
    virtual bool AskYesNo(const QString& text, const QString& title = QStringLiteral("提示"),
                          const QString& yes = QStringLiteral("是"),
                          const QString& no = QStringLiteral("否")) = 0;
    /// Before something is destroyed for good: Enter answers no.
    virtual bool AskBeforeLoss(const QString& text) { return AskYesNo(text); }
    /// Empty when the user cancelled. Filter as in Qt: "文本 (*.txt)".
    virtual QString AskOpenFile(const QString& title, const QString& folder, const QString& filter) = 0;
    virtual QString AskSaveFile(const QString& title, const QString& folder, const QString& filter) = 0;
    /// Opens a file, folder or address with the program that the desktop has for it.
    virtual bool OpenDocument(const QString& target) = 0;
};

/// Never null: without a set one, messages go to the log and every question is answered with no.
IDialogs& GetDialogs();
/// The caller keeps the object alive and sets nullptr before it goes.
void SetDialogs(IDialogs* dialogs);

/// The buttons of a question, the one for yes first.
enum class EAnswers {
    YesNo,     // 是, 否
    OkCancel,  // 确定, 取消
    Loss,      // 是, 否; Enter answers no, as something is destroyed for good
};

/// A question about money, an order or a deletion. It may stay open for hours while what it names changes, so
/// when the user has said yes, `getChange` compares that with what is there now: a sentence that says what is
/// different is told to the user, and the answer is no; an empty one: all is as he was asked. No as well, and
/// without a word, when `asker`, the window or page that acts, is gone by then.
bool AskAbout(const QString& question, const std::function<QString()>& getChange,
              EAnswers answers = EAnswers::YesNo, const QObject* asker = nullptr);

/// What has changed when an order is asked about and the day is no longer that of this call: the user has
/// read old prices.
std::function<QString()> FollowDay();

/// For settings that can't be written: every failure goes to the log once, and the user hears of the first
/// one in a sentence that holds for all. The message comes in a later call: whoever writes a file may be in
/// the midst of a counter's answer.
void ReportUnsaved(const QString& error);
/// At the end of a program, when no later call comes any more.
void TellUnsaved();

}  // namespace foundation
