#include "ScriptFixture.h"

namespace script {

TEST(Language, ExpressionsFollowPascal) {
    const struct {
        const char* Expression;
        TValue Expected;
    } cases[] = {
        {"2 + 3 * 4", 14},
        {"(2 + 3) * 4", 20},
        {"7 / 2", 3.5},
        {"7 div 2 + 7 mod 4", 6},
        {"-7 div 2", -3},
        {"-2 * -3", 6},
        {"1 + 2 > 2 and 1", true},  // (1 + 2) > (2 and 1)
        {"not true or true", true},
        {"6 and 3 or 8", 10},
        {"5 xor 1", 4},
        {"1 shl 4 shr 2", 4},
        {"-1 shr 28", 15},
        {"$FF + 1.5e1", 270.0},
        {"2147483647 + 1", qint64(2147483648)},
        {"9223372036854775807 + 1", 9223372036854775808.0},
        {"'ma' + 'x'", QStringLiteral("max")},
        {"'it''s'", QStringLiteral("it's")},
        {"'10' * 2", 20.0},
        {"3 > 2", true},
        {"2 > 3", false},
        {"'ab' < 'b'", true},
        {"true + 1", 0},  // true counts as -1
        {"3 in [1, 3..5]", true},
        {"6 in [1, 3..5]", false},
        {"1 / 0", std::numeric_limits<double>::infinity()},
        {"nothing + 1", TValue()},
        {"1 = nothing", TValue()},
        {"abs", QStringLiteral("1:11 Abs 的参数个数不对")},
        {"pi() > 3", true},
        {"text[2]", QChar(u'b')},
    };
    const TVariables variables{{QStringLiteral("nothing"), {}},
                               {QStringLiteral("text"), QStringLiteral("abc")}};
    for (const auto& [expression, expected] : cases)
        EXPECT_EQ(Evaluate(QString::fromLatin1(expression), variables), expected) << expression;
}

TEST(Language, StatementsOfFormulas) {
    const struct {
        const char* Statements;
        TValue Expected;
    } cases[] = {
        {"if 1 > 2 then result := 1 else result := 2", 2},
        {"n := 0; while n < 5 do begin n := n + 1; if n = 3 then break end; result := n", 3},
        {"n := 0; repeat n := n + 1 until n >= 4; result := n", 4},
        {"result := 0; for n := 1 to 4 do result := result + n", 10},
        {"result := 0; for n := 4 downto 3 do begin if n = 4 then continue; result := n end", 3},
        {"for n := 2 to 1 do result := 1", TValue()},
        {"case 3 of 1, 2: result := 1; 3..4: result := 2; else result := 3 end", 2},
        {"case 9 of 1: result := 1 else result := 3; end", 3},
        {"result := x; result[1] := 7; result := result[1] + x[1]", 9.0},
        {"result := 1; exit; result := 2", 1},
        {"(* a *) result := { b } 1; // c", TValue()},  // the comment contains the end of the program
        {"try result := x[9] except result := 5 end", 5},
        {"result := 'abc'; try result[1] := 'xy' except end", QStringLiteral("abc")},
    };
    const TVariables variables{{QStringLiteral("n"), {}}, {QStringLiteral("x"), TSeries{1, 2, 3}}};
    for (const auto& [statements, expected] : cases) {
        const TValue result = RunStatements(QString::fromLatin1(statements), variables);
        if (QLatin1StringView(statements).endsWith(QLatin1StringView("// c")))
            EXPECT_TRUE(result.ToText().contains(QStringLiteral("缺少 end")));
        else
            EXPECT_EQ(result, expected) << statements;
    }
}

TEST(Language, ErrorsNameTheirPlace) {
    const struct {
        const char* Statements;
        const char* Expected;  // the beginning of "line:column message"
    } cases[] = {
        {"result := x div 2", "1:13 Incompatible types"},
        {"result := x in [1]", "1:13 Incompatible types"},
        {"result := 1;\r\n result := y", "2:"},
        {"result := (1 + 2;", "1:17 "},
        {"result := 1 +* 2", "1:14 "},
        {"result := 5 @ 3", "1:13 "},
        {"result := 'abc", "1:11 "},
        {"pi := 3", "1:"},
        {"break", "1:1 "},
        {"result := 2 div x", "1:13 "},            // invalid operation, found at run time
        {"result := x mod 2", "1:13 "},            // the same
        {"if x > 0 then result := 1", "1:6 "},     // a series can't be a condition
        {"result := 1 + 'a'", "1:13 "},            // no conversion from text to number
        {"result := 1; result := x[3]", "1:25 "},  // invalid index
        {"result := 1 div 0", "1:13 "},
        {"result := empty + 1", "1:17 "},
    };
    const TVariables variables{{QStringLiteral("x"), TSeries{1, 2, 3}}, {QStringLiteral("empty"), TSeries()}};
    for (const auto& [statements, expected] : cases) {
        const TValue result = RunStatements(QString::fromLatin1(statements), variables);
        EXPECT_TRUE(result.IsText() && result.ToText().startsWith(QString::fromLatin1(expected)))
            << statements << " -> " << ::testing::PrintToString(result);
    }
}

TEST(Language, SeriesOperatorsWorkBarByBar) {
    const double inf = std::numeric_limits<double>::infinity();
    const struct {
        const char* Expression;
        TSeries A;
        TSeries B;
        TSeries Expected;
    } cases[] = {
        {"a + 1", {10, NV, 12}, {}, {11, NV, 13}},
        {"a + b", {1, 2, 3}, {10, 20}, {11, 22}},
        {"b + a", {1, 2, 3}, {10, 20}, {11, 22}},
        {"a / b", {4, 6, inf}, {2, 0, 2}, {2, NV, inf}},
        {"1 / a", {4, 0}, {}, {0.25, NV}},
        {"a > 2", {1, 5, NV}, {}, {0, 1, NV}},
        {"2 <= a", {1, 2, NV}, {}, {0, 1, NV}},
        {"a = b", {NV, 1, 2}, {NV, 1, 3}, {1, 1, 0}},
        {"a <> 2147483647", {NV, 1}, {}, {0, 1}},
        {"a + 2147483647", {1, 2}, {}, {NV, NV}},
        {"(a > 0) and (b > 0)", {1, 1, -1, NV}, {1, 0, 1, 1}, {1, 0, 0, NV}},
        {"a and b", {-1, 2}, {1, 0.5}, {0, 1}},
        {"a or b", {-1, 0, NV}, {1, 0, 1}, {1, 0, NV}},
        {"not a", {2, 0, -3, NV}, {}, {0, 1, 1, NV}},
        {"-a", {1, NV}, {}, {-1, NV}},
        {"a * true", {3, 4}, {}, {3, 4}},
        {"a + a * b - a", {1, 2}, {3, 4}, {3, 8}},
    };
    for (const auto& [expression, a, b, expected] : cases) {
        const TVariables variables{{QStringLiteral("a"), a}, {QStringLiteral("b"), b}};
        EXPECT_EQ(Evaluate(QString::fromLatin1(expression), variables), TValue(expected)) << expression;
    }
    // NaN counts as a missing value.
    const TValue sum = Evaluate(QStringLiteral("a + 1"), {{QStringLiteral("a"), TSeries{std::nan("")}}});
    EXPECT_EQ(sum, TValue(TSeries{NV}));
}

TEST(Language, AssignedSeriesAreIndependent) {
    const TVariables variables{{QStringLiteral("x"), TSeries{1, NV}}, {QStringLiteral("y"), {}}};
    EXPECT_EQ(RunStatements(QStringLiteral("y := x; y[0] := 5; result := x"), variables),
              TValue(TSeries{1, NV}));
    EXPECT_EQ(RunStatements(QStringLiteral("y := x; x := x + 1; result := y"), variables),
              TValue(TSeries{1, NV}));
    EXPECT_EQ(RunStatements(QStringLiteral("x := x + 1; result := x"), variables), TValue(TSeries{2, NV}));
}

TEST(MathFunctions, TakeNumbersAndSeries) {
    const double inf = std::numeric_limits<double>::infinity();
    const struct {
        const char* Expression;
        TValue Expected;
    } cases[] = {
        {"arcsin(x)", TSeries{0.523598776, NV, NV}},
        {"arcsin(2)", 2147483647},
        {"arccos(-1.5)", 2147483647},
        {"arcsin(1)", M_PI / 2},
        {"arctanh(t)", TSeries{0.549306144, inf, -inf, NV}},
        {"abs(2147483647)", 2147483647.0},
        {"abs(-t)", TSeries{0.5, 1, 1, 3}},
        {"sin(nothing)", TValue()},
        {"round(2.5) + round(3.5)", 6},
        {"int(-2.7)", -2.0},
        {"frac(-2.75)", -0.75},
        {"trunc(-2.7)", -2},
        {"arcsec(0)", inf},
        {"arccsc(0)", inf},
        {"exp(0)", 1.0},
        {"cot(1) * tan(1)", 1.0},
    };
    const TVariables variables{{QStringLiteral("x"), TSeries{0.5, 2, NV}},
                               {QStringLiteral("t"), TSeries{0.5, 1, -1, 3}},
                               {QStringLiteral("nothing"), {}}};
    for (const auto& [expression, expected] : cases) {
        const TValue result = Evaluate(QString::fromLatin1(expression), variables);
        if (result.IsDouble() && expected.IsDouble()) {
            EXPECT_DOUBLE_EQ(result.ToDouble(), expected.ToDouble()) << expression;
        } else if (result.IsSeries() && expected.IsSeries()) {
            for (qsizetype i = 0; i < expected.Series().Size(); ++i)
                if (std::isfinite(expected.Series()[i]))
                    EXPECT_NEAR(result.Series()[i], expected.Series()[i], 1e-8) << expression;
                else
                    EXPECT_EQ(result.Series()[i], expected.Series()[i]) << expression;
        } else {
            EXPECT_EQ(result, expected) << expression;
        }
    }
    EXPECT_TRUE(
        std::isnan(Evaluate(QStringLiteral("sqrt(x)"), {{QStringLiteral("x"), TSeries{-1}}}).Series()[0]));
    EXPECT_TRUE(Evaluate(QStringLiteral("round(x)"), variables).IsText()) << "a conversion error";
}

}  // namespace script
