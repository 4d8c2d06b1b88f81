#pragma once

#include "platform/TcpConnection.h"
#include "script/Script.h"

namespace tradescripts {

/// Reads or writes the source of a script, a ".pas" file. Returns false and a message for the user after an
/// error.
bool ReadSource(const QString& path, QString& source, QString& error);
bool WriteSource(const QString& path, const QString& source, QString& error);
/// The file with the same name and the other extension.
QString SourcePathOf(const QString& compiledPath);
QString CompiledPathOf(const QString& sourcePath);

struct TScriptCompilation {
    bool Ok = false;
    QString Report;
    std::vector<script::TCompileError> Errors;
};
/// Checks the source and writes the ".pcu" file from which scripts run: the source with a checksum. After an
/// error, an older file stays as it is. Without a target, the source is only checked.
TScriptCompilation CompileScript(const QString& module, const QString& source, const QString& targetPath);
/// Whether the source file beside the ".pcu" file has another text than the one that was compiled. Such a
/// script must not run: its source would mislead the user about what it does.
bool IsOutdated(const QString& path);

/// A script from a ".pcu" file, with the settings that it declares.
struct TLoadedScript {
    std::shared_ptr<const script::TProgram> Program;  // null if the script can't run
    QString Source;
    QString Codes, Note;
    QString Problem;  // a sentence for the user; empty if there is none

    static TLoadedScript Failed(bool) { return {{}, {}, {}, {}, QStringLiteral("程序资源不足，没有载入")}; }
};
/// Loads a script, and runs it once for its settings, without orders. Takes up to a second, on any thread. An
/// outdated script gets no program.
TLoadedScript LoadScript(const QString& path, const platform::TCancelFlag* cancel = nullptr);

/// The path of a script that ScriptConfig.ini names. A mere file name means a file in the folder "script".
QString ScriptPath(const QString& name);

/// The text with which a new script begins.
extern const QString ScriptTemplate;

}  // namespace tradescripts
