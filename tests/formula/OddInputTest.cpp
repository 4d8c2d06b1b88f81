#include "FormulaFixture.h"

#include "support/RandomText.h"

#include <thread>

namespace formula {

namespace {

constexpr const char* Functions[]{
    "tsl",    "ma",      "sum",     "dma", "ema",   "devsq",   "forcast", "slope", "stdp",    "varex",
    "std",    "varp",    "avedev",  "hhv", "llv",   "sumbars", "wma",     "every", "exist",   "count",
    "filter", "hhvbars", "llvbars", "ref", "range", "cross",   "max",     "min",   "backset",
};
constexpr const char* ThreeArguments[]{"sma", "between", "longcross", "ifthen", "cov", "sar"};
constexpr const char* OneArgument[]{"barslast", "ceiling", "abs", "sqrt", "ln", "arcsin", "exp", "-", "not "};
constexpr const char* Leaves[]{"c",     "o",          "h",    "x", "y",  "time",    "islastbar",
                               "year",  "0",          "1",    "3", "-2", "1000000", "0.5",
                               "1e300", "2147483647", "true", "n", "vol"};
constexpr const char* Counts[]{"0", "1", "2", "3", "7", "30", "300", "-1", "2.5", "n", "c", "1e300", "x"};
constexpr const char* Operators[]{"+", "-", "*", "/", ">", "<", "=", "<>", ">=", " and ", " or ", " mod "};

QString Expression(test::TRandomText& random, int depth) {
    const auto inner = [&] { return Expression(random, depth - 1); };
    if (depth == 0) return QString::fromLatin1(random.OneOf(Leaves));
    switch (random.Number(6)) {
        case 0:
            return QString::fromLatin1(random.OneOf(OneArgument)) + u'(' + inner() + u')';
        case 1:
            return QStringLiteral("%1(%2,%3,%4)")
                .arg(QLatin1StringView(random.OneOf(ThreeArguments)), inner(), inner(), inner());
        case 2:
            return u'(' + inner() + QString::fromLatin1(random.OneOf(Operators)) + inner() + u')';
        case 3:
            return QString::fromLatin1(random.OneOf(Leaves));
        default:
            return QStringLiteral("%1(%2,%3)")
                .arg(QLatin1StringView(random.OneOf(Functions)), inner(),
                     QLatin1StringView(random.OneOf(Counts)));
    }
}

const std::vector<TValue> OddSeries{
    {},
    TSeries(),
    TSeries{5},
    TSeries(40, NV),
    TSeries(40, Infinity),
    TSeries(40, std::nan("")),
    TSeries{1, 2, NV, -Infinity, 5, 0, 0, Infinity, 1e308, -1e308, 3, 3, 3, std::nan(""), 7, -7, 3918190500,
            1},
    TSeries(1000, 0.1),
};

}  // namespace

TEST(OddInput, GeneratedFormulasRunOverOddSeries) {
    test::TRandomText random(5);
    int runs = 0;
    for (int round = 0; round < test::FuzzRounds(3000); ++round) {
        const QString text = QStringLiteral("x:=%1; y:%2,color%3; stickline(%4,%5,y,1,0,0); drawicon(x,y,1);")
                                 .arg(Expression(random, 2), Expression(random, 3))
                                 .arg(random.Number(99))
                                 .arg(Expression(random, 1), Expression(random, 1));
        TFormula formula(text, {QStringLiteral("n=3")});
        if (!formula.IsCompiled) continue;
        for (const char* input : {"c", "o", "h", "l", "time", "vol"})
            formula.SetInputArray(QString::fromLatin1(input),
                                  OddSeries[size_t(random.Number(int(OddSeries.size())))],
                                  random.Number(4) == 0);
        for (int i = 0; i < 2; ++i)
            runs += formula.Execute();
        for (int i = 0; i < formula.GetOutputCount(); ++i)
            formula.GetOutputLine(i)->GetValueAt(3);
    }
    EXPECT_GT(runs, 500) << "most generated formulas should be good ones";
}

TEST(OddInput, AnyTextIsAnErrorOrAFormula) {
    constexpr char16_t text[] =
        u"DIF:EMA(C,N)-EMA(C,26),COLORff0000; {x} M:MA(DIF,9),LINESTICK,PENSIZE2,MANAME; I:=0; // n\r\n"
        u"STICKLINE(DIF>M,0,DIF,1,0,255),COLOR10; DRAWTEXT(CROSS(DIF,M),L,'a:b;',255,1); "
        u"DRAWLINE(C,'z',clred,1,LINE);"
        u"WHILE I<3 DO BEGIN I:=I+1; END; IF N>3 THEN DIF:=C; (* ; *) K:REF(C,1)[2]";
    test::TRandomText random(6);
    for (int round = 0; round < test::FuzzRounds(3000); ++round) {
        const QString damaged = random.Damaged(QString::fromUtf16(text));
        TFormula formula(damaged, {QStringLiteral("N=3")});
        EXPECT_NE(formula.IsCompiled, !formula.GetErrorText().isEmpty()) << damaged.toStdString();
        if (!formula.IsCompiled) continue;
        formula.SetInputArray(QStringLiteral("c"), TSeries{1, 2, 3});
        std::atomic<bool> abort = false;
        std::jthread stopper([&] {
            std::this_thread::sleep_for(std::chrono::microseconds(200));  // stops endless loops
            abort = true;
        });
        formula.Execute(&abort);
    }
}

}  // namespace formula
