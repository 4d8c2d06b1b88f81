#pragma once

#include "foundation/Dialogs.h"

namespace dialogs {

/// Messages, questions and file choices in windows. Programs make one at their start and hand it to
/// foundation::SetDialogs. User-interface thread only.
class TWindowDialogs : public foundation::IDialogs {
public:
    void ShowMessage(const QString& text, const QString& title) override;
    bool AskYesNo(const QString& text, const QString& title, const QString& yes, const QString& no) override;
    QString AskOpenFile(const QString& title, const QString& folder, const QString& filter) override;
    QString AskSaveFile(const QString& title, const QString& folder, const QString& filter) override;
    bool OpenDocument(const QString& target) override;
};

}  // namespace dialogs
