#include "ScriptFixture.h"

#include <thread>

namespace script {

namespace {

std::shared_ptr<const TProgram> CompileFormula(const QString& source, const TVariables& variables) {
    const TCompileResult result = Compile(source, MakeFormulaLibrary(variables), EDialect::Formula);
    EXPECT_TRUE(result.Program) << result.Errors.front().Message.toStdString();
    return result.Program;
}

}  // namespace

TEST(Context, EndlessLoopStopsSoonAfterTheFlag) {
    const TVariables variables{{QStringLiteral("x"), TSeries(10000, 1.0)}};
    for (const char* loop : {"begin while true do; end.", "begin while true do x := sin(x); end.",
                             "begin repeat try x[-1] := 1 except end until false end."}) {
        TContext context(CompileFormula(QString::fromLatin1(loop), variables));
        *context.FindVariable(u"x") = variables.front().second;
        std::atomic<bool> abort = false;
        std::chrono::steady_clock::time_point stopped;
        std::thread runner([&] {
            EXPECT_FALSE(context.Run(&abort));
            stopped = std::chrono::steady_clock::now();
        });
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
        const auto asked = std::chrono::steady_clock::now();
        abort = true;
        runner.join();
        EXPECT_EQ(context.LastError()->Kind, EErrorKind::Aborted);
        EXPECT_LT(stopped - asked, std::chrono::milliseconds(100)) << loop;
    }
}

TEST(Context, TimeLimitEndsARun) {
    TContext context(CompileFormula(QStringLiteral("begin while true do; end."), {}));
    context.SetTimeLimit(std::chrono::milliseconds(20));
    EXPECT_FALSE(context.Run());
    EXPECT_EQ(context.LastError()->Kind, EErrorKind::Limit);
}

TEST(Context, OneProgramOnSeveralThreads) {
    const TVariables variables{
        {QStringLiteral("x"), {}}, {QStringLiteral("sum"), {}}, {QStringLiteral("n"), {}}};
    const auto program = CompileFormula(
        QStringLiteral("begin sum := 0; for n := 1 to 1000 do sum := sum + abs(x) end."), variables);
    std::vector<std::thread> threads;
    for (int number = 1; number <= 4; ++number)
        threads.emplace_back([program, number] {
            TContext context(program);
            *context.FindVariable(u"x") = TSeries(100, -number);
            EXPECT_TRUE(context.Run());
            EXPECT_EQ(*context.FindVariable(u"sum"), TValue(TSeries(100, 1000.0 * number)));
        });
    for (std::thread& thread : threads)
        thread.join();
}

TEST(Context, ValuesAssignedBeforeAnErrorStay) {
    const TVariables variables{{QStringLiteral("a"), {}}, {QStringLiteral("b"), {}}};
    TContext context(CompileFormula(QStringLiteral("begin a := 1; b := 'x' * 2; a := 3 end."), variables));
    EXPECT_FALSE(context.Run());
    EXPECT_EQ(context.LastError()->Kind, EErrorKind::Conversion);
    EXPECT_EQ(*context.FindVariable(u"a"), TValue(1));
}

TEST(Series, LiveUpdateReplacesTheNewestBar) {
    TSeries series{1, 2, 3};
    const TSeries before = series;
    series.ReplaceNewest(std::array{7.0, 8.0});
    EXPECT_EQ(series, (TSeries{1, 2, 7, 8}));
    series.ReplaceNewest(std::array{9.0});
    EXPECT_EQ(series, (TSeries{1, 2, 7, 9}));
    EXPECT_EQ(before, (TSeries{1, 2, 3}));
}

}  // namespace script
