// Tests the menus of a quote table, from the command that the user clicks to the files that are read at the
// next start.

#include <QCheckBox>
#include <QLineEdit>
#include <QListWidget>
#include <QPushButton>
#include <QScrollBar>

#include "quotetable/dialogs/CategoryTree.h"
#include "quotetable/dialogs/CodeChooser.h"
#include "quotetable/dialogs/CodeList.h"
#include "quotetable/dialogs/ColumnLists.h"
#include "quotetable/dialogs/FilterEdit.h"
#include "quotetable/dialogs/MarketTreeView.h"
#include "quotetable/menus/GridMenu.h"
#include "quotetable/menus/MarketMenu.h"
#include "quotetable/menus/SectorCommands.h"
#include "quotetable/menus/TitleMenu.h"
#include "quotetable/menus/TitleModeMenu.h"
#include "quotetable/PageFixture.h"
#include "support/ModalWindow.h"
#include "support/NotingDialogs.h"

namespace quotetable {
namespace {

constexpr int TurnoverColumn = 39;
constexpr int OrderRatioColumn = 43;

class MenusTest : public TQuotePageTest {
protected:
    MenusTest() {
        model_->Markets().AddSector(QStringLiteral("甲"))->Codes = {Code(1, "c01"), Code(1, "c02"),
                                                                    Code(1, "c03")};
        model_->Markets().AddSector(QStringLiteral("乙"))->Codes = {Code(1, "c11")};
    }
    ~MenusTest() override { pages_.clear(); }

    template <typename TMenu>
    static TMenu& Menu(TZorvanPriceManager& page) {
        for (QMenu* menu : page.findChildren<QMenu*>())
            if (auto* found = dynamic_cast<TMenu*>(menu)) return *found;
        throw std::logic_error("no such menu");
    }
    /// The menu as it opens for the selected row.
    static TGridMenu& RowMenu(TZorvanPriceManager& page) {
        auto& menu = Menu<TGridMenu>(page);
        menu.PreparePopup({1, page.Grid().Row()});
        return menu;
    }
    static void Run(TZorvanPriceManager& page, EGridCommand command) {
        RowMenu(page).Item(command).trigger();
        Settle();
    }
    static QAction& Entry(const QMenu& menu, const QString& text) {
        for (QAction* item : menu.actions())
            if (item->text().startsWith(text)) return *item;
        throw std::logic_error(text.toStdString());
    }
    static void Press(QWidget& window, const char* caption) {
        for (QPushButton* button : window.findChildren<QPushButton*>())
            if (button->text() == QString::fromUtf8(caption)) button->click();
    }
    static void PressOk(QWidget& window) { Press(window, "确定"); }
    TMarketInfo& Sector(const char* name) {
        return *model_->Markets().FindMarketByName(QString::fromUtf8(name));
    }
    /// The codes of a sector, as the next start of the program reads them.
    std::string Stored(const char* name) {
        TPriceGlobalData next(Services());
        const TMarketInfo* market = next.Markets().FindMarketRecord(CommonSector, QString::fromUtf8(name));
        return market ? Texts(market->Codes) : "none";
    }

    TNotingDialogs dialogs_;
    std::shared_ptr<TPriceGlobalData> model_ = TPriceGlobalData::Share(Services());
};

TEST_F(MenusTest, OffersWhatTheMarketAllows) {
    TZorvanPriceManager& page = Open(QStringLiteral("甲"));
    const std::pair<EGridCommand, const char*> cases[]{
        // Whether the command is enabled for: 自选 without codes, a sector of the user, 套利, an exchange
        // market
        {AddToWatchListCommand, "0101"}, {DeleteCodeCommand, "0100"},  {AddCodesCommand, "1101"},
        {ImportCodesCommand, "1100"},    {EditSectorsCommand, "1100"}, {StoreOrderCommand, "0100"},
        {ClearSectorCommand, "0100"},    {ExportDataCommand, "0101"},  {CopyToCommand, "0101"},
        {MoveToCommand, "0100"},         {MoveUpCommand, "0000"},      {MoveDownCommand, "0101"},
        {LinkSectorCommand, "0101"},
    };
    std::map<EGridCommand, std::string> enabled;
    for (const TMarketName& market :
         {TMarketName{QStringLiteral("自选"), CommonSector}, TMarketName{QStringLiteral("甲"), CommonSector},
          TMarketName{QStringLiteral("套利"), ArbitrageSector}, TMarketName{QStringLiteral("沪市"), 1}}) {
        page.OpenMarket(market);
        Settle();
        const TGridMenu& menu = RowMenu(page);
        for (const auto& item : cases)
            enabled[item.first] += menu.Item(item.first).isEnabled() ? '1' : '0';
    }
    for (const auto& [command, expected] : cases)
        EXPECT_EQ(enabled[command], expected) << command;

    page.OpenMarket({QStringLiteral("甲"), CommonSector});
    page.SetCode(Code(1, "c09").Code);  // chosen in a chart, so that no row is marked
    const TGridMenu& menu = RowMenu(page);
    for (const EGridCommand command : {DeleteCodeCommand, MoveToCommand, MoveDownCommand})
        EXPECT_FALSE(menu.Item(command).isEnabled()) << command;
    EXPECT_TRUE(menu.Item(ClearSectorCommand).isEnabled());
}

TEST_F(MenusTest, TheMenuKeyOpensTheMenuOfTheSelectedRow) {
    TPriceGrid& grid = Open(QStringLiteral("沪市=1")).Grid();
    QSignalSpy wanted(&grid, &TPriceGrid::MenuWanted);
    grid.ChooseRow(2);
    const QPoint middle = At(grid, datacenter::FieldLast, 6);
    QContextMenuEvent event(QContextMenuEvent::Keyboard, middle, grid.viewport()->mapToGlobal(middle));
    QApplication::sendEvent(grid.viewport(), &event);
    ASSERT_EQ(wanted.count(), 1);
    EXPECT_EQ(wanted[0][0].value<controls::TGridCell>().Row, 2);
    EXPECT_EQ(grid.Row(), 2);
    for (QWidget* menu = QApplication::activePopupWidget(); menu; menu = QApplication::activePopupWidget())
        menu->close();
}

TEST_F(MenusTest, CodesGoToOtherSectorsAndIntoTheirFilesSoon) {
    TZorvanPriceManager& page = Open(QStringLiteral("甲"));
    TZorvanPriceManager& other = Open(QStringLiteral("乙"));
    page.Grid().SetRow(2);
    Settle();
    Entry(*RowMenu(page).Item(CopyToCommand).menu(), QStringLiteral("乙")).trigger();
    EXPECT_EQ(Rows(other.Grid()), "c11 c02") << "another page follows at once";
    page.Grid().SetRow(1);
    Settle();
    Entry(*RowMenu(page).Item(MoveToCommand).menu(), QStringLiteral("乙")).trigger();
    EXPECT_EQ(Rows(other.Grid()), "c11 c02 c01");
    EXPECT_EQ(Rows(page.Grid()), "c02 c03");
    page.Grid().SetRow(1);
    Run(page, AddToWatchListCommand);
    // The files are saved without closing the program or changing the tab.
    EXPECT_TRUE(QTest::qWaitFor([this] { return Stored("自选") == "c02" && Stored("甲") == "c02 c03"; }));

    dialogs_.Answer = false;
    Run(page, ClearSectorCommand);
    EXPECT_EQ(page.Grid().CodeCount(), 2) << "asks first";
}

TEST_F(MenusTest, LinksACodeToAnotherSector) {
    TZorvanPriceManager& page = Open(QStringLiteral("甲"));
    // Each code belongs to 自选 until it is linked.
    for (const auto& [sector, linked] : {std::pair("自选", "none"), std::pair("乙", "乙")}) {
        WhenModal([name = QString::fromUtf8(sector)](QWidget& window) {
            window.findChild<QLineEdit*>()->setText(name);
            PressOk(window);
        });
        Run(page, LinkSectorCommand);
        const TCodeLink* link = model_->CodeLinks.Find(Code(1, "c01"));
        EXPECT_EQ(link ? link->SectorName.toStdString() : "none", linked);
    }
}

TEST_F(MenusTest, ACodeIsMovedOnlyWhereItArrives) {
    TZorvanPriceManager& page = Open(QStringLiteral("甲"));
    MoveCodeToSector(page, model_->Markets().FindMarketById(ArbitrageSector)->Handle);
    EXPECT_EQ(Rows(page.Grid()), "c01 c02 c03") << "the user's spreads have a sector of their own";
    MoveCodeToSector(page, Sector("乙").Handle);
    EXPECT_EQ(Rows(page.Grid()), "c02 c03");
    EXPECT_EQ(Texts(Sector("乙").Codes), "c11 c01");
}

TEST_F(MenusTest, ATreeFollowsItsSector) {
    TMarketInfo& sector = Sector("甲");
    sector.Types.Codes = sector.Codes;
    sector.Types.RootMarkets = {{0, false, 2}, {2, false, 1}};
    sector.Types.Grouped = true;
    TZorvanPriceManager& page = Open(QStringLiteral("甲"));
    TPriceGrid& grid = page.Grid();
    ASSERT_EQ(Rows(grid), "c01 c03");
    dialogs_.File = Path(QStringLiteral("甲.CDS"));
    Run(page, ExportCodesCommand);

    page.InsertCode(Code(1, "c02").Code);
    EXPECT_EQ(Rows(grid), "c01 c02 c03") << "in a closed category";
    EXPECT_EQ(grid.Row(), 2);
    page.InsertCode(Code(1, "c07").Code);
    EXPECT_EQ(Rows(grid), "c01 c02 c03 c07");
    EXPECT_EQ(grid.Row(), 4);
    CopyCodeToSector(page, Sector("乙").Handle);
    WhenModal([](QWidget& window) {
        auto* tree = window.findChild<TFrmMyTreeView*>();
        QTreeWidgetItem* codes = tree->topLevelItem(0)->child(0);
        tree->setCurrentItem(codes->child(8));
        codes->child(3)->setCheckState(0, Qt::Unchecked);
        codes->child(8)->setCheckState(0, Qt::Checked);
        Settle();
        PressOk(window);
    });
    Run(page, EditSectorsCommand);
    EXPECT_EQ(Rows(grid), "c01 c02 c07 c08");

    dialogs_.File = Path(QStringLiteral("User/market/Custom/乙.BK"));
    Run(page, SaveAsSectorCommand);
    EXPECT_EQ(Texts(Sector("乙").Types.Codes), "c01 c02 c07 c08");
    EXPECT_TRUE(Sector("乙").Types.Grouped);
    dialogs_.File = Path(QStringLiteral("甲.CDS"));
    WhenModal([](QWidget& window) { Press(window, "是"); });
    Run(page, ImportCodesCommand);
    EXPECT_EQ(Rows(grid), "c01 c02 c03") << "the file has the codes of closed categories, too";
}

TEST_F(MenusTest, ACommandTakesTheCodeThatItsMenuWasOpenedOn) {
    TZorvanPriceManager& page = Open(QStringLiteral("甲"));
    page.SetAutoScroll({true, TAutoScroll::ByRows, 1, TAutoScroll::ShortestInterval});
    TGridMenu& menu = RowMenu(page);
    menu.popup({});
    QTest::qWait(3 * TAutoScroll::ShortestInterval);
    EXPECT_EQ(page.Grid().Row(), 1) << "the table stands still under an open menu";
    menu.close();
    page.Grid().SetRow(3);
    menu.Item(DeleteCodeCommand).trigger();
    EXPECT_EQ(Rows(page.Grid()), "c02 c03");

    QKeyEvent held(QEvent::KeyPress, Qt::Key_Delete, Qt::NoModifier, QString(), true);
    QApplication::sendEvent(&page.Grid(), &held);
    EXPECT_EQ(page.Grid().CodeCount(), 2) << "a held key empties no table";
    QTest::keyClick(&page.Grid(), Qt::Key_Delete);
    EXPECT_EQ(page.Grid().CodeCount(), 1);
}

TEST_F(MenusTest, SavesAMarketAsASector) {
    TZorvanPriceManager& page = Open(QStringLiteral("甲"));
    const QString folder = Path(QStringLiteral("User/market/Custom/新/"));
    ASSERT_TRUE(QDir().mkpath(folder));
    dialogs_.File = folder + QStringLiteral("丙.BK");
    Run(page, SaveAsSectorCommand);
    EXPECT_EQ(dialogs_.Shown.join(u'\n'), QString());
    EXPECT_EQ(page.GetCurrentMarket().Name, u"丙");
    EXPECT_TRUE(Exists(QStringLiteral("User/market/Custom/新/丙.BK2")));
    EXPECT_EQ(Stored("丙"), "c01 c02 c03");
    EXPECT_TRUE(dialogs_.Offered.endsWith(u"/甲(2)")) << "its own name would be refused";

    Run(page, SaveAsSectorCommand);
    EXPECT_EQ(dialogs_.Shown.takeLast(), u"不能和当前板块同名[丙]");
    dialogs_.File = folder + QStringLiteral("沪市.BK");
    Run(page, SaveAsSectorCommand);
    EXPECT_EQ(dialogs_.Shown.takeLast(), u"不能覆盖标准板块[沪市]");
    dialogs_.File = Path(QStringLiteral("丁.BK"));
    Run(page, SaveAsSectorCommand);
    EXPECT_TRUE(dialogs_.Shown.takeLast().startsWith(u"板块保存的路径"));
    dialogs_.File = folder + QStringLiteral("乙.BK");
    dialogs_.Answer = false;
    Run(page, SaveAsSectorCommand);
    EXPECT_EQ(Texts(Sector("乙").Codes), "c11");
    dialogs_.Answer = true;
    Run(page, SaveAsSectorCommand);
    EXPECT_EQ(Stored("乙"), "c01 c02 c03");
}

TEST_F(MenusTest, ListsOfCodesTravelInFiles) {
    TZorvanPriceManager& page = Open(QStringLiteral("甲"));
    dialogs_.File = Path(QStringLiteral("甲.CDS"));
    Run(page, ExportCodesCommand);
    page.OpenMarket({QStringLiteral("乙"), CommonSector});
    Settle();
    const std::pair<const char*, const char*> answers[]{
        {"取消", "c11"}, {"否", "c11 c01 c02 c03"}, {"是", "c01 c02 c03"}};
    for (const auto& [answer, rows] : answers) {
        WhenModal([answer](QWidget& window) { Press(window, answer); });
        Run(page, ImportCodesCommand);
        EXPECT_EQ(Rows(page.Grid()), rows) << answer;
    }
    WriteFile("甲.CDS", QStringLiteral("?"));
    Run(page, ImportCodesCommand);
    EXPECT_EQ(dialogs_.Shown.takeLast(), u"错误的商品列表");
    EXPECT_EQ(Rows(page.Grid()), "c01 c02 c03");
}

TEST_F(MenusTest, SectorsComeHideAndGo) {
    TZorvanPriceManager& page = Open(QStringLiteral("乙"));
    auto& menu = Menu<TMarketMenu>(page);
    const auto tabs = [&page] { return page.MarketTabs().GetTabs().ToStringList().join(u' '); };
    ASSERT_EQ(tabs(), u"自选 套利 沪市 乙 ******");
    menu.PreparePopup(0);
    EXPECT_FALSE(menu.Item(TMarketMenu::DeleteCommand).isVisible());
    WhenModal([](QWidget& window) {
        auto* name = window.findChild<QLineEdit*>();
        EXPECT_EQ(name->text(), u"新板块0");
        name->selectAll();
        QTest::keyClicks(name, QStringLiteral("a=b"));
        EXPECT_EQ(name->text(), u"ab");
        name->setText(QStringLiteral("a/b"));
        PressOk(window);
        EXPECT_TRUE(window.isVisible()) << "no name for a file";
        name->setText(QStringLiteral(" 丙 "));
        PressOk(window);
    });
    menu.Item(TMarketMenu::AddSectorCommand).trigger();
    EXPECT_EQ(tabs(), u"自选 套利 沪市 乙 丙 ******");
    EXPECT_EQ(page.GetCurrentMarket().Name, u"丙");
    EXPECT_EQ(Stored("丙"), "");

    menu.PreparePopup(4);
    menu.Item(TMarketMenu::HideCommand).trigger();
    EXPECT_EQ(tabs(), u"自选 套利 沪市 乙 ******");
    EXPECT_EQ(page.GetCurrentMarket().Name, u"乙");
    EXPECT_EQ(Stored("丙"), "") << "hidden, not gone";

    menu.PreparePopup(3);
    EXPECT_EQ(menu.Item(TMarketMenu::DeleteCommand).text(), u"删除板块[乙]");
    WhenModal([](QWidget& window) { QTest::keyClick(&window, Qt::Key_Escape); });
    menu.Item(TMarketMenu::DeleteCommand).trigger();
    EXPECT_EQ(Stored("乙"), "c11");
    WhenModal([](QWidget& window) { PressOk(window); });
    menu.Item(TMarketMenu::DeleteCommand).trigger();
    EXPECT_EQ(tabs(), u"自选 套利 沪市 ******");
    EXPECT_EQ(Stored("乙"), "none");
}

TEST_F(MenusTest, OnlyTheFixedSectorsHaveFixedTabs) {
    model_->Reminders.NoArbitrage = true;
    TZorvanPriceManager& page = Open(QStringLiteral("乙"));
    ASSERT_EQ(page.MarketTabs().GetTabs().ToStringList().join(u' '), u"自选 沪市 乙 ******");
    auto& menu = Menu<TMarketMenu>(page);
    std::string canHide;
    for (int tab = 0; tab < 4; ++tab) {
        menu.PreparePopup(tab);
        canHide += menu.Item(TMarketMenu::HideCommand).isVisible() ? '1' : '0';
    }
    EXPECT_EQ(canHide, "0110");
}

TEST_F(MenusTest, TheVisibleSectorsKeepTheirOrder) {
    TZorvanPriceManager& page = Open(QStringLiteral("甲"));
    WhenModal([](QWidget& window) {
        auto* tree = window.findChild<QTreeWidget*>();
        auto* list = window.findChild<QListWidget*>();
        EXPECT_EQ(list->findItems(QStringLiteral("沪市"), Qt::MatchExactly).value(0)->checkState(),
                  Qt::Checked);
        tree->setCurrentItem(tree->topLevelItem(1));
        for (const char* name : {"甲", "乙", "甲"}) {
            QListWidgetItem* item = list->findItems(QString::fromUtf8(name), Qt::MatchExactly).value(0);
            item->setCheckState(item->checkState() == Qt::Checked ? Qt::Unchecked : Qt::Checked);
        }
        EXPECT_FALSE(list->findItems(QStringLiteral("自选"), Qt::MatchExactly).value(0)->flags() &
                     Qt::ItemIsUserCheckable);
        PressOk(window);
    });
    Menu<TMarketMenu>(page).Item(TMarketMenu::VisibleMarketsCommand).trigger();
    EXPECT_EQ(page.GetVisibleMarketsText(), u"自选,套利,沪市=1,甲,乙");

    model_->Markets().AddSector(QStringLiteral("丙"));
    model_->Markets().AddSector(QStringLiteral("丁"));
    model_->SaveModified();
    WhenModal([](QWidget& window) {
        auto* tree = window.findChild<QTreeWidget*>();
        auto* list = window.findChild<QListWidget*>();
        tree->setCurrentItem(tree->topLevelItem(1));
        const int row = list->row(list->findItems(QStringLiteral("丙"), Qt::MatchExactly).value(0));
        list->setCurrentRow(row);
        const QString next = list->item(row + 1)->text();
        list->setFocus();
        QTest::keyClick(list, Qt::Key_Delete);
        EXPECT_EQ(list->currentItem()->text(), next) << "not the first one";
    });
    Menu<TMarketMenu>(page).Item(TMarketMenu::VisibleMarketsCommand).trigger();
}

TEST_F(MenusTest, ASectorIsMadeOfMarketsAndCodes) {
    TZorvanPriceManager& page = Open(QStringLiteral("甲"));
    Sector("甲").Codes.push_back(Code(55, "later"));  // its market's code table hasn't arrived yet
    WhenModal([](QWidget& window) {
        auto* tree = window.findChild<TFrmMyTreeView*>();
        QTreeWidgetItem* subMarkets = tree->topLevelItem(0);
        EXPECT_EQ(subMarkets->child(0)->checkState(0), Qt::PartiallyChecked);
        const auto click = [tree](QTreeWidgetItem* item) {
            constexpr QPoint checkBox(8, 0);
            tree->scrollToItem(item);
            const QRect place = tree->visualItemRect(item);
            QTest::mouseClick(tree->viewport(), Qt::LeftButton, {},
                              checkBox + QPoint(place.left(), place.center().y()));
            Settle();
        };
        click(subMarkets->child(0)->child(1));
        click(subMarkets->child(1));
        PressOk(window);
    });
    Run(page, EditSectorsCommand);
    EXPECT_EQ(Rows(page.Grid()), "c30 c31 c32 c33 c34 c35 c36 c37 c38 c39 c02 c03");
    EXPECT_EQ(Texts(Sector("甲").Codes), "c02 c03 later");
    EXPECT_EQ(Texts(Sector("乙").Codes), "c11");

    // Codes that were chosen one by one can be moved, also if they are all of their sub-market.
    Sector("甲").SubMarkets.clear();
    Sector("甲").Codes.clear();
    for (int i = 30; i < 40; ++i)
        Sector("甲").Codes.push_back(Code(1, names_[size_t(i)].c_str()));
    WhenModal([](QWidget& window) {
        auto* tree = window.findChild<TFrmMyTreeView*>();
        tree->setCurrentItem(tree->topLevelItem(0)->child(0)->child(5));
        QTest::keyClick(tree, Qt::Key_Space);
        Settle();
        PressOk(window);
    });
    Run(page, EditSectorsCommand);
    EXPECT_TRUE(Sector("甲").SubMarkets.empty());
    EXPECT_EQ(Texts(Sector("甲").Codes), "c30 c31 c32 c33 c34 c35 c36 c37 c38 c39 c05");
}

TEST_F(MenusTest, AScrolledSectorStaysWhereItIs) {
    LoadNumberedCodes(400);
    TZorvanPriceManager& page = Open(QStringLiteral("甲"));
    for (const std::string& name : names_)
        AddPriceCodes({Code(1, name.c_str())}, Sector("甲").Codes);
    WhenModal([](QWidget& window) {
        auto* list = window.findChild<TCodeList*>();
        list->horizontalScrollBar()->setValue(list->horizontalScrollBar()->maximum() / 2);
        const QPoint place = list->viewport()->rect().center();
        const int row = list->indexAt(place).row();
        ASSERT_GT(row, 50);
        const TPriceCode next = list->GetLines()[size_t(row) + 1].Code;
        QTest::mouseClick(list->viewport(), Qt::LeftButton, {}, place);
        QTest::mouseDClick(list->viewport(), Qt::LeftButton, {}, place);
        EXPECT_EQ(list->GetLines()[size_t(list->indexAt(place).row())].Code, next);
        EXPECT_EQ(list->currentIndex().row(), row);
        EXPECT_EQ(list->GetLines().size(), 399u);
    });
    Run(page, EditSectorsCommand);
}

TEST_F(MenusTest, ColumnsAreChosenAndOrdered) {
    TZorvanPriceManager& page = Open(QStringLiteral("甲"));
    TZorvanPriceManager& other = Open(QStringLiteral("甲"));
    WhenModal([](QWidget& window) {
        auto& columns = *window.findChild<TColumnLists*>();
        const int before = columns.ListBox2->count();
        QTest::keyClick(columns.ListBox2, Qt::Key_H);  // finds 换手率 by its initial
        QTest::keyClicks(columns.EditFilter, QStringLiteral("sl"));
        QTest::keyClick(columns.EditFilter, Qt::Key_Return);
        columns.EditFilter->setText(columns.GetCaption(OrderRatioColumn));
        QTest::keyClick(columns.EditFilter, Qt::Key_Return);
        EXPECT_EQ(columns.ListBox2->count(), before + 2);
        columns.ListBox2->setCurrentRow(2);
        columns.ListBox2->setFocus();
        QTest::keyClick(columns.ListBox2, Qt::Key_Up, Qt::ControlModifier);
        QTest::keyClick(columns.ListBox2, Qt::Key_Up, Qt::ControlModifier);
        EXPECT_EQ(columns.ListBox2->currentRow(), 1) << "the name stays in front";
        PressOk(window);
    });
    const int second = page.Grid().ColumnIdAt(2);
    Run(page, TitleOptionCommand);
    for (const TPriceGrid* grid : {&page.Grid(), &other.Grid()}) {
        EXPECT_EQ(grid->ColumnIdAt(1), second);
        EXPECT_EQ(grid->PositionOfColumn(TurnoverColumn), grid->ColCount() - 2);
        EXPECT_EQ(grid->PositionOfColumn(OrderRatioColumn), grid->ColCount() - 1);
    }
    auto& menu = Menu<TTitleMenu>(page);
    menu.PreparePopup(1);
    Entry(menu, QStringLiteral("删除当前列")).trigger();
    EXPECT_EQ(other.Grid().PositionOfColumn(second), -1);
}

TEST_F(MenusTest, LayoutsOfTheUserAreStored) {
    TZorvanPriceManager& page = Open(QStringLiteral("甲"));
    auto& menu = Menu<TTitleModeMenu>(page);
    const auto name = [](const char* text) {
        WhenModal([text](QWidget& window) {
            window.findChild<QLineEdit*>()->setText(QString::fromUtf8(text));
            PressOk(window);
        });
    };
    name("短");
    menu.Item(TTitleModeMenu::AddCommand).trigger();
    EXPECT_EQ(page.Grid().GetTitleMode(), u"短");
    name("期货抬头");
    menu.Item(TTitleModeMenu::AddCommand).trigger();
    EXPECT_EQ(dialogs_.Shown.takeLast(), u"模板名称已经存在");
    menu.PreparePopup(1);
    name("更短");
    menu.Item(TTitleModeMenu::RenameCommand).trigger();
    menu.PreparePopup(0);
    menu.Item(TTitleModeMenu::DeleteCommand).trigger();
    ASSERT_TRUE(QTest::qWaitFor([this] { return !Sector("甲").Modified; }));
    TPriceGlobalData next(Services());
    const TMarketInfo* stored = next.Markets().FindMarketRecord(CommonSector, QStringLiteral("甲"));
    ASSERT_EQ(stored->TitleModes.size(), 1u);
    EXPECT_EQ(stored->TitleModeName, u"更短");
    EXPECT_EQ(TitleLayoutToText(stored->TitleModes[0].Layout), u"0,9,14,16,37,10");

    for (const bool answer : {false, true}) {
        dialogs_.Answer = answer;
        dialogs_.Shown.clear();
        WhenModal([](QWidget& window) {
            auto* list = window.findChild<QListWidget*>();
            list->findItems(QStringLiteral("更短"), Qt::MatchExactly).value(0)->setCheckState(Qt::Unchecked);
            list->item(0)->setCheckState(Qt::Checked);
            PressOk(window);
        });
        menu.Item(TTitleModeMenu::ChooseCommand).trigger();
        EXPECT_EQ(FindTitleMode(QStringLiteral("更短"), Sector("甲").TitleModes) < 0, answer);
        EXPECT_TRUE(dialogs_.Shown.value(0).contains(u"更短")) << "names what would be lost";
    }
}

TEST_F(MenusTest, CategoriesMakeATree) {
    TZorvanPriceManager& page = Open(QStringLiteral("沪市=1"), 30);
    const auto edit = [&](bool ok) {
        WhenModal([this, ok](QWidget& window) {
            auto* tree = window.findChild<TCategoryTree*>();
            Press(window, "初始树形结构");
            ASSERT_EQ(tree->topLevelItemCount(), 2);
            delete tree->topLevelItem(0);
            auto* chooser = window.findChild<TCodeChooser*>();
            Q_EMIT tree->Dropped(tree->topLevelItem(0));
            EXPECT_EQ(tree->topLevelItem(0)->childCount(), 10) << chooser->GetCode().Code.Code.toStdString();
            for (QCheckBox* box : window.findChildren<QCheckBox*>())
                if (box->text() == u"使用扩展显示模式") box->setChecked(true);
            // A look at another market doesn't lose the tree.
            auto* markets = chooser->findChild<QTreeWidget*>();
            QTreeWidgetItem* edited = markets->currentItem();
            markets->setCurrentItem(markets->itemBelow(edited));
            EXPECT_EQ(tree->topLevelItemCount(), 0);
            markets->setCurrentItem(edited);
            EXPECT_EQ(tree->topLevelItemCount(), 1);
            if (ok) return PressOk(window);
            dialogs_.Answer = false;
            window.close();
            EXPECT_TRUE(window.isVisible()) << "asks before the tree is lost";
            dialogs_.Answer = true;
        });
        Run(page, CodeDisplayCommand);
    };
    edit(false);
    EXPECT_EQ(page.Grid().CodeCount(), 40);
    EXPECT_TRUE(page.Grid().GetMarket()->Types.RootMarkets.empty());
    edit(true);
    EXPECT_EQ(Rows(page.Grid()), "c30");
    QTest::mouseClick(page.Grid().viewport(), Qt::LeftButton, {}, At(page.Grid(), NameColumn, 1));
    Settle();
    EXPECT_EQ(Rows(page.Grid()), "c30 c31 c32 c33 c34 c35 c36 c37 c38 c39 c00");
}

}  // namespace
}  // namespace quotetable
