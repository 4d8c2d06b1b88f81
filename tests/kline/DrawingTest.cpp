#include "kline/tools/DrawingMode.h"

#include "ChartFixture.h"
#include "controls/XGraphic.h"
#include "platform/Paths.h"

#include <QFile>
#include <QTemporaryDir>

using namespace kline;

namespace {

class DrawingTest : public ChartFixture {
protected:
    DrawingTest() { Drawing().SetFile(Path()); }

    TDrawingMode& Drawing() { return *Chart.Drawing; }
    QString Path() const { return folder_.filePath(QStringLiteral("DrawItem/cu03_4_1.DIT")); }
    void Press(const QPointF& point, Qt::KeyboardModifiers modifiers = {}) {
        Input.MouseDown({point, Qt::LeftButton, modifiers});
    }
    void Drag(const QPointF& from, const QPointF& to, Qt::KeyboardModifiers modifiers = {}) {
        Press(from, modifiers);
        if (from != to) Input.MouseMove({to, Qt::NoButton, modifiers});
        Input.MouseUp({to, Qt::LeftButton, modifiers});
        Layout();
    }
    void Draw(int kind, const QPointF& from, const QPointF& to) {
        Drawing().Arm(kind);
        Drag(from, to);
    }
    /// A point on the centre line of a bar.
    QPointF At(int offset, double y) const { return {Chart.BarToX(offset) + (Chart.BodyWidth - 1) * 0.5, y}; }
    QPointF PixelOfPoint(int point) {
        const TDrawItem& item = Drawing().Items().front();
        return PixelOf(Chart, *Chart.Pane(item.Pane), item.Points[size_t(point)]).value_or(QPointF());
    }

private:
    QTemporaryDir folder_;
};

}  // namespace

TEST_F(DrawingTest, ObjectsStayOnTheirBarsAndValues) {
    Draw(2, At(30, 60), At(10, 120));
    ASSERT_EQ(Drawing().Items().size(), 1u);
    const TDrawItem drawn = Drawing().Items().front();
    EXPECT_EQ(drawn.Points[0].Time, Bars[size_t(199 - 30)].Time);
    EXPECT_NEAR(PixelOfPoint(1).y(), 120, 1e-6);

    Chart.FirstBar += 7;
    Chart.BarCount += 20;
    Layout();
    EXPECT_NEAR(PixelOfPoint(0).x(), At(23, 0).x(), 1e-6);

    // Changes the code or period and back, which loads the file again.
    Drawing().SetFile(Path() + QStringLiteral("x"));
    EXPECT_TRUE(Drawing().Items().empty());
    Drawing().SetFile(Path());
    ASSERT_EQ(Drawing().Items().size(), 1u);
    const TDrawItem& loaded = Drawing().Items().front();
    EXPECT_EQ(loaded.Kind, 2);
    EXPECT_EQ(loaded.Color, drawn.Color);
    for (size_t i = 0; i < 2; ++i) {
        EXPECT_EQ(loaded.Points[i].Time, drawn.Points[i].Time);
        EXPECT_EQ(loaded.Points[i].Value, drawn.Points[i].Value);
    }
}

TEST_F(DrawingTest, ChartsOfTheSameCodeAndPeriodKeepEachOthersObjects) {
    TChart other;
    int changes = 0;
    other.Drawing->OnChange = [&] { ++changes; };
    other.Drawing->SetFile(Path());
    Draw(2, At(30, 60), At(10, 120));
    EXPECT_EQ(changes, 1);
    ASSERT_EQ(other.Drawing->Items().size(), 1u);
    TDrawings::Open(Path())->Add({.Kind = 16, .Points = {}, .Text = {}});
    EXPECT_EQ(Drawing().Items().size(), 2u);
    EXPECT_EQ(QFile(Path()).size(), 2 * 232);

    // A code that differs in its letter case has the same file.
    const QString capitals = Path().replace(QStringLiteral("cu03"), QStringLiteral("CU03"));
    TDrawings::Open(capitals)->Add({});
    EXPECT_EQ(Drawing().Items().size(), 3u);
    EXPECT_EQ(QFile(Path()).size(), 3 * 232);
}

TEST_F(DrawingTest, ObjectsThatCantBeSavedAreKeptWithoutAChart) {
    const QString path = QStringLiteral("/proc/drawings.DIT");
    TDrawings::Open(path)->Add({});
    EXPECT_EQ(TDrawings::Open(path)->Items().size(), 1u);
}

TEST_F(DrawingTest, LevelsStayVisibleWithoutTheirBar) {
    for (const TToolKind& kind : ToolKinds()) {
        if (kind.Points == 3 || kind.Kind == CalloutKind) continue;
        Draw(kind.Kind, At(30, 60), At(10, 120));
        const TDrawItem item = Drawing().Items().back();
        for (datacenter::TKLineBar& bar : Bars)
            bar.Time += foundation::SecondsPerDay;
        const bool isLevel = QList{5, 6, 7, 14, 16}.contains(kind.Kind);
        EXPECT_EQ(FigureOf(Chart, item).has_value(), isLevel) << kind.Hint;
    }
}

TEST_F(DrawingTest, EveryKindCanBeDrawnHitAndMoved) {
    Drawing().AskText = [](const QColor& color) {
        return TCalloutText{QStringLiteral("上涨,回落 \"量 增\""), 9, color};
    };
    for (const TToolKind& kind : ToolKinds()) {
        SCOPED_TRACE(kind.Hint);
        Draw(kind.Kind, At(30, 60), At(10, 120));
        if (kind.Points == 3) {
            EXPECT_TRUE(Drawing().Items().empty());
            Drag(At(20, 180), At(20, 180));
        }
        ASSERT_EQ(Drawing().Items().size(), 1u);
        const TDrawItem before = Drawing().Items().front();
        const std::optional<TFigure> figure = FigureOf(Chart, before);
        ASSERT_TRUE(figure && !figure->Strokes.empty());
        EXPECT_EQ(figure->Lines.size(), kind.Kind == CalloutKind ? 3 : 0);

        // Grabs the object at the middle of its first line, or arrows and callouts at their box.
        const auto& line = figure->Strokes.front().Points;
        const size_t part = line.size() / 4;  // not at a handle
        const QPointF grip =
            figure->Box.isEmpty() ? line[part] * 0.45 + line[part + 1] * 0.55 : figure->Box.center();
        EXPECT_TRUE(IsHit(*figure, grip));
        Drawing().Arm(0);
        if (Chart.PaneIndexAt(grip) == 0 && controls::PointInRect(grip, Chart.Panes[0]->PlotRect)) {
            Drag(grip, grip + QPointF(2 * Chart.BarSpacing, 10));
            ASSERT_EQ(Drawing().Items().size(), 1u);
            EXPECT_NE(Drawing().Items().front().Points[1].Value, before.Points[1].Value);
        }
        Drawing().DeleteAll();
    }
}

TEST_F(DrawingTest, HandlesMoveOnePointAndEscGivesItBack) {
    Draw(1, At(30, 60), At(10, 120));
    Drawing().Arm(0);
    Drag(At(20, 90), At(20, 90));  // a click that selects the object
    Drag(At(10, 120), At(5, 150));
    EXPECT_NEAR(PixelOfPoint(0).y(), 60, 1e-6);
    EXPECT_NEAR(PixelOfPoint(1).y(), 150, 1e-6);
    Press(At(5, 150));
    Input.MouseMove({At(5, 200)});
    EXPECT_NE(Drawing().MovingId(), 0);
    Input.CancelDrag();
    EXPECT_EQ(Drawing().MovingId(), 0);
    EXPECT_NEAR(PixelOfPoint(1).y(), 150, 1e-6);
    Input.KeyDown(Qt::Key_Delete, {});
    EXPECT_TRUE(Drawing().Items().empty());
    EXPECT_FALSE(QFile::exists(Path()));
}

TEST_F(DrawingTest, MovedObjectsKeepTheirFormAtTheNewestBar) {
    Chart.RightGap = 5;
    Layout();
    Draw(2, At(12, 60), At(2, 120));
    Drawing().Arm(0);
    Drag(At(7, 90), At(0, 90));
    const TDrawItem& item = Drawing().Items().front();
    EXPECT_EQ(item.Points[1].Time, Bars.back().Time);
    EXPECT_EQ(item.Points[0].Time, Bars[189].Time);
}

TEST_F(DrawingTest, CtrlSnapsToPricesAndTypedValuesComeFirst) {
    const double low = Chart.Panes[0]->Left.ValueToY(Bars[189].Low);
    Drawing().Arm(16);
    Drag(At(10, low - 4), At(10, low - 4), Qt::ControlModifier);
    EXPECT_EQ(Drawing().Items().back().Points[1].Value, Bars[189].Low);
    Drawing().TypedValues[0] = 250;
    Draw(16, At(10, 100), At(10, 100));
    EXPECT_EQ(Drawing().Items().back().Points[1].Value, 250);
}

TEST_F(DrawingTest, CalloutAndEraserEndTheDrawingMode) {
    Drawing().AskText = [](const QColor&) { return std::optional<TCalloutText>(); };
    Drawing().ArmCalloutOnce();
    Drag(At(30, 60), At(10, 120));
    EXPECT_TRUE(Drawing().Items().empty());
    EXPECT_FALSE(Drawing().IsOn());
    Draw(2, At(30, 60), At(10, 120));
    Drawing().ArmEraser();
    Drag(At(20, 90), At(20, 90));
    EXPECT_TRUE(Drawing().Items().empty());
    EXPECT_FALSE(Drawing().IsOn());
}

TEST_F(DrawingTest, RecordsKeepWhatThisProgramDoesNotShow) {
    TDrawItem other{.Pane = 3,
                    .Kind = 17,
                    .Color = QColor(1, 2, 3),
                    .Points = {},
                    .Text = {},
                    .Record = QByteArray(232, '\0')};
    other.Points[0] = {FirstTime, -3501.25};
    other.Record[12] = 7;    // padding of the first point
    other.Record[90] = 'x';  // a text that the program doesn't show
    const QByteArray before = WriteDrawItems({other});
    ASSERT_EQ(before.size(), 232);
    // -3501.25 as an 80-bit floating-point number.
    EXPECT_EQ(before.mid(16, 10).toHex(), "000000000000d4da0ac0");
    ASSERT_TRUE(platform::WriteFileSafely(Path(), before));
    Drawing().SetFile(Path());
    Draw(2, At(30, 60), At(10, 120));
    Drawing().DeleteAll();  // only deletes the objects of the existing panes
    EXPECT_EQ(platform::ReadWholeFile(Path()), before);

    // A file of the wrong size isn't read, but it is kept.
    platform::WriteFileSafely(Path(), QByteArray(100, 'a'));
    Drawing().SetFile(Path());
    EXPECT_TRUE(Drawing().Items().empty());
    Draw(2, At(30, 60), At(10, 120));
    EXPECT_EQ(platform::ReadWholeFile(Path() + QStringLiteral(".bak")).size(), 100);
}

TEST_F(DrawingTest, LongTextsAreCutBetweenCharacters) {
    TDrawItem item{.Kind = CalloutKind, .Points = {}, .Text = QString(30, QChar(u'涨'))};
    std::vector<TDrawItem> read;
    ASSERT_TRUE(ReadDrawItems(WriteDrawItems({item}), read));
    EXPECT_EQ(read.at(0).Text, QString(24, QChar(u'涨')));
}

TEST_F(DrawingTest, ShapesWithoutExtentAreNotDrawn) {
    const struct {
        int Kind;
        QPointF From, To;
    } cases[] = {{3, At(30, 60), At(30, 120)}, {4, At(30, 60), At(10, 60)},  {6, At(30, 60), At(10, 60)},
                 {12, At(10, 60), At(30, 90)}, {13, At(10, 60), At(30, 90)}, {11, At(10, 60), At(10, 90)},
                 {8, At(10, 60), At(10, 90)}};
    for (const auto& c : cases) {
        Draw(c.Kind, c.From, c.To);
        EXPECT_TRUE(Drawing().Items().empty()) << c.Kind;
    }
}
