#include "trading/auto/QuoteWatch.h"

#include <algorithm>
#include <exception>

#include "trading/CodeGroups.h"
#include "trading/MarketDay.h"

namespace trading {

namespace {

constexpr quint8 Trading = 1;
constexpr qint64 OpeningPatience = 5000;
/// Milliseconds until missing or delayed prices count as lost. A code that was just subscribed or reset has
/// none for a moment.
constexpr qint64 LossPatience = 2000, StallPatience = 15000;

/// Whether the code's market is open, by its hours.
bool IsOpenNow(const datacenter::TCodeHandler& codes, const datacenter::TQuoteCode& code,
               const QDateTime& now) {
    datacenter::TProductTradeTime times;
    codes.GetProductTradeTime(code, times);
    return IsOpen(times, now);
}

TLivePrices ReadPrices(const datacenter::TQuoteRecord& quote, int decimals) {
    const datacenter::TQuoteLevel &bid = quote.Bid[0], &ask = quote.Ask[0];
    return {ScaledToUnits(bid.Price, decimals),
            ScaledToUnits(ask.Price, decimals),
            ScaledToUnits(quote.Last, decimals),
            bid.Volume,
            ask.Volume,
            decimals,
            quote.Volume};
}

}  // namespace

TQuoteWatch::TQuoteWatch(datacenter::TMarketServices& services, IAutoPort& port, TAutoTables& tables,
                         TAutoSender& sender, TSpreadTrader& spreadTrader, TPriceRules& rules)
    : services_(services),
      port_(port),
      tables_(tables),
      sender_(sender),
      spreadTrader_(spreadTrader),
      rules_(rules),
      passPrices_(port, tables) {}

TMarketPrices TQuoteWatch::GetPrices(const datacenter::TQuoteCode& code) const {
    const datacenter::TQuoteRecord* const quote = services_.Prices.GetQuoteRecord(code);
    if (!quote || !services_.Center.IsLive(code)) return {};
    TLivePrices prices = ReadPrices(*quote, services_.Codes.GetPriceDecimals(code));
    const bool isTrading = quote->State == Trading;
    // The market's new state comes before the first quote of the session. So the prices from the break don't
    // count for some seconds; after that, the market is just quiet.
    const TWatched watched = watched_.value(code);
    const bool isOpening = isTrading && port_.Clock() < watched.OpenedAt + OpeningPatience;
    const bool isOld = (isOpening && prices == watched.Break) || !services_.Center.IsCurrent(code);
    if (isOpening && prices.Volume == watched.Break.Volume) prices.Last = 0;  // no deal yet in this session
    return {isOld       ? EPriceState::Old
            : isTrading ? EPriceState::Live
                        : EPriceState::Resting,
            prices, isTrading};
}

QList<datacenter::TQuoteCode> TQuoteWatch::GetCodes() const {
    QList<datacenter::TQuoteCode> codes;
    for (const TAutoTables::TCodeItems& items : tables_.Codes())
        if (!items.Code.IsEmpty()) codes += items.Code;
    for (const datacenter::TQuoteCode& code : rules_.GetCodes())
        if (tables_.FindCode(code) < 0) codes += code;
    return codes;
}

bool TQuoteWatch::IsTrading() const {
    return std::ranges::any_of(codes_, [this](const datacenter::TQuoteCode& code) {
        return services_.Center.IsLive(code) && services_.Prices.GetQuoteRecord(code)->State == Trading;
    });
}

std::map<QString, datacenter::TQuoteCode> TQuoteWatch::GetContracts() const {
    std::map<QString, datacenter::TQuoteCode> contracts;
    for (const TPriceRule& rule : rules_.Rules())
        if (rule.IsOn() && rules_.IsAccountLoggedIn(rule)) contracts[rule.Code] = rule.QuoteCode;
    const auto isArmed = [this, now = port_.Now()](TEntryId entry) { return tables_.IsArmed(entry, now); };
    for (const TAutoTables::TCodeItems& items : tables_.Codes())
        if (std::ranges::any_of(items.Entries, isArmed)) contracts[items.TradeCode] = items.Code;
    return contracts;
}

void TQuoteWatch::FindCodes() {
    std::map<QString, datacenter::TQuoteCode> before = GetContracts();
    tables_.FindCodes(
        [this](const QString& tradeCode) { return FindQuoteCodeOfTradeCode(services_.Codes, tradeCode); });
    rules_.RenewCodes();
    QHash<datacenter::TQuoteCode, TWatched> watched;
    QStringList missing, found;
    for (const auto& [contract, code] : GetContracts()) {
        if (!code.IsEmpty()) watched[code] = watched_.value(before[contract]);
        if (code.IsEmpty() != before[contract].IsEmpty()) (code.IsEmpty() ? missing : found) += contract;
    }
    watched_ = std::move(watched);
    if (!missing.isEmpty())
        port_.Warn(QStringLiteral("自动交易：行情里没有合约%1了，它的委托和规则暂停监控，恢复时会再通知。")
                       .arg(missing.join(u'、')));
    if (!found.isEmpty())
        port_.Warn(QStringLiteral("自动交易：行情里又有合约%1了，重新监控。").arg(found.join(u'、')));
    AnnounceCodes();
}

void TQuoteWatch::AnnounceCodes() {
    toldLost_ = std::min(toldLost_, CountLost());  // what is armed anew during a break hasn't been told yet
    const QList<datacenter::TQuoteCode> codes = GetCodes();
    if (codes == codes_) return;
    codes_ = codes;
    QHash<datacenter::TQuoteCode, TWatched> watched;
    for (const datacenter::TQuoteCode& code : codes)
        watched[code] = watched_.value(code);
    watched_ = std::move(watched);
    Q_EMIT CodesChanged();
}

void TQuoteWatch::RunMonitor(const QString& name, const std::function<void()>& check) {
    // An error here must not keep the quote from the pages.
    try {
        check();
    } catch (const std::exception& error) {
        port_.Log(QStringLiteral("%1：检查行情时出错：%2").arg(name, QString::fromLocal8Bit(error.what())));
    }
}

void TQuoteWatch::RunMonitors(const datacenter::TQuoteCode& code, const TLivePrices& prices) {
    const int number = tables_.FindCode(code);
    if (number < 0) return;
    RunMonitor(QStringLiteral("套利宝"),
               [&] { spreads_.Check(tables_, spreadTrader_, number, passPrices_); });
    RunMonitor(QStringLiteral("交易师"), [&] { stops_.Check(tables_, sender_, number, prices); });
    RunMonitor(QStringLiteral("触发单"),
               [&] { triggers_.Check(tables_, sender_, number, prices, port_.Now()); });
}

void TQuoteWatch::FollowState(const datacenter::TQuoteCode& code, TWatched& watched) {
    if (!services_.Center.IsLive(code)) return;
    const datacenter::TQuoteRecord& quote = *services_.Prices.GetQuoteRecord(code);
    // The market may have closed and opened again while its quotes were lost.
    if (quote.State == Trading && (watched.IsLost || watched.State.value_or(Trading) != Trading))
        watched.OpenedAt = port_.Clock();
    if (quote.State != Trading || watched.IsLost)
        watched.Break = ReadPrices(quote, services_.Codes.GetPriceDecimals(code));
    watched.State = quote.State;
}

void TQuoteWatch::TakeQuote(const datacenter::TQuoteCode& code) {
    FollowState(code, watched_[code]);
    const TMarketPrices prices = GetPrices(code);
    if (!prices.IsLive()) return;
    RunMonitors(code, prices.Last);
    RunMonitor(QStringLiteral("庄家控价"), [&] { rules_.Check(code, prices.Last); });
}

void TQuoteWatch::OnRealHQ(const datacenter::TDailyHQ& change) {
    if (!watched_.contains(change.Code)) return;
    passPrices_.Begin();
    TakeQuote(change.Code);
}

void TQuoteWatch::OnQuotesUpdated() {
    passPrices_.Begin();
    const QList<datacenter::TQuoteCode> codes = codes_;
    for (const datacenter::TQuoteCode& code : codes)  // all codes first, as a spread needs all of its legs
        FollowState(code, watched_[code]);
    for (const datacenter::TQuoteCode& code : codes)
        TakeQuote(code);
    TellLost();
}

int TQuoteWatch::CountLost() const {
    const QDateTime now = port_.Now();
    const auto isLost = [this](const datacenter::TQuoteCode& code) { return watched_.value(code).IsLost; };
    int count = 0;
    for (int place = 0; place < tables_.Count(); ++place)
        count += std::ranges::any_of(tables_.LegCodes(TEntryId(place)),
                                     [&](int code) { return isLost(tables_.Codes()[size_t(code)].Code); }) &&
                 tables_.IsArmed(TEntryId(place), now);
    return count + rules_.CountArmed(isLost);
}

void TQuoteWatch::TellLost() {
    const qint64 now = port_.Clock();
    bool isFound = false, isNew = false;
    for (auto watched = watched_.begin(); watched != watched_.end(); ++watched) {
        const bool isLive = services_.Center.IsLive(watched.key());
        if (isLive && services_.Center.IsCurrent(watched.key())) {
            watched->LostAt = 0;
            if (std::exchange(watched->IsLost, false)) isFound = isNew = true;
            continue;
        }
        if (watched->LostAt == 0) watched->LostAt = now;
        if (watched->IsLost || now < watched->LostAt + (isLive ? StallPatience : LossPatience)) continue;
        // Quote servers may be off at night and at weekends. That is no loss until the next session.
        if (watched->State.value_or(Trading) != Trading &&
            !IsOpenNow(services_.Codes, watched.key(), port_.Now()))
            continue;
        watched->IsLost = isNew = true;
    }
    if (isFound) Q_EMIT Found();
    if (!isNew) return;
    const int blind = CountLost();
    const int told = std::exchange(toldLost_, blind);
    if (blind == told || (blind > 0 && blind < told)) return;  // some are back; the user knows of the others
    if (blind > 0)
        return port_.Warn(
            QStringLiteral("自动交易：行情中断，%1笔正在监控的委托现在没有人看着，恢复时会再通知。")
                .arg(blind));
    QStringList missing;
    for (const auto& [contract, code] : GetContracts())
        if (code.IsEmpty()) missing += contract;
    port_.Warn(QStringLiteral("自动交易：行情已经恢复，%1重新监控。")
                   .arg(missing.isEmpty() ? QStringLiteral("所有委托")
                                          : QStringLiteral("除合约%1以外的委托").arg(missing.join(u'、'))));
}

}  // namespace trading
