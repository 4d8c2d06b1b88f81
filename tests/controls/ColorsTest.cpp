#include <gtest/gtest.h>

#include "controls/Colors.h"

namespace controls {
namespace {

TEST(ColorsTest, ASettingThatIsNoColourChangesNothing) {
    const QColor present(1, 2, 3);
    const std::pair<const char16_t*, QColor> cases[] = {{u"255", Qt::red},
                                                        {u" 16711680 ", Qt::blue},
                                                        {u"-1", Qt::white},
                                                        {u"-16777211", systemcolor::Window},
                                                        {u"", present},
                                                        {u"clRed", present},
                                                        {u"0x10", present},
                                                        {u"99999999999", present},
                                                        {u"4278190085", systemcolor::Window}};
    for (const auto& [text, color] : cases)
        EXPECT_EQ(ColorFromText(QString::fromUtf16(text), present), color)
            << QString::fromUtf16(text).toStdString();
}

}  // namespace
}  // namespace controls
