#include "FormulaFixture.h"

#include "formula/IndicatorEntry.h"
#include "platform/XmlFile.h"

namespace formula {

namespace {

/// Returns the entry as it is read after the catalogue was saved.
QDomElement Saved(const QDomElement& entry, QDomDocument& keeper) {
    keeper = platform::ParseXml(platform::XmlToBytes(entry.ownerDocument())).Document;
    return keeper.documentElement().firstChildElement();
}

}  // namespace

TEST(IndicatorEntry, KeepsWhatItDoesNotKnow) {
    QDomDocument document =
        platform::ParseXml(
            "<r><e Name=' MA ' Other='1'><Extra>x</Extra>"
            "<Param name='N' val='5' alias='days' unit='d'/><Code>a:c&amp;lt;1;</Code>"
            "<property issuper='true' flag='2'/><Series><SubItem xmlns='a' Visble='0'/></Series>"
            "</e></r>")
            .Document;
    QDomElement entry = document.documentElement().firstChildElement();
    TIndicator indicator = ReadIndicator(entry);
    EXPECT_EQ(indicator.Name, QStringLiteral("MA"));
    EXPECT_EQ(indicator.Formula, QStringLiteral("a:c<1;"));
    EXPECT_TRUE(indicator.IsSuper);
    EXPECT_FALSE(IsLineVisible(entry, QStringLiteral("a")));
    EXPECT_TRUE(IsLineVisible(entry, QStringLiteral("b")));

    indicator.Formula = QStringLiteral("a:c>\"1\"&&x;\r\nb:c;");
    indicator.Params.resize(3);
    indicator.Params[1].Name = QStringLiteral("M");
    indicator.Params[2].Value = QStringLiteral("7");  // without a name, it isn't written
    WriteIndicator(entry, indicator);
    QDomDocument keeper;
    entry = Saved(entry, keeper);
    const TIndicator read = ReadIndicator(entry);
    EXPECT_EQ(read.Formula, indicator.Formula);
    ASSERT_EQ(read.Params.size(), 2u);
    EXPECT_EQ(read.Params[0].Alias, QStringLiteral("days"));
    EXPECT_EQ(read.Params[0].Others.value(QStringLiteral("unit")), QStringLiteral("d"));
    EXPECT_EQ(read.Params[1].Value + read.Params[1].Max + read.Params[1].Min, QStringLiteral("01001"));
    EXPECT_EQ(entry.attribute(QStringLiteral("Other")), QStringLiteral("1"));
    EXPECT_EQ(entry.firstChildElement(QStringLiteral("property")).attribute(QStringLiteral("flag")),
              QStringLiteral("2"));
    EXPECT_FALSE(entry.firstChildElement(QStringLiteral("Extra")).isNull());
    EXPECT_TRUE(IsLineVisible(entry, QStringLiteral("a")));
}

TEST(IndicatorEntry, ProtectsFormulas) {
    for (const QString& password : {QStringLiteral("秘密 Key"), QString()}) {
        QDomDocument document = platform::ParseXml("<r><e/></r>").Document;
        QDomElement entry = document.documentElement().firstChildElement();
        TIndicator indicator;
        indicator.Formula = QStringLiteral("均线:ma(c,5);");
        indicator.IsProtected = true;
        indicator.Password = password;
        WriteIndicator(entry, indicator);
        const QString stored = entry.firstChildElement(QStringLiteral("Code")).text();
        EXPECT_FALSE(stored.contains(QStringLiteral("ma")));
        const TIndicator read = ReadIndicator(entry);
        EXPECT_TRUE(read.IsProtected);
        EXPECT_EQ(read.Password, password);
        EXPECT_EQ(read.Formula, indicator.Formula);
    }
    EXPECT_NE(EncipherPassword(QStringLiteral("abc")), EncipherPassword(QStringLiteral("ABC")));
}

TEST(IndicatorEntry, ReadsSources) {
    TIndicatorParam param;
    param.Source = QStringLiteral("82|A_1_最高价");
    EXPECT_EQ(param.SourceCode(), QStringLiteral("82|A_1"));
    EXPECT_EQ(param.SourceField(), QStringLiteral("high"));
    param.Source = QStringLiteral("82|A1");
    EXPECT_EQ(param.SourceCode(), QStringLiteral("82|A1"));
}

}  // namespace formula
