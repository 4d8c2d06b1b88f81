#include "FormulaFixture.h"

namespace formula {

namespace {

/// Evaluates "r: expression" with the series x, y and z.
TValue Calculate(const QString& expression, const TSeries& x, const TSeries& y = {}, const TSeries& z = {}) {
    TFormula formula(QStringLiteral("r:") + expression, {},
                     {QStringLiteral("x"), QStringLiteral("y"), QStringLiteral("z")});
    if (!formula.IsCompiled) return formula.GetErrorText();
    if (!x.IsEmpty()) formula.SetInputArray(QStringLiteral("x"), x);
    if (!y.IsEmpty()) formula.SetInputArray(QStringLiteral("y"), y);
    if (!z.IsEmpty()) formula.SetInputArray(QStringLiteral("z"), z);
    if (!formula.Execute()) return QStringLiteral("error at ") + formula.GetErrorPos();
    return formula.Output(QStringLiteral("r"));
}

struct TCase {
    const char* Expression;
    TSeries X;
    TValue Expected;
    TSeries Y = {};
};

void Check(std::span<const TCase> cases) {
    for (const TCase& test : cases) {
        const TValue result = Calculate(QString::fromLatin1(test.Expression), test.X, test.Y);
        if (result.IsSeries() && test.Expected.IsSeries())
            EXPECT_TRUE(IsNear(result.Series(), test.Expected.Series())) << test.Expression;
        else
            EXPECT_EQ(result, test.Expected) << test.Expression;
    }
}

}  // namespace

TEST(SeriesFunctions, Averages) {
    const TSeries four{1, 2, 3, 4};
    Check(std::array<TCase, 33>{{
        {"ma(x,2)", four, TSeries{NV, 1.5, 2.5, 3.5}},
        {"ma(x,1.5)", four, TSeries{NV, 1.5, 2.5, 3.5}},  // 1.5 is rounded to 2
        {"ma(x,0)", four, {}},
        {"ma(x,5)", four, {}},
        {"ma(nothing,2)", four, QStringLiteral("未定义的名称 nothing")},
        {"ma(y,2)", four, {}},
        {"ma(5,2)", four, QStringLiteral("error at 1:3")},
        {"ma(x,2)", {1, NV, 3, 4}, TSeries{NV, NV, NV, 3.5}},
        {"ma(x,4)", {1, NV, 3, 4, 5, 6, 7}, TSeries{NV, NV, NV, NV, NV, 4.5, 5.5}},
        {"sum(x,0)", {1, 2, NV, 4, 5}, TSeries{1, 3, 0, 4, 9}},
        {"sum(x,2)", four, TSeries{NV, 3, 5, 7}},
        {"wma(x,3)", {1, 2, 3}, TSeries{NV, NV, 14.0 / 6}},
        {"hhv(x,2)", {3, 1, 2, 5}, TSeries{NV, 3, 2, 5}},
        {"llv(x,2)", {3, 1, 2, 5}, TSeries{NV, 1, 1, 2}},
        {"hhv(x,7)", {1, 2, 3, 4, 5}, TSeries(5, NV)},
        {"hhvbars(x,3)", {3, 1, 3, 2, 1, 0}, TSeries{NV, NV, 0, 1, 2, 2}},
        {"llvbars(x,3)", {3, 1, 3, 2, 1, 0}, TSeries{NV, NV, 1, 2, 0, 0}},
        {"sma(x,3,1)", {NV, 10, 20}, TSeries{NV, 10, 40.0 / 3}},
        {"sma(x,1,2)", four, {}},
        {"ema(x,1)", {NV, 5, 7.1, 3}, TSeries{NV, 5, 7.1, 3}},
        {"ema(x,0)", four, {}},
        {"dma(x,0.5)", {NV, 4, 8, NV, 10}, TSeries{NV, 4, 6, NV, 8}},
        {"dma(x,1)", four, {}},
        {"dma(x,y)", four, TSeries{1, 1.5, NV, 3.375}, {0.5, 0.5, 2, 0.75}},
        {"std(x,3)", {2, 2, 2, 5}, TSeries{NV, NV, 0, std::sqrt(3.0)}},
        {"varp(x,1)", four, TSeries(4, 0.0)},
        {"std(x,1)", four, {}},
        {"devsq(x,2)", {1, 3, 3}, TSeries{NV, 2, 0}},
        {"avedev(x,2)", {1, 3, 3}, TSeries{NV, 1, 0}},
        {"forcast(x,4)", four, TSeries{NV, NV, NV, 4}},
        {"slope(x,4)", four, TSeries{NV, NV, NV, 1}},
        {"cov(x,y,2)", four, TSeries{NV, 0.5, -0.5, 4}, {1, 3, 1}},
        {"sumbars(x,4)", {1, 2, 2, 9}, TSeries{NV, NV, 2, 1}},
    }});
}

TEST(SeriesFunctions, ReferencesAndConditions) {
    const TSeries four{1, 2, 3, 4};
    Check(std::array<TCase, 51>{{
        {"ref(x,1)", {1, NV, 3, 4}, TSeries{NV, 1, NV, 3}},
        {"ref(x,0)", four, {}},
        {"ref(x,4)", four, TSeries(4, NV)},
        {"ref(x,y)", four, TSeries{NV, NV, 1, 2}, {1, 1, 1, 2}},
        {"tsl(x,1)", four, TSeries{NV, 1, 2, 3}},
        {"tsl(x,-1)", four, TSeries{2, 3, 4, NV}},
        {"tsl(x,9)", four, four},
        {"tsl(x,4)", four, TSeries(4, NV)},
        {"tsl(x,-9)", four, TSeries(4, NV)},
        {"range(x,1)", {2, 0, NV}, TSeries{0.5, -Infinity, NV}},
        {"range(2,1)", four, {}},
        {"between(x,3,2)", {1, 2, 3, 4, NV}, TSeries{0, 1, 1, 0, NV}},
        {"between(5,3,2)", four, QStringLiteral("error at 1:3")},
        {"cross(x,2)", {1, 3}, TSeries{NV, 1}},
        {"cross(x,y)", {2, 3}, TSeries{NV, 1}, {2, 2}},
        {"cross(x,y)", {3, 3}, TSeries{NV, 0}, {2, 2}},
        {"cross(2,x)", {3, 1, NV, 1}, TSeries{NV, 1, NV, NV}},
        {"longcross(x,y,2)", {1, 1, 3}, TSeries{NV, NV, 1}, {2, 2, 2}},
        {"longcross(x,y,2)", {1, 1, 3, 3}, TSeries{NV, NV, NV, 1}, {NV, 2, 2, 2}},
        {"longcross(1,2,2)", four, 0},
        {"every(x,2)", {1, 2, 0.5}, TSeries{NV, 1, 0}},
        {"every(x,3)", {NV, 0, 1}, TSeries{NV, NV, 0}},
        {"every(x,3)", {0, NV, 1}, TSeries{NV, NV, 1}},
        {"every(x,0)", {0, NV, 1}, TSeries{1, 1, 1}},
        {"exist(x,2)", {0, 0.5, 1}, TSeries{NV, 0, 1}},
        {"exist(x,3)", {1, NV, 0}, TSeries{NV, NV, 0}},
        {"exist(x,0)", {1, 1, 1}, TSeries{0, 0, 0}},
        {"ifthen(x,10,20)", {1, 0.5, NV}, TSeries{10, 20, NV}},
        {"ifthen(x,y,0)", {1, 0, 1}, TSeries{5, 0, NV}, {5, 6, NV}},
        {"ifthen(1,2,3)", four, {}},
        {"max(2.6,1)", four, 2.6},
        {"max(2,1)", four, 2},
        {"x*min(0.2,1)", {5, 10}, TSeries{1, 2}},
        {"max(x,3)", {1, 5}, TSeries{3, 5}},
        {"min(3,x)", {1, 5, NV}, TSeries{1, 3, NV}},
        {"max(x,y)", {1, 5, 7}, TSeries{2, 5, 7}, {2, 2}},
        {"count(x,3)", {1, 0, 2, 3}, TSeries{NV, NV, 2, 2}},
        {"count(x,y)", {1, 0, NV, 3, 4}, TSeries{NV, 1, NV, NV, 2}, {9, 9, 9, 9, 2}},
        {"count(x,0)", four, {}},
        {"filter(x,2)", {1, 0, 0, 1, 1}, TSeries{0, 0, 0, 1, 1}},
        {"backset(x,3)", {5, 6, 7, 8, 9}, TSeries{5, 6, 1, 8, 1}},
        {"backset(x,9)", {5, 6}, TSeries{5, 1}},
        {"barslast(x)", {1, 0, 0}, TSeries{1, 2, 3}},
        {"barslast(x)", {0, NV, 0}, TSeries{NV, 1, 2}},
        {"ceiling(x)", {1.2, -1.2, NV}, TSeries{2, -1, NV}},
        {"ceiling(1.2)", four, 2},
        {"abs(x)>1 and x<0", {-2, 2}, TSeries{0, 0}},  // (abs(x) > (1 and x)) < 0
        {"(abs(x)>1) and (x<0)", {-2, 2}, TSeries{1, 0}},
        {"(x>1) and (1=1)", {1, 2}, TSeries{0, 1}},  // a single True is 1 beside a series
        {"max(x,1=1)", {0, 2}, TSeries{1, 2}},
        {"x+1", {}, TValue()},
    }});
}

TEST(SeriesFunctions, DatesAndTheLastBar) {
    TFormula formula(QStringLiteral("y:year; m:month(); d:day; last:islastbar;"));
    // 2024-02-29 10:15 and 23:59:59, 2024-03-01 0:00
    const double noon = 3918190500;
    formula.SetInputArray(QStringLiteral("time"), TSeries{noon, noon + 49499, noon + 49500, NV});
    formula.SetInputArray(QStringLiteral("c"), TSeries{1, 2, 3});
    ASSERT_TRUE(formula.Execute());
    EXPECT_TRUE(IsNear(formula.Bars(QStringLiteral("y")), {2024, 2024, 2024, NV}));
    EXPECT_TRUE(IsNear(formula.Bars(QStringLiteral("m")), {2, 2, 3, NV}));
    EXPECT_TRUE(IsNear(formula.Bars(QStringLiteral("d")), {29, 29, 1, NV}));
    EXPECT_TRUE(IsNear(formula.Bars(QStringLiteral("last")), {0, 0, 1}));
}

}  // namespace formula
