#include "GridFixture.h"

#include <QBackingStore>
#include <QScrollBar>
#include <QWheelEvent>

#include <random>

using namespace controls;

namespace {

using TRows = std::vector<std::pair<int, int>>;

void Wheel(TCustomGrid& grid, int delta) {
    QWheelEvent event({50, 50}, grid.mapToGlobal(QPointF(50, 50)), {}, {0, delta}, Qt::NoButton,
                      Qt::NoModifier, Qt::NoScrollPhase, false);
    QApplication::sendEvent(grid.viewport(), &event);
    EXPECT_TRUE(event.isAccepted());
}

void Drag(TTestGrid& grid, const QPoint& from, const QPoint& to) {
    QTest::mousePress(grid.viewport(), Qt::LeftButton, {}, from);
    QTest::mouseMove(grid.viewport(), to);
    QTest::mouseRelease(grid.viewport(), Qt::LeftButton, {}, to);
}

}  // namespace

TEST(GridAxisTest, SaysWhichCellsLieWhere) {
    TGridAxis axis(10, 20);
    axis.SetExtent(3, 50);
    axis.SetFirst(2);
    const TAxisGeometry g = axis.Compute(100, 1);
    EXPECT_EQ(g.FixedBoundary, 21);
    EXPECT_EQ(g.LastFullyVisible, 3);
    EXPECT_EQ(g.FullVisibleBoundary, 93);
    EXPECT_EQ(g.GridBoundary, 100) << "a part of cell 4 shows";
    EXPECT_EQ(axis.CellAt(20, g), 0);
    EXPECT_EQ(axis.CellAt(21, g), 2);
    EXPECT_EQ(axis.CellAt(99, g), 4);
    EXPECT_EQ(axis.CellAt(100, g), -1);
    EXPECT_EQ(axis.LargestFirst(g), 7) << "80 pixels hold three cells of 21";
    axis.Move(3, 1);
    EXPECT_EQ(axis.Extent(1), 50);
    EXPECT_EQ(axis.Extent(3), 20);
    EXPECT_THROW(axis.SetExtent(10, 5), EInvalidGridOperation);
}

TEST(CustomGridTest, CountsStayInBounds) {
    TTestGrid grid(5, 5, {400, 300});
    EXPECT_THROW(grid.SetFixedCols(5), EInvalidGridOperation);
    EXPECT_THROW(grid.MoveCurrentCell({1, 5}, true, true), EInvalidGridOperation);
    EXPECT_EQ(grid.FixedCols(), 1);
    grid.SetRow(4);
    grid.ResizeGrid(0, 3);
    EXPECT_EQ(grid.ColCount(), 1);
    EXPECT_EQ(grid.FixedCols(), 0);
    EXPECT_EQ(grid.Row(), 2);
}

TEST(CustomGridTest, MakingARowCurrentNeverScrollsSideways) {
    TTestGrid grid(30, 100, {400, 300});
    grid.SetLeftCol(5);
    QTest::mouseClick(grid.viewport(), Qt::LeftButton, {}, grid.At(0, 3));
    EXPECT_EQ(grid.Row(), 3);
    EXPECT_EQ(grid.Col(), 5);
    EXPECT_EQ(grid.LeftCol(), 5);
    QTest::mouseClick(grid.viewport(), Qt::LeftButton, {}, grid.At(7, 3));
    EXPECT_EQ(grid.LeftCol(), 5);
    grid.Settle();
    EXPECT_EQ(grid.RowChanges, (TRows{{1, 3}, {3, 3}})) << "told each time, equal rows included";
    EXPECT_EQ(grid.Clicks, 0);
}

TEST(CustomGridTest, KeysMoveThroughRowsAndPages) {
    TTestGrid grid(5, 100, {400, 300});
    const int page = grid.VisibleRowCount() - 1;
    const struct {
        Qt::Key Key;
        Qt::KeyboardModifier Modifier;
        int Row, TopRow;
    } steps[] = {
        {Qt::Key_Down, Qt::NoModifier, 2, 1},
        {Qt::Key_Right, Qt::NoModifier, 3, 1},
        {Qt::Key_PageDown, Qt::NoModifier, 3 + page, 1 + page},
        {Qt::Key_Up, Qt::ControlModifier, 3 + page, page},
        {Qt::Key_PageUp, Qt::ControlModifier, page, page},
        {Qt::Key_End, Qt::NoModifier, 99, grid.MaxTopRow()},
        {Qt::Key_Down, Qt::NoModifier, 99, grid.MaxTopRow()},
        {Qt::Key_PageDown, Qt::NoModifier, 99, grid.MaxTopRow()},
        {Qt::Key_Home, Qt::ControlModifier, 1, 1},
        {Qt::Key_Up, Qt::NoModifier, 1, 1},
    };
    for (const auto& step : steps) {
        QTest::keyClick(&grid, step.Key, step.Modifier);
        EXPECT_EQ(grid.Row(), step.Row) << step.Key;
        EXPECT_EQ(grid.TopRow(), step.TopRow) << step.Key;
    }
}

TEST(CustomGridTest, WheelStepsThroughRowsAlsoByPartsOfANotch) {
    TTestGrid grid(5, 4, {400, 300});
    Wheel(grid, -240);
    EXPECT_EQ(grid.Row(), 3);
    Wheel(grid, -120);
    EXPECT_EQ(grid.Row(), 3);
    Wheel(grid, 60);
    EXPECT_EQ(grid.Row(), 3);
    Wheel(grid, 60);
    EXPECT_EQ(grid.Row(), 2);
}

TEST(CustomGridTest, ThumbReachesTheLastPageBeforeItsEnd) {
    TTestGrid grid(5, 1001, {400, 300});
    grid.SetScrollBars(Qt::Vertical);
    QScrollBar* bar = grid.verticalScrollBar();
    bar->setSliderDown(true);
    bar->setSliderPosition(110);
    EXPECT_EQ(grid.TopRow(), 1) << "nothing scrolls before the thumb is let go";
    bar->setSliderDown(false);
    EXPECT_EQ(grid.TopRow(), grid.MaxTopRow());
    bar->triggerAction(QAbstractSlider::SliderToMinimum);
    EXPECT_EQ(grid.TopRow(), 1);
    bar->triggerAction(QAbstractSlider::SliderSingleStepAdd);
    EXPECT_EQ(grid.TopRow(), 2);
    grid.SetOptions(grid.Options() | goThumbTracking);
    bar->setSliderDown(true);
    bar->setSliderPosition(55);
    EXPECT_EQ(grid.TopRow(), 1 + 55 * (grid.MaxTopRow() - 1) / 110);
    grid.SetRowCount(3);
    EXPECT_FALSE(bar->isVisible());
    EXPECT_EQ(grid.TopRow(), 1);
}

TEST(CustomGridTest, ASingleWideColumnScrollsByPixels) {
    TTestGrid grid(5, 5, {400, 300});
    grid.SetColCount(1);
    grid.SetScrollBars(Qt::Horizontal);
    grid.SetColWidth(0, 1000);
    grid.horizontalScrollBar()->triggerAction(QAbstractSlider::SliderToMaximum);
    EXPECT_EQ(grid.CellBounds(0, 0).right() + 1, grid.viewport()->width());
}

TEST(CustomGridTest, DraggingALineSizesItsColumn) {
    TTestGrid grid(5, 5, {600, 300});
    const QRect cell = grid.CellBounds(2, 0);
    Drag(grid, {cell.right() + 1, 5}, {cell.right() + 31, 5});
    EXPECT_EQ(grid.ColWidth(2), cell.width() + 30);
    Drag(grid, {grid.CellBounds(2, 0).right() + 1, 5}, {cell.left() - 20, 5});
    EXPECT_EQ(grid.ColWidth(2), cell.width() + 30) << "too narrow";
    EXPECT_EQ(grid.GridState(), TGridState::Normal);
}

TEST(CustomGridTest, DraggingATitleMovesItsColumnButNeverTheFirst) {
    TTestGrid grid(6, 5, {600, 300});
    Drag(grid, grid.At(2, 0), grid.At(4, 0));
    EXPECT_EQ(grid.Moves, (TRows{{2, 4}}));
    Drag(grid, grid.At(3, 0), grid.At(0, 0));
    EXPECT_EQ(grid.Moves.back(), std::pair(3, 1)) << "stops at the first scrolling column";
    Drag(grid, grid.At(0, 0), grid.At(3, 0));
    EXPECT_EQ(grid.Moves.size(), 2U);
}

// If the end of "1234567" were just clipped, the user would read 12345.
TEST(CustomGridTest, ACellAtTheEdgeShowsThatItsTextIsCut) {
    TTestGrid grid(5, 5, {400, 300});
    grid.ChangeOptions([](auto& options) { options.GDIPlusEnabled = true; });
    TCellInfo& info = grid.Cells[{4, 2}];
    info.Text = QStringLiteral("1234567");
    info.Alignment = TCellAlignment::Right;
    grid.Settle();
    const QRect whole = grid.CellBounds(4, 2);
    const auto picture = [&] { return grid.grab(grid.CellBounds(4, 2)).toImage(); };
    grid.resize(whole.right() - 10, 300);
    grid.Settle();
    const QImage cut = picture();
    info.Text = QStringLiteral("9934567");
    EXPECT_EQ(picture(), cut) << "the end stays, the beginning gives way to dots";
}

// After partial paints and scrolling, the screen has to look the same as after a full paint.
TEST(CustomGridTest, PartialPaintsLeaveTheSamePictureAsAFullOne) {
    TTestGrid grid(30, 200, {500, 333});
    std::mt19937 random(3);
    const auto upTo = [&random](int count) { return int(random() % uint(count)); };
    for (int step = 0; step < 150; ++step) {
        const int what = upTo(7);
        switch (what) {
            case 0:
                grid.SetRow(1 + upTo(199));
                break;
            case 1:
                grid.SetTopRow(1 + upTo(grid.MaxTopRow()));
                break;
            case 2:
                grid.SetLeftCol(1 + upTo(grid.MaxLeftCol()));
                break;
            case 3:
                QTest::keyClick(&grid, upTo(2) ? Qt::Key_Down : Qt::Key_PageUp);
                break;
            case 4:
                QTest::keyClick(&grid, upTo(2) ? Qt::Key_Down : Qt::Key_Up, Qt::ControlModifier);
                break;
            default:
                for (int i = 0; i < 20; ++i) {
                    const int column = grid.LeftCol() + upTo(5), row = grid.TopRow() + upTo(10);
                    grid.Cells[{column, row}].Text = QString::number(upTo(1000));
                    grid.InvalidateCell(column, row);
                }
        }
        grid.Settle();
        const auto* screen = dynamic_cast<QImage*>(grid.backingStore()->paintDevice());
        ASSERT_TRUE(screen);
        const QImage shown = screen->convertToFormat(QImage::Format_RGB32);
        const QImage full = grid.grab().toImage().convertToFormat(QImage::Format_RGB32);
        ASSERT_EQ(shown, full) << "step " << step << ", action " << what;
    }
}

TEST(CustomGridTest, RowLinesAreOfOneThicknessOnEveryScreen) {
    TTestGrid grid(3, 12, {200, 400});
    grid.SetGridLineColor(Qt::magenta);
    grid.Settle();
    for (const double ratio : {1.0, 1.25, 1.5, 1.75, 2.0}) {
        QImage image((QSizeF(grid.size()) * ratio).toSize(), QImage::Format_RGB32);
        image.setDevicePixelRatio(ratio);
        grid.render(&image);
        const int x = int((grid.CellBounds(1, 1).left() + 2) * ratio);
        QString lines;
        for (int y = int(grid.CellBounds(1, 1).top() * ratio); y < image.height(); ++y)
            lines += image.pixelColor(x, y) == QColor(Qt::magenta) ? u'|' : u' ';
        const QString line(int(ratio), u'|');
        EXPECT_EQ(lines.count(line), 11) << ratio;
        EXPECT_FALSE(lines.contains(line + u'|')) << ratio;
    }
}
