#include "TillbrookFixture.h"

#include <QDir>
#include <QFile>
#include <QListWidget>
#include <QPushButton>
#include <QSignalSpy>
#include <QTemporaryDir>
#include <QTest>

#include "datacenter/QuotePrices.h"
#include "support/Clicks.h"
#include "support/NotingDialogs.h"
#include "tradeprog/board/AddBoard.h"
#include "tradeprog/board/BoardFiles.h"
#include "tradeprog/board/BoardGrid.h"
#include "tradeprog/board/CodeSetForm.h"
#include "tradeprog/board/PriceTexts.h"

namespace tradeprog::board {
namespace {

TClientQuote Quote(std::initializer_list<std::pair<int, const char*>> fields) {
    QStringList texts(35);
    texts[0] = QStringLiteral("CU03");
    for (const auto& [field, text] : fields)
        texts[field] = QString::fromUtf8(text);
    return TClientQuote(texts.join(u','));
}

TEST(PriceBoardTest, FieldsReadAsTradersKnowThem) {
    const struct {
        int Field;
        TClientQuote Quote;
        const char* Text;
        QColor Color;
    } cases[] = {
        {9, Quote({{1, "10"}, {3, "10.5"}}), "10.5", Qt::red},
        {9, Quote({}), "-", Qt::white},
        {4, Quote({{1, "10"}}), "-", Qt::green},  // the server doesn't send it
        {37, Quote({{1, "10.00"}, {3, "9.97"}}), "▼0.03", Qt::green},
        {37, Quote({{1, "1536.9"}, {3, "1500.0"}}), "▼36.9", Qt::green},
        {37, Quote({{1, "10.00"}, {3, "10.50"}}), "▲0.50", Qt::red},
        {37, Quote({{1, "10"}, {3, "10"}}), "→", Qt::white},
        {38, Quote({{1, "2025"}, {3, "2061"}}), "▲1.78%", Qt::red},
        {38, Quote({{1, "10.0"}, {3, "10.0"}}), "→", Qt::white},
        {38, Quote({{3, "10.5"}}), "-", Qt::white},
        {39, Quote({{14, "1500"}, {15, "1000"}}), "150.00%", Qt::yellow},
        {39, Quote({{14, "1500"}, {15, "10"}}), "-", Qt::yellow},
        {40, Quote({{15, "12800"}}), "-", Qt::yellow},  // yesterday's value is unknown
        {43, Quote({{5, "30"}, {20, "20"}, {8, "10"}}), "66.67%", Qt::red},
        {44, Quote({{5, "10"}, {8, "30"}}), "-20", Qt::green},
        {49, Quote({{1, "10"}, {7, "12"}}), "0-12", Qt::green},
        {60, Quote({}), "-", Qt::yellow},
    };
    for (const auto& one : cases) {
        const TFieldText text = FormatQuoteField(one.Field, one.Quote);
        EXPECT_EQ(text.Text, QString::fromUtf8(one.Text)) << one.Field;
        EXPECT_EQ(text.Color.rgb(), one.Color.rgb()) << one.Field << one.Text;
    }
}

TEST_F(TillbrookTest, TheQuantityIsTypedAlsoBehindATripleClickOnTheBoard) {
    Open();
    AddBoard(*main_);
    const auto& grid = *main_->findChild<TBoardGrid*>();
    ASSERT_TRUE(LetSettle());
    ClickAt(*grid.viewport(), grid.CellBounds(0, 1).center(), 3);
    QTest::keyClick(QApplication::focusWidget(), Qt::Key_7);
    EXPECT_EQ(Panel().GetOrder().Quantity, QStringLiteral("7"));
}

TEST_F(TillbrookTest, TheBoardSavesAtTheEndWhatItCouldNotSaveBefore) {
    Open();
    AddBoard(*main_);
    const QString file = platform::AppPath(QStringLiteral("Title.Dat"));
    ASSERT_TRUE(QDir().mkpath(file));  // a folder in place of the file prevents writing
    Q_EMIT main_->findChild<TBoardGrid*>()->ColumnsChanged();
    ASSERT_TRUE(WaitFor([this] { return messages_.value(0).contains(QStringLiteral("Title.Dat")); }));
    ASSERT_TRUE(QDir().rmdir(file));
    main_.reset();
    EXPECT_TRUE(QFileInfo(file).isFile());
}

TEST_F(TillbrookTest, TheBoardHasTheFiguresOfTheTerminalsQuoteTable) {
    datacenter::TCodeTables tables;
    datacenter::TMarketList markets;
    const datacenter::TCodeHandler codes(tables, markets);
    datacenter::TQuotePrices terminal(codes);
    ASSERT_TRUE(markets.SetDocument(market_.MarketListFile()));
    for (int server = 0; server < datacenter::ServerKindCount; ++server)
        tables.SetTable(datacenter::EServerKind(server),
                        market_.CodeTableFile(datacenter::EServerKind(server)));
    Open();
    const foundation::TSec1900 time = foundation::ToSec1900({QDate(2026, 12, 28), QTime(2, 40)});
    server_.FollowMarket(market_, time, false);
    server_.Push(u'3', QStringLiteral("A 0 完"));
    QSignalSpy status(&Desk(), &TOrderDesk::StatusChanged);
    ASSERT_TRUE(WaitFor([&] { return status.size() == 2; }));
    int compared = 0;
    for (const datacenter::TCodeItem& item : tables.GetItems()) {
        const TClientQuote* const quote = Desk().Quotes().Find(item.Record.TradingCode);
        if (quote == nullptr) continue;
        const standin::TMarketFormula& formula = *market_.Find(item.Code);
        *terminal.GetRecordByIndex(item.GlobalIndex) = formula.Quote(formula.ToMarketTime(time));
        for (const int field :
             {5, 6, 7, 8, 9, 10, 11, 13, 14, 15, 16, 17, 18, 25, 34, 35, 37, 38, 39, 43, 44}) {
            const QString there = terminal.GetFieldText(item.Code, field).Text,
                          here = FormatQuoteField(field, *quote).Text;
            // The board writes 10.5 instead of 10.50.
            const bool same = there == here || (there == u"--" && here == u"-") ||
                              (there.toDouble() != 0 && there.toDouble() == here.toDouble());
            EXPECT_TRUE(same) << item.Record.TradingCode.toStdString() << ' ' << field << ' '
                              << here.toStdString() << " beside " << there.toStdString();
            ++compared;
        }
    }
    EXPECT_GT(compared, 300);
}

class BoardFilesTest : public testing::Test {
protected:
    BoardFilesTest() { platform::SetAppFolder(folder_.path()); }
    ~BoardFilesTest() override { platform::SetAppFolder({}); }
    void Write(const char* name, const QByteArray& bytes) {
        ASSERT_TRUE(platform::WriteFileSafely(platform::AppPath(QString::fromUtf8(name)), bytes));
    }
    QByteArray Read(const char* name) {
        return platform::ReadWholeFile(platform::AppPath(QString::fromUtf8(name)));
    }

    QTemporaryDir folder_;
    TNotingDialogs dialogs_;
};

TEST_F(BoardFilesTest, FilesAreExactToTheByte) {
    const QByteArray magic = QByteArray::fromHex("dd44cc33bb22aa11");
    SaveColumns({{0, -1}, {9, 80}});
    EXPECT_EQ(Read("Title.Dat"), magic + QByteArray::fromHex("02000000"
                                                             "0000ffffffff"
                                                             "090050000000"));
    EXPECT_EQ(LoadColumns(), (TColumns{{0, -1}, {9, 80}}));

    SaveOwnCodes({{QStringLiteral("铜"), QStringLiteral("CU03")}});
    const QByteArray codes = Read("SelfCode.Dat");
    ASSERT_EQ(codes.size(), 12 + 512);
    EXPECT_EQ(codes.mid(12, 4), QByteArray::fromHex("02cdad00"));
    EXPECT_EQ(codes.mid(12 + 256, 6), QByteArray("\x04"
                                                 "CU03\0",
                                                 6));
    EXPECT_EQ(LoadOwnCodes().front().Name, QStringLiteral("铜"));
}

TEST_F(BoardFilesTest, ADamagedFileIsKeptAside) {
    const QByteArray magic = QByteArray::fromHex("dd44cc33bb22aa11");
    EXPECT_EQ(LoadColumns(), TColumns{{0}});  // without a file: only the name
    for (const QByteArray& bytes : {QByteArray("rubbish"), magic + QByteArray::fromHex("ffffffff"),
                                    magic + QByteArray::fromHex("ffffff7f0000")}) {
        Write("Title.Dat", bytes);
        EXPECT_EQ(LoadColumns(), UsualColumns());
        EXPECT_FALSE(QFile::exists(platform::AppPath(QStringLiteral("Title.Dat"))));
        Write("SelfCode.Dat", bytes);
        EXPECT_TRUE(LoadOwnCodes().empty());
    }
    EXPECT_EQ(Read("Title.Dat.bak"), "rubbish");
    Write("PriceOption.ini", "[Option]\r\nFontSize=0\r\n");
    EXPECT_GE(LoadFontSize(), 6);
}

TEST_F(BoardFilesTest, GridFollowsQuotesAndTellsWhatWasChosen) {
    TClientQuotes quotes;
    quotes.Take(Quote({{1, "10"}, {3, "10"}}));
    TBoardGrid grid(quotes);
    grid.SetFontSize(10);
    grid.SetColumns({{0}, {9}, {3}});
    grid.SetRows(
        {{QStringLiteral("铜"), QStringLiteral("CU03")}, {QStringLiteral("铜"), QStringLiteral("CU03")}});
    grid.resize(400, 200);
    grid.show();
    ASSERT_TRUE(WaitFor([&] { return !grid.CellBounds(1, 2).isEmpty() && grid.ColWidth(1) == 64; }));
    grid.grab();
    quotes.Take(Quote({{1, "10"}, {3, "11"}}));
    grid.UpdateCode(QStringLiteral("CU03"));
    EXPECT_GT(grid.FlashCount(1, 1), 0);
    EXPECT_GT(grid.FlashCount(1, 2), 0);  // the code is in two rows
    EXPECT_EQ(grid.FlashCount(2, 1), 0);  // the time never flashes

    QSignalSpy chosen(&grid, &TBoardGrid::CodeSelected);
    const auto doubleClick = [&](const QPoint& at) {
        QTest::mouseDClick(grid.viewport(), Qt::LeftButton, {}, at);
    };
    doubleClick(grid.CellBounds(1, 0).center());
    EXPECT_EQ(chosen.size(), 0);
    doubleClick(grid.CellBounds(1, 2).center());
    ASSERT_EQ(chosen.size(), 1);
    EXPECT_EQ(chosen[0], (QVariantList{QStringLiteral("CU03"), 9}));
    grid.SetRows({{{}, QStringLiteral("A")}, {{}, QStringLiteral("B")}, {{}, QStringLiteral("C")}});
    const QPoint cut = grid.CellBounds(1, 2).center();
    grid.resize(400, cut.y() + 4);  // a part of the row is hidden
    QTest::mouseClick(grid.viewport(), Qt::LeftButton, {}, cut);
    doubleClick(cut);
    ASSERT_EQ(chosen.size(), 2);
    EXPECT_EQ(chosen[1][0], QStringLiteral("B"));
    grid.SetRows({});
    doubleClick(grid.CellBounds(1, 1).center());
    EXPECT_EQ(chosen.size(), 2);  // an empty row has no code
}

TEST_F(BoardFilesTest, OwnCodesAreToldApartByTheirCode) {
    std::vector<TClientCode> codes(3);
    for (int i = 0; i < 3; ++i) {
        codes[size_t(i)].Name = QStringLiteral("铜");
        codes[size_t(i)].Code = QStringLiteral("CU0%1").arg(i);
    }
    TFrmPriceCodeSet form(codes, {{{}, QStringLiteral("CU01")}, {{}, QStringLiteral("GONE")}}, nullptr);
    const auto lists = form.findChildren<QListWidget*>();
    ASSERT_EQ(lists.size(), 2);
    Q_EMIT lists[0]->itemDoubleClicked(lists[0]->item(2));
    Q_EMIT lists[0]->itemDoubleClicked(lists[0]->item(1));  // already chosen
    const TOwnCodes own = form.GetOwnCodes();
    ASSERT_EQ(own.size(), 2u);
    EXPECT_EQ(own[0].Code, QStringLiteral("CU01"));
    EXPECT_EQ(own[1].Code, QStringLiteral("CU02"));

    form.show();
    lists[0]->item(0)->setSelected(true);
    for (QPushButton* button : form.findChildren<QPushButton*>())
        if (button->text() == QStringLiteral(">>")) QTest::keyClick(button, Qt::Key_Return);
    EXPECT_EQ(form.GetOwnCodes().size(), 3u);
    EXPECT_TRUE(form.isVisible()) << "Enter doesn't press 确定 instead";
}

}  // namespace
}  // namespace tradeprog::board
