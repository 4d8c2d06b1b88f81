#include "kline/board/BoardValues.h"

#include "foundation/Texts.h"
#include "foundation/TextTables.h"
#include "foundation/Times.h"

namespace kline {

using datacenter::EPeriodKind;
using datacenter::TKLineBar;
using datacenter::TMarketServices;
using datacenter::TQuoteCode;
using pages::TBoardValue;
using pages::TBoardValues;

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

/// The quantity of which the board shows the volume as a percentage: the open interest. For shares, which
/// have none, a hundred times the number that the server gives.
double TurnoverBase(const TMarketServices& services, const TQuoteCode& code, const TKLineBar& bar) {
    const bool isShare = code.Market == 5 || code.Market == 6 || code.Market == 46;
    if (bar.OpenInterest != 0 || !isShare) return bar.OpenInterest;
    const bool isFloating = services.Codes.GetCodeKind(code) == 4;
    return services.Prices.GetFieldValue(code, isFloating ? FieldFloatingShares : FieldShares) * 100;
}

QString AmountText(qint32 amount) {
    QString text = QString::number(amount);
    if (amount < 0) foundation::FormatTenThousands(amount, text);
    return text;
}

}  // namespace

TBoardValues MakeBoardValues(const TMarketServices& services, const TQuoteCode& code, EPeriodKind kind,
                             const TKLineBar& bar, double previousClose, double basis) {
    if (!services.Codes.IsValidCode(code)) return {};
    const pages::TBoardTexts texts(services.Codes, code, previousClose), others(services.Codes, code, basis);
    const auto plain = [&texts](double price) { return TBoardValue{texts.Price(price).Text}; };
    const auto quantity = [](const QString& text) { return TBoardValue{text, TBoardValue::EInk::Quantity}; };
    TBoardValues values{
        {QStringLiteral("Time"), quantity(TimeText(kind, bar.Time))},
        {QStringLiteral("Open"), texts.Price(bar.Open)},
        {QStringLiteral("High"), texts.Price(bar.High)},
        {QStringLiteral("Low"), texts.Price(bar.Low)},
        {QStringLiteral("Close"), texts.Price(bar.Close)},
        {QStringLiteral("AVPrice"), plain(bar.Average)},
        {QStringLiteral("AcceptVol"), texts.Volume(bar.Volume)},
        {QStringLiteral("Hold"), texts.Volume(bar.OpenInterest)},
        {QStringLiteral("AcceptMoney"), services.Codes.GetVolumeDecimals(code) > 0
                                            ? texts.Volume(double(datacenter::ReadAmount(bar.Amount)))
                                            : quantity(AmountText(bar.Amount))},
        {QStringLiteral("Hsl"), texts.Turnover(bar.Volume, TurnoverBase(services, code, bar))},
        {QStringLiteral("ZD"), texts.Change(bar.Close)},
        {QStringLiteral("ZDF"), texts.ChangePercent(bar.Close)},
        {QStringLiteral("ZD1"), others.Change(bar.Close)},
        {QStringLiteral("ZDF1"), others.ChangePercent(bar.Close)}};
    // In other markets `Settlement` holds something else.
    if (kind == EPeriodKind::Day && code.Market < 4 && bar.Settlement > 0 &&
        bar.Close > std::abs(double(bar.Settlement) - bar.Close))
        values[QStringLiteral("UnUsed")] = plain(bar.Settlement);
    return values;
}

}  // namespace kline
