#include "platform/Gbk.h"
#include "platform/XmlFile.h"
#include "quotetable/dialogs/FileFilter.h"
#include "quotetable/export/GridExport.h"
#include "quotetable/export/XmlNames.h"
#include "quotetable/menus/SectorCommands.h"
#include "quotetable/PageFixture.h"
#include "support/NotingDialogs.h"

namespace quotetable {
namespace {

class ExportTest : public TQuotePageTest {
protected:
    ExportTest() {
        qputenv("XDG_CONFIG_HOME", folder_.path().toUtf8());  // the folder with the user's templates
        LoadCodes({{1, "c00", QStringLiteral("甲&<b>\"镕\"")}, {1, "c01", QStringLiteral("乙")}});
        Quote(1, "c00").Last = 1234;
    }
};

TEST_F(ExportTest, EveryReaderTakesTheXml) {
    const TPriceGrid& grid = Open(QStringLiteral("沪市=1")).Grid();
    const QString file = Path(QStringLiteral("out/行情.xml"));
    ASSERT_TRUE(QDir().mkpath(Path(QStringLiteral("out"))));
    ASSERT_TRUE(ExportPriceGrid(grid, EExportRows::All, file));
    // The file claims to be GB2312, so characters that only GBK has must be escaped.
    const QByteArray bytes = platform::ReadWholeFile(file);
    EXPECT_TRUE(bytes.contains("&#38229;"));
    const platform::TXmlLoadResult loaded = platform::ParseXml(bytes);
    ASSERT_EQ(loaded.Error, QString());
    const QDomDocument& document = loaded.Document;
    const QDomElement fields = document.documentElement().firstChildElement(QStringLiteral("定义"));
    EXPECT_EQ(fields.childNodes().count(), grid.ColCount());
    const QDomElement row = document.documentElement().firstChildElement(QStringLiteral("纪录"));
    EXPECT_EQ(row.firstChildElement().text(), u"甲&<b>\"镕\"");
    EXPECT_EQ(row.firstChildElement(QStringLiteral("最新价")).text(), u"12.34");
    EXPECT_EQ(row.childNodes().count(), grid.ColCount());
    const QString style = Path(QStringLiteral("out/Export.Default.xsl"));
    EXPECT_EQ(platform::ParseXml(platform::ReadWholeFile(style)).Error, QString());

    const std::pair<QString, QString> names[]{{QStringLiteral("涨跌幅(%)"), QStringLiteral("涨跌幅___")},
                                              {QStringLiteral("5日"), QStringLiteral("_5日")},
                                              {QString(), QStringLiteral("_")}};
    for (const auto& [caption, name] : names)
        EXPECT_EQ(XmlElementName(caption), name);
}

TEST_F(ExportTest, TheFirstPatternIsTheEndingThatANameGets) {
    EXPECT_EQ(FileFilter(cExportDataFilterNormalExt),
              u"标准文本 (*.TXT);;网页 (*.HTML *.HTM);;标准交换数据 (*.XML)");
}

TEST_F(ExportTest, NamesAreNoTags) {
    TPriceGrid& grid = Open(QStringLiteral("沪市=1")).Grid();
    DoubleClickTitle(grid, NameColumn);
    const QString page = platform::FromGbk(ExportPriceGridToHtml(grid, EExportRows::Visible));
    EXPECT_TRUE(page.contains(u"甲&amp;&lt;b&gt;")) << page.toStdString();
    EXPECT_TRUE(page.contains(u"名称 ↓") || page.contains(u"↓</TD>")) << "titles as they are shown";
    EXPECT_FALSE(page.contains(u"<#"));
}

TEST_F(ExportTest, TheUserIsAskedAboutRowsThatAreNotVisible) {
    LoadNumberedCodes(40);
    TZorvanPriceManager& page = Open(QStringLiteral("沪市=1"));
    TNotingDialogs dialogs;
    dialogs.File = Path(QStringLiteral("out.txt"));
    const auto rows = [&](bool all) {
        dialogs.Answer = all;
        ExportData(page);
        Settle();
        return ReadFile(QStringLiteral("out.txt")).count('\n') - 3;
    };
    const auto [first, last] = page.Grid().GetWholeRows();
    EXPECT_EQ(rows(false), last - first + 1);
    EXPECT_TRUE(dialogs.Shown.first().contains(u"40")) << dialogs.Shown.first().toStdString();
    EXPECT_EQ(rows(true), 40);
    ExportData(page);
    page.OpenMarket({QStringLiteral("自选"), CommonSector});
    Settle();
    EXPECT_EQ(ReadFile(QStringLiteral("out.txt")).count('\n') - 3, 40) << "not the rows of another tab";
}

TEST_F(ExportTest, TextStandsInColumns) {
    const TPriceGrid& grid = Open(QStringLiteral("沪市=1")).Grid();
    const QList<QByteArray> lines = ExportPriceGridToText(grid, EExportRows::All, u' ', true).split('\n');
    ASSERT_EQ(lines.size(), 6) << "caption, empty line, titles, two rows, end";
    EXPECT_EQ(lines[3].size(), lines[2].size());
    EXPECT_EQ(lines[4].size(), lines[2].size());
}

}  // namespace
}  // namespace quotetable
