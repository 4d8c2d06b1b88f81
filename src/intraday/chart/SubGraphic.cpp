#include "intraday/chart/SubGraphic.h"

#include "controls/chart/SlotAxis.h"
#include "intraday/ChartTexts.h"

namespace intraday {

using controls::ESeriesKind;
using controls::TValueRange;

namespace {

constexpr double SmallestReach = 8;  // price steps above and below the reference

}  // namespace

void TDailySubGraphic::ClassifyByCaption() {
    const struct {
        daily::EText Caption;
        EType Type;
        int Index;
        bool Visible;
    } kinds[] = {
        {daily::PricePane, EType::Price, 1, Visible},    {daily::TendencyPane, EType::Tendency, 2, true},
        {daily::AveragesPane, EType::Averages, 6, true}, {daily::VolumePane, EType::Lower, 3, true},
        {daily::MacdPane, EType::Lower, 4, false},
    };
    Type = EType::Lower;
    ZBIndex = 5;
    Visible = false;
    for (const auto& kind : kinds) {
        if (Caption != Text(kind.Caption)) continue;
        Type = kind.Type;
        ZBIndex = kind.Index;
        Visible = kind.Visible;
    }
}

std::unique_ptr<TDailySubGraphic> TDailySubGraphic::CloneEmpty() const {
    auto pane = std::make_unique<TDailySubGraphic>();
    pane->HeightPercent = HeightPercent;
    pane->Inverted = Inverted;
    pane->Caption = Caption;
    pane->Type = Type;
    pane->ZBIndex = ZBIndex;
    pane->Visible = Visible;
    for (const auto& series : Series) {
        auto copy = CreateSeries(series->Name, series->Kind, series->BaseKind, std::nullopt);
        if (!copy) continue;
        // Bid and ask would cover the price of the compared code.
        copy->Visible = series->Visible && copy->Line != ELine::Bid && copy->Line != ELine::Ask;
        if (copy->Line == ELine::Last) copy->Color = ComparedColor;
        pane->Series.push_back(std::move(copy));
    }
    return pane;
}

TDailySeries* TDailySubGraphic::Find(const QString& name) const {
    for (const auto& series : Series) {
        if (series->Name == name) return dynamic_cast<TDailySeries*>(series.get());
    }
    return nullptr;
}

int TDailySubGraphic::ValueCount() const {
    const controls::TSeries* longest = LongestSeries();
    return longest ? longest->GetCount() : 0;
}

void TDailySubGraphic::CalcRange(int first, int last) {
    const int count = ValueCount();
    if (count == 0) return;
    // Series count back from the newest value.
    const int start = std::max(count - 1 - last, 0), length = std::min(last, count - 1) - first + 1;
    TValueRange left, right;
    for (const auto& series : Series) {
        if (!series->Visible) continue;
        const bool atRight = series->Kind == ESeriesKind::RightAxis;
        (atRight ? right : left).Add(*series, start, length, atRight || (RefPrice && !CountsZero));
    }
    if (!right.IsEmpty()) Fit(Right, right, {});
    if (left.IsEmpty()) left = right;
    if (!left.IsEmpty()) Fit(Left, left, RefPrice);
}

void TDailySubGraphic::Fit(controls::TValueAxis& axis, TValueRange range,
                           std::optional<double> reference) const {
    if (range.Max == range.Min) {
        const double room = reference || range.Max == 0 ? 10 : std::abs(range.Max) * 0.1;
        // Volumes and the like start at zero.
        if (reference || (range.Min != 0 && std::abs(range.Min) > room)) range.Min -= room;
        range.Max += room;
    }
    if (reference) range = controls::AroundReference(range, *reference, SmallestReach);
    axis.Max = Inverted ? range.Min : range.Max;
    axis.Min = Inverted ? range.Max : range.Min;
}

}  // namespace intraday
