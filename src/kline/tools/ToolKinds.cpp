#include "kline/tools/ToolKinds.h"

namespace kline {

namespace {

constexpr quint8 First = 1, Second = 2, Both = 3, All = 7;

constexpr TToolKind Kinds[] = {
    {16, 1, Second, First, "水平线", "1,8 15,8", LevelLine, true},
    {1, 2, Both, Both, "趋势线", "1,14 15,2; 4,11 6,11; 10,6 12,6", TrendLine},
    {2, 2, Both, Both, "线段", "3,12 13,4", Segment},
    {3, 2, Both, Both, "矩形", "2,4 14,4 14,12 2,12 2,4", Rectangle},
    {21, 3, All, Both, "三角形", "2,13 14,13 8,3 2,13", Triangle},
    {22, 3, All, Both, "平行线", "1,10 11,1; 5,15 15,6", ParallelLines},
    {23, 3, Both, Both, "价格通道线", "1,8 9,1; 4,12 12,5; 7,15 15,8", PriceChannel},
    {4, 2, Both, Both, "抛物线", "1,2 3,8 5,11 8,13 11,11 13,8 15,2", Parabola},
    {14, 1, Second, First, "黄金价位线", "1,3 15,3; 1,6 15,6; 1,10 15,10; 1,14 15,14; 6,1 6,15", GoldenPrices,
     true},
    {24, 3, All, Both, "黄金目标线", "1,14 6,4 10,9; 8,2 15,2; 8,5 15,5; 10,9 15,9", GoldenTargets},
    {5, 2, Both, Both, "黄金分割线", "1,2 15,2; 1,7 15,7; 1,10 15,10; 1,14 15,14", GoldenSection, true},
    {6, 2, Both, Both, "百分比线", "1,2 15,2; 1,8 15,8; 1,14 15,14; 3,11 5,5", PercentLines, true},
    {7, 2, Both, Both, "波段线", "1,2 15,2; 1,5 15,5; 1,8 15,8; 1,11 15,11; 1,14 15,14", BandLines, true},
    {8, 2, 0, 0, "线性回归带", "2,9 14,3; 2,12 14,6; 2,15 14,9", RegressionBand},
    {9, 2, 0, 0, "延长线性回归带",
     "1,9 9,5; 1,12 9,8; 1,15 9,11; 11,4 12,3; 11,7 12,6; 11,10 12,9; 14,2 15,1; 14,5 15,4",
     LongRegressionBand},
    {10, 2, 0, 0, "线性回归线", "1,13 15,4; 3,9 4,9; 6,12 7,12; 9,5 10,5; 12,9 13,9", RegressionLine},
    {11, 2, Both, 0, "周期线", "2,1 2,15; 6,1 6,15; 10,1 10,15; 14,1 14,15", PeriodLines},
    {15, 1, Second, 0, "费波拉契线", "1,1 1,15; 3,1 3,15; 6,1 6,15; 10,1 10,15; 15,1 15,15", FibonacciLines},
    {12, 2, Both, Both, "江恩角度线", "1,15 1,1; 1,15 6,1; 1,15 15,1; 1,15 15,10; 1,15 15,15", GannFan},
    {13, 2, Both, Both, "阻速线", "1,14 15,1; 1,14 15,6; 1,14 15,10", SpeedLines},
    {19, 1, Second, First, "向下箭头", "8,2 8,14; 4,10 8,14 12,10", DownArrow},
    {18, 1, Second, First, "向上箭头", "8,14 8,2; 4,6 8,2 12,6", UpArrow},
    {CalloutKind, 2, Second, First, "文字标注", "2,3 14,3 14,10 8,10 5,14 5,10 2,10 2,3; 5,6 11,6", Callout},
};

}  // namespace

std::span<const TToolKind> ToolKinds() {
    return Kinds;
}

const TToolKind* FindToolKind(int kind) {
    for (const TToolKind& known : Kinds) {
        if (known.Kind == kind) return &known;
    }
    return nullptr;
}

}  // namespace kline
