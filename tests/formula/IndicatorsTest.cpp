#include "FormulaFixture.h"

#include <array>

namespace formula {

namespace {

const TSeries Close{53.0,  51.25, 50.31, 55.8,  58.55, 55.18, 55.61, 60.59, 59.93, 55.49, 56.95, 59.98,
                    56.06, 51.79, 54.09, 54.68, 48.9,  46.37, 49.42, 47.96, 42.4,  42.83, 46.35, 43.71,
                    40.23, 43.84, 47.16, 44.15, 43.68, 49.44, 51.49, 48.6,  50.89, 56.85, 56.6,  54.06,
                    57.97, 62.03, 59.06, 57.1,  61.24, 62.08, 56.97, 56.03, 59.36, 56.9,  51.25, 51.92,
                    54.0,  49.37, 45.19, 47.86, 48.7,  43.66, 42.55, 46.95, 46.71, 42.85, 45.26, 50.32};
const TSeries High{53.5,  51.95, 51.21, 56.4,  59.35, 55.68, 56.31, 61.49, 60.53, 56.29, 57.45, 60.68,
                   56.96, 52.39, 54.89, 55.18, 49.6,  47.27, 50.02, 48.76, 42.9,  43.53, 47.25, 44.31,
                   41.03, 44.34, 47.86, 45.05, 44.28, 50.24, 51.99, 49.3,  51.79, 57.45, 57.4,  54.56,
                   58.67, 62.93, 59.66, 57.9,  61.74, 62.78, 57.87, 56.63, 60.16, 57.4,  51.95, 52.82,
                   54.6,  50.17, 45.69, 48.56, 49.6,  44.26, 43.35, 47.45, 47.41, 43.75, 45.86, 51.12};
const TSeries Low{52.6,  50.55, 49.31, 55.2,  57.65, 54.68, 54.81, 60.19, 59.23, 54.49, 56.35, 59.08,
                  55.56, 50.99, 53.69, 53.98, 47.9,  45.77, 48.52, 47.46, 41.6,  42.43, 45.65, 42.71,
                  39.63, 42.94, 46.66, 43.35, 43.28, 48.74, 50.49, 48.0,  49.99, 56.35, 55.8,  53.66,
                  57.27, 61.03, 58.46, 56.2,  60.74, 61.28, 56.57, 55.33, 58.36, 56.3,  50.35, 51.42,
                  53.2,  48.97, 44.49, 46.86, 48.1,  42.76, 42.05, 46.15, 46.31, 42.15, 44.26, 49.72};

const std::vector<std::pair<QString, TSeries>> Inputs{
    {QStringLiteral("c"), Close},   {QStringLiteral("close"), Close}, {QStringLiteral("h"), High},
    {QStringLiteral("high"), High}, {QStringLiteral("l"), Low},       {QStringLiteral("low"), Low},
};

/// Bars whose values were computed with another program, from the textbook definitions.
constexpr std::array CheckedBars{0, 8, 10, 19, 25, 40, 47, 59};

struct TLine {
    const char* Name;
    std::array<double, 8> Values;
};

struct TIndicator {
    const char* Name;
    const char* Formula;
    QStringList Parameters;
    std::vector<TLine> Lines;
};

const TIndicator Indicators[]{
    {"MACD",
     "DIF:EMA(C,SHORT)-EMA(C,LONG);\r\n"
     "DEA:EMA(DIF,M);\r\n"
     "MACD:(DIF-DEA)*2,COLORSTICK;",
     {QStringLiteral("SHORT=12"), QStringLiteral("LONG=26"), QStringLiteral("M=9")},
     {{"dif", {0.0, 1.36394, 1.223072, -1.239943, -3.088778, 2.543731, 1.149674, -1.98194}},
      {"dea", {0.0, 0.583808, 0.814651, -0.155136, -2.058003, 1.146567, 1.783958, -1.611725}},
      {"macd", {0.0, 1.560264, 0.816842, -2.169615, -2.06155, 2.794328, -1.268568, -0.74043}}}},
    {"KDJ",
     "RSV:=(CLOSE-LLV(LOW,N))/(HHV(HIGH,N)-LLV(LOW,N))*100;\n"
     "K:SMA(RSV,M1,1); D:SMA(K,M2,1); J:3*K-2*D;",
     {QStringLiteral("N=9"), QStringLiteral("M1=3"), QStringLiteral("M2=3")},
     {{"k", {NV, 87.192118, 70.935961, 18.840763, 23.025387, 80.097492, 24.713569, 49.056797}},
      {"d", {NV, 87.192118, 79.073162, 25.673533, 19.27896, 81.374338, 40.363025, 31.786338}},
      {"j", {NV, 87.192118, 54.661558, 5.175222, 30.518241, 77.543798, -6.585341, 83.597717}}}},
    {"RSI",
     "LC:=REF(C,1);\n"
     "RSI1:SMA(MAX(C-LC,0),N,1)/SMA(ABS(C-LC),N,1)*100;",
     {QStringLiteral("N=6")},
     {{"rsi1", {NV, 57.68157, 47.414109, 35.433749, 42.591723, 66.114779, 37.23925, 58.869846}}}},
    {"BOLL",
     "BOLL:MA(CLOSE,N);\n"
     "UB:BOLL+2*STD(CLOSE,N),COLORFF00FF;\n"
     "LB:BOLL-2*STD(CLOSE,N)",
     {QStringLiteral("N=20")},
     {{"boll", {NV, NV, NV, 54.0955, 50.859, 50.864, 55.176, 50.9585}},
      {"ub", {NV, NV, NV, 62.386044, 63.823791, 64.508505, 64.960891, 63.224153}},
      {"lb", {NV, NV, NV, 45.804956, 37.894209, 37.219495, 45.391109, 38.692847}}}},
    {"SAR",
     "S:SAR(10,2,20),POINTDOT;",
     {},
     {{"s", {NV, NV, 49.31, 60.867488, 56.623616, 45.045566, 62.93, 51.261736}}}},
};

}  // namespace

TEST(Indicators, GiveTheTextbookValues) {
    for (const TIndicator& indicator : Indicators) {
        TFormula formula(QString::fromLatin1(indicator.Formula), indicator.Parameters);
        ASSERT_TRUE(formula.IsCompiled) << indicator.Name << formula.GetErrorText().toStdString();
        for (const auto& [name, series] : Inputs)
            formula.SetInputArray(name, series);
        ASSERT_TRUE(formula.Execute()) << indicator.Name << formula.GetErrorText().toStdString();
        ASSERT_EQ(formula.GetOutputCount(), int(indicator.Lines.size()));
        for (const TLine& line : indicator.Lines) {
            const TSeries bars = formula.Bars(QString::fromLatin1(line.Name));
            ASSERT_EQ(bars.Size(), Close.Size());
            for (size_t i = 0; i < CheckedBars.size(); ++i)
                EXPECT_NEAR(bars[CheckedBars[i]], line.Values[i], 1e-6)
                    << line.Name << " at bar " << CheckedBars[i];
        }
    }
}

/// A live update has to give the same lines as a full calculation.
TEST(Indicators, FollowLiveUpdates) {
    for (const TIndicator& indicator : Indicators) {
        const QString text = QString::fromLatin1(indicator.Formula);
        TFormula live(text, indicator.Parameters);
        TFormula full(text, indicator.Parameters);
        const qsizetype stored = Close.Size() - 2;
        for (const auto& [name, series] : Inputs) {
            TSeries forming(series.View().first(size_t(stored)));
            forming.Edit().back() += 1;  // the newest bar may still change
            live.SetInputArray(name, forming);
            full.SetInputArray(name, series);
        }
        ASSERT_TRUE(live.Execute());
        for (qsizetype bar = stored; bar < Close.Size(); ++bar) {
            for (const auto& [name, series] : Inputs)
                live.SetInputArray(name, TSeries(series.View().subspan(size_t(bar - 1), 2)), true);
            ASSERT_TRUE(live.Execute());
        }
        ASSERT_TRUE(full.Execute());
        for (int i = 0; i < full.GetOutputCount(); ++i)
            EXPECT_TRUE(IsNear(live.GetOutputLine(i)->GetValue().Series(),
                               full.GetOutputLine(i)->GetValue().Series()))
                << indicator.Name;
    }
}

}  // namespace formula
