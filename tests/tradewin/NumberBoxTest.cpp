// Tests of typing prices and offsets.

#include <gtest/gtest.h>

#include <QTest>

#include "tradedesk/NumberBox.h"

TEST(NumberBoxTest, ReadsTheNumberThatIsMeant) {
    const struct {
        const char* Typed;
        int Value;  // 0 if it isn't a valid number
    } cases[] = {{"+1", 1}, {"-2", -2}, {"1,23", 0}, {"+-3", 0}, {"1.5", 0}, {"1e3", 0}};
    for (const auto& [typed, value] : cases) {
        tradedesk::TNumberBox offset(0);
        offset.selectAll();
        QTest::keyClicks(&offset, QLatin1String(typed));
        EXPECT_EQ(offset.value(), value) << typed;
    }
}
