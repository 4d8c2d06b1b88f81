#pragma once

#include "platform/TcpConnection.h"
#include "script/Script.h"

namespace tradescripts {

/// A script's source text from a ".pas" file, and back. False after a failure, with a sentence for the user.
bool ReadSource(const QString& path, QString& source, QString& error);
bool WriteSource(const QString& path, const QString& source, QString& error);
/// The file beside it, with the other extension.
QString SourcePathOf(const QString& compiledPath);
QString CompiledPathOf(const QString& sourcePath);

struct TScriptCompilation {
    bool Ok = false;
    QString Report;
    std::vector<script::TCompileError> Errors;
};
/// Checks the source and writes the ".pcu" file that scripts run from: the source, sealed with a check sum.
/// An error leaves an older file as it is. Without a target it only checks.
TScriptCompilation CompileScript(const QString& module, const QString& source, const QString& targetPath);
/// Whether a source stands beside the ".pcu" file and says something else than the file was made from:
/// whoever reads it would be wrong about what runs.
bool IsOutdated(const QString& path);

/// A ".pcu" file ready to run, with what its settings run told.
struct TLoadedScript {
    std::shared_ptr<const script::TProgram> Program;  // null: can't run
    QString Source;
    QString Codes, Note;
    QString Problem;  // a sentence for the user; empty when all is well

    static TLoadedScript Failed(bool) { return {{}, {}, {}, {}, QStringLiteral("程序资源不足，没有载入")}; }
};
/// Any thread; takes up to a second. The settings run never orders. An outdated program can't run.
TLoadedScript LoadScript(const QString& path, const platform::TCancelFlag* cancel = nullptr);

/// The path behind a name of the settings: a bare file name stands for one in the folder "script".
QString ScriptPath(const QString& name);

/// What a new script begins with.
extern const QString ScriptTemplate;

}  // namespace tradescripts
