#include "controls/chart/LayeredCanvas.h"

#include "controls/XGraphic.h"
#include "support/WaitFor.h"

#include <gtest/gtest.h>

using namespace controls;

namespace {

class TCountingCanvas : public TLayeredCanvas {
public:
    int Buffers = 0, Screens = 0;
    double Mark = 5;

    using TLayeredCanvas::UpdateScreen;

protected:
    void PaintBuffer(TXGraphic& graphic) override {
        ++Buffers;
        graphic.Clear(Qt::blue);
    }
    void PaintScreen(TXGraphic& graphic) override {
        ++Screens;
        graphic.FillRect({Mark, 5, 4, 4}, Qt::red);
    }
};

}  // namespace

TEST(LayeredCanvasTest, TheBufferIsDrawnOnceForEachRequest) {
    TCountingCanvas canvas;
    canvas.resize(60, 40);
    canvas.show();
    ASSERT_TRUE(WaitFor([&] { return canvas.Screens > 0; }));
    EXPECT_EQ(canvas.Buffers, 1);

    const auto paint = [&canvas] {
        const int before = canvas.Screens;
        return WaitFor([&] { return canvas.Screens > before; });
    };
    canvas.Mark = 20;
    canvas.UpdateScreen(QRect(5, 5, 4, 4) | QRect(20, 5, 4, 4));
    ASSERT_TRUE(paint());
    EXPECT_EQ(canvas.Buffers, 1);
    const QImage picture = canvas.grab().toImage();
    EXPECT_EQ(picture.pixelColor(6, 6), QColor(Qt::blue));
    EXPECT_EQ(picture.pixelColor(21, 6), QColor(Qt::red));

    for (int i = 0; i < 5; ++i)
        canvas.RequestRepaint();
    ASSERT_TRUE(paint());
    EXPECT_EQ(canvas.Buffers, 2);
    canvas.resize(80, 50);
    ASSERT_TRUE(paint());
    EXPECT_EQ(canvas.Buffers, 3);
}
