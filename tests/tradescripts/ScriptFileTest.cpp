#include "ScriptFolder.h"

#include "platform/Gbk.h"

using namespace tradescripts;

class ScriptFileTest : public TScriptFolder {
protected:
    void Write(const QString& file, const QByteArray& bytes) {
        ASSERT_TRUE(platform::WriteFileSafely(Path(file), bytes));
    }
    QByteArray Read(const QString& file) { return platform::ReadWholeFile(Path(file)); }
};

TEST_F(ScriptFileTest, CompiledTemplateTellsItsSettings) {
    const QString target = Path(QStringLiteral("a.pcu"));
    EXPECT_EQ(CompileScript(QStringLiteral("a"), ScriptTemplate, target).Report,
              QStringLiteral("脚本编译成功\r\n"));
    const TLoadedScript loaded = LoadScript(target);
    EXPECT_TRUE(loaded.Program);
    EXPECT_EQ(loaded.Codes, QStringLiteral("lwg50,Au100"));
    EXPECT_EQ(loaded.Note, QStringLiteral("这是备注说明文字"));
    EXPECT_EQ(loaded.Problem, QString());
}

TEST_F(ScriptFileTest, AnErrorNamesItsLineAndKeepsTheOlderFile) {
    const QString target = Path(QStringLiteral("a.pcu"));
    CompileScript(QStringLiteral("a"), ScriptTemplate, target);
    const QByteArray before = Read(QStringLiteral("a.pcu"));
    const TScriptCompilation wrong = CompileScript(
        QStringLiteral("a"), QStringLiteral("program a;\r\nbegin\r\n  x := 1;\r\nend."), target);
    EXPECT_FALSE(wrong.Ok);
    EXPECT_TRUE(wrong.Report.startsWith(QStringLiteral(
        "编译错误数量 1\r\n编译错误Module名 a\r\n编译错误在第几行 3\r\n编译错误行文字   x := 1;\r\n")));
    EXPECT_EQ(Read(QStringLiteral("a.pcu")), before);
}

TEST_F(ScriptFileTest, WhatDoesNotFitIsRefusedWithAReason) {
    CompileScript(QStringLiteral("a"), ScriptTemplate, Path(QStringLiteral("good.pcu")));
    const QByteArray good = Read(QStringLiteral("good.pcu"));
    QByteArray changed = good;
    changed.replace("Au100", "Au200");
    const struct {
        const char16_t* Name;
        QByteArray Bytes;
        const char16_t* Problem;
    } cases[]{{u"older.pcu", QByteArray("\x01PAX\0\0binary", 12), u"请重新编译"},
              {u"empty.pcu", {}, u"请重新编译"},
              {u"changed.pcu", changed, u"请重新编译"},
              {u"cut.pcu", good.first(good.size() / 2), u"请重新编译"}};
    for (const auto& [name, bytes, problem] : cases) {
        Write(QString::fromUtf16(name), bytes);
        const TLoadedScript loaded = LoadScript(Path(QString::fromUtf16(name)));
        EXPECT_FALSE(loaded.Program) << QString::fromUtf16(name).toStdString();
        EXPECT_EQ(loaded.Problem, QString::fromUtf16(problem));
    }
    EXPECT_EQ(LoadScript(Path(QStringLiteral("none.pcu"))).Problem, QStringLiteral("文件不存在"));
}

TEST_F(ScriptFileTest, OnlyAProgramThatItsSourceDescribesRuns) {
    const QString program = Path(QStringLiteral("a.pcu")), source = Path(QStringLiteral("a.pas"));
    QString error;
    CompileScript(QStringLiteral("a"), ScriptTemplate, program);
    EXPECT_TRUE(LoadScript(program).Program);  // there is no source file
    ASSERT_TRUE(WriteSource(source, ScriptTemplate, error));
    EXPECT_TRUE(LoadScript(program).Program);
    ASSERT_TRUE(WriteSource(source, ScriptTemplate + QStringLiteral("//1"), error));
    EXPECT_FALSE(LoadScript(program).Program);
    EXPECT_EQ(LoadScript(program).Problem, QStringLiteral("请重新编译"));
}

TEST_F(ScriptFileTest, SourceAndCompiledFileStandSideBySide) {
    EXPECT_EQ(CompiledPathOf(Path(QStringLiteral("a.pas2.pas"))), Path(QStringLiteral("a.pas2.pcu")));
    EXPECT_EQ(SourcePathOf(Path(QStringLiteral("a.pcu"))), Path(QStringLiteral("a.pas")));
    const QString listed = ScriptPath(QStringLiteral("b.pcu"));
    // So that the manager recognises the compiled file.
    EXPECT_EQ(CompiledPathOf(SourcePathOf(listed)), listed);
}

TEST_F(ScriptFileTest, DeliveredExamplesFitTheirSources) {
    const QString deployed = QStringLiteral(DEPLOY_FOLDER "script/");
    for (const char16_t* name : {u"ExampleNote", u"ExampleTrade"}) {
        const QString base = deployed + QString::fromUtf16(name);
        const TLoadedScript loaded = LoadScript(base + QStringLiteral(".pcu"));
        EXPECT_EQ(loaded.Problem, QString());
        EXPECT_EQ(loaded.Codes, QStringLiteral("GP01"));
        QString source, error;
        ASSERT_TRUE(ReadSource(base + QStringLiteral(".pas"), source, error));
        EXPECT_EQ(source, loaded.Source);
    }
}
