#include "foundation/QuickLabelTexts.h"

#include "platform/Paths.h"

#include <gtest/gtest.h>

#include <QStringList>
#include <QTemporaryDir>

using namespace foundation;

TEST(QuickLabelTexts, ComeFromTheFile) {
    const QTemporaryDir folder;
    const QString path = folder.filePath(QStringLiteral("QuickLabel.xml"));
    EXPECT_EQ(LoadQuickLabelTexts(path).CaptionFont, QString());
    ASSERT_TRUE(platform::WriteFileSafely(
        path, "<Root><const><KX>K</KX><PriceTitleName>a,\"b c\",d e,,f</PriceTitleName></const></Root>"));
    const TQuickLabelTexts texts = LoadQuickLabelTexts(path);
    EXPECT_EQ(texts.Texts.value(QStringLiteral("KX")), QStringLiteral("K"));
    EXPECT_EQ(texts.ValueFont, QStringLiteral("Arial"));
    const QStringList names(texts.TitleNames.begin(), texts.TitleNames.begin() + 7);
    EXPECT_EQ(names.join(u'|'), QStringLiteral("a|b c|d|e||f|"));
    ASSERT_TRUE(platform::WriteFileSafely(
        path, "<Root><const><PriceTitleName>" + QByteArray(999, ',') + "</PriceTitleName></const></Root>"));
    EXPECT_EQ(LoadQuickLabelTexts(path).TitleNames.back(), QString()) << "more names than there are titles";
}
