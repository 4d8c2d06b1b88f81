#include <gtest/gtest.h>

#include "pages/TestPanel.h"

TEST(TestPanel, KeepsItsColourInThePageFile) {
    QDomDocument document;
    QDomElement node = document.createElement(QStringLiteral("TTestPanel"));
    node.setAttribute(QStringLiteral("Color"), 255);
    pages::TTestPanel panel;
    panel.Read(node);
    EXPECT_EQ(panel.GetColor(), QColor(Qt::red));
    EXPECT_EQ(panel.grab().toImage().pixelColor(panel.width() - 1, panel.height() - 1), QColor(Qt::red));

    QDomElement written = document.createElement(QStringLiteral("TTestPanel"));
    panel.Write(written);
    EXPECT_EQ(written.attribute(QStringLiteral("Color")), u"255");
}
