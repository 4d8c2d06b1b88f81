#include "FormulaFixture.h"

#include "formula/Translator.h"

#include <thread>

namespace formula {

TEST(Translator, WritesTheProgram) {
    const struct {
        const char* Formula;
        const char* Program;  // without the parameter lines and with single blanks
    } cases[]{
        {"MA5:MA(CLOSE,5),COLORSTICK;", "ma5:=ma(close,5) ;"},
        {"X:=C*2;", "x:=c*2;"},
        {"x : c , pensize10 , color0000ff", "x:=c ;"},
        {"x:max(c,line),linestick", "x:=max(c,line) ;"},
        {"baseline:=c; x:baseline,line", "baseline:=c; x:=baseline ;"},
        {"x:c doubley", "x:=c ;"},
        {"x:c + line", "x:=c + line;"},
        {"DRAWTEXT(C>O,L,'a:b;',255,1);", "drawtext(c>o,l,'a:b;',255,1);"},
        {"if n>3 then x := c;", "if n>3 then x := c;"},
        {"stickline(c>o,o,c,1,0,255),colorff0000;", "stickline(c>o,o,c,1,0,255) ;"},
        {"// top\r\nx:{ a; }c (* ; *);", "x:=c;"},
        {"MA5:MA(C,N),MANAME;", "ma5:=ma(c,n) ; changeshowname('ma5','ma'+inttostr(n));"},
        {"i:=0; while i<3 do begin i:=i+1; i:=i+1; end;", "i:=0; while i<3 do begin i:=i+1; i:=i+1; end;"},
    };
    for (const auto& [formula, program] : cases) {
        TTranslator translator(QString::fromLatin1(formula), {QStringLiteral("c"), QStringLiteral("close")},
                               {});
        translator.Translate({});
        const QString text = translator.Program().Text().simplified();
        EXPECT_EQ(text.toStdString(), "begin " + std::string(program) + " end.");
    }
}

TEST(ParseScript, ReadsTheAttributesOfLines) {
    TFormula formula(
        QStringLiteral("a:c,colorstick,doubley,pensize3,color0000ff; b:c,colorclred,pensize10; d:c,pensizexy;"
                       "e:c,volstick,color$80; f:ma(c,n),maname,color10"),
        {QStringLiteral("N=2")});
    ASSERT_TRUE(formula.IsCompiled) << formula.GetErrorText().toStdString();
    formula.SetInputArray(QStringLiteral("c"), TSeries{1, 2, 3});
    ASSERT_TRUE(formula.Execute()) << formula.GetErrorText().toStdString();
    ASSERT_EQ(formula.GetOutputCount(), 5);
    const struct {
        int Type, Width, Color;
        const char* DisplayName;
    } expected[]{{203, 3, 255, "a"}, {1, 10, 255, "b"}, {1, 1, -1, "d"}, {2, 1, 128, "e"}, {1, 1, 16, "ma2"}};
    for (int i = 0; i < 5; ++i) {
        const IOutputLine& line = *formula.GetOutputLine(i);
        EXPECT_EQ(line.GetLineType(), expected[i].Type) << i;
        EXPECT_EQ(line.GetLineWidth(), expected[i].Width) << i;
        EXPECT_EQ(line.GetColor(), expected[i].Color) << i;
        EXPECT_EQ(line.GetDisplayName().toStdString(), expected[i].DisplayName);
    }
    EXPECT_EQ(formula.FindOutputLine(QStringLiteral("f")), nullptr) << "found under its new name only";
    EXPECT_EQ(formula.GetOutputLine(5), nullptr);
    EXPECT_EQ(formula.GetOutputLine(-1), nullptr);
}

TEST(ParseScript, ErrorsNameTheirPlaceAsTyped) {
    const QString reserved = QStringLiteral("非法变量名\"%1\"，该变量名为保留字！");
    const struct {
        QString Formula;
        const char* Position;
        QString Text;  // empty for the engine's own message
    } cases[]{
        {QStringLiteral("close:c;"), "1:1", reserved.arg(QStringLiteral("close"))},
        {QStringLiteral("x:c; sp:c"), "1:6", reserved.arg(QStringLiteral("sp"))},
        {QStringLiteral("time:c"), "1:1", reserved.arg(QStringLiteral("time"))},
        {QStringLiteral("X:=C;\r\n  x:=O;"), "2:3", reserved.arg(QStringLiteral("x"))},
        {QStringLiteral("ma:c"), "1:1", reserved.arg(QStringLiteral("ma"))},
        {QStringLiteral("drawline(c,'line',0,1,1)"), "1:13", reserved.arg(QStringLiteral("line"))},
        {QStringLiteral("x:c,colorxyz;"), "1:10", QStringLiteral("颜色:xyz 设置错误！")},
        {QStringLiteral("x:c,COLORRED"), "1:10", QStringLiteral("颜色:red 设置错误！请写成 COLORclRed")},
        {QStringLiteral("\r\n// note\r\n x:c+;"), "3:6", {}},
        {QStringLiteral("{ a }\n\nx:c; y:ma(c,5)+unknown;"), "3:16", {}},
        {QStringLiteral("a:ma(c,5),maname,colorstick;b:ma(c"), "1:35", {}},
        {QStringLiteral("x:c div 2"), "1:5", QStringLiteral("Incompatible types")},
        {QStringLiteral("x:c; end. y:c"), "1:11", {}},
        {QStringLiteral("MA5：MA(C,5);"), "1:4", QStringLiteral("无法识别的字符“：”，请改为半角的“:”")},
        {QStringLiteral("x:c; y:MA（C,5);"), "1:10", QStringLiteral("无法识别的字符“（”，请改为半角的“(”")},
        {QStringLiteral("  "), "1:1", {}},
        {QStringLiteral("// only a comment"), "1:1", {}},
    };
    for (const auto& [text, position, message] : cases) {
        const TFormula formula(text, {QStringLiteral("n=1"), QStringLiteral("m=2")});
        EXPECT_FALSE(formula.IsCompiled) << text.toStdString();
        EXPECT_EQ(formula.GetErrorPos().toStdString(), position) << text.toStdString();
        EXPECT_FALSE(formula.GetErrorText().isEmpty());
        if (!message.isEmpty()) {
            EXPECT_EQ(formula.GetErrorText().toStdString(), message.toStdString());
        }
    }

    TFormula formula(QStringLiteral("a:c;\nb:a[9];"));
    formula.SetInputArray(QStringLiteral("c"), TSeries{1, 2});
    EXPECT_FALSE(formula.Execute());
    EXPECT_EQ(formula.GetErrorPos(), QStringLiteral("2:4"));
    EXPECT_EQ(formula.Bars(QStringLiteral("a")), (TSeries{1, 2})) << "assigned before the error";
}

TEST(ParseScript, CompilesOnlyWhenPrepared) {
    TParseScript engine;
    const QString text = QStringLiteral("a:n*c");
    EXPECT_FALSE(engine.Execute());
    EXPECT_FALSE(engine.Compile(text, {QStringLiteral("n=2")})) << "not prepared";
    engine.ResetIfChanged(text);
    ASSERT_TRUE(engine.Compile(text, {QStringLiteral("n=2")}));
    EXPECT_FALSE(engine.Compile(text, {QStringLiteral("n=2")})) << "the preparation is used up";
    const IOutputLine* line = engine.GetOutputLine(0);

    engine.ResetIfChanged(text);
    ASSERT_TRUE(engine.Compile(text, {QStringLiteral("n=3")}));
    EXPECT_EQ(engine.GetOutputLine(0), line) << "the same text is not compiled again";
    engine.SetInputArray(QStringLiteral("c"), TSeries{1, 2});
    ASSERT_TRUE(engine.Execute());
    EXPECT_EQ(line->GetValue(), TValue(TSeries{3, 6})) << "but has the new parameters";

    engine.ResetIfChanged(text);
    EXPECT_FALSE(engine.Compile(text)) << "n is unknown now";
    engine.ResetIfChanged(text.toUpper());
    EXPECT_FALSE(engine.Execute()) << "another letter case is another text";
}

TEST(ParseScript, ParametersAreWholeNumbers) {
    TFormula whole(QStringLiteral("a:getparam('N')+getparam('x')+n"), {QStringLiteral("N=12")});
    EXPECT_TRUE(whole.Execute());
    EXPECT_EQ(whole.Output(QStringLiteral("a")), TValue(23));
    TFormula fraction(QStringLiteral("a:n"), {QStringLiteral("n=2.5")});
    EXPECT_FALSE(fraction.Execute());
    EXPECT_EQ(fraction.GetErrorPos(), QString()) << "nowhere in the formula";
}

TEST(ParseScript, LinesOfAShorterCodeLoseTheOldValues) {
    TFormula formula(QStringLiteral("a:ma(c,3)"));
    formula.SetInputArray(QStringLiteral("c"), TSeries{1, 2, 3});
    ASSERT_TRUE(formula.Execute());
    EXPECT_TRUE(IsNear(formula.Bars(QStringLiteral("a")), {NV, NV, 2}));
    formula.SetInputArray(QStringLiteral("c"), TSeries{5});
    ASSERT_TRUE(formula.Execute());
    EXPECT_TRUE(formula.Output(QStringLiteral("a")).IsNull());
    EXPECT_EQ(formula.GetOutputLine(0)->GetCount(), 0);
}

TEST(ParseScript, KnowsFormulasThatNeedEveryBar) {
    TFormula average(QStringLiteral("a:ma(c,3)"));
    average.Execute();
    EXPECT_FALSE(average.NeedsFullHistory());
    TFormula recursive(QStringLiteral("a:ema(c,3)"));
    recursive.Execute();
    EXPECT_TRUE(recursive.NeedsFullHistory());
}

TEST(ParseScript, EndlessFormulaStopsWhenAsked) {
    TFormula loop(QStringLiteral("a:=c; while 1>0 do a:=ma(c,5);"));
    ASSERT_TRUE(loop.IsCompiled) << loop.GetErrorText().toStdString();
    loop.SetInputArray(QStringLiteral("c"), TSeries(40000, 1.0));
    std::atomic<bool> abort = false;
    std::jthread stopper([&] {
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
        abort = true;
    });
    EXPECT_FALSE(loop.Execute(&abort));
    EXPECT_FALSE(loop.GetErrorText().isEmpty());
}

TEST(OutputLine, KeepsItsLimits) {
    TValue value;
    TArrayVariable line(QStringLiteral("ma1"), value);
    EXPECT_EQ(line.GetDisplayName(), QStringLiteral("ma1"));
    line.SetLineWidth(0);
    EXPECT_EQ(line.GetLineWidth(), 10);
    line.SetTextSize(-5);
    EXPECT_EQ(line.GetTextSize(), 1);
    line.SetTextSize(7);
    EXPECT_EQ(line.GetTextSize(), 3);
    line.SetParam(9, 2);
    EXPECT_EQ(line.GetParam(0), 2);
    line.SetValues(TSeries{1, 2, 3}, false);
    line.SetValues(TSeries{7, 8}, true);
    EXPECT_EQ(value, TValue(TSeries{1, 2, 7, 8}));
    EXPECT_EQ(line.GetValueAt(-1), NV);
    EXPECT_EQ(line.GetValueAt(4), NV);
    EXPECT_EQ(line.GetSecondValueAt(0), NV);
}

}  // namespace formula
