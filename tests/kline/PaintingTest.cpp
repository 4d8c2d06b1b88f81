#include "ChartFixture.h"
#include "kline/BaseGraphic.h"
#include "kline/painters/Axes.h"
#include "kline/painters/Crosshair.h"
#include "kline/painters/SeriesPainters.h"
#include "support/WaitFor.h"

#include <QTest>

using namespace kline;
using namespace controls;

namespace {

class PaintingTest : public ChartFixture {
protected:
    QImage Paint(const QSizeF& size = {501, 400}, double ratio = 1) {
        QImage image((size * ratio).toSize().expandedTo({1, 1}), QImage::Format_RGB32);
        image.setDevicePixelRatio(ratio);
        TXGraphic graphic(&image);
        Chart.Layout(size);
        PaintAxes(graphic, Chart);
        PaintPanes(graphic, Chart);
        if (const auto crosshair = LayoutCrosshair(Chart)) crosshair->Paint(graphic);
        return image;
    }

    /// Shows a main pane with only these bars.
    TKLineSeries& ShowBars(std::initializer_list<TBarValues> bars) {
        Chart.Panes.clear();
        auto series = std::make_unique<TKLineSeries>();
        for (const TBarValues& bar : bars)
            series->AddBar(bar);
        TKLineSeries& shown = *series;
        AddPane(100).Series.push_back(std::move(series));
        return shown;
    }

    static bool Holds(const QImage& image, const QColor& color) {
        for (int y = 0; y < image.height(); ++y) {
            for (int x = 0; x < image.width(); ++x) {
                if (image.pixelColor(x, y) == color) return true;
            }
        }
        return false;
    }
};

}  // namespace

TEST_F(PaintingTest, RisingBarsAreHollowFallingOnesFilledAndWicksInTheMiddle) {
    ShowBars({{20, 40, 0, 30}, {30, 40, 0, 20}});
    Chart.BarCount = 10;
    for (const double ratio : {1.0, 1.5, 2.0}) {
        const QImage image = Paint({501, 400}, ratio);
        const auto row = [&](double value) {
            return int(std::lrint(Chart.Panes[0]->Left.ValueToY(value) * ratio));
        };
        const struct {
            int Offset;
            QColor Color;
            bool Filled;
        } bars[] = {{1, Chart.Look.RiseColor, false}, {0, Chart.Look.FallColor, true}};
        for (const auto& bar : bars) {
            std::vector<int> wick, body;
            const int from = int(Chart.BarToX(bar.Offset) * ratio) - 1;
            for (int x = from; x < from + 50 * ratio; ++x) {
                if (image.pixelColor(x, row(35)) == bar.Color) wick.push_back(x);
                if (image.pixelColor(x, row(25)) == bar.Color) body.push_back(x);
            }
            const int thick = int(ratio);
            ASSERT_EQ(wick.size(), size_t(thick)) << ratio;
            ASSERT_GE(body.size(), 2u);
            EXPECT_EQ(body.front() + body.back(), wick.front() + wick.back()) << ratio;
            EXPECT_EQ(body.size() == size_t(2 * thick), !bar.Filled);
        }
    }
}

TEST_F(PaintingTest, OddInputDrawsSomethingSensible) {
    const TBarValues marker{NoValue, NoValue, NoValue, NoValue};
    const struct {
        const char* Name;
        std::initializer_list<TBarValues> Bars;
        bool Shows;
    } cases[] = {{"no bars", {}, false},
                 {"one bar", {{5, 7, 4, 6}}, true},
                 {"equal prices", {{5, 5, 5, 5}, {5, 5, 5, 5}}, true},
                 {"prices of zero", {{0, 0, 0, 0}}, true},
                 {"prices below zero", {{-5, -4, -9, -4.5}}, true},
                 {"only markers", {marker, marker}, false}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.Name);
        ShowBars(c.Bars);
        for (const int count : {50, 5})
            EXPECT_EQ(Holds((Chart.BarCount = count, Paint()), Chart.Look.RiseColor), c.Shows);
    }
}

TEST_F(PaintingTest, IconsMarkValuesBelowZeroToo) {
    const QColor iconColor(10, 200, 30), textColor(200, 10, 250);
    const auto add = [this](auto mark, const QColor& color, double value) {
        mark->Color = color;
        for (int bar = 0; bar < 50; ++bar)
            mark->AddValue(bar == 20 ? value : NoValue);
        Chart.Panes[1]->Series.push_back(std::move(mark));
    };
    for (const double value : {-3.0, 3.0}) {
        Fill(50);
        auto icon = std::make_unique<TDrawIconSeries>();
        icon->Icon = 4;
        add(std::move(icon), iconColor, value);
        auto text = std::make_unique<TDrawTextSeries>();
        text->Text = QStringLiteral("■");
        add(std::move(text), textColor, value);
        const QImage image = Paint();
        EXPECT_TRUE(Holds(image, iconColor)) << value;
        EXPECT_EQ(Holds(image, textColor), value > 0);
    }
}

TEST_F(PaintingTest, ValuesFitBesideThePlotAtAnySize) {
    Chart.ShowValueAxis = true;
    for (const double price : {12345678.0, -98765432.1, 0.5}) {
        for (const int side : {0, 1}) {
            SCOPED_TRACE(testing::Message() << price << ", side " << side);
            ShowBars({{price, price * 1.1, price, price * 1.1}});
            Chart.AxisSide = side;
            const QImage image = Paint();
            const int edge = side == 0 ? 1 : image.width() - 1;
            for (int y = 30; y < 300; ++y)
                EXPECT_EQ(image.pixelColor(edge, y), Chart.Look.BackColor) << y;
        }
    }
}

TEST_F(PaintingTest, LastValuesOfTwoCodesAreMarkedBesideTheirOwnScales) {
    const QColor colors[] = {Qt::green, Qt::magenta};
    Chart.Panes[0]->OverlayPane = std::make_unique<TSubGraphic>();
    TSubGraphic* const panes[] = {Chart.Panes[0].get(), Chart.Panes[0]->OverlayPane.get()};
    panes[1]->IsOverlay = true;
    for (int i = 0; i < 2; ++i) {
        auto line = std::make_unique<TLineSeries>();
        line->Color = colors[i];
        for (int bar = 0; bar < 50; ++bar)
            line->AddValue(280);
        panes[i]->Series.push_back(std::move(line));
    }
    Chart.ShowValueAxis = Chart.Look.ShowLastValueMarks = true;
    Chart.AxisSide = 2;
    Chart.Look.OverlayAlpha = 255;
    const QImage image = Paint();
    const QRect plot = Chart.Panes[0]->PlotRect.toRect();
    const QImage left = image.copy(0, 0, plot.left(), 300);
    const QImage right = image.copy(plot.right() + 1, 0, 60, 300);
    EXPECT_TRUE(Holds(left, colors[0]) && Holds(right, colors[1]));
    EXPECT_FALSE(Holds(left, colors[1]) || Holds(right, colors[0]));
}

TEST_F(PaintingTest, EveryWindowSizeAndScrollPositionIsDrawn) {
    Chart.ShowValueAxis = true;
    Chart.CursorPos = {300, 60};
    Chart.CursorPane = 0;
    for (const bool newStyle : {false, true}) {
        Chart.Look.NewStyle = newStyle;
        for (const QSizeF& size :
             {QSizeF(501, 400), QSizeF(500, 1), QSizeF(1, 300), QSizeF(90, 50), QSizeF(0, 0)}) {
            for (const int first : {0, 150, 199, 5000, -1}) {
                for (const int count : {0, 1, 50, 100000}) {
                    Chart.FirstBar = first;
                    Chart.BarCount = count;
                    Paint(size);
                }
            }
        }
    }
    Chart.Panes.clear();
    Paint();
    EXPECT_EQ(Chart.PaneIndexAt({5, 5}), -1);
}

TEST_F(PaintingTest, MovingTheCrosshairLeavesTheBufferAlone) {
    class TCounting : public TXBaseGaphic {
    public:
        int Rebuilds = 0, Paints = 0;

    protected:
        void PaintBuffer(TXGraphic& graphic) override {
            ++Rebuilds;
            TXBaseGaphic::PaintBuffer(graphic);
        }
        void PaintScreen(TXGraphic& graphic) override {
            ++Paints;
            TXBaseGaphic::PaintScreen(graphic);
        }
    } control;
    control.Chart.Host = this;
    control.Chart.CodeText = Chart.CodeText;
    control.Chart.Panes = std::move(Chart.Panes);
    control.resize(501, 400);
    control.show();
    ASSERT_TRUE(WaitFor([&] { return control.Paints > 0; }));
    const QImage without = control.grab().toImage();

    const int rebuilds = control.Rebuilds;
    for (const QPoint& point : {QPoint(200, 100), QPoint(260, 350)}) {
        const int paints = control.Paints;
        QTest::mouseMove(&control, point);
        ASSERT_TRUE(WaitFor([&] { return control.Paints > paints; }));
    }
    EXPECT_EQ(control.Rebuilds, rebuilds);
    EXPECT_NE(control.grab().toImage(), without);

    // The bar under the crosshair may change though the mouse doesn't move.
    int told = 0;
    control.Chart.Events.OnCursorBar = [&](TSubGraphic&, int) { ++told; };
    control.RequestRepaint();
    EXPECT_TRUE(WaitFor([&] { return told == 1; }));
}
