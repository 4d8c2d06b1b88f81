#pragma once

#include <gtest/gtest.h>
#include <QFile>
#include <QTemporaryDir>

#include "platform/IniFile.h"
#include "platform/Paths.h"
#include "tradescripts/ScriptFile.h"

/// A program folder with trading scripts.
class TScriptFolder : public testing::Test {
protected:
    TScriptFolder() { platform::SetAppFolder(folder_.path()); }
    ~TScriptFolder() override { platform::SetAppFolder({}); }

    QString Path(const QString& file) const { return folder_.filePath(file); }
    /// Compiles a script and adds it to the list, switched on. `body` is run for each quote.
    void AddScript(const QString& name, const QString& body, int max,
                   const QString& codes = QStringLiteral("GP01"), const QString& declarations = {}) {
        const QString source =
            QStringLiteral(
                "program P; %1 begin if Script_record.NeedSetup then begin "
                "Script_record.sCode := '%2'; Script_record.sNote := 'note' end else begin\n"
                "%3\nend; end.")
                .arg(declarations, codes, body);
        const auto compiled =
            tradescripts::CompileScript(name, source, Path(QStringLiteral("script/%1.pcu").arg(name)));
        ASSERT_TRUE(compiled.Ok) << compiled.Report.toStdString();
        List(name + QStringLiteral(".pcu"), max);
    }
    void List(const QString& name, int max) {
        platform::TIniFile file(Path(QStringLiteral("ScriptConfig.ini")));
        const QString section = QString::number(file.ReadSections().size());
        file.WriteString(section, QStringLiteral("name"), name);
        file.WriteInteger(section, QStringLiteral("max"), max);
        ASSERT_TRUE(file.Save());
    }
    /// The number of runs that is stored in the file.
    int Done(int script = 0) const {
        return platform::TIniFile(Path(QStringLiteral("ScriptConfig.ini")))
            .ReadInteger(QString::number(script), QStringLiteral("done"));
    }

private:
    QTemporaryDir folder_;
};
