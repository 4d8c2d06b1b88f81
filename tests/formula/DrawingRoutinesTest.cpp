#include "FormulaFixture.h"

namespace formula {

namespace {

/// Runs drawing statements on the series x and y. The close c is only above the open o at the second bar.
struct TDrawing : TFormula {
    explicit TDrawing(const QString& statements, const TSeries& x = {}, const TSeries& y = {})
        : TFormula(statements, {}, {QStringLiteral("x"), QStringLiteral("y")}) {
        EXPECT_TRUE(IsCompiled) << GetErrorText().toStdString();
        SetInputArray(QStringLiteral("x"), x);
        SetInputArray(QStringLiteral("y"), y);
        SetInputArray(QStringLiteral("c"), TSeries{1, 5, 3});
        SetInputArray(QStringLiteral("o"), TSeries{2, 4, 3});
        IsDone = Execute();
    }
    bool IsDone = false;
};

}  // namespace

TEST(DrawingRoutines, MakeNumberedLines) {
    TDrawing drawing(QStringLiteral("DrawIcon(x,y,1,255); DRAWTEXT(x,y,'ABC',clred,5); DrawIcon(x,7,2);"),
                     {0, 1, NV}, {5, 6, 7});
    ASSERT_TRUE(drawing.IsDone) << drawing.GetErrorText().toStdString();
    ASSERT_TRUE(drawing.Execute());
    ASSERT_EQ(drawing.GetOutputCount(), 3) << "the second run finds its lines again";

    const IOutputLine& icon = *drawing.FindOutputLine(QStringLiteral("011"));
    EXPECT_EQ(icon.GetValue(), TValue(TSeries{NV, 6, NV}));
    EXPECT_EQ(icon.GetLineType(), LineTypeIcon);
    EXPECT_EQ(icon.GetIconIndex(), 1);
    EXPECT_EQ(icon.GetColor(), 255);
    EXPECT_EQ(icon.GetLineWidth(), 10);
    EXPECT_EQ(icon.GetFlag(), 0);

    const IOutputLine& text = *drawing.FindOutputLine(QStringLiteral("19"));
    EXPECT_EQ(text.GetText(), QStringLiteral("ABC")) << "although formulas are read in lower case";
    EXPECT_EQ(text.GetTextSize(), 3);
    EXPECT_EQ(text.GetParam(1), 5);
    EXPECT_EQ(drawing.Output(QStringLiteral("211")), TValue(TSeries{NV, 7, NV}));
}

TEST(DrawingRoutines, SticksAndPartsHaveTwoValues) {
    TDrawing drawing(
        QStringLiteral("STICKLINE(C>O,x,9,20,0,255); STICKLINE(C>O,C,x,0.8,1,255); PARTLINE(y,x,255,2);"),
        {10, 11, 12}, {1, 1, 0});
    ASSERT_TRUE(drawing.IsDone) << drawing.GetErrorText().toStdString();
    const IOutputLine& stick = *drawing.FindOutputLine(QStringLiteral("011"));
    EXPECT_EQ(stick.GetValue(), TValue(TSeries{NV, 11, NV}));
    EXPECT_EQ(stick.GetSecondValues(), TValue(TSeries{NV, 9, NV}));
    EXPECT_EQ(stick.GetParam(0), 10);
    EXPECT_EQ(drawing.FindOutputLine(QStringLiteral("111"))->GetParam(0), 0.8F);
    EXPECT_EQ(drawing.FindOutputLine(QStringLiteral("111"))->GetParam(1), 1);
    const IOutputLine& part = *drawing.FindOutputLine(QStringLiteral("213"));
    EXPECT_EQ(part.GetValue(), TValue(TSeries{NV, 11, NV}));
    EXPECT_EQ(part.GetSecondValues(), TValue(TSeries{NV, 10, NV}));
    EXPECT_EQ(part.GetLineWidth(), 2);

    EXPECT_FALSE(TDrawing(QStringLiteral("STICKLINE(1,2,3,1,0,0)")).IsDone) << "needs a series";
}

TEST(DrawingRoutines, DrawNothingWithoutACondition) {
    TDrawing drawing(
        QStringLiteral("DRAWTEXT(cross(C,ma(C,9)),C,'buy',clred,1); DrawIcon(C>ma(C,9),C,1);"
                       "STICKLINE(C>ma(C,9),C,O,1,0,0); PARTLINE(C>ma(C,9),C,0); "
                       "DrawIcon(1=1,C,1); DrawIcon(1=2,C,1); PARTLINE(1=2,C,0);"));
    ASSERT_TRUE(drawing.IsDone) << drawing.GetErrorText().toStdString();
    ASSERT_EQ(drawing.GetOutputCount(), 7);
    for (int i = 0; i < 4; ++i) {
        EXPECT_TRUE(drawing.GetOutputLine(i)->GetValue().IsNull()) << "too few bars for the average";
        EXPECT_TRUE(drawing.GetOutputLine(i)->GetSecondValues().IsNull());
    }
    EXPECT_EQ(drawing.GetOutputLine(4)->GetValue(), TValue(TSeries{1, 5, 3}));
    for (int i = 5; i < 7; ++i)
        EXPECT_EQ(drawing.GetOutputLine(i)->GetValue(), TValue(TSeries(3, NV)));
}

TEST(DrawingRoutines, NamedLines) {
    TDrawing drawing(QStringLiteral(
        "DrawLine(MA(C,2),'close',255,1,LINESTICK+DouBleY); DrawKLine('K',KLINE); DrawKLine('q',1);"
        "DrawLine(C,'abs',0,1,1); DrawLine(C,'m10',-1,1,LINE);"));
    ASSERT_TRUE(drawing.IsDone) << drawing.GetErrorText().toStdString();
    ASSERT_EQ(drawing.GetOutputCount(), 3) << "no line of a wrong type, none named after a function";
    EXPECT_EQ(drawing.Output(QStringLiteral("close")), TValue(TSeries{NV, 3, 4}));
    EXPECT_EQ(drawing.FindOutputLine(QStringLiteral("close"))->GetLineType(), 204);
    EXPECT_EQ(drawing.FindOutputLine(QStringLiteral("k"))->GetLineType(), LineTypeKLine);
    EXPECT_TRUE(drawing.Output(QStringLiteral("k")).IsNull());
    EXPECT_EQ(drawing.FindOutputLine(QStringLiteral("m10"))->GetColor(), -1);

    QString many;
    for (int i = 0; i < 300; ++i)
        many += QStringLiteral("a%1:c; drawicon(c,c,1);").arg(i);
    EXPECT_EQ(TDrawing(many).GetOutputCount(), 600);
    TDrawing endless(QStringLiteral("while 1>0 do drawicon(c,c,1);"));
    EXPECT_FALSE(endless.IsDone) << "a loop can't draw lines without end";
}

}  // namespace formula
