#include "foundation/Dialogs.h"

#include <QSet>

#include "foundation/Log.h"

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
QSet<QString> unsaved;  // failures that were reported

}  // namespace

IDialogs& GetDialogs() {
    static TLogDialogs log;
    return current ? *current : log;
}

void SetDialogs(IDialogs* dialogs) {
    current = dialogs;
    unsaved.clear();
}

void ReportUnsaved(const QString& error) {
    if (unsaved.contains(error)) return;
    const bool isFirst = unsaved.isEmpty();
    unsaved.insert(error);
    WriteLog(error);
    if (!isFirst) return;
    GetDialogs().ShowMessage(
        QStringLiteral("设置没有全部保存，退出程序后会丢失。请检查程序文件夹的写入权限和磁盘空间。\n%1")
            .arg(error));
}

}  // namespace foundation
