#include "foundation/Dialogs.h"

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

}  // namespace

IDialogs& GetDialogs() {
    static TLogDialogs log;
    return current ? *current : log;
}

void SetDialogs(IDialogs* dialogs) {
    current = dialogs;
}

}  // namespace foundation
