#include "controls/chart/SeriesPlot.h"

#include <gtest/gtest.h>

#include <QImage>

using namespace controls;

namespace {

/// A picture in which each value from 0 (at the bottom) to `height` - 3 has its own row of pixels.
class TPicture {
public:
    TPicture(int width, int height, double ratio = 1)
        : image_((QSizeF(width, height) * ratio).toSize(), QImage::Format_RGB32) {
        image_.setDevicePixelRatio(ratio);
        image_.fill(Qt::black);
        Axis.SetRows(0, height);
        Axis.Min = 0;
        Axis.Max = height - 2;
    }

    TValueAxis Axis;

    template <typename TDraw>
    void Draw(const TDraw& draw) {
        TXGraphic graphic(&image_);
        graphic.SetPenColor(Qt::red);
        draw(graphic);
    }
    bool IsRed(double x, double value) const { return PixelAt(x, value) == QColor(Qt::red); }
    bool IsBlack(double x, double value) const { return PixelAt(x, value) == QColor(Qt::black); }

private:
    QColor PixelAt(double x, double value) const {
        const double ratio = image_.devicePixelRatio();
        return image_.pixelColor(int(x * ratio), RoundPixel(Axis.ValueToY(value) * ratio));
    }

    QImage image_;
};

}  // namespace

TEST(SeriesPlotTest, NothingIsLostWhereBarsShareAPixelColumn) {
    std::vector<double> values(5000, 20);
    values[1234] = 90;
    values[3456] = 5;
    values[4000] = NoValue;
    for (const double ratio : {1.0, 2.0}) {
        TPicture picture(100, 102, ratio);
        const TSeriesPlot plot{.Values = values, .Axis = picture.Axis, .Step = 0.02, .Last = 4999};
        picture.Draw([&](TXGraphic& g) { plot.PaintLine(g, TSeriesPlot::EGaps::Hold); });
        EXPECT_TRUE(picture.IsRed(1234 * 0.02, 89));
        EXPECT_TRUE(picture.IsRed(3456 * 0.02, 6));
        for (const int x : {1, 50, 80, 98})
            EXPECT_TRUE(picture.IsRed(x, 20));
        EXPECT_TRUE(picture.IsBlack(50, 60));
    }
}

TEST(SeriesPlotTest, GapsAreHeldOrJoined) {
    const std::vector<double> values{10, NoValue, NoValue, 40};
    const auto paint = [&values](TPicture& picture, TSeriesPlot::EGaps gaps) {
        const TSeriesPlot plot{.Values = values, .Axis = picture.Axis, .Step = 10, .First = 0, .Last = 3};
        picture.Draw([&](TXGraphic& g) { plot.PaintLine(g, gaps); });
    };
    TPicture held(40, 60), joined(40, 60);
    paint(held, TSeriesPlot::EGaps::Hold);
    paint(joined, TSeriesPlot::EGaps::Join);
    EXPECT_TRUE(held.IsRed(15, 10));
    EXPECT_TRUE(joined.IsRed(20, 30));
    EXPECT_TRUE(joined.IsBlack(15, 10));
}

TEST(SeriesPlotTest, SticksOfBothDirectionsStayVisibleInOneColumn) {
    std::vector<double> values(400);
    for (size_t i = 0; i < values.size(); ++i)
        values[i] = i % 2 == 0 ? 30 : -20;
    TPicture picture(4, 102);
    picture.Axis.Max = 50;
    picture.Axis.Min = -50;
    const TSeriesPlot plot{.Values = values, .Axis = picture.Axis, .Step = 0.01, .Last = 399};
    picture.Draw([&](TXGraphic& g) {
        plot.PaintSticks(g, Qt::red, Qt::green, [&](int i) { return values[size_t(i)] > 0; });
    });
    EXPECT_TRUE(picture.IsRed(2, 29));
    EXPECT_FALSE(picture.IsRed(2, -10));
    EXPECT_FALSE(picture.IsBlack(2, -10));
    EXPECT_TRUE(picture.IsBlack(2, 31) && picture.IsBlack(2, -22));
}

TEST(SeriesPlotTest, SticksMayStartAtValuesOfTheirOwn) {
    const std::vector<double> values{30, 10}, bases{20, 25};
    TPicture picture(20, 52);
    const TSeriesPlot plot{
        .Values = values, .Axis = picture.Axis, .Step = 10, .First = 0, .Last = 1, .Bases = bases};
    picture.Draw([&](TXGraphic& g) {
        plot.PaintSticks(g, Qt::red, Qt::green, [&](int i) { return values[size_t(i)] >= bases[size_t(i)]; });
    });
    EXPECT_TRUE(picture.IsRed(0, 25) && picture.IsBlack(0, 15));
    EXPECT_FALSE(picture.IsBlack(10, 20) || picture.IsRed(10, 20));
    EXPECT_TRUE(picture.IsBlack(10, 5));
}
