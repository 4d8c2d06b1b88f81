#pragma once

#include "controls/chart/ValuesList.h"

#include <QColor>
#include <QRectF>
#include <QString>

#include <algorithm>

/// The series of a chart. Positions are counted from the oldest value; windows (`start`, `count`) are counted
/// back from the newest one, as charts show them.
namespace controls {

/// How a series is drawn.
enum class ESeriesKind : quint8 {
    Dots = 0,
    Line = 1,
    ColorSticks = 3,  // two colours, by sign
    LineSticks = 4,
    Candles = 6,
    Bars = 7,  // open, high, low and close as a bar with two ticks
    DashedLine = 10,
    RightAxis = 11,  // drawn as `BaseKind`, on the scale of the right-hand axis
    Sticks = 12,     // as wide as a candle
    Text = 13,
    Icon = 14,
    TwoValues = 15,
};

class TSeries {
public:
    virtual ~TSeries() = default;

    ESeriesKind Kind = ESeriesKind::Dots;
    ESeriesKind BaseKind = ESeriesKind::Line;  // of a series on the right-hand axis
    QString Name;
    QColor Color{Qt::white};
    bool Visible = true;  // hidden series are not drawn and don't count for the range
    /// Where the pane's title shows name and value.
    QRectF LegendRect{-1, -1, 0, 0};

    int GetPenWidth() const { return penWidth_; }
    /// Kept within 1 to 15.
    void SetPenWidth(int width) { penWidth_ = std::clamp(width, 1, 15); }
    /// The kind that painters use: `BaseKind` on the right-hand axis.
    ESeriesKind DrawnKind() const { return Kind == ESeriesKind::RightAxis ? BaseKind : Kind; }

    virtual int GetCount() const = 0;
    virtual void Clear() = 0;
    /// How many bars of the window the series has.
    int GetVisibleCount(int start, int count) const;
    /// The largest and smallest value of the window; `NoValue` if it has none. Sticks begin at the zero line,
    /// so their smallest value is at most 0.
    virtual double GetMax(int start, int count) const = 0;
    virtual double GetMin(int start, int count, bool skipZero) const = 0;

private:
    int penWidth_ = 1;
};

struct TBarValues {
    double Open = 0, High = 0, Low = 0, Close = 0;
};

class TKLineSeries : public TSeries {
public:
    TKLineSeries() { Kind = ESeriesKind::Candles; }

    TValuesList Opens, Highs, Lows, Closes;

    void AddBar(const TBarValues& bar);
    void SetBar(int position, const TBarValues& bar);
    TBarValues GetBar(int position) const;
    /// 0 is the newest bar.
    TBarValues BarFromNewest(int offset) const { return GetBar(GetCount() - 1 - offset); }

    int GetCount() const override { return Closes.GetCount(); }
    void Clear() override;
    double GetMax(int start, int count) const override;
    double GetMin(int start, int count, bool skipZero) const override;
};

class TUSAKLineSeries : public TKLineSeries {
public:
    TUSAKLineSeries() { Kind = ESeriesKind::Bars; }
};

/// A series with one value for each bar.
class TSingleSeries : public TSeries {
public:
    explicit TSingleSeries(ESeriesKind kind) { Kind = kind; }

    TValuesList Values;

    void AddValue(double value) { Values.Add(value); }
    void SetValue(int position, double value) { Values.SetValue(position, value); }
    /// 0 is the newest value.
    double ValueFromNewest(int offset) const { return Values.GetValue(GetCount() - 1 - offset); }

    int GetCount() const override { return Values.GetCount(); }
    void Clear() override { Values.Clear(); }
    double GetMax(int start, int count) const override;
    double GetMin(int start, int count, bool skipZero) const override;
};

template <ESeriesKind kind>
class TSeriesOf : public TSingleSeries {
public:
    TSeriesOf() : TSingleSeries(kind) {}
};
using TLineSeries = TSeriesOf<ESeriesKind::Line>;
using TStickSeries = TSeriesOf<ESeriesKind::Sticks>;
using TColorStickSeries = TSeriesOf<ESeriesKind::ColorSticks>;
using TLineStickSeries = TSeriesOf<ESeriesKind::LineSticks>;
using TDashStickSeries = TSeriesOf<ESeriesKind::DashedLine>;
using TPointDotSeries = TSeriesOf<ESeriesKind::Dots>;
using TDoubleY = TSeriesOf<ESeriesKind::RightAxis>;  // set its BaseKind

/// A text at the value of each bar that has one.
class TDrawTextSeries : public TSeriesOf<ESeriesKind::Text> {
public:
    QString Text;
    int FontSize = 8;  // points

    /// 8, 10 or 12 points for the codes 1, 2 and 3; 8 for any other.
    void SetFontSize(int code);
};

/// A symbol at the value of each bar that has one.
class TDrawIconSeries : public TSeriesOf<ESeriesKind::Icon> {
public:
    int Icon = 0;  // number of a symbol, see IconText
};

/// Returns the symbol of an icon number. Numbers beyond the list begin again with the first symbol.
QString IconText(int icon);

/// A series with two values for each bar.
class TDblValueSeries : public TSeriesOf<ESeriesKind::TwoValues> {
public:
    TValuesList SecondValues;

    void AddSecondValue(double value) { SecondValues.Add(value); }

    void Clear() override;
    double GetMax(int start, int count) const override;
    double GetMin(int start, int count, bool skipZero) const override;
};

/// Separate line segments, each from the previous bar (second value) to its own bar (first value).
class TPartLineSeries : public TDblValueSeries {};

/// Sticks from the first to the second value.
class TDrawStickLine : public TDblValueSeries {
public:
    double StickWidth = 10;  // tenths of a candle's width
    bool StickFilled = true;
};

}  // namespace controls
