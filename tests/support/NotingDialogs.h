#pragma once

#include <functional>

#include "foundation/Dialogs.h"

/// Answers every question with `Answer` and `File`, and records what was shown.
class TNotingDialogs : public foundation::IDialogs {
public:
    TNotingDialogs() { foundation::SetDialogs(this); }
    ~TNotingDialogs() override { foundation::SetDialogs(nullptr); }
    void ShowMessage(const QString& text, const QString&) override { Shown.append(text); }
    bool AskYesNo(const QString& text, const QString&, const QString&, const QString&) override {
        Shown.append(text);
        if (WhileAsking) WhileAsking();
        return Answer;
    }
    QString AskOpenFile(const QString&, const QString&, const QString&) override { return File; }
    QString AskSaveFile(const QString&, const QString& name, const QString&) override {
        Offered = name;
        return File;
    }
    bool OpenDocument(const QString&) override { return false; }

    bool Answer = true;
    std::function<void()> WhileAsking;
    QString File;     // the file that the user chooses
    QString Offered;  // the name offered for a new file
    QStringList Shown;
};
