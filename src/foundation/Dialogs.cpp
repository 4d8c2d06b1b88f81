#include "foundation/Dialogs.h"

#include <QCoreApplication>
#include <QElapsedTimer>
#include <QPointer>
#include <QSet>

#include <utility>

#include "foundation/Log.h"
#include "foundation/Times.h"

namespace foundation {

namespace {

class TLogDialogs : public IDialogs {
public:
    void ShowMessage(const QString& text, const QString& /*title*/) override { WriteLog(text); }
    bool AskYesNo(const QString& text, const QString& /*title*/, const QString& /*yes*/,
                  const QString& /*no*/) override {
        WriteLog(text);
        return false;
    }
    QString AskOpenFile(const QString&, const QString&, const QString&) override { return {}; }
    QString AskSaveFile(const QString&, const QString&, const QString&) override { return {}; }
    bool OpenDocument(const QString&) override { return false; }
};

IDialogs* current = nullptr;
QSet<QString> unsaved;  // errors that were reported
QString untold;         // the delayed message for the user

}  // namespace

IDialogs& GetDialogs() {
    static TLogDialogs log;
    return current ? *current : log;
}

void SetDialogs(IDialogs* dialogs) {
    current = dialogs;
    unsaved.clear();
    untold.clear();
}

bool AskAndRecheck(const QString& question, const std::function<QString()>& getChange, EAnswers answers,
                   const QObject* asker) {
    const QPointer<const QObject> living(asker);
    IDialogs& dialogs = GetDialogs();
    const bool isYes = answers == EAnswers::NoByDefault ? dialogs.AskBeforeDestroying(question)
                       : answers == EAnswers::OkCancel
                           ? dialogs.AskYesNo(question, QStringLiteral("提示"), QStringLiteral("确定"),
                                              QStringLiteral("取消"))
                           : dialogs.AskYesNo(question);
    if (!isYes || (asker && !living)) return false;
    const QString change = getChange();
    if (!change.isEmpty()) dialogs.ShowMessage(change);
    return change.isEmpty();
}

std::function<QString()> MakeDayCheck() {
    const auto today = [] { return BeijingTime().date(); };
    return [today, day = today()] {
        return day == today()
                   ? QString()
                   : QStringLiteral("这是%1的问题，已经过时。").arg(day.toString(QStringLiteral("M月d日")));
    };
}

void ReportUnsaved(const QString& error) {
    // A failure after a time without any has a new cause: a disk that is full again.
    constexpr int Lull = 10 * 60 * 1000;
    static QElapsedTimer sinceLast;
    if (sinceLast.isValid() && sinceLast.hasExpired(Lull)) unsaved.clear();
    sinceLast.start();
    if (unsaved.contains(error)) return;
    const bool isFirst = unsaved.isEmpty();
    unsaved.insert(error);
    WriteLog(error);
    if (!isFirst) return;
    untold = QStringLiteral("设置没有全部保存，退出程序后会丢失。请检查程序文件夹的写入权限和磁盘空间。\n%1")
                 .arg(error);
    if (QCoreApplication* const application = QCoreApplication::instance())
        QMetaObject::invokeMethod(application, &TellUnsaved, Qt::QueuedConnection);
}

void ForgetUnsaved() {
    unsaved.clear();
}

void TellUnsaved() {
    if (const QString text = std::exchange(untold, {}); !text.isEmpty()) GetDialogs().Tell(text);
}

}  // namespace foundation
