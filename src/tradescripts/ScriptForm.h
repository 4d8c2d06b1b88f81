#pragma once

#include <QTimer>

#include "dialogs/FormVSkin.h"
#include "editors/CodeEditor.h"

class QPlainTextEdit;

namespace tradescripts {

/// The editor of a trading script's source; it makes the file that scripts run from.
class TScript_Form : public dialogs::TFormVSkin {
    Q_OBJECT
public:
    /// Without a path: a new script from the template.
    TScript_Form(const QString& sourcePath, QWidget* parent);

    /// Whether that file was written since the window opened.
    bool HasCompiled(const QString& path) const { return compiled_.contains(path); }
    /// Whether its source was saved and not compiled.
    bool HasOutdated(const QString& path) const { return outdated_.contains(path); }

    void reject() override;
    /// Text that nobody gave up, as at an end that the system asks for, is there when the script opens next.
    void done(int result) override;

private:
    bool Load(const QString& path);
    /// True as well when nothing would be lost.
    bool MayLoseText();
    /// Another program may have changed the file meanwhile.
    bool MayOverwrite();
    bool IsChangedElsewhere() const;
    QString DraftPath() const;
    void TakeDraft();
    /// Unsaved text beside the script, where the next start finds it however this one ends.
    void KeepDraft();
    void DropDraft();
    void Button_loadClick();
    void Button_saveClick();
    void Button_compileClick();

    QString path_, onDisk_;  // the text as this window read or wrote it last
    bool hasDraft_ = false;  // on the disk, of this text
    QStringList compiled_, outdated_;
    std::optional<QString> checked_;  // compiles, and becomes the program once it is saved
    QTimer draftWait_;
    editors::TCodeEditor* editor_;
    QPlainTextEdit* Memo1;
};

}  // namespace tradescripts
