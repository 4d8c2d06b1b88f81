#include "GridFixture.h"

#include "controls/grid/CellPainter.h"
#include "controls/grid/FocusRowPainter.h"
#include "controls/XGraphic.h"

#include <QSignalSpy>

using namespace controls;

namespace {

TGridDisplayOptions PlainOptions() {
    TGridDisplayOptions options;
    options.FixedFont = options.PriceFont = {QFont(QStringLiteral("Noto Sans CJK SC"), 11), Qt::white};
    options.GDIAntiAliasEnabled = true;
    return options;
}

TCellInfo Value(const QString& text) {
    TCellInfo info;
    info.Text = text;
    info.Alignment = TCellAlignment::Right;
    info.TextColor = Qt::white;
    info.SecondColor = Qt::red;
    info.ReportTruncation = true;
    return info;
}

/// The result of drawing one cell on a larger picture: where something was painted, and whether the text was
/// cut.
struct TDrawn {
    QRect Ink;
    bool Cut = false;
    bool HasRed = false;
};
TDrawn Draw(int painter, const TGridDisplayOptions& options, const TCellInfo& info, const QRect& cell) {
    QImage image(cell.right() + 60, cell.bottom() + 40, QImage::Format_RGB32);
    image.fill(Qt::black);
    TDrawn drawn;
    {
        TXGraphic graphic(&image);
        drawn.Cut = MakePriceGridDraw(painter, graphic, options)->DrawCell(cell, info);
    }
    for (int y = 0; y < image.height(); ++y) {
        for (int x = 0; x < image.width(); ++x) {
            const QRgb pixel = image.pixel(x, y);
            if ((pixel & 0xFFFFFF) == 0) continue;
            drawn.Ink |= QRect(x, y, 1, 1);
            drawn.HasRed |= qRed(pixel) > 200 && qGreen(pixel) < 50;
        }
    }
    return drawn;
}

QSize Measure(int painter, const TGridDisplayOptions& options, const TCellInfo& info) {
    QImage image(1, 1, QImage::Format_RGB32);
    TXGraphic graphic(&image);
    return MakePriceGridDraw(painter, graphic, options)->MeasureCell(info);
}

}  // namespace

TEST(CellPainterTest, TellsNumbersFromOtherTexts) {
    for (const QString& text : {QStringLiteral("88.168"), QStringLiteral("▲88.168"), QStringLiteral("-3")}) {
        EXPECT_TRUE(IsNumericText(text)) << text.toStdString();
    }
    for (const QString& text :
         {QStringLiteral("1.2.3"), QStringLiteral("0.5%"), QStringLiteral("--"), QString()}) {
        EXPECT_FALSE(IsNumericText(text)) << text.toStdString();
    }
    EXPECT_EQ(SplitMarkedText(QStringLiteral("甲\u0001乙\u0001丙")).Marked, QStringLiteral("乙"));
    EXPECT_EQ(SplitMarkedText(QStringLiteral("甲\u0001乙")).Before, QStringLiteral("甲\u0001乙"));
}

// A cell of the measured size fits its text, also in the bold font of a flash. With one pixel less, the text
// is cut.
TEST(CellPainterTest, MeasuredCellsAreJustLargeEnough) {
    for (const int painter : {0, 1}) {
        for (const bool special : {false, true}) {
            TGridDisplayOptions options = PlainOptions();
            options.DecimalNeedUnderLine = special;
            options.UpDownPriceShowType = special;
            for (const QString& text : {QStringLiteral("88.168"), QStringLiteral("▲88.168"),
                                        QStringLiteral("12.3万"), QStringLiteral("苹果")}) {
                TCellInfo info = Value(text);
                info.FlashCount = 1;
                const QSize size = Measure(painter, options, info);
                const QRect cell(QPoint(30, 20), size);
                const TDrawn drawn = Draw(painter, options, info, cell);
                EXPECT_FALSE(drawn.Cut) << text.toStdString();
                EXPECT_TRUE(cell.contains(drawn.Ink)) << text.toStdString();
                const TDrawn narrow = Draw(painter, options, info, cell.adjusted(1, 0, 0, 0));
                EXPECT_TRUE(narrow.Cut) << text.toStdString() << painter << special;
                EXPECT_TRUE(cell.contains(narrow.Ink)) << text.toStdString();
                info.ReportTruncation = false;
                EXPECT_FALSE(Draw(painter, options, info, cell.adjusted(1, 0, 0, 0)).Cut);
            }
        }
    }
}

TEST(CellPainterTest, MarksStandAtTheLeftEdgeWhenAskedTo) {
    TGridDisplayOptions options = PlainOptions();
    const QRect cell(30, 20, 200, 30);
    EXPECT_GT(Draw(0, options, Value(QStringLiteral("▲88.168")), cell).Ink.left(), 120);
    options.UpDownPriceShowType = 1;
    for (const int painter : {0, 1}) {
        EXPECT_LT(Draw(painter, options, Value(QStringLiteral("▲88.168")), cell).Ink.left(), 40);
    }
}

TEST(CellPainterTest, MarkedPartTakesTheSecondColour) {
    const QRect cell(30, 20, 200, 30);
    TCellInfo info = Value(QStringLiteral("甲\u0001乙\u0001丙"));
    info.Kind = TCellKind::Marked;
    for (const int painter : {0, 1}) {
        EXPECT_TRUE(Draw(painter, PlainOptions(), info, cell).HasRed);
        // The text is cut before the red character.
        EXPECT_FALSE(Draw(painter, PlainOptions(), info, {30, 20, 30, 30}).HasRed);
    }
    EXPECT_TRUE(Draw(0, PlainOptions(), info, {30, 20, 30, 30}).Cut);
}

TEST(FocusRowPainterTest, UnknownNamesGiveTheDefault) {
    EXPECT_EQ(IndexOfFocusRectPainter(QStringLiteral("PathGradientBrush2")), 2);
    EXPECT_EQ(IndexOfFocusRectPainter(QStringLiteral("默认")), 0);
    EXPECT_TRUE(MakeFocusRectPainter(99));
}

TEST(FocusRowPainterTest, TheUsualOneDimsNoTextOnADarkGround) {
    const std::array texts{QColor(255, 64, 64), QColor(0, 230, 100), QColor(255, 220, 0)};
    QImage image(60, 30, QImage::Format_RGB32);
    image.fill(Qt::black);
    {
        TXGraphic graphic(&image);
        for (int i = 0; i < 3; ++i)
            graphic.FillRect(QRect(10 + 10 * i, 10, 5, 5), texts[size_t(i)]);
        graphic.SetPenColor(QColor(64, 132, 214));
        MakeFocusRectPainter(0)->DrawFocusRect(image.rect(), Qt::black, graphic);
    }
    for (int i = 0; i < 3; ++i)
        EXPECT_GE(image.pixelColor(12 + 10 * i, 12).value(), texts[size_t(i)].value());
    const int ground = image.pixelColor(5, 5).value();
    EXPECT_TRUE(ground > 20 && ground < 80) << ground;
}

TEST(CellFlashesTest, ShortFlashesNeverKeepMoreThanFive) {
    TCellFlashes flashes;
    for (int i = 0; i < 8; ++i)
        flashes.Add({i, 1}, 1);
    EXPECT_EQ(flashes.Tick(true), (std::vector<TGridCell>{{0, 1}, {1, 1}, {2, 1}}));
    EXPECT_EQ(flashes.Tick(true), (std::vector<TGridCell>{{3, 1}}));
    EXPECT_EQ(flashes.Count({3, 1}), 0);
    EXPECT_EQ(flashes.Count({4, 1}), 1);
}

TEST(CellFlashesTest, FadesCountDownTogetherAndNeverOverflow) {
    TCellFlashes flashes;
    flashes.Add({1, 1}, 2);
    for (int i = 0; i < 40; ++i)
        flashes.Add({2, 1}, 10);
    EXPECT_EQ(flashes.Count({2, 1}), 255);
    EXPECT_EQ(flashes.Tick(false).size(), 2U);
    EXPECT_EQ(flashes.Tick(false).size(), 2U);
    EXPECT_EQ(flashes.Tick(false).size(), 1U);
    EXPECT_EQ(flashes.Count({1, 1}), 0);
}

TEST(CellFlashesTest, FadesFromTheFlashColourToTheCellsOwn) {
    const TFadeColorTables fade =
        BuildFadeColorTables(Qt::white, {Qt::black, Qt::red, Qt::green, QColor(0, 0, 200)}, 5);
    ASSERT_EQ(fade[1].size(), 5U);
    EXPECT_EQ(fade[1].front(), QColor(Qt::red));
    EXPECT_EQ(fade[1].back(), QColor(Qt::white));
    EXPECT_EQ(fade[0][2], QColor(127, 127, 127));
}

TEST(OptionGridTest, ABurstOfChangesCostsOneLayoutAndOnePaint) {
    TTestGrid grid(20, 200, {1200, 900});
    for (int i = 0; i < 5000; ++i) {
        grid.FlashCell(1 + i % 15, 1 + i % 30);
        grid.MarkStale(TOptionGrid::StaleLayout);
        grid.RequestRefresh(true, false);
    }
    // Ends the flashes of the cells, which would cause further paints later.
    grid.ResetFlashes();
    grid.Settle();
    EXPECT_EQ(grid.Layouts, 1);
    EXPECT_EQ(grid.Paints, 1);
}

TEST(OptionGridTest, WorkForAHiddenGridWaitsUntilItShows) {
    TTestGrid grid(5, 20, {400, 300});
    grid.hide();
    grid.MarkStale(TOptionGrid::StaleLayout);
    grid.FlashCell(2, 2);
    grid.Settle();
    EXPECT_EQ(grid.Layouts, 0);
    EXPECT_EQ(grid.FlashCount(2, 2), 0);
    grid.show();
    grid.Settle();
    EXPECT_EQ(grid.Layouts, 1);
}

TEST(OptionGridTest, FlashStyleReadsBackAsItsLength) {
    TTestGrid grid(5, 20, {400, 300});
    const struct { int Given, Kept; } cases[] = {{3, 5}, {30, 10}, {10, 10}, {25, 5}, {1, 0}};
    for (const auto& c : cases) {
        grid.ChangeOptions([&](auto& o) { o.FlashStyle = c.Given; });
        EXPECT_EQ(grid.DisplayOptions().FlashStyle, c.Kept) << c.Given;
        grid.FlashCell(1, 1);
        EXPECT_EQ(grid.FlashCount(1, 1), std::max(c.Kept, 1));
        grid.ResetFlashes();
    }
}

TEST(OptionGridTest, OptionsReachTheGridAndItsNeighbours) {
    TTestGrid grid(5, 20, {400, 300});
    QSignalSpy colors(&grid, &TCustomGrid::ColorsChanged);
    QSignalSpy layout(&grid, &TOptionGrid::LayoutChanged);
    grid.ChangeOptions([](TGridDisplayOptions& o) {
        o.BackGroundColor = Qt::black;
        o.GridLineType = 0;
        o.ScrollBarVertical = true;
        o.SelectedLineWidth = 3;
    });
    EXPECT_EQ(grid.Options(), goColSizing | goColMoving | goRowSelect);
    EXPECT_EQ(grid.ScrollBars(), Qt::Vertical);
    EXPECT_EQ(colors.count(), 1);
    EXPECT_EQ(layout.count(), 1);
    const TGridDisplayOptions now = grid.DisplayOptions();
    EXPECT_EQ(now.GridLineType, 0);
    EXPECT_EQ(now.SelectedLineWidth, 3);
    grid.ChangeOptions([](TGridDisplayOptions& o) { o.GridLineType = 4; });
    EXPECT_EQ(grid.DisplayOptions().GridLineType, 0) << "any other value leaves the lines";
}

TEST(OptionGridTest, ColumnsGrowForACutTextAfterTheDelay) {
    TTestGrid grid(5, 20, {600, 300});
    grid.ChangeOptions([](TGridDisplayOptions& o) { o.ReAdjustWidthDelay = 0; });
    grid.Settle();
    const int before = grid.ColWidth(2);
    grid.Cells[{2, 3}].Text = QStringLiteral("a much longer text");
    grid.InvalidateCell(2, 3);
    ASSERT_TRUE(QTest::qWaitFor([&] { return grid.ColWidth(2) > before; }));
    grid.GivenWidth = 33;
    grid.MarkStale(TOptionGrid::StaleLayout);
    grid.Settle();
    EXPECT_EQ(grid.ColWidth(2), 33);
}
