#include "FormulaFixture.h"

namespace formula {

TEST(LineLook, ChangesOneAttributeAndNothingElse) {
    const QString text = QStringLiteral(
        "// own averages; do not touch\r\n"
        "N2:=N*2;\r\n"
        "Fast : MA(Close,N),ColorStick , pensize2 { two } ;\r\n"
        "MA5:ma(close,5) , maname; PartLine(c>o,c,clred);\r\n"
        "DrawLine(ma(c,N2), 'm10', clRed, 1, LINE);\r\n"
        "DrawKLine('k', KLINE)");
    const TFormula formula(text, {QStringLiteral("n=5")});
    ASSERT_TRUE(formula.IsCompiled) << formula.GetErrorText().toStdString();
    const struct {
        const char* Line;
        TLineLook Before, After;
        const char *Old, *New;
    } cases[]{
        {"fast", {-1, 3, 2}, {255, 3, 2}, "pensize2 {", "pensize2, color0000FF {"},
        {"fast", {-1, 3, 2}, {-1, 3, 4}, "pensize2", "pensize4"},
        {"fast", {-1, 3, 2}, {-1, 204, 2}, "ColorStick , pensize2", "linestick , pensize2, doubley"},
        {"ma5", {-1, 1, 1}, {0x00FF00, 1, 3}, " , maname", " , maname, color00FF00, pensize3"},
        {"ma5", {-1, 1, 1}, {-1, 1, 1}, "", ""},
        {"m10", {255, 1, 1}, {0xFF0000, 5, 2}, "clRed, 1, LINE", "$ff0000, 2, DASHED"},
        {"k", {0, 7, 10}, {0, 8, 10}, "KLINE)", "USAKLINE)"},
    };
    for (const auto& [line, before, after, oldText, newText] : cases) {
        const QString changed =
            ChangeLooks(text, formula.GetLookPlaces(), {{QString::fromLatin1(line), before, after}});
        QString expected = text;
        if (*oldText) expected.replace(QString::fromLatin1(oldText), QString::fromLatin1(newText));
        EXPECT_EQ(changed, expected) << line;
        const TFormula again(changed, {QStringLiteral("n=5")});
        EXPECT_TRUE(again.IsCompiled) << changed.toStdString();
    }
}

}  // namespace formula
