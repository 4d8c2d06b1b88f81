#pragma once

#include <QTimer>

#include "dialogs/FormVSkin.h"
#include "editors/CodeEditor.h"

class QPlainTextEdit;

namespace tradescripts {

/// The editor for the source of a trading script. It also compiles the script.
class TScript_Form : public dialogs::TFormVSkin {
    Q_OBJECT
public:
    /// Without a path, the editor begins with the template of a new script.
    TScript_Form(const QString& sourcePath, QWidget* parent);

    /// Whether this ".pcu" file was written since the window opened.
    bool HasCompiled(const QString& path) const { return compiled_.contains(path); }
    /// Whether the source of this ".pcu" file was saved, but not compiled.
    bool HasOutdated(const QString& path) const { return outdated_.contains(path); }

    void reject() override;
    /// Saves changes that the user hasn't given up, as when the system ends the program. They are restored
    /// when the script is opened again.
    void done(int result) override;

private:
    bool Load(const QString& path);
    /// Asks before changes are lost. Also true if there are none.
    bool MayLoseText();
    /// Asks before the file is overwritten, if another program has changed it.
    bool MayOverwrite();
    bool IsChangedElsewhere() const;
    /// Looks for a program that is newer than this source, such as one from another computer. To be called
    /// before the source is saved, as that gives it a new time.
    void FindNewerProgram(const QString& path);
    QString DraftPath() const;
    void TakeDraft();
    /// Saves changed text in a file beside the script, from which it is restored even after a crash.
    void KeepDraft();
    void DropDraft();
    void Button_loadClick();
    void Button_saveClick();
    void Button_compileClick();

    QString path_, onDisk_;    // `onDisk_`: the text as this window last read or wrote it
    bool hasDraft_ = false;    // there is a file with changes of this text
    bool isRestored_ = false;  // its changes are from an earlier window, and neither saved nor given up yet
    QString lossQuestion_;     // names a newer program that compiling would replace
    QStringList compiled_, outdated_;
    std::optional<QString> checked_;  // text that compiles, and becomes the program once it is saved
    QTimer draftWait_;
    editors::TCodeEditor* editor_;
    QPlainTextEdit* Memo1;
};

}  // namespace tradescripts
