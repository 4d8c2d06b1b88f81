#include "foundation/Dialogs.h"
#include "quotetable/PageFixture.h"
#include "support/NotingDialogs.h"

using namespace datacenter;

namespace quotetable {
namespace {

using PriceGridTest = TQuotePageTest;

TEST_F(PriceGridTest, FlashesWhatAChangeTouches) {
    TPriceGrid& grid = Open(QStringLiteral("沪市=1")).Grid();
    const auto flashes = [&](int column, int row) {
        return grid.FlashCount(grid.PositionOfColumn(column), row) > 0;
    };
    for (int i = 0; i < 100; ++i)
        grid.ApplyRealHQ(Change("c02", FieldLast));
    grid.ApplyRealHQ(Change("c39", FieldLast));  // not visible
    QSignalSpy told(&grid, &TPriceGrid::ContentsChanged);
    ASSERT_TRUE(told.wait());

    EXPECT_EQ(told.count(), 1);
    for (const int column : {FieldLast, FieldChange, FieldChangePercent})
        EXPECT_TRUE(flashes(column, 3)) << column;
    EXPECT_FALSE(flashes(FieldVolume, 3));
    EXPECT_FALSE(flashes(FieldLast, 2));
    EXPECT_FALSE(flashes(FieldLast, 40));
    grid.QuotesUpdated();
    EXPECT_FALSE(flashes(FieldLast, 3));
}

TEST_F(PriceGridTest, ANoteMovesWithTheCodeThatItNames) {
    TZorvanPriceManager& page = Open(QStringLiteral("沪市=1"));
    TPriceGrid& grid = page.Grid();
    page.Model().CodeMemos.StoreNote(Code(1, "c01"), NoteColumn, QStringLiteral("看 =[1,c39]"), {},
                                     page.Model().Data());
    EXPECT_FALSE(page.GetCodes().contains(Code(1, "c39").Code));
    grid.SetColumnAt(3, NoteColumn, false);
    Settle();
    EXPECT_TRUE(page.GetCodes().contains(Code(1, "c39").Code));

    grid.ApplyRealHQ(Change("c39", FieldLast));
    QSignalSpy told(&grid, &TPriceGrid::ContentsChanged);
    ASSERT_TRUE(told.wait());
    EXPECT_GT(grid.FlashCount(3, 2), 0);
}

TEST_F(PriceGridTest, ComesBackToTheSamePlace) {
    TZorvanPriceManager& page = Open(QStringLiteral("沪市=1"));
    TPriceGrid& grid = page.Grid();
    grid.SetRow(25);
    Settle();
    const int top = grid.TopRow();
    ASSERT_GT(top, 10);
    page.MarketTabs().SetTabIndex(0);
    Settle();
    EXPECT_EQ(grid.CodeCount(), 0);
    EXPECT_EQ(grid.RowCount(), 2);  // an empty list has an empty row
    page.MarketTabs().SetTabIndex(2);
    Settle();
    EXPECT_EQ(grid.Row(), 25);
    EXPECT_EQ(grid.TopRow(), top);
    EXPECT_EQ(page.GetCode(), Code(1, "c24").Code);

    // When the window gets lower, the selected row stays visible, unless the user has scrolled away from it.
    page.resize(page.width(), page.height() - 4 * grid.DefaultRowHeight());
    Settle();
    EXPECT_LE(25, grid.TopRow() + grid.VisibleRowCount() - 1);
    grid.SetTopRow(1);
    page.resize(page.width(), page.height() + 4 * grid.DefaultRowHeight());
    Settle();
    EXPECT_EQ(grid.TopRow(), 1);

    // The filter hides the selected code for a while. The selection stays the same.
    page.CategoryBox().SetItemChecked(0, false);
    Settle();
    EXPECT_EQ(Rows(grid), "c30 c31 c32 c33 c34 c35 c36 c37 c38 c39");
    page.CategoryBox().SetItemChecked(0, true);
    Settle();
    EXPECT_EQ(grid.Row(), 25);
}

/// The marked row is always that of the code in the charts, even if it was chosen elsewhere.
TEST_F(PriceGridTest, TheChosenCodeIsTheMarkedRow) {
    TZorvanPriceManager& page = Open(QStringLiteral("沪市=1"));
    page.Model().Markets().AddSector(QStringLiteral("甲"))->Codes = {Code(1, "c11"), Code(1, "c12")};
    page.OpenMarket({QStringLiteral("甲"), CommonSector});
    page.MarketTabs().SetTabIndex(2);
    TPriceGrid& grid = page.Grid();
    QSignalSpy chosen(&grid, &TPriceGrid::CodeChosen);
    const auto last = [&chosen] {
        return chosen.isEmpty() ? QString() : chosen.takeLast()[0].value<TQuoteCode>().Code;
    };
    const auto marked = [&grid] {
        Settle();
        const TQuoteCode code = grid.GetPriceCode(grid.Row()).Code;
        return code == grid.GetChosenCode() ? code.Code : QString();
    };
    page.SetCode(Code(1, "c06").Code);
    EXPECT_EQ(marked(), QStringLiteral("c06"));
    EXPECT_EQ(last(), QString()) << "the charts know";

    page.MarketTabs().SetTabIndex(3);
    EXPECT_EQ(last(), QStringLiteral("c11"));
    EXPECT_EQ(marked(), QStringLiteral("c11"));
    page.SetCode(Code(1, "c06").Code);  // typed in a chart
    EXPECT_EQ(marked(), QString());
    QTest::keyClick(&grid, Qt::Key_Delete);
    EXPECT_EQ(Rows(grid), "c11 c12") << "nobody sees which one";
    grid.InsertCode(Code(1, "c13"), 2);
    EXPECT_EQ(last(), QStringLiteral("c13"));
    grid.InsertCodes({Code(1, "c14"), Code(1, "c15")}, 1);
    EXPECT_EQ(marked(), QStringLiteral("c13"));
    grid.DeleteRow(grid.Row());
    EXPECT_EQ(last(), marked());

    page.MarketTabs().SetTabIndex(2);
    EXPECT_EQ(last(), QStringLiteral("c06"));
    const int row = grid.Row();
    const QPoint below = At(grid, FieldLast, row + 1);
    QTest::mousePress(grid.viewport(), Qt::LeftButton, {}, At(grid, FieldLast, row));  // already selected
    // The mouse moves a little.
    QTest::mouseMove(grid.viewport(), below);
    QTest::mouseRelease(grid.viewport(), Qt::LeftButton, {}, below);
    ASSERT_EQ(chosen.count(), 1);
    EXPECT_EQ(last(), marked());
    EXPECT_EQ(grid.Row(), row);
    QTest::keyClick(&grid, Qt::Key_Down);
    ASSERT_EQ(chosen.count(), 1);
    EXPECT_EQ(last(), grid.GetPriceCode(row + 1).Code.Code);

    QSignalSpy opened(&grid, &TPriceGrid::CodeOpened);
    QTest::keyClick(&grid, Qt::Key_Return);
    ASSERT_EQ(opened.count(), 1);
    EXPECT_EQ(opened[0][0].value<TQuoteCode>(), grid.GetPriceCode(row + 1).Code);

    // The same for a row that is cut off at the edge.
    page.resize(page.width(), page.height() + grid.DefaultRowHeight() / 2);
    Settle();
    const int cut = grid.TopRow() + grid.VisibleRowCount();
    const QString code = grid.GetPriceCode(cut).Code.Code;
    QTest::mouseClick(grid.viewport(), Qt::LeftButton, {}, At(grid, FieldLast, cut));
    EXPECT_EQ(last(), code);
    EXPECT_EQ(marked(), code);
}

TEST_F(PriceGridTest, SortsAWholeMarketByValue) {
    for (int i = 0; i < 40; ++i) {
        TQuoteRecord& quote = Quote(1, names_[size_t(i)].c_str());
        quote.Last = quote.PrevSettlement = 100 + i * 7 % 40 * 50;
    }
    TPriceGrid& grid = Open(QStringLiteral("沪市=1")).Grid();
    const auto lastPrices = [&] {
        std::vector<double> values;
        for (const TPriceCode& code : grid.GetAllCodes())
            values.push_back(Services().Prices.GetFieldValue(code.Code, FieldLast));
        return values;
    };
    const auto title = [&grid] { return grid.GetCellText(grid.PositionOfColumn(FieldLast), 0).Text; };
    const std::string unsorted = Rows(grid);
    grid.SetRow(3);
    const TPriceCode chosen = grid.GetPriceCode(3);
    DoubleClickTitle(grid, FieldLast);
    EXPECT_EQ(grid.GetPriceCode(grid.Row()), chosen);
    std::vector<double> values = lastPrices();
    EXPECT_TRUE(std::is_sorted(values.rbegin(), values.rend()));
    EXPECT_EQ(values.size(), 40u);
    const std::string sorted = Rows(grid);
    grid.MoveRowDown();
    EXPECT_EQ(Rows(grid), sorted) << "the next row isn't the next one of the market";
    EXPECT_TRUE(title().endsWith(u'↓'));
    const QByteArray first = grid.GetPriceCode(1).Code.Code.toLatin1();
    Quote(1, first.constData()).Last = 100;
    grid.ApplyRealHQ(Change(first.constData(), FieldLast));
    EXPECT_TRUE(QTest::qWaitFor([&] { return !title().endsWith(u'↓'); })) << "the order is no longer true";
    DoubleClickTitle(grid, FieldLast);
    EXPECT_TRUE(title().endsWith(u'↑'));
    values = lastPrices();
    EXPECT_TRUE(std::is_sorted(values.begin(), values.end()));
    DoubleClickTitle(grid, FieldName);
    EXPECT_NE(Rows(grid), unsorted);  // sorted in descending order now
    DoubleClickTitle(grid, FieldName);
    EXPECT_EQ(Rows(grid), unsorted);
}

TEST_F(PriceGridTest, ColumnsFollowTheUser) {
    TZorvanPriceManager& page = Open(QStringLiteral("沪市=1"));
    TPriceGrid& grid = page.Grid();
    TMarketInfo& market = *grid.GetMarket();
    TPriceGrid& other = Open(QStringLiteral("沪市=1")).Grid();
    const int second = grid.ColumnIdAt(2);

    // Drags the title one column to the left.
    const QPoint from = At(grid, second, 0);
    const QPoint to = At(grid, grid.ColumnIdAt(1), 0);
    QTest::mousePress(grid.viewport(), Qt::LeftButton, {}, from);
    QTest::mouseMove(grid.viewport(), to);
    QTest::mouseRelease(grid.viewport(), Qt::LeftButton, {}, to);
    Settle();
    EXPECT_EQ(grid.ColumnIdAt(1), second);
    EXPECT_EQ(other.ColumnIdAt(1), second);

    // Drags the line between the titles to the right, and then double-clicks it.
    const int automatic = grid.ColWidth(1);
    const QPoint line(grid.CellBounds(1, 0).right() + 1, 5);
    QTest::mousePress(grid.viewport(), Qt::LeftButton, {}, line);
    QTest::mouseMove(grid.viewport(), line + QPoint(40, 0));
    QTest::mouseRelease(grid.viewport(), Qt::LeftButton, {}, line + QPoint(40, 0));
    Settle();
    EXPECT_EQ(grid.ColWidth(1), automatic + 40);
    EXPECT_EQ(other.ColWidth(1), automatic + 40);
    EXPECT_EQ(market.CurrentLayout()[size_t(second)].Width, automatic + 40);
    QTest::mouseDClick(grid.viewport(), Qt::LeftButton, {}, line + QPoint(40, 0));
    Settle();
    EXPECT_EQ(grid.ColWidth(1), automatic);

    grid.DeleteColumn(1);
    grid.DeleteColumn(0);  // the column of names can't be deleted
    Settle();
    EXPECT_EQ(other.PositionOfColumn(second), -1);
    EXPECT_EQ(other.ColumnIdAt(0), NameColumn);
    EXPECT_TRUE(market.Modified);
}

TEST_F(PriceGridTest, KeysMoveRowsAndScrollAndZoom) {
    TPriceGrid& grid = Open(QStringLiteral("沪市=1")).Grid();
    const auto press = [&](int key, Qt::KeyboardModifiers modifiers = {}) {
        QTest::keyClick(&grid, Qt::Key(key), modifiers);
        Settle();
    };
    press(Qt::Key_Up, Qt::ControlModifier);  // no effect in the first row
    press(Qt::Key_Down, Qt::ControlModifier);
    EXPECT_EQ(Rows(grid).substr(0, 11), "c01 c00 c02");
    EXPECT_EQ(grid.Row(), 2);
    press(Qt::Key_Right);
    EXPECT_EQ(grid.LeftCol(), 2);
    EXPECT_EQ(grid.Row(), 2);
    press(Qt::Key_Left);
    EXPECT_EQ(grid.LeftCol(), 1);
    press(Qt::Key_Delete);
    EXPECT_EQ(grid.CodeCount(), 40) << "the exchange's codes stay";
    press(Qt::Key_End);
    grid.SetTopRow(1);
    press(Qt::Key_End);
    EXPECT_GT(grid.TopRow(), 1) << "the last row was selected, but out of sight";
    const int height = grid.DefaultRowHeight();
    grid.SetColWidth(2, 123);
    press(Qt::Key_Plus, Qt::ShiftModifier);
    press(Qt::Key_Plus);
    EXPECT_GT(grid.DefaultRowHeight(), height);
    EXPECT_EQ(grid.ColWidth(2), 123) << "the user's width stays";
    press(Qt::Key_Minus);
    press(Qt::Key_Minus);
    EXPECT_EQ(grid.DefaultRowHeight(), height);
}

TEST_F(PriceGridTest, RowsHaveRoomForTheCodeUnderTheName) {
    TPriceGrid& grid = Open(QStringLiteral("沪市=1")).Grid();
    TGridSettings settings = grid.GetSettings();
    settings.Display.CellMargin.Top = settings.Display.CellMargin.Bottom = 0;
    const auto heightWith = [&](bool codes) {
        settings.IsMarNameModelTow = codes;
        grid.SetSettings(settings);
        Settle();
        return grid.DefaultRowHeight();
    };
    const int height = heightWith(false);
    EXPECT_GT(heightWith(true), height);
    EXPECT_EQ(heightWith(false), height);
}

TEST_F(PriceGridTest, LayoutAndLookTravelInAFile) {
    struct TDialogs : foundation::IDialogs {
        void ShowMessage(const QString& text, const QString&) override { Message = text; }
        bool AskYesNo(const QString&, const QString&, const QString&, const QString&) override {
            return Answer;
        }
        QString AskOpenFile(const QString&, const QString&, const QString&) override { return File; }
        QString AskSaveFile(const QString&, const QString&, const QString&) override { return File; }
        bool OpenDocument(const QString&) override { return false; }
        bool Answer = true;
        QString File;
        QString Message;
    } dialogs;
    foundation::SetDialogs(&dialogs);
    TPriceGrid& grid = Open(QStringLiteral("沪市=1")).Grid();
    const int second = grid.ColumnIdAt(2);
    const QString formula = QStringLiteral("LAST<1");
    grid.SetCalcText(CalcColumnIds[0], formula);
    dialogs.File = Path(QStringLiteral("mine.TM"));
    grid.SaveTitleStyle();
    grid.SetCalcText(CalcColumnIds[0], {});
    ASSERT_TRUE(Exists(QStringLiteral("mine.TM")));
    grid.DeleteColumn(2);
    grid.ZoomFont(true);
    const double size = grid.DisplayOptions().PriceFont.Font.pointSizeF();
    dialogs.Answer = false;
    grid.LoadTitleStyle();
    EXPECT_NE(grid.ColumnIdAt(2), second) << "asks before it replaces the columns";
    dialogs.Answer = true;
    grid.LoadTitleStyle();
    EXPECT_EQ(grid.ColumnIdAt(2), second);
    EXPECT_EQ(grid.GetCalcText(CalcColumnIds[0]), formula);
    EXPECT_LT(grid.DisplayOptions().PriceFont.Font.pointSizeF(), size);
    EXPECT_EQ(dialogs.Message, QString());
    Settle();
    const int nameWidth = grid.ColWidth(0);
    WriteFile("mine.TM", QStringLiteral("<MODE><PriceTitle Cols='0:9,%1,9'/></MODE>").arg(second));
    grid.LoadTitleStyle();
    Settle();
    EXPECT_EQ(grid.ColWidth(0), nameWidth) << "a width from another market would cut the names";
    WriteFile("mine.TM", QStringLiteral("<MODE/>"));
    grid.LoadTitleStyle();
    EXPECT_EQ(grid.ColumnIdAt(1), second);
    EXPECT_FALSE(dialogs.Message.isEmpty());
    foundation::SetDialogs(nullptr);
}

TEST_F(PriceGridTest, ShowsATreeWhoseNodesOpenAndClose) {
    TZorvanPriceManager& page = Open(QStringLiteral("沪市=1"), 50);
    TPriceGrid& grid = page.Grid();
    TMarketInfo& market = *grid.GetMarket();
    ASSERT_TRUE(page.Model().Markets().RebuildCategories(market));
    market.Types.Grouped = true;
    page.ReloadTabs();
    Settle();
    EXPECT_EQ(Rows(grid), "c00 c30");
    QTest::mouseClick(grid.viewport(), Qt::LeftButton, {}, At(grid, NameColumn, 2));
    Settle();
    EXPECT_EQ(Rows(grid), "c00 c30 c31 c32 c33 c34 c35 c36 c37 c38 c39");
    EXPECT_EQ(grid.Row(), 2);
    grid.MoveRowDown();
    EXPECT_EQ(Rows(grid).substr(0, 11), "c00 c31 c30");
    QTest::mouseClick(grid.viewport(), Qt::LeftButton, {}, At(grid, NameColumn, 2));
    Settle();
    EXPECT_EQ(Rows(grid), "c00 c31");

    TNotingDialogs dialogs;
    DoubleClickTitle(grid, NameColumn);
    EXPECT_EQ(dialogs.Shown.size(), 1);
    EXPECT_TRUE(Rows(grid).starts_with("c39 c38")) << "the list is sorted at once";
}

}  // namespace
}  // namespace quotetable
