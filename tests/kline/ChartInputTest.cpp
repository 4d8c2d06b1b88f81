#include "kline/ChartInput.h"

#include "ChartFixture.h"

using namespace kline;

namespace {

class ChartInputTest : public ChartFixture {
protected:
    void Click(const QPointF& point) { Drag(point, point); }
    void Drag(const QPointF& from, const QPointF& to, Qt::MouseButton button = Qt::LeftButton,
              Qt::KeyboardModifiers modifiers = {}) {
        Input.MouseMove({from});
        Input.MouseDown({from, button});
        if (to != from) Input.MouseMove({to});
        Input.MouseUp({to, button, modifiers});
    }
    void Press(int key, Qt::KeyboardModifiers modifiers = {}) {
        Input.KeyDown(key, modifiers);
        Layout();
    }
    /// The middle of a bar's slot, in an empty part of the main pane.
    QPointF At(int offset) const { return {Chart.BarToX(offset) + 5, 40}; }
};

}  // namespace

TEST_F(ChartInputTest, ArrowsAndWheelZoomByAShareOfTheWindow) {
    Chart.BarCount = 40;
    Press(Qt::Key_Up);
    EXPECT_EQ(Chart.BarCount, 35);
    Press(Qt::Key_Up, Qt::ShiftModifier);
    EXPECT_EQ(Chart.BarCount, 5);
    Chart.BarCount = 40;
    Press(Qt::Key_Down);
    EXPECT_EQ(Chart.BarCount, 45);
    EXPECT_TRUE(Input.Wheel(1));
    EXPECT_EQ(Chart.BarCount, 40);
    Chart.Active = false;
    EXPECT_FALSE(Input.Wheel(1));
    EXPECT_FALSE(Input.KeyDown(Qt::Key_Up, {}));
    EXPECT_EQ(Chart.BarCount, 40);
}

TEST_F(ChartInputTest, TheKeyboardMovesTheCrosshairFromBarToBar) {
    std::vector<int> bars;
    Chart.Events.OnCursorBar = [&](TSubGraphic&, int bar) { bars.push_back(bar); };
    Input.MouseMove({At(10)});
    Press(Qt::Key_Left);  // the first key press selects the bar under the mouse
    Press(Qt::Key_Left);
    Press(Qt::Key_Right);
    EXPECT_EQ(bars, (std::vector{10, 10, 11, 10}));
    EXPECT_DOUBLE_EQ(Chart.CursorPos.y(), Chart.Panes[0]->Left.ValueToY(100 + 199 - 10));

    // The crosshair stays on its bar while the chart zooms, and disappears when the bar does.
    Press(Qt::Key_Up);
    EXPECT_EQ(Chart.XToBar(Chart.CursorPos.x()), 10);
    Press(Qt::Key_Up, Qt::ShiftModifier);
    Chart.ZoomIn(6);
    Layout();
    EXPECT_FALSE(Chart.CrosshairOn);
}

TEST_F(ChartInputTest, ZoomingBringsAnotherBarUnderTheMouse) {
    Input.MouseMove({At(20)});
    Input.Wheel(1);
    Layout();
    EXPECT_EQ(Chart.CursorBar, Chart.XToBar(Chart.CursorPos.x()));
    EXPECT_NE(Chart.CursorBar, 20);
}

TEST_F(ChartInputTest, TheCrosshairScrollsTheWindowAtItsEnds) {
    Chart.FirstBar = 5;
    Layout();
    Input.MouseMove({At(0)});
    Press(Qt::Key_Right);
    Press(Qt::Key_Right);
    EXPECT_EQ(Chart.FirstBar, 4);
    Input.MouseDown({At(48), Qt::LeftButton, {}, true});
    Input.MouseUp({At(48), Qt::LeftButton, {}, true});
    Press(Qt::Key_Left);
    Press(Qt::Key_Left);
    EXPECT_EQ(Chart.FirstBar, 5);
    EXPECT_EQ(Chart.CursorBar, 48);

    Chart.FirstBar = 151;  // the oldest bar is the leftmost one
    Press(Qt::Key_Left);
    EXPECT_EQ(Chart.FirstBar, 151);
    Available = 1;
    Press(Qt::Key_Left);
    EXPECT_EQ(Chart.FirstBar, 152);
}

TEST_F(ChartInputTest, ClicksToggleTheCrosshairInTheSelectedPane) {
    Chart.SetCrosshairOn(false);
    int changes = 0;
    Chart.Events.OnCrosshairChange = [&](bool) { ++changes; };
    Click(At(10));
    EXPECT_TRUE(Chart.CrosshairOn);
    Click({100, 340});
    EXPECT_TRUE(Chart.CrosshairOn);
    EXPECT_EQ(Chart.SelectedPaneIndex, 1);
    Click({100, 340});
    EXPECT_FALSE(Chart.CrosshairOn);
    EXPECT_EQ(changes, 2);
    // The titles show the values of the bar under the mouse. They show none if keys had moved the crosshair,
    // or if the mouse had left the chart.
    const std::function<void()> before[] = {[] {}, [&] { Press(Qt::Key_Left); }, [&] { Input.MouseLeave(); }};
    for (const auto& act : before) {
        Click(At(10));
        act();
        Input.KeyDown(Qt::Key_Escape, {});
        EXPECT_FALSE(Chart.CrosshairOn);
        EXPECT_EQ(Chart.CursorPane, &act == before ? 0 : -1);
    }
}

TEST_F(ChartInputTest, PaintedPlacesTakeTheirClicksForThemselves) {
    QStringList seen;
    // A repaint during the click clears the list like this.
    const auto click = [&] { Chart.HotAreas.clear(), seen.append("click"); };
    const auto rightClick = [&](const QPointF&) { seen.append("right click"); };
    const THotArea area{{5, 40, 20, 10}, click, rightClick};
    Chart.Events.OnMenu = [&](EChartMenu, const QPointF&) { seen.append("menu"); };
    Chart.HotAreas = {area};
    Drag({10, 45}, {10, 45}, Qt::RightButton);
    Drag({10, 45}, {200, 45});  // released elsewhere: neither a click nor a drag of the chart
    EXPECT_FALSE(Chart.CrosshairOn);
    Click({10, 45});
    EXPECT_EQ(seen, (QStringList{"right click", "click"}));
    EXPECT_FALSE(Chart.CrosshairOn);
}

TEST_F(ChartInputTest, AnArmedToolTakesTheMouseInThePlots) {
    class TTool : public controls::IChartTool {
    public:
        class TToolDrag : public controls::TChartDrag {
        public:
            explicit TToolDrag(QStringList& seen) : seen_(seen) {}
            void Move(const controls::TPointer&) override { seen_.append("move"); }
            void Release(const controls::TPointer&) override { seen_.append("release"); }
            void Cancel() override { seen_.append("cancel"); }
            bool TakesClick() const override { return true; }

        private:
            QStringList& seen_;
        };
        QStringList Seen;
        std::unique_ptr<controls::TChartDrag> Press(const controls::TPointer&) override {
            return std::make_unique<TToolDrag>(Seen);
        }
        bool RightClick(const controls::TPointer&) override { return Seen.append("right click"), true; }
        bool KeyDown(int key) override { return key == Qt::Key_Delete; }
        void Paint(controls::TXGraphic&) override {}
    } tool;
    Chart.Tool = &tool;
    Input.KeyDown(Qt::Key_Right, {});
    EXPECT_TRUE(Chart.CursorFromMouse);
    Input.MouseDown({At(30), Qt::LeftButton});
    Input.MouseMove({At(20)});
    Input.MouseUp({At(20), Qt::LeftButton});
    Input.MouseDown({At(30), Qt::LeftButton});
    Input.MouseUp({At(30), Qt::LeftButton});
    Input.MouseDown({At(30), Qt::LeftButton});
    Input.CancelDrag();
    Input.MouseUp({At(30), Qt::LeftButton});
    EXPECT_TRUE(Input.KeyDown(Qt::Key_Delete, {}));
    Input.MouseDown({At(20), Qt::RightButton});
    Input.MouseUp({At(20), Qt::RightButton});
    EXPECT_EQ(tool.Seen, (QStringList{"move", "release", "release", "cancel", "right click"}));
    EXPECT_TRUE(Chart.CrosshairOn);
}

TEST_F(ChartInputTest, PanesMayGoDuringADrag) {
    for (const Qt::MouseButton button : {Qt::LeftButton, Qt::RightButton}) {
        Input.MouseDown({{100, 340}, button});
        Chart.Panes.resize(1);
        Input.MouseMove({{130, 340}});
        Input.MouseUp({{130, 340}, button});
        Fill(200);
    }
}

TEST_F(ChartInputTest, TheRightButtonScrollsOrOpensTheMenu) {
    int menus = 0;
    Chart.Events.OnMenu = [&](EChartMenu, const QPointF&) { ++menus; };
    Drag({200, 50}, {290, 50}, Qt::RightButton);  // ten bodies of 9 pixels
    EXPECT_EQ(Chart.FirstBar, 5);
    Drag({290, 50}, {200, 50}, Qt::RightButton);
    Drag({290, 50}, {200, 50}, Qt::RightButton);
    EXPECT_EQ(Chart.FirstBar, 0);
    Drag({290, 50}, {295, 50}, Qt::RightButton);
    EXPECT_EQ(menus, 0);
    Drag({290, 50}, {291, 55}, Qt::RightButton);  // too short to scroll, so it counts as a click
    EXPECT_EQ(menus, 1);
}

TEST_F(ChartInputTest, ACtrlDragShowsExactlyTheBarsThatItCrossed) {
    Chart.FirstBar = 20;
    Layout();
    Drag(At(40), At(10), Qt::LeftButton, Qt::ControlModifier);
    Layout();
    EXPECT_EQ(Chart.BarCount, 31);
    EXPECT_EQ(Chart.FirstBar + Chart.NewestOffset(), 30);
    EXPECT_EQ(Chart.FirstBar + Chart.OldestOffset(), 60);
    Chart.RightGap = 2;
    Layout();
    Drag(At(5), At(10), Qt::LeftButton, Qt::ControlModifier);
    EXPECT_EQ(Chart.BarCount, 41);
}

TEST_F(ChartInputTest, PaneBordersCanBeDragged) {
    const double border = Chart.Panes[0]->PlotRect.bottom();
    EXPECT_EQ(border, 300);
    Drag({100, border + 2}, {100, 200});
    Layout();
    EXPECT_EQ(Chart.Panes[1]->OuterRect.top(), 200);
    EXPECT_EQ(Chart.Panes[1]->OuterRect.bottom(), 400);
    // Each pane keeps enough height for its title and something below it.
    Drag({100, 200}, {100, 10});
    Layout();
    EXPECT_EQ(Chart.Panes[1]->OuterRect.top(), 50);
    Drag({100, 50}, {100, 399});
    Layout();
    EXPECT_EQ(Chart.Panes[1]->PlotRect.bottom() - Chart.Panes[1]->OuterRect.top(), 50);
}

TEST_F(ChartInputTest, TheProjectedBarFollowsItsHandles) {
    const TPractice& practice = Chart.Practice;
    Chart.PeriodKind = datacenter::EPeriodKind::MinuteBars;
    Press(Qt::Key_Up, Qt::ControlModifier);
    EXPECT_FALSE(practice.EditingBar);
    Chart.Practice.IsOn = true;
    Press(Qt::Key_Up, Qt::ControlModifier);
    ASSERT_TRUE(practice.EditingBar);
    EXPECT_EQ(practice.Bar.Time, Bars.back().Time + 60);
    EXPECT_EQ(practice.Bar.Low, 299);

    const int before = ProjectedChanges;
    Press(Qt::Key_Up);  // moves the close
    EXPECT_EQ(practice.Bar.Close, 300);
    EXPECT_EQ(practice.Bar.High, 300);
    Press(Qt::Key_Right);  // selects the open
    Press(Qt::Key_Down);
    EXPECT_EQ(practice.Bar.Open, 298);
    EXPECT_EQ(practice.Bar.Low, 298);
    EXPECT_EQ(ProjectedChanges, before + 2);
    Press(Qt::Key_Delete);
    EXPECT_FALSE(practice.EditingBar);
    EXPECT_EQ(practice.Bar.Time, 0u);
}

TEST_F(ChartInputTest, HandlesThatLieOnTopOfEachOtherMoveTheSelectedPrice) {
    Chart.Practice.IsOn = true;
    Press(Qt::Key_Up, Qt::ControlModifier);
    const TPractice& practice = Chart.Practice;
    const auto& scale = Chart.Panes[0]->Left;
    const QPointF start(300, scale.ValueToY(practice.Bar.Close));
    Chart.SimHandleRects.fill(QRectF(start - QPointF(3, 3), QSizeF(6, 6)));
    Drag(start, {300, scale.ValueToY(290)});
    EXPECT_EQ(practice.Bar.Close, 290);
    EXPECT_EQ(practice.Bar.Open, 299);
    // A drag in another pane doesn't change the prices.
    Drag({300, 350}, {300, 380});
    EXPECT_EQ(practice.Bar.Close, 290);
}
