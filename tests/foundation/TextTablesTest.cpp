#include "foundation/TextTables.h"

#include "foundation/ValueFile.h"
#include "platform/Gbk.h"
#include "platform/Paths.h"

#include <gtest/gtest.h>

#include <QTemporaryDir>

using namespace foundation;

namespace {

struct TextTables : testing::Test {
    QTemporaryDir folder;

    TextTables() { Use(); }
    ~TextTables() override {
        platform::SetAppFolder({});
        SetConfigurationDamaged(false);
        ReloadConfig();
    }

    void Use() {
        platform::SetAppFolder(folder.path());
        SetConfigurationDamaged(false);
        ReloadConfig();
    }
    void Write(const char* name, const QString& text) {
        platform::WriteFileSafely(folder.filePath(QLatin1String(name)), platform::ToGbk(text));
    }
    QString Read(const char* name) {
        return platform::FromGbk(platform::ReadWholeFile(folder.filePath(QLatin1String(name))));
    }
};

}  // namespace

TEST_F(TextTables, LanguageKeepsTranslationsAndAddsWhatIsMissing) {
    Write("Language.XML", QStringLiteral("<Language><LName_A_B value=\"译文\"/><Other x=\"1\"/></Language>"));
    ASSERT_TRUE(LoadLanguageTable());
    EXPECT_EQ(GetLanguageText(QStringLiteral("LName_A_B"), QStringLiteral("内置")), QStringLiteral("译文"));
    const QString awkward = QStringLiteral("LPageName_我的 页(1)_x0041_");
    EXPECT_EQ(GetLanguageText(awkward, QStringLiteral("页")), QStringLiteral("页"));
    EXPECT_EQ(GetLanguageText({}, QStringLiteral("无名")), QStringLiteral("无名"));
    ASSERT_TRUE(SaveLanguageTable());

    ASSERT_TRUE(LoadLanguageTable());
    EXPECT_EQ(GetLanguageText(awkward, {}), QStringLiteral("页"));
    EXPECT_EQ(GetLanguageText(QStringLiteral("LName_A_B"), {}), QStringLiteral("译文"));
    EXPECT_TRUE(Read("Language.XML").contains(QStringLiteral("<Other x=\"1\"/>")));
}

TEST_F(TextTables, DamagedFilesAreLeftAlone) {
    Write("Language.XML", QStringLiteral("<Language><a value="));
    Write("config.xml", QStringLiteral("<Root><User value=\"demo\"/></Root>"));
    QString error;
    EXPECT_FALSE(LoadLanguageTable(&error));
    EXPECT_FALSE(error.isEmpty());
    EXPECT_EQ(GetLanguageText(QStringLiteral("k"), QStringLiteral("内置")), QStringLiteral("内置"));
    EXPECT_FALSE(SaveLanguageTable());
    EXPECT_EQ(Read("Language.XML"), QStringLiteral("<Language><a value="));

    EXPECT_TRUE(IsConfigurationDamaged());
    GetConfig().WriteText(QStringLiteral("User"), QStringLiteral("other"));
    EXPECT_FALSE(SaveConfig(&error));
    EXPECT_TRUE(Read("config.xml").contains(QStringLiteral("demo")));
}

TEST_F(TextTables, ConfigurationValues) {
    TValueFile& config = GetConfig();
    EXPECT_TRUE(SaveConfig());
    EXPECT_TRUE(Read("config.xml").isEmpty());  // without settings there is no file
    config.WriteBool(QStringLiteral("GNewsBig5"), true);
    config.WriteInteger(QStringLiteral("Port"), 9100);
    config.WriteText(QStringLiteral("User"), QStringLiteral("张三"));
    ASSERT_TRUE(SaveConfig());
    EXPECT_TRUE(Read("config.xml").contains(QStringLiteral("<GNewsBig5 value=\"TRUE\"/>")));

    ReloadConfig();
    EXPECT_TRUE(GetConfig().ReadBool(QStringLiteral("GNewsBig5")));
    EXPECT_EQ(GetConfig().ReadInteger(QStringLiteral("Port"), 80), 9100);
    EXPECT_EQ(GetConfig().ReadText(QStringLiteral("User")), QStringLiteral("张三"));
}

TEST_F(TextTables, KconstTextsAndLists) {
    Write("User/Kconst.xml",
          QStringLiteral("<Root><const><StrConst31>宋体</StrConst31></const>"
                         "<message><str162>日,一</str162><str159>a,b,c</str159></message></Root>"));
    LoadKconstTexts();
    EXPECT_EQ(K("StrConst31"), QStringLiteral("宋体"));
    EXPECT_EQ(K("str999"), QString());
    EXPECT_EQ(KList("str159").size(), 3);
    EXPECT_EQ(KList("str162").size(), 7);
    EXPECT_EQ(KList("str162").at(1), QStringLiteral("一"));

    platform::SetAppFolder(folder.filePath(QStringLiteral("none")));
    LoadKconstTexts();
    EXPECT_EQ(K("StrConst31"), QString());
    EXPECT_EQ(KList("str50").size(), 20);
}

TEST_F(TextTables, FileOfTextsListsAllAndKeepsTheUsers) {
    const QString path = folder.filePath(QStringLiteral("Const.xml"));
    const QList<std::pair<QString, QString>> builtIn{{QStringLiteral("Title"), QStringLiteral("标题")},
                                                     {QStringLiteral("Count"), QStringLiteral("<%d> & %s")}};
    for (const TTextFileForm& form : {TTextFileForm(), TTextFileForm{QStringLiteral("Texts"), {}}}) {
        QFile::remove(path);
        EXPECT_EQ(LoadTextFile(path, builtIn, form).value(QStringLiteral("Count")), u"<%d> & %s");
        QByteArray file = platform::ReadWholeFile(path);
        EXPECT_LT(file.indexOf("Title"), file.indexOf("Count"));
        // The user has changed the first text, and the second one lacks its placeholder. Both stay in the
        // file.
        file.replace("标题", "我的").replace("%d", "");
        platform::WriteFileSafely(path, file);
        const QHash<QString, QString> texts = LoadTextFile(path, builtIn, form);
        EXPECT_EQ(texts.value(QStringLiteral("Title")), u"我的");
        EXPECT_EQ(texts.value(QStringLiteral("Count")), u"<%d> & %s");
        EXPECT_EQ(platform::ReadWholeFile(path), file);
    }
}
