#include "controls/XGraphic.h"

#include "controls/TextFont.h"

#include <gtest/gtest.h>

#include <QApplication>
#include <QImage>

using controls::TTextFont;
using controls::TXGraphic;

namespace {

/// Converts the picture to text, with a letter for each device pixel: "." black, "r" red, "w" white, "?"
/// anything else.
std::string Pixels(const QImage& image) {
    QString text;
    for (int y = 0; y < image.height(); ++y) {
        for (int x = 0; x < image.width(); ++x) {
            const QRgb c = image.pixel(x, y) & 0xFFFFFF;
            text += c == 0 ? u'.' : c == 0xFF0000 ? u'r' : c == 0xFFFFFF ? u'w' : u'?';
        }
        text += u'\n';
    }
    return text.toStdString();
}

std::string Draw(int size, double ratio, const std::function<void(TXGraphic&)>& draw) {
    QImage image(int(size * ratio), int(size * ratio), QImage::Format_RGB32);
    image.setDevicePixelRatio(ratio);
    image.fill(Qt::black);
    {
        TXGraphic graphic(&image);
        graphic.SetPenColor(Qt::red);
        graphic.SetBrushColor(Qt::white);
        draw(graphic);
    }
    return Pixels(image);
}

}  // namespace

TEST(XGraphicTest, PlainModeLeavesOutEndsAndKeepsOutlinesInside) {
    EXPECT_EQ(Draw(5, 1, [](TXGraphic& g) { g.DrawLine(1, 2, 4, 2); }),
              ".....\n.....\n.rrr.\n.....\n.....\n");
    EXPECT_EQ(Draw(5, 1, [](TXGraphic& g) { g.DrawLine(4, 2, 1, 2); }),
              ".....\n.....\n..rrr\n.....\n.....\n");
    EXPECT_EQ(Draw(5, 1,
                   [](TXGraphic& g) {
                       g.SetBackColor(Qt::white);
                       g.DrawRect({0, 0, 4, 4});
                   }),
              "rrrr.\nrwwr.\nrwwr.\nrrrr.\n.....\n");
    EXPECT_EQ(Draw(4, 1, [](TXGraphic& g) { g.FillRect({1, 1, 2, 2}); }), "....\n.ww.\n.ww.\n....\n");
    EXPECT_EQ(Draw(4, 1, [](TXGraphic& g) { g.DrawLine(0, 0, 3, 3); }), "r...\n.r..\n..r.\n....\n");
}

TEST(XGraphicTest, GdiPlusModePaintsEndsAndLeavesTheInsideAlone) {
    const auto mode = [](auto draw) {
        return [draw](TXGraphic& g) {
            g.SetGdiPlus(true);
            g.SetPenColor(Qt::red);
            draw(g);
        };
    };
    EXPECT_EQ(Draw(5, 1, mode([](TXGraphic& g) { g.DrawLine(1, 2, 3, 2); })),
              ".....\n.....\n.rrr.\n.....\n.....\n");
    EXPECT_EQ(Draw(5, 1, mode([](TXGraphic& g) {
                       g.SetBackColor(Qt::white);
                       g.DrawRect({0, 0, 4, 4});
                   })),
              "rrrrr\nr...r\nr...r\nr...r\nrrrrr\n");
    EXPECT_EQ(Draw(4, 1, mode([](TXGraphic& g) { g.DrawLine(0, 0, 3, 3); })), "r...\n.r..\n..r.\n...r\n");
    // The two modes have separate colours. Nothing is painted before a colour is set.
    EXPECT_EQ(Draw(2, 1,
                   [](TXGraphic& g) {
                       g.SetGdiPlus(true);
                       g.FillRect({0, 0, 2, 2});
                   }),
              "..\n..\n");
}

TEST(XGraphicTest, OnPaperLightPensTurnDark) {
    EXPECT_EQ(Draw(2, 1,
                   [](TXGraphic& g) {
                       g.InvertLight = true;
                       g.SetPenColor(Qt::white);
                       g.DrawLine(0, 0, 2, 0);
                       g.SetPenColor(Qt::red);
                       g.DrawLine(0, 1, 2, 1);
                   }),
              "..\nrr\n");
}

TEST(XGraphicTest, HairlinesAreWholePixelsAsThickAsTheScaleSays) {
    for (const double ratio : {1.0, 1.25, 1.5, 2.0, 3.0}) {
        const QString picture = QString::fromStdString(Draw(12, ratio, [](TXGraphic& g) {
            g.SetBackColor(Qt::white);
            g.DrawRect({1, 1, 9, 9});
            g.DrawLine(4.3, 0, 4.3, 12);
        }));
        EXPECT_FALSE(picture.contains(u'?')) << ratio;
        const QString row = picture.split(u'\n')[int(5 * ratio)];
        EXPECT_EQ(row.count(u'r'), 3 * int(ratio)) << ratio << " " << row.toStdString();
    }
    EXPECT_EQ(Draw(2, 2, [](TXGraphic& g) { g.DrawLine(0.5, 0, 0.5, 2); }), ".rr.\n.rr.\n.rr.\n.rr.\n");
    // At 200 %, each picture is the one at 100 % with every pixel as four.
    const std::function<void(TXGraphic&)> shapes[] = {
        [](TXGraphic& g) {
            g.DrawFrame({1, 1, 5, 5});
        },
        [](TXGraphic& g) { g.DrawLine(6, 2, 1, 2); },
        [](TXGraphic& g) { g.DrawLine(2, 6, 2, 1); },
        [](TXGraphic& g) {
            g.SetDotted(true);
            g.DrawLine(0, 2, 8, 2);
        },
        [](TXGraphic& g) {
            const QPointF corner[] = {{1, 1}, {1, 5}, {6, 5}};
            g.DrawPolyline(corner);
        },
    };
    for (size_t shape = 0; shape < std::size(shapes); ++shape)
        for (const bool isGdiPlus : {false, true}) {
            if (shape == 4 && !isGdiPlus) continue;  // this line ends in the middle of a thick pixel
            const auto draw = [&](TXGraphic& g) {
                g.SetGdiPlus(isGdiPlus);
                g.SetPenColor(Qt::red);
                shapes[shape](g);
            };
            const std::string small = Draw(8, 1, draw), large = Draw(8, 2, draw);
            for (int y = 0; y < 16; ++y)
                for (int x = 0; x < 16; ++x)
                    ASSERT_EQ(large[size_t(y * 17 + x)], small[size_t(y / 2 * 9 + x / 2)])
                        << "shape " << shape << (isGdiPlus ? " GDI+" : "") << "\n"
                        << small << "\n"
                        << large;
        }
    EXPECT_EQ(Draw(3, 1,
                   [](TXGraphic& g) {
                       g.FillRect({0.5, 0, 1, 1}, Qt::white);
                       g.FillRect({1.5, 2, 1, 1}, Qt::white);
                   }),
              "ww.\n...\n..."
              "\n")
        << "0.5 rounds to 0, 1.5 and 2.5 to 2";
}

TEST(XGraphicTest, NeighbouringFillsNeitherGapNorOverlapAtOddScales) {
    for (const double ratio : {1.25, 1.5, 1.75}) {
        const QString picture = QString::fromStdString(Draw(16, ratio, [](TXGraphic& g) {
            for (int x = 0; x < 16; ++x) {
                for (int y = 0; y < 16; ++y)
                    g.FillRect({double(x), double(y), 1, 1});
            }
        }));
        EXPECT_FALSE(picture.contains(u'.') || picture.contains(u'?')) << ratio;
    }
}

TEST(TextFontTest, MeasuresWhatItDraws) {
    const QFont font(QStringLiteral("Noto Sans CJK SC"), 9);
    const auto prepared = TTextFont::Get(font);
    for (const QString& text :
         {QStringLiteral("1234.56"), QStringLiteral("▲0.35%"), QStringLiteral("螺纹钢2510"),
          QStringLiteral("Wheat AV To"), QStringLiteral("12.3万")}) {
        for (const double ratio : {1.0, 2.0}) {
            QImage image(int(200 * ratio), int(40 * ratio), QImage::Format_RGB32);
            image.setDevicePixelRatio(ratio);
            image.fill(Qt::black);
            {
                QPainter painter(&image);
                prepared->Draw(painter, 10, 5, text, Qt::white);
            }
            QRect ink;
            for (int y = 0; y < image.height(); ++y) {
                for (int x = 0; x < image.width(); ++x) {
                    if (image.pixel(x, y) & 0xFFFFFF) ink |= QRect(x, y, 1, 1);
                }
            }
            const QRect box(int(9 * ratio), int(5 * ratio), int((prepared->Width(text) + 2) * ratio),
                            int(prepared->Height() * ratio));
            EXPECT_TRUE(box.contains(ink)) << text.toStdString() << " at " << ratio;
            EXPECT_GT(ink.width(), prepared->Width(text) * ratio * 0.7) << text.toStdString();
        }
        EXPECT_NEAR(prepared->Width(text), QFontMetricsF(font).horizontalAdvance(text),
                    0.5 * double(text.size()))
            << text.toStdString();
    }
}

TEST(TextFontTest, CutsBetweenWholeCharacters) {
    const auto font = TTextFont::Get(QFont(QStringLiteral("Noto Sans CJK SC"), 9));
    const QString text = QStringLiteral("豆粕𠀀é1");
    QStringList parts;
    for (int width = 0; width <= font->Width(text); ++width) {
        const QString part = font->CutToWidth(text, width);
        EXPECT_LE(font->Width(part), width);
        if (parts.isEmpty() || parts.last() != part) parts.append(part);
    }
    EXPECT_EQ(parts, QStringList({QString(), QStringLiteral("豆"), QStringLiteral("豆粕"),
                                  QStringLiteral("豆粕𠀀"), QStringLiteral("豆粕𠀀é"), text}));
}

TEST(TextFontTest, LeavesOutWholeCharactersWithASign) {
    const auto font = TTextFont::Get(QFont(QStringLiteral("Noto Sans CJK SC"), 9));
    const QString price = QStringLiteral("11436.51");
    const int width = font->Width(QStringLiteral("…436.51"));
    EXPECT_EQ(font->Elided(price, width, Qt::ElideLeft), QStringLiteral("…436.51"));
    EXPECT_EQ(font->Elided(price, width, Qt::ElideRight), QStringLiteral("11436.…"));
    EXPECT_EQ(font->Elided(price, font->Width(price), Qt::ElideLeft), price);
    EXPECT_EQ(font->Elided(price, 3, Qt::ElideMiddle), QString());
}

TEST(TextFontTest, ReplacesAMissingFamilyWithoutTouchingTheCallersFont) {
    const QFont font(QStringLiteral("No Such Family"), 9);
    EXPECT_NE(TTextFont::Get(font)->Font().family(), font.family());
    EXPECT_EQ(font.family(), QStringLiteral("No Such Family"));
}
