#include "intraday/minutes/DailySeries.h"

#include "intraday/ChartTexts.h"

#include <array>

namespace intraday {

using controls::ESeriesKind;
using controls::HasValue;

namespace {

constexpr int LineCount = int(ELine::SmoothAverage) + 1;

QColor OwnColor(ELine line) {
    switch (line) {
        case ELine::Average:
        case ELine::Volume:
        case ELine::Dea:
        case ELine::Rsi2:
        case ELine::LongAverage:
            return {255, 255, 0};
        case ELine::Bid:
        case ELine::Rsi3:
            return {255, 0, 0};
        case ELine::Ask:
            return {0, 128, 0};
        case ELine::Equity:
        case ELine::Macd:
            return {0, 255, 0};
        case ELine::SmoothAverage:
            return {255, 128, 255};
        default:
            return {255, 255, 255};
    }
}

}  // namespace

QString LineName(ELine line) {
    static const std::array<QString, LineCount> names{
        Text(daily::LastPrice),  Text(daily::AveragePrice), Text(daily::BidPrice),    Text(daily::AskPrice),
        Text(daily::Volume),     Text(daily::OpenInterest), QStringLiteral("权益线"), QStringLiteral("diff"),
        QStringLiteral("DEA"),   QStringLiteral("Macd"),    QStringLiteral("RSI1"),   QStringLiteral("RSI2"),
        QStringLiteral("RSI3"),  Text(daily::Tendency),     QStringLiteral("M1"),     QStringLiteral("M2"),
        Text(daily::SmoothLine),
    };
    return names[size_t(line)];
}

double TDailySeries::GetMax(int start, int count) const {
    const double max = TSingleSeries::GetMax(start, count);
    if (!HasValue(max) || max <= 0) return max;
    double second = 0;
    const std::span<const double> values = Values.Values();
    const int end = GetCount() - std::max(start, 0);
    for (int i = std::max(0, end - count); i < end; ++i) {
        const double value = values[size_t(i)];
        if (value > second && value < max) second = value;
    }
    return second > 0 && max / second > 15 ? second : max;
}

std::unique_ptr<TDailySeries> CreateSeries(const QString& name, ESeriesKind kind, ESeriesKind baseKind,
                                           std::optional<QColor> color) {
    for (int i = 0; i < LineCount; ++i) {
        const auto line = ELine(i);
        if (LineName(line) != name) continue;
        if (line == ELine::Volume && kind != ESeriesKind::ColorSticks) kind = ESeriesKind::LineSticks;
        auto series = std::make_unique<TDailySeries>(line, kind);
        series->BaseKind = baseKind;
        series->Name = name;
        series->Color = color.value_or(OwnColor(line));
        return series;
    }
    return nullptr;
}

}  // namespace intraday
