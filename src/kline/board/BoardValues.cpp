#include "kline/board/BoardValues.h"

#include "foundation/Texts.h"
#include "foundation/TextTables.h"
#include "foundation/Times.h"

namespace kline {

using datacenter::EPeriodKind;
using datacenter::TKLineBar;
using datacenter::TMarketServices;
using datacenter::TQuoteCode;

namespace {

constexpr int FieldShares = 63, FieldFloatingShares = 64;

QString TimeText(EPeriodKind kind, quint32 time) {
    const QDateTime moment = foundation::FromSec1900(time);
    if (kind == EPeriodKind::Ticks) return moment.toString(QStringLiteral("yyyy-MM-dd HH:mm:ss"));
    if (kind < EPeriodKind::Day || kind > EPeriodKind::Year)
        return moment.toString(QStringLiteral("yyyy-MM-dd HH:mm"));
    return moment.toString(QStringLiteral("yyyy-MM-dd ")) +
           foundation::KList("str162").value(moment.date().dayOfWeek() % 7);
}

/// Volume by the shares there are; of futures by the open interest.
double TurnoverRate(const TMarketServices& services, const TQuoteCode& code, const TKLineBar& bar) {
    if (code.Market == 50) return 0;
    double shares = bar.OpenInterest;
    if (shares == 0 && (code.Market == 5 || code.Market == 6 || code.Market == 46)) {
        const bool isFloating = services.Codes.GetCodeKind(code) == 4;
        shares = services.Prices.GetFieldValue(code, isFloating ? FieldFloatingShares : FieldShares);
    }
    return shares == 0 ? 0 : bar.Volume / shares;
}

QString AmountText(qint32 amount) {
    QString text = QString::number(amount);
    if (amount < 0) foundation::FormatTenThousands(amount, text);
    return text;
}

bool IsInRange(const QString& range, int market) {
    bool hasFrom = false, hasTo = false;
    const int from = range.section(u':', 0, 0).toInt(&hasFrom), to = range.section(u':', 1, 1).toInt(&hasTo);
    return hasFrom && hasTo && from <= market && market <= to;
}

}  // namespace

TBoardValues MakeBoardValues(const TMarketServices& services, const TQuoteCode& code, EPeriodKind kind,
                             const TKLineBar& bar, double previousClose, double basis) {
    if (!services.Codes.IsValidCode(code)) return {};
    const int decimals = services.Codes.GetPriceDecimals(code);
    const double divisor = foundation::PowerOf10(decimals);
    const auto price = [&](double value) { return foundation::FixedText(value, decimals); };
    const auto direction = [](double value, double base) {
        return value >= base ? TBoardValue::Up : TBoardValue::Down;
    };
    const auto volume = [&](quint32 value) -> TBoardValue {
        return {foundation::ScaledIntToText(value, services.Codes.GetVolumeDecimals(code)),
                TBoardValue::Marked};
    };
    const double close = bar.Close / divisor, settlement = bar.Settlement / divisor;

    TBoardValues values{
        {QStringLiteral("Time"), {TimeText(kind, bar.Time)}},
        {QStringLiteral("AcceptVol"), volume(bar.Volume)},
        {QStringLiteral("Hold"), volume(bar.OpenInterest)},
        {QStringLiteral("AcceptMoney"), {AmountText(bar.Amount), TBoardValue::Marked}},
        {QStringLiteral("Hsl"),
         {foundation::FixedText(TurnoverRate(services, code, bar), 2) + u'%', TBoardValue::Marked}},
        {QStringLiteral("AVPrice"), {price(bar.Average / divisor)}}};
    const std::pair<const char*, qint32> prices[] = {
        {"Open", bar.Open}, {"High", bar.High}, {"Low", bar.Low}, {"Close", bar.Close}};
    for (const auto& [key, scaled] : prices)
        values[QLatin1String(key)] = {price(scaled / divisor), direction(scaled / divisor, previousClose)};
    const std::tuple<const char*, const char*, double> changes[] = {{"ZD", "ZDF", previousClose},
                                                                    {"ZD1", "ZDF1", basis}};
    for (const auto& [change, percent, base] : changes) {
        values[QLatin1String(change)] = {price(close - base), direction(close, base)};
        const bool hasPercent = code.Market != datacenter::ArbitrageMarket || base > 0;
        values[QLatin1String(percent)] =
            !hasPercent ? TBoardValue{QStringLiteral("--")}
            : base == 0 ? TBoardValue{QStringLiteral("100.00%")}
                        : TBoardValue{foundation::FixedText((close - base) / base * 100, 2) + u'%',
                                      direction(close, base)};
    }
    // Other markets keep something else in that field.
    if (kind == EPeriodKind::Day && code.Market < 4 && settlement > 0 && close > std::abs(settlement - close))
        values[QStringLiteral("UnUsed")] = {price(settlement)};
    return values;
}

std::vector<TBoardRow> FindBoardRows(const QDomElement& settings, const QString& section, int market,
                                     int kind) {
    const QDomElement items = settings.firstChildElement(QStringLiteral("KBoard")).firstChildElement(section);
    const QString exact = QStringLiteral("%1-%2").arg(market).arg(kind),
                  whole = QStringLiteral("%1-*").arg(market);
    QDomElement best;
    int bestRank = 0;
    for (QDomElement item = items.firstChildElement(); !item.isNull(); item = item.nextSiblingElement()) {
        const QString space =
            item.namespaceURI().isEmpty() ? item.attribute(QStringLiteral("xmlns")) : item.namespaceURI();
        const int rank = space == exact                      ? 4
                         : space == whole                    ? 3
                         : IsInRange(space, market)          ? 2
                         : space == QLatin1String("Default") ? 1
                                                             : 0;
        if (rank <= bestRank) continue;
        best = item;
        bestRank = rank;
    }
    std::vector<TBoardRow> rows;
    for (QDomElement row = best.firstChildElement(); !row.isNull(); row = row.nextSiblingElement())
        rows.push_back({row.attribute(QStringLiteral("Name")), row.attribute(QStringLiteral("Value"))});
    return rows;
}

}  // namespace kline
