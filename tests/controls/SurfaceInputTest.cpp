#include "controls/chart/SurfaceInput.h"

#include <gtest/gtest.h>

using namespace controls;

namespace {

class TInput : public TSurfaceInput {
public:
    using TSurfaceInput::TSurfaceInput;
    QStringList Seen;
    bool HasDrags = false;

protected:
    std::unique_ptr<TChartDrag> StartDrag(const TPointer&) override {
        struct TDrag : TChartDrag {
            explicit TDrag(QStringList& seen) : Seen(seen) {}
            void Release(const TPointer&) override { Seen.append("drag"); }
            QStringList& Seen;
        };
        return HasDrags ? std::make_unique<TDrag>(Seen) : nullptr;
    }
    void Click(const TPointer&) override { Seen.append("click"); }
    void DoubleClick(const TPointer&) override { Seen.append("double click"); }
    void RightClick(const TPointer&) override { Seen.append("right click"); }
    void WheelStep(bool up) override { Seen.append(up ? "up" : "down"); }
};

class SurfaceInputTest : public testing::Test {
protected:
    SurfaceInputTest() { Surface.Size = {200, 100}; }
    void Press(const QPointF& from, const QPointF& to, Qt::MouseButton button = Qt::LeftButton,
               bool second = false) {
        Input.MouseDown({from, button, {}, second});
        if (from != to) Input.MouseMove({to});
        Input.MouseUp({to, button, {}, second});
    }

    TChartSurface Surface;
    TInput Input{Surface};
};

}  // namespace

TEST_F(SurfaceInputTest, ClicksEndInTheChart) {
    Press({10, 10}, {10, 10});
    Press({10, 10}, {10, 10}, Qt::LeftButton, true);
    Press({10, 10}, {10, 10}, Qt::RightButton);
    Press({10, 10}, {10, 10}, Qt::MiddleButton);
    Press({10, 10}, {300, 10});
    Press({300, 10}, {300, 10});
    EXPECT_EQ(Input.Seen, (QStringList{"click", "double click", "right click"}));
}

TEST_F(SurfaceInputTest, AShakyHandClicksWhatItPressed) {
    Surface.HotAreas = {{{10, 10, 20, 20}, [this] { Input.Seen.append("name"); }},
                        {{30, 10, 20, 20}, [this] { Input.Seen.append("other name"); }}};
    const struct {
        bool HasDrags;
        QPointF From, To;
        QStringList Seen;
    } cases[] = {{true, {15, 15}, {17, 15}, {"name"}}, {true, {11, 11}, {28, 28}, {"name"}},
                 {true, {28, 15}, {32, 15}, {}},       {true, {15, 28}, {15, 32}, {}},
                 {true, {15, 32}, {15, 28}, {"drag"}}, {true, {60, 60}, {61, 60}, {"click"}},
                 {true, {60, 60}, {62, 60}, {"drag"}}, {false, {60, 60}, {66, 60}, {"click"}}};
    for (const auto& c : cases) {
        Input.Seen.clear();
        Input.HasDrags = c.HasDrags;
        Press(c.From, c.To);
        EXPECT_EQ(Input.Seen, c.Seen) << c.From.x() << ", " << c.From.y();
    }

    // A place looks pressed while the button is held down over it.
    Input.Seen.clear();
    Input.MouseDown({{15, 15}, Qt::LeftButton});
    for (const bool isOn : {false, true}) {
        Surface.Repaint = ERepaint::Nothing;
        Input.MouseMove({{15, isOn ? 12.0 : 60.0}});
        EXPECT_EQ(Surface.Repaint, ERepaint::Screen);
        EXPECT_EQ(Input.PressedArea(), isOn ? &Surface.HotAreas[0] : nullptr);
    }
    Input.MouseUp({{15, 12}, Qt::LeftButton});
    EXPECT_EQ(Input.Seen, QStringList{"name"});
}

TEST_F(SurfaceInputTest, APlaceToClickKeepsOnlyTheClicksThatItTakes) {
    Surface.HotAreas = {{{10, 10, 20, 20}, [this] { Input.Seen.append("name"); }}};
    Press({15, 15}, {15, 15});
    Press({15, 15}, {15, 15}, Qt::RightButton);
    Surface.HotAreas[0].RightClick = [this](const QPointF&) { Input.Seen.append("menu of the name"); };
    Press({15, 15}, {15, 15}, Qt::RightButton);
    EXPECT_EQ(Input.Seen, (QStringList{"name", "right click", "menu of the name"}));
}

TEST_F(SurfaceInputTest, SplittersAreDroppedOrGivenBack) {
    std::vector<double> drops;
    Surface.Splitters = {{QRectF(0, 47, 200, 6), [&](double y) { drops.push_back(y); }}};
    Input.MouseMove({{100, 50}});
    EXPECT_EQ(Input.Cursor().shape(), Qt::SplitVCursor);
    Press({100, 50}, {100, 70});
    Input.MouseDown({{100, 50}, Qt::LeftButton});
    Input.MouseMove({{100, 80}});
    EXPECT_FALSE(Input.Drag()->Area().isEmpty());
    EXPECT_TRUE(Input.CancelDrag());
    Input.MouseUp({{100, 80}, Qt::LeftButton});
    EXPECT_EQ(drops, std::vector{70.0});
    EXPECT_TRUE(Input.Seen.isEmpty());
}

TEST_F(SurfaceInputTest, PlacesThatLookDifferentUnderTheMouseRepaintTheScreenAlone) {
    THotArea area{{10, 10, 20, 20}, {}};
    area.Hover = [](TXGraphic&) {};
    Surface.HotAreas = {area};
    const auto repaint = [this](const QPointF& to) {
        Surface.Repaint = ERepaint::Nothing;
        Input.MouseMove({to});
        return Surface.Repaint;
    };
    EXPECT_EQ(repaint({5, 5}), ERepaint::Nothing);
    EXPECT_EQ(repaint({15, 15}), ERepaint::Screen);
    EXPECT_EQ(repaint({16, 15}), ERepaint::Nothing);
    EXPECT_EQ(Input.HoveredArea(), &Surface.HotAreas[0]);
    EXPECT_EQ(repaint({50, 15}), ERepaint::Screen);
}

TEST_F(SurfaceInputTest, EachNotchOfTheWheelIsAStep) {
    EXPECT_FALSE(Input.Wheel(1));
    Surface.Active = true;
    for (const int notches : {2, 0, -1})
        EXPECT_TRUE(Input.Wheel(notches));
    EXPECT_EQ(Input.Seen, (QStringList{"up", "up", "down"}));
}
