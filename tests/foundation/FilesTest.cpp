#include "foundation/Files.h"

#include <gtest/gtest.h>

TEST(Files, NamesFromOutsideStayInTheirFolder) {
    const struct {
        const char *Text, *Name;
    } cases[] = {
        {"cu03", "cu03"},        {"0101", "0101"}, {"铜 03-A_1.b", "铜 03-A_1.b"}, {"../x", "%2E%2E%2Fx"},
        {"a\\b:c", "a%5Cb%3Ac"}, {".", "%2E"},     {"a%2Fb", "a%252Fb"},           {"", "%00"},
    };
    for (const auto& item : cases)
        EXPECT_EQ(foundation::SafeFileName(QString::fromUtf8(item.Text)).toStdString(), item.Name);
}
