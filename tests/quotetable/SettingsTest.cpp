#include "controls/FontText.h"
#include "platform/XmlFile.h"
#include "quotetable/files/GridSettings.h"
#include "quotetable/model/PriceTexts.h"
#include "quotetable/ModelFixture.h"

namespace quotetable {
namespace {

class SettingsTest : public TQuoteTableTest {};

controls::TColorFont SampleFont() {
    QFont font(QStringLiteral("宋体"), 12);
    font.setBold(true);
    font.setItalic(true);
    return {font, QColor(1, 2, 3)};
}

/// Settings in which every option differs from its default.
TGridSettings SampleSettings() {
    TGridSettings s;
    s.Display.PriceFont = SampleFont();
    s.Display.FixedFont = SampleFont();
    s.Display.GridLineType = 1;
    s.Display.FixedColor = QColor(10, 20, 30);
    s.Display.FlashStyle = 5;
    s.Display.RowSelectedSkinKind = 2;
    s.Display.CellMargin = {1, 2, 3, 4, 5, 6};
    s.Display.AutoGrowGridColumnWidth = false;
    s.Display.ScrollBarVertical = true;
    s.TimeZone = QStringLiteral("当地时间");
    s.CodeLinkVisible = false;
    return s;
}

TEST_F(SettingsTest, FontsTravelAsText) {
    const QString text = FontToText(SampleFont());
    ASSERT_EQ(text.size(), 128);
    controls::TColorFont font;
    TextToFont(text, font);
    EXPECT_EQ(font.Font.family(), QStringLiteral("宋体"));
    EXPECT_EQ(font.Font.pointSizeF(), 12);
    EXPECT_TRUE(font.Font.bold() && font.Font.italic());
    EXPECT_EQ(font.Color, QColor(1, 2, 3));
    TextToFont(text.chopped(1), font);
    EXPECT_EQ(font.Font.pointSizeF(), 9);
    EXPECT_EQ(font.Color, QColor(1, 2, 3)) << "the colour stays";
    TextToFontOrDefault(text, font, false);
    EXPECT_EQ(font.Font.pointSizeF(), 14) << "the family isn't installed";
}

TEST_F(SettingsTest, GridOptionsComeBackFromTheSettingsFile) {
    platform::TIniFile file;
    TGridSettings read;
    LoadGridOptions(file, read);
    EXPECT_EQ(read.Display.GridLineColor, QColor(0, 128, 0));
    EXPECT_EQ(read.Display.CellMargin, (controls::TCellMargin{3, 0, 3, 0, 2, 3}));
    EXPECT_EQ(read.Display.GridLineType, 3) << "4 is no type";
    EXPECT_TRUE(read.Display.AutoGrowGridColumnWidth);
    EXPECT_EQ(read.TimeZone, QStringLiteral("北京时间"));

    SaveGridOptions(file, SampleSettings());
    EXPECT_FALSE(file.ValueExists(QStringLiteral("PriceGrid"), QStringLiteral("SelectedLineWidth")));
    EXPECT_EQ(file.ReadSection(QStringLiteral("PriceGrid")).mid(0, 4).join(u' '),
              QStringLiteral("PriceGridEdition PriceFont FixedFont GridLineType"));
    LoadGridOptions(file, read);
    EXPECT_EQ(read, SampleSettings());

    file.WriteString(QStringLiteral("PriceGrid"), QStringLiteral("CellMargin"),
                     QStringLiteral("9,x,9,9,9,9"));
    file.WriteInteger(QStringLiteral("PriceGrid"), QStringLiteral("ReAdjustWidthDelay"), 2000000000);
    LoadGridOptions(file, read);
    EXPECT_EQ(read.Display.CellMargin, (controls::TCellMargin{9, 0, 9, 9, 9, 9}));
    EXPECT_EQ(read.Display.ReAdjustWidthDelay, 10);
}

TEST_F(SettingsTest, TabSetsComeBackFromBothKindsOfFile) {
    controls::TTabSet written, fromIni, fromXml;
    written.SetFont(SampleFont());
    written.SetSelectedColor(QColor(7, 8, 9));
    written.SetDitherBackground(false);
    platform::TIniFile file;
    SaveTabSetOptions(file, written);
    LoadTabSetOptions(file, fromIni);
    QDomDocument document;
    const QDomElement node = document.createElement(QStringLiteral("MarketTabs"));
    WriteTabSetNode(node, written);
    ReadTabSetNode(node, fromXml);
    for (const controls::TTabSet* read : {&fromIni, &fromXml}) {
        EXPECT_EQ(read->GetFont(), SampleFont());
        EXPECT_EQ(read->GetSelectedColor(), QColor(7, 8, 9));
        EXPECT_FALSE(read->GetDitherBackground());
    }
    LoadTabSetOptions(platform::TIniFile(), fromIni);
    EXPECT_EQ(fromIni.GetFont().Color, QColor(0, 128, 0));
    EXPECT_EQ(fromIni.GetSelectedFontColor(), QColor(255, 255, 0));
}

TEST_F(SettingsTest, TitleStylesTravelAsFiles) {
    const QString path = Path(QStringLiteral("style.TM"));
    TGridSettings written = SampleSettings();
    written.isDefaultFont = false;
    ASSERT_TRUE(SaveTitleStyleFile(path, *TextToTitleLayout(QStringLiteral("0,37:64,9")), written));
    TGridSettings read;
    const auto layout = LoadTitleStyleFile(path, {}, read);
    ASSERT_TRUE(layout);
    EXPECT_EQ(TitleLayoutToText(*layout), QStringLiteral("0,37:64,9"));
    EXPECT_EQ(read.TimeZone, QStringLiteral("当地时间"));
    EXPECT_EQ(read.Display.FixedFont.Font.pointSizeF(), 14) << "a title font that isn't installed gives way";
    read.Display.FixedFont = written.Display.FixedFont;
    EXPECT_EQ(read, written);

    QString error;
    ASSERT_TRUE(platform::WriteFileSafely(path, "<MODE><PriceGrid FlashStyle=\"5\"/></MODE>"));
    EXPECT_FALSE(LoadTitleStyleFile(path, {}, read, &error));
    EXPECT_EQ(error, QStringLiteral("在导入文件[%1]发现错误: 没有找到抬头信息").arg(path));
}

TEST_F(SettingsTest, OlderNodesChangeOnlyWhatTheyHold) {
    QDomDocument document;
    QDomElement node = document.createElement(QStringLiteral("PriceGrid"));
    node.setAttribute(QStringLiteral("FlashStyle"), 10);
    TGridSettings settings = SampleSettings();
    ReadGridNode(node, settings);
    EXPECT_EQ(settings.Display.FlashStyle, 10);
    EXPECT_EQ(settings.Display.FixedColor, QColor(10, 20, 30));
    EXPECT_EQ(settings.Display.PriceFont, SampleFont());
    EXPECT_EQ(settings.Display.RowSelectedSkinKind, 0);
    EXPECT_TRUE(settings.Display.AutoGrowGridColumnWidth) << "an option that older files don't know";
}

TEST_F(SettingsTest, TextsCanBeChangedByTheUser) {
    const QString path = PriceConstFile();
    LoadPriceConst(path);
    platform::TXmlLoadResult loaded = platform::LoadXmlFile(path);
    QDomElement texts = loaded.Document.documentElement().firstChildElement();
    EXPECT_EQ(texts.tagName(), QStringLiteral("PriceConst"));
    EXPECT_EQ(texts.attributes().size(), 348);
    EXPECT_EQ(texts.attribute(QStringLiteral("cUnitGridOptionComboBox1Text")),
              PriceText(cUnitGridOptionComboBox1Text));

    texts.setAttribute(QStringLiteral("cOK"), QStringLiteral("好"));
    texts.setAttribute(QStringLiteral("cCancel"), QString());
    texts.setAttribute(QStringLiteral("cNewMarketName"), QStringLiteral("%s%s板块"));
    texts.setAttribute(QStringLiteral("cDefaultCustomMarketName"), QString());
    texts.setAttribute(QStringLiteral("cDefaultTLMarketName"), QStringLiteral("../套利"));
    texts.setAttribute(QStringLiteral("own"), QStringLiteral("x"));
    ASSERT_TRUE(platform::SaveXmlFile(path, loaded.Document));
    const QByteArray bytes = platform::ReadWholeFile(path);
    LoadPriceConst(path);
    EXPECT_EQ(platform::ReadWholeFile(path), bytes) << "a file with all texts is not written";
    EXPECT_EQ(PriceText(cOK), QStringLiteral("好"));
    EXPECT_EQ(PriceText(cCancel), QString());
    EXPECT_EQ(FormatPriceText(cNewMarketName, 3), QStringLiteral("新板块3"));
    EXPECT_EQ(PriceText(cDefaultCustomMarketName), QStringLiteral("自选"));
    EXPECT_EQ(PriceText(cDefaultTLMarketName), QStringLiteral("套利")) << "the text names a file";
    EXPECT_EQ(FormatPriceText(cInvalidMarketFilePath, QStringLiteral("%s"), QStringLiteral("乙")),
              QStringLiteral("板块保存的路径[%s]不正确，板块需要保存到乙目录下或者子目录下"));
    QFile::remove(path);
    LoadPriceConst(path);
}

}  // namespace
}  // namespace quotetable
