#include "shell/DeskFiles.h"

#include "datacenter/MarketFixture.h"
#include "platform/Gbk.h"
#include "platform/XmlFile.h"
#include "shell/PanelEdit.h"

using namespace shell;

namespace {

const QString Desk = QStringLiteral("桌面一");
const QString Page = QStringLiteral("行情");

using TDeskFilesTest = datacenter::TProgramFolderTest;

std::string CellsOf(const TPanelLayout& layout) {
    QStringList cells;
    for (const TCellArea& cell : GetCellAreas(layout))
        cells.append(QStringLiteral("%1@%2,%3,%4,%5")
                         .arg(cell.Classes.join(u'+'))
                         .arg(cell.Area.x() * 100)
                         .arg(cell.Area.y() * 100)
                         .arg(cell.Area.width() * 100)
                         .arg(cell.Area.height() * 100));
    return cells.join(u' ').toStdString();
}

TEST_F(TDeskFilesTest, PageFileKeepsEverythingItHolds) {
    const QString text = QStringLiteral(R"(<?xml version="1.0" encoding="GB2312"?>
        <Page><Panel Align="client" Split="H">
          <Panel Size="70"><Class CalssName="TTable" UseSelfCode="FALSE" DBClickPage="K线" Own="值"/></Panel>
          <Panel Size="30" Split="V">
            <Panel Size="60"><Class CalssName="TA" UseSelfCode="TRUE" Code="82|0101"/><Class CalssName="TB"/></Panel>
            <Panel Size="40"><Class CalssName="TC" OnlyCode="TRUE" Market="5"><TC Color="255"/></Class></Panel>
          </Panel>
        </Panel></Page>)");
    const QString path = TDeskFolders::PagePath(Desk, Page);
    ASSERT_TRUE(platform::WriteFileSafely(path, platform::ToGbk(text)));

    TPanelLayout layout;
    for (int round = 0; round < 2; ++round) {
        ASSERT_TRUE(LoadPageLayout(path, layout, nullptr));
        EXPECT_EQ(CellsOf(layout), "TTable@0,0,70,100 TA+TB@70,0,30,60 TC@70,60,30,40");
        const TPlacedClass& table = layout.Panels[0].Classes[0];
        EXPECT_EQ(table.DBClickPage, QStringLiteral("K线"));
        EXPECT_EQ(table.Properties.value(0).second, QStringLiteral("值"));
        const TPlacedClass& own = layout.Panels[1].Panels[0].Classes[0];
        EXPECT_TRUE(own.UseSelfCode);
        EXPECT_EQ(own.Code, (datacenter::TQuoteCode{82, QStringLiteral("0101")}));
        const TPlacedClass& bound = layout.Panels[1].Panels[1].Classes[0];
        EXPECT_TRUE(bound.OnlyCode);
        EXPECT_EQ(bound.Market, 5);
        EXPECT_EQ(bound.Content.attribute(QStringLiteral("Color")), QStringLiteral("255"));
        ASSERT_TRUE(SavePageLayout(path, layout, nullptr));
    }
}

TEST_F(TDeskFilesTest, UnreadablePageIsToldInOneSentence) {
    const QString path = TDeskFolders::PagePath(Desk, Page);
    TPanelLayout layout;
    QString error;
    EXPECT_FALSE(LoadPageLayout(path, layout, &error));
    EXPECT_TRUE(error.contains(Page));
    for (const char* bytes : {"<Page><Panel", "<Page/>", ""}) {
        ASSERT_TRUE(platform::WriteFileSafely(path, bytes));
        EXPECT_FALSE(LoadPageLayout(path, layout, &error)) << bytes;
    }
}

TEST_F(TDeskFilesTest, DeskConfigRoundTripAndFallbacks) {
    TDeskConfig config;
    config.Style = QStringLiteral("2013风格");
    config.ActivePage = Page;
    config.Code = {82, QStringLiteral("0101")};
    config.Pages = {Page, QStringLiteral("K线")};
    ASSERT_TRUE(TDeskFolders::SaveConfig(Desk, config, nullptr));
    const TDeskConfig read = TDeskFolders::LoadConfig(Desk);
    EXPECT_EQ(read.Style, config.Style);
    EXPECT_EQ(read.ActivePage, config.ActivePage);
    EXPECT_EQ(read.Code, config.Code);
    EXPECT_EQ(read.Pages, config.Pages);
    EXPECT_EQ(TDeskFolders::ListDesks(), QStringList(Desk));

    // If the file is damaged, the pages in the folder are shown, and the file isn't changed, so that it can
    // be repaired.
    const QString path = QStringLiteral("newpages/%1/DesktopConfig.xml").arg(Desk);
    WriteFile(path, "<Desktop");
    ASSERT_TRUE(SavePageLayout(TDeskFolders::PagePath(Desk, QStringLiteral("分时")), {}, nullptr));
    TDeskConfig damaged = TDeskFolders::LoadConfig(Desk);
    EXPECT_EQ(damaged.Pages, QStringList(QStringLiteral("分时")));
    EXPECT_TRUE(TDeskFolders::SaveConfig(Desk, damaged, nullptr));
    EXPECT_EQ(platform::ReadWholeFile(platform::AppPath(path)), "<Desktop");

    // Page names that lead out of the desktop's folder are ignored.
    WriteFile(path,
              "<Desktop><Page File='..\\..\\config.xml'/><Page File='ok.xml'/><Page File='.xml'/></Desktop>");
    EXPECT_EQ(TDeskFolders::LoadConfig(Desk).Pages, QStringList(QStringLiteral("ok")));
}

TEST_F(TDeskFilesTest, SettingsComeFromTheNearestFolder) {
    const QString file = QStringLiteral("KLine.xml");
    const QString price = QStringLiteral("Price.XML");
    const QString control = QStringLiteral("NewPages_Control/");
    EXPECT_EQ(TDeskFolders::FindSettings(Desk, Page, file), QString());
    for (const QString& folder : {QStringLiteral("default"), Desk, Desk + u'/' + Page}) {
        const QString path = control + folder + u'/' + file;
        WriteFile(path, "<a/>");
        EXPECT_EQ(TDeskFolders::FindSettings(Desk, Page, file), platform::AppPath(path));
    }
    EXPECT_EQ(TDeskFolders::SettingsForSaving(Desk, Page, file),
              platform::AppPath(control + Desk + u'/' + Page + u'/' + file));
    EXPECT_EQ(TDeskFolders::SettingsForSaving(Desk, Page, price),
              platform::AppPath(control + Desk + u'/' + price));
}

TEST(TPanelEditTest, SplitAndRemoveKeepTheOthersProportions) {
    TPanelLayout page;
    SetCellClass(page, {}, QStringLiteral("A"));
    const TPanelPath right = SplitCell(page, {}, ESplit::SideBySide);
    SetCellClass(page, right, QStringLiteral("B"));
    page.Panels[1].Classes[0].Number = 7;
    SetCellClass(page, right, QStringLiteral("B"));  // the same class again
    EXPECT_EQ(page.Panels[1].Classes[0].Number, 7);
    EXPECT_EQ(CellsOf(page), "A@0,0,50,100 B@50,0,50,100");
    const TPanelPath third = SplitCell(page, right, ESplit::SideBySide);
    SetCellClass(page, third, QStringLiteral("C"));
    EXPECT_EQ(CellsOf(page), "A@0,0,50,100 B@50,0,25,100 C@75,0,25,100");
    SetCellClass(page, SplitCell(page, {0}, ESplit::Stacked), QStringLiteral("D"));
    EXPECT_EQ(CellsOf(page), "A@0,0,50,50 D@0,50,50,50 B@50,0,25,100 C@75,0,25,100");

    RemoveCell(page, {1});
    EXPECT_EQ(page.Panels.size(), 2u);
    RemoveCell(page, {0, 0});
    RemoveCell(page, {1});
    EXPECT_EQ(CellsOf(page), "D@0,0,100,100");
    RemoveCell(page, {});
    EXPECT_EQ(CellsOf(page), "@0,0,100,100");

    page.Split = ESplit::SideBySide;
    page.Panels.resize(1);  // as in the delivered page OX图
    SetCellClass(page, {0}, QStringLiteral("A"));
    RemoveCell(page, {0});
    EXPECT_EQ(CellsOf(page), "@0,0,100,100");
}

TEST(TDeskNamesTest, OnlyNamesThatEveryFileSystemTakes) {
    for (const char16_t* name : {u"行情", u"K线 2", u"a.b"})
        EXPECT_TRUE(TDeskFolders::IsUsableName(QString::fromUtf16(name)));
    for (const char16_t* name : {u"", u"..", u"a/b", u"a\\b", u"a:b", u" a", u"a.", u".a", u"a\tb", u"a|b"})
        EXPECT_FALSE(TDeskFolders::IsUsableName(QString::fromUtf16(name)))
            << QString::fromUtf16(name).toStdString();
}

}  // namespace
