#include "trading/auto/DataReceive.h"

#include <exception>
#include <set>

#include "foundation/Log.h"
#include "foundation/Times.h"
#include "platform/Background.h"
#include "platform/Paths.h"
#include "trading/auto/AutoViews.h"
#include "trading/OrderTexts.h"

namespace trading {

namespace {

constexpr int MaxSending = 16;  // orders on their way at once: a crash may fire thousands
constexpr int AskWait = 1000, AskAgainWait = 5000, TickInterval = 1000, ChangeWait = 100;
constexpr qint64 SlowestReport = 1000;
constexpr qint64 PriceLife = 10000;  // an order that has waited so long would go out at an old price
constexpr int LongSilence = 3, SilenceReminder = 60;       // questions without an answer
constexpr int HoldCode = 2, HoldSide = 3, HoldAmount = 4;  // cells of a position
constexpr int MaxQuantity = 0xFFFF;
constexpr quint8 StateBreak = 2, StateClosed = 3;

QString CheckLevels(const TAutoEntry& entry, const std::optional<TLivePrices>& prices) {
    const TAutoStopRecord& stop = entry.Stop;
    if (!stop.IsStop && !stop.IsProfit) return {};
    const TAutoOrderRecord& leg = entry.Legs[0];
    if (leg.OpenClose != EOpenClose::Open) return QStringLiteral("平仓委托不能设置止损和获利");
    const bool isBuy = leg.BuySell == EBuySell::Buy;
    const auto isBeyond = [isBuy](qint64 level, qint64 price) {
        return isBuy ? level > price : level < price;
    };
    qint64 order = ToUnits(entry.Price.OrderPrice()), best = 0;
    if (entry.Kind == EAutoKind::Order)
        best = !prices ? 0 : isBuy ? prices->Bid : prices->Ask;
    else if (entry.Trigger.Track != ETrack::Auto)
        order = ToUnits(entry.Trigger.TriggerPrice);
    else
        order = prices ? prices->Last : 0;
    const qint64 stopLevel = ToUnits(stop.StopLevel()), profitLevel = ToUnits(stop.ProfitLevel());
    if ((stop.IsStop && stopLevel <= 0) || (stop.IsProfit && profitLevel <= 0))
        return QStringLiteral("止损价和获利价必须大于0");
    if (order > 0 && stop.IsStop && !isBeyond(order, stopLevel))
        return isBuy ? QStringLiteral("买入的止损价必须低于委托价")
                     : QStringLiteral("卖出的止损价必须高于委托价");
    if (best > 0 && stop.IsStop && !isBeyond(best, stopLevel))
        return isBuy ? QStringLiteral("止损价必须低于现在的叫买价，否则会马上平仓")
                     : QStringLiteral("止损价必须高于现在的叫卖价，否则会马上平仓");
    if (order > 0 && stop.IsProfit && !isBeyond(profitLevel, order))
        return isBuy ? QStringLiteral("买入的获利价必须高于委托价")
                     : QStringLiteral("卖出的获利价必须低于委托价");
    return {};
}

/// Within the day's limits; where the exchange names none, within the day's range so far.
bool IsAllowedPrice(double price, const datacenter::TQuoteRecord& quote, int decimals) {
    const bool hasLimits = quote.LimitUp > 0 && quote.LimitDown > 0;
    return ToUnits(price) >= ScaledToUnits(hasLimits ? quote.LimitDown : quote.Low, decimals) &&
           ToUnits(price) <= ScaledToUnits(hasLimits ? quote.LimitUp : quote.High, decimals);
}

QString CheckTrigger(const TAutoEntry& entry, const QDateTime& now) {
    const TTriggerRecord& trigger = entry.Trigger;
    const bool isBuy = entry.Legs[0].BuySell == EBuySell::Buy;
    const bool isBuyTrack = trigger.Track == ETrack::BuyLow || trigger.Track == ETrack::BuyHigh;
    if (trigger.Track != ETrack::Auto && isBuyTrack != isBuy) return QStringLiteral("触发类型和买卖方向不符");
    if (trigger.Track != ETrack::Auto && ToUnits(trigger.TriggerPrice) <= 0)
        return QStringLiteral("请填写触发价格");
    if (trigger.HasExpiry && trigger.Expiry <= now) return QStringLiteral("过期时间已经过去");
    if (trigger.HasExpiry && trigger.HasStart && trigger.Expiry <= trigger.Start)
        return QStringLiteral("过期时间必须晚于触发时间");
    return {};
}

QString CheckSpread(const TAutoEntry& entry) {
    const std::vector<TAutoOrderRecord>& legs = entry.Legs;
    const bool isButterfly = legs.size() == 3;
    if (legs[0].Amount != legs.back().Amount)
        return isButterfly ? QStringLiteral("商品A和商品C数量不相等！")
                           : QStringLiteral("商品A和商品B数量不相等！");
    if (isButterfly && legs[1].Amount != 2 * legs[0].Amount)
        return QStringLiteral("商品B的数量应等于商品A与商品C数量之和！");
    const bool isBull = entry.Spread.Kind == ESpreadKind::Bull;
    const qint64 open = ToUnits(entry.Spread.Open()), close = ToUnits(entry.Spread.Close());
    if (open == 0)
        return isBull ? QStringLiteral("多头开仓价差不正确！") : QStringLiteral("空头开仓价差不正确！");
    if (close == 0)
        return isBull ? QStringLiteral("多头平仓价差不正确！") : QStringLiteral("空头平仓价差不正确！");
    if (isBull && close <= open) return QStringLiteral("多头平仓价差必须大于开仓价差，否则一开仓就会平仓！");
    if (!isBull && close >= open) return QStringLiteral("空头平仓价差必须小于开仓价差，否则一开仓就会平仓！");
    return {};
}

}  // namespace

TDataReceive::TDataReceive(TTradeSession& session, datacenter::TMarketServices& services, QObject* parent)
    : QObject(parent),
      session_(session),
      services_(services),
      tables_([this](int order) {
          sender_.OrderChanged(order);
          // Beside what the user closes himself it may have closed another position than it was sent for.
          if (tables_.Orders().Get(order).Order.OpenClose != EOpenClose::Open) AskCounter();
          AnnounceChange();
      }),
      sender_(*this, tables_),
      rules_(*this, platform::AppPath(QStringLiteral("banker")) + u'/'),
      passPrices_(*this, tables_) {
    for (int type = 0; type < CounterTypeCount; ++type)
        session_.Hub().RegisterCallback(ECounterType(type), this,
                                        [this](const TCounterEvent& event) { TakeEvent(event); });
    connect(&session_.Hub(), &TCounterHub::Reconnected, this, &TDataReceive::AskCounter);
    connect(&session_, &TTradeSession::AccountAdded, this, &TDataReceive::TakeAccounts);
    for (QTimer* timer : {&ask_, &change_})
        timer->setSingleShot(true);
    connect(&ask_, &QTimer::timeout, this, &TDataReceive::AskAccounts);
    change_.setInterval(ChangeWait);
    connect(&change_, &QTimer::timeout, this, [this] {
        AnnounceCodes();
        Q_EMIT Changed();
    });
    connect(&tick_, &QTimer::timeout, this, &TDataReceive::Tick);
    tick_.start(TickInterval);
    TakeAccounts();
}

TDataReceive::~TDataReceive() {
    for (const EAutoKind kind : {EAutoKind::Order, EAutoKind::Trigger, EAutoKind::Spread})
        for (int view = 0; view <= int(EAutoView::Conditions); ++view)
            for (const QString& line : GetViewLines(tables_, kind, EAutoView(view), Now()))
                foundation::WriteLog(QStringLiteral("auto %1/%2 %3").arg(int(kind)).arg(view).arg(line));
}

void TDataReceive::TakeAccounts() {
    const QStringList accounts = session_.AccountNames();
    if (accounts.isEmpty()) return;
    const int before = rules_.CountArmed();
    rules_.SetAccounts(accounts, [this](const QString& tradeCode) {
        return session_.TradeCodes().contains(tradeCode)
                   ? FindQuoteCodeOfTradeCode(services_.Codes, tradeCode)
                   : datacenter::TQuoteCode();
    });
    if (const int count = rules_.CountArmed() - before; count > 0)
        Warn(QStringLiteral("庄家控价：帐户%1今天还有%2条规则有效，价格满足时会自动下单。")
                 .arg(accounts.last())
                 .arg(count));
    AskCounter();  // later lists show then what is new in them
    AnnounceChange();
}

QDateTime TDataReceive::Now() const {
    return foundation::FromSec1900(foundation::BeijingNow());
}

std::optional<TLivePrices> TDataReceive::GetPrices(const datacenter::TQuoteCode& code) const {
    const datacenter::TQuoteRecord* const quote = services_.Prices.GetQuoteRecord(code);
    if (!quote || quote->State == StateBreak || quote->State == StateClosed || !services_.Center.IsLive(code))
        return std::nullopt;
    const int decimals = services_.Codes.GetPriceDecimals(code);
    return TLivePrices{ScaledToUnits(quote->Bid[0].Price, decimals),
                       ScaledToUnits(quote->Ask[0].Price, decimals),
                       ScaledToUnits(quote->Last, decimals),
                       quote->Bid[0].Volume,
                       quote->Ask[0].Volume,
                       decimals};
}

std::optional<double> TDataReceive::GetSpreadValue(ESpreadKind kind,
                                                   const QList<datacenter::TQuoteCode>& legs) const {
    std::vector<qint64> prices;
    for (const datacenter::TQuoteCode& leg : legs)
        prices.push_back(GetPrices(leg).value_or(TLivePrices()).Last);
    const std::optional<qint64> value = SpreadValue(kind, prices);
    return value ? std::optional(FromUnits(*value)) : std::nullopt;
}

QString TDataReceive::GetRefusal(const TAutoEntry& entry) const {
    const QStringList accounts = session_.AccountNames();
    if (accounts.isEmpty()) return QStringLiteral("请先登录交易帐户");
    const size_t legs = entry.Legs.size();
    if (entry.Kind == EAutoKind::Spread ? legs < 2 || legs > 3 : legs != 1)
        return QStringLiteral("请选择合约");
    for (const TAutoOrderRecord& leg : entry.Legs) {
        if (!leg.Account.isEmpty() && !accounts.contains(leg.Account))
            return QStringLiteral("帐户“%1”没有登录").arg(leg.Account);
        if (leg.TradeCode.isEmpty()) return QStringLiteral("请选择合约");
        if (leg.QuoteCode.IsEmpty())
            return QStringLiteral("合约“%1”没有行情，不能自动交易").arg(leg.TradeCode);
        if (leg.Amount <= 0 || leg.Amount > MaxQuantity) return QStringLiteral("商品数量不正确");
        if (leg.BuySell == EBuySell::None || leg.OpenClose == EOpenClose::None)
            return QStringLiteral("请选择买卖和开平");
    }
    QString refusal;
    if (entry.Kind == EAutoKind::Spread)
        refusal = CheckSpread(entry);
    else if (entry.Kind == EAutoKind::Trigger)
        refusal = CheckTrigger(entry, Now());
    else if (ToUnits(entry.Price.Price) <= 0 || ToUnits(entry.Price.OrderPrice()) <= 0)
        refusal = QStringLiteral("现在没有可用的委托价格");
    else if (const auto* quote = services_.Prices.GetQuoteRecord(entry.Legs[0].QuoteCode);
             quote && !entry.Price.IsBidAsk &&
             !IsAllowedPrice(entry.Price.OrderPrice(), *quote,
                             services_.Codes.GetPriceDecimals(entry.Legs[0].QuoteCode)))
        refusal = QStringLiteral("价格超出涨跌停板限制");
    if (refusal.isEmpty()) refusal = CheckLevels(entry, GetPrices(entry.Legs[0].QuoteCode));
    return refusal.isEmpty() ? tables_.GetFullText(entry, Now()) : refusal;
}

QString TDataReceive::Arm(TAutoEntry entry, TAutoSender::TDone done) {
    if (const QString refusal = GetRefusal(entry); !refusal.isEmpty()) return refusal;
    for (size_t leg = 0; leg < entry.Legs.size(); ++leg) {
        TAutoOrderRecord& record = entry.Legs[leg];
        if (record.Account.isEmpty()) record.Account = session_.AccountNames().last();
        if (entry.Kind == EAutoKind::Spread) {
            record.BuySell = leg == 1 ? EBuySell::Sell : EBuySell::Buy;
            record.OpenClose = EOpenClose::Open;
        }
        record.Time = Now();
    }
    const qint64 price = ToUnits(entry.Price.OrderPrice());
    const bool isOrder = entry.Kind == EAutoKind::Order;
    if (isOrder) entry.Legs[0].Price = FromUnits(price);
    const int place = tables_.Add(std::move(entry));
    AnnounceCodes();
    if (isOrder)
        sender_.Open(place, {price}, {}, [this, done = std::move(done)](const TTradeAnswer& answer) {
            QMetaObject::invokeMethod(
                this,
                [done, answer] {
                    if (done) done(answer);
                },
                Qt::QueuedConnection);
        });
    AnnounceChange();
    return {};
}

QList<datacenter::TQuoteCode> TDataReceive::GetCodes() const {
    QList<datacenter::TQuoteCode> codes;
    for (const TAutoTables::TCodeItems& items : tables_.Codes())
        codes += items.Code;
    for (const datacenter::TQuoteCode& code : rules_.GetCodes())
        if (tables_.FindCode(code) < 0) codes += code;
    return codes;
}

void TDataReceive::AnnounceCodes() {
    const QList<datacenter::TQuoteCode> codes = GetCodes();
    if (codes == codes_) return;
    codes_ = codes;
    watched_ = {codes.begin(), codes.end()};
    Q_EMIT CodesChanged();
}

void TDataReceive::RunMonitor(const QString& name, const std::function<void()>& check) {
    // Whatever is wrong here, the pages behind must still get the quote.
    try {
        check();
    } catch (const std::exception& error) {
        Log(QStringLiteral("%1：检查行情时出错：%2").arg(name, QString::fromLocal8Bit(error.what())));
    }
}

void TDataReceive::RunMonitors(const datacenter::TQuoteCode& code, const TLivePrices& prices) {
    const int number = tables_.FindCode(code);
    if (number < 0) return;
    RunMonitor(QStringLiteral("套利宝"), [&] { spreads_.Check(tables_, sender_, number, passPrices_); });
    RunMonitor(QStringLiteral("交易师"), [&] { stops_.Check(tables_, sender_, number, prices); });
    RunMonitor(QStringLiteral("触发单"), [&] { triggers_.Check(tables_, sender_, number, prices, Now()); });
}

void TDataReceive::TakeQuote(const datacenter::TQuoteCode& code) {
    const std::optional<TLivePrices> prices = GetPrices(code);
    if (!prices) return;
    RunMonitors(code, *prices);
    RunMonitor(QStringLiteral("庄家控价"), [&] { rules_.Check(code, *prices); });
}

void TDataReceive::OnRealHQ(const datacenter::TDailyHQ& change) {
    if (!watched_.contains(change.Code)) return;
    passPrices_.Begin();
    TakeQuote(change.Code);
}

void TDataReceive::OnQuotesUpdated() {
    passPrices_.Begin();
    for (const datacenter::TQuoteCode& code : QList<datacenter::TQuoteCode>(codes_))
        TakeQuote(code);
}

void TDataReceive::Tick() {
    // A start time comes, and what had to wait is due again, also while no price moves.
    OnQuotesUpdated();
    sender_.Tick(TCounterHub::Now());
    if (rules_.Tracker().HasNameless(true)) AskCounter();
    if (rules_.Tick()) AnnounceChange();
    AnnounceCodes();
}

QString TDataReceive::GetEndWarning() {
    const QDateTime now = Now();
    for (const QString& line : tables_.DescribeArmed(now))
        Log(QStringLiteral("退出前仍在监控：") + line);
    QStringList parts;
    const auto add = [&parts](const QString& text, int count) {
        if (count > 0) parts += text.arg(count);
    };
    add(QStringLiteral("交易师委托%1笔"), tables_.CountArmed(EAutoKind::Order, now));
    add(QStringLiteral("触发单%1笔"), tables_.CountArmed(EAutoKind::Trigger, now));
    add(QStringLiteral("套利%1组"), tables_.CountArmed(EAutoKind::Spread, now));
    QString text;
    if (!parts.isEmpty())
        text = QStringLiteral("自动交易正在监控%1，退出后不再执行，也不会恢复。").arg(parts.join(u'、'));
    if (const int rules = rules_.CountArmed(); rules > 0)
        text += QStringLiteral("庄家控价的%1条规则在退出期间不起作用。").arg(rules);
    return text;
}

void TDataReceive::Log(const QString& text) {
    Q_EMIT Acted(text);
    AnnounceChange();
}

void TDataReceive::Warn(const QString& text) {
    // Later: whoever shows it may take his time, and reports wait meanwhile.
    QMetaObject::invokeMethod(
        this, [this, text] { Q_EMIT Warned(text); }, Qt::QueuedConnection);
    AnnounceChange();
}

void TDataReceive::Placed(const TPlacedOrder& order) {
    Q_EMIT OrderPlaced(order);
}

void TDataReceive::AnnounceChange() {
    if (!change_.isActive()) change_.start();
}

void TDataReceive::Send(const TPlacedOrder& order, std::function<void(const TTradeAnswer&)> done) {
    waiting_.push_back({order, std::move(done), TCounterHub::Now()});
    // Never from inside: whoever sends has more to do before the answer.
    QMetaObject::invokeMethod(this, &TDataReceive::SendNext, Qt::QueuedConnection);
}

void TDataReceive::SendNext() {
    if (waiting_.empty() || sending_ >= MaxSending) return;
    const TWaiting next = std::move(waiting_.front());
    waiting_.pop_front();
    const auto account = session_.AccountNames().indexOf(next.Order.Account);
    QString refusal;
    if (account < 0) refusal = QStringLiteral("帐户“%1”没有登录").arg(next.Order.Account);
    if (TCounterHub::Now() > next.Since + PriceLife) refusal = QStringLiteral("柜台太慢，价格已经过时。");
    if (!refusal.isEmpty()) {
        next.Done({false, refusal, EFate::NotSent});
        QMetaObject::invokeMethod(this, &TDataReceive::SendNext, Qt::QueuedConnection);
        return;
    }
    ++sending_;
    session_.Hub().Post(
        session_.Type(),
        [common = *session_.Accounts()[account].Common, order = next.Order] {
            return common.PlaceOrder(order.Code, order.Quantity, order.Price, order.BuySell, order.OpenClose);
        },
        [receiver = QPointer(this), done = next.Done](const TTradeAnswer& answer) {
            if (!receiver) return;
            --receiver->sending_;
            done(answer);
            receiver->SendNext();
        });
}

void TDataReceive::TakeEvent(const TCounterEvent& event) {
    if (event.Cap != QStringLiteral("HB")) return;
    using EReport = TOrderTracker::EReport;
    for (const TOrderReport& report : ParseOrderReports(Type(), event.ResultStr)) {
        const EReport results[] = {tables_.Orders().TakeReport(report, event.ArrivedAt, Now()),
                                   rules_.Tracker().TakeReport(report, event.ArrivedAt, Now())};
        const bool isForeign = results[0] == EReport::Foreign && results[1] == EReport::Foreign;
        const bool isClosed = report.Dealt.value_or(0) > 0 && !report.IsOpening;
        if (results[0] == EReport::Unsure || results[1] == EReport::Unsure ||
            (isForeign && (isClosed || tables_.Orders().HasNameless() || rules_.Tracker().HasNameless())))
            AskCounter();
    }
    AnnounceChange();
}

void TDataReceive::AskCounter() {
    if (!ask_.isActive()) ask_.start(AskWait);
}

void TDataReceive::AskAccounts() {
    if (asking_ > 0) return ask_.start(AskWait);
    for (const QString& account : session_.AccountNames())
        Ask(account, false);
}

void TDataReceive::Ask(const QString& account, bool positions) {
    ++asking_;
    const qint64 askedAt = TCounterHub::Now();
    platform::RunInBackground(
        this,
        [common = *session_.Accounts()[session_.AccountNames().indexOf(account)].Common,
         positions](const platform::TCancelFlag&) {
            return positions ? common.QueryHoldings() : common.QueryEntrusts();
        },
        [this, account, positions, askedAt](const TTradeAnswer& answer) {
            --asking_;
            if (!answer.Ok) return AskFailed(account, answer.Text);
            session_.Hub().NameOrders(answer);
            failures_.remove(account);
            if (positions)
                TakePositions(account, ParseAnswerTable(answer.Text), askedAt);
            else {
                TakeOrders(account, ParseAnswerTable(answer.Text), askedAt);
                if (tables_.Orders().Count() > 0) Ask(account, true);
            }
        });
}

void TDataReceive::AskFailed(const QString& account, const QString& answer) {
    ask_.start(AskAgainWait);
    // As when the counter has forgotten the login: nobody may notice what was dealt or refused.
    if (++failures_[account] % SilenceReminder != LongSilence) return;
    if (rules_.CountArmed() > 0 || !tables_.DescribeArmed(Now()).isEmpty())
        Warn(
            QStringLiteral("自动交易：帐户%1的委托和持仓一直查不到，漏掉的成交没有人监控，请检查这个帐户。%2")
                .arg(account, answer));
}

void TDataReceive::TakeOrders(const QString& account, const TAnswerTable& table, qint64 askedAt) {
    const qint64 now = TCounterHub::Now();
    for (TOrderTracker* tracker : {&tables_.Orders(), &rules_.Tracker()})
        if (!tracker->TakeList(Type(), account, table, askedAt, now, Now(),
                               [this](const QString& orderNo, qint64 since) {
                                   return session_.Hub().IsAnswered(orderNo, since) ||
                                          tables_.Orders().Has(orderNo) || rules_.Tracker().Has(orderNo);
                               }))
            AskCounter();
    AnnounceChange();
}

void TDataReceive::TakePositions(const QString& account, const TAnswerTable& table, qint64 askedAt) {
    std::set<std::pair<QString, EBuySell>> held;
    for (int id = 0; id < tables_.Orders().Count(); ++id) {
        const TMachineOrder& order = tables_.Orders().Get(id);
        if (order.Order.Account != account) continue;
        if (order.LastDealAt + SlowestReport > askedAt) return AskCounter();  // the list may not know it yet
        if (tables_.Held(id) > 0) held.emplace(order.Order.Code, order.Order.BuySell);
    }
    for (const auto& [code, side] : held) {
        int quantity = 0;
        bool isClear = !table.Titles.isEmpty();
        for (const QStringList& cells : table.Rows) {
            if (cells.value(HoldCode) != code) continue;
            const EBuySell rowSide = ParseBuySell(cells.value(HoldSide));
            bool isNumber = false;
            const int amount = cells.value(HoldAmount).toInt(&isNumber);
            isClear &= isNumber && rowSide != EBuySell::None;
            if (rowSide == side) quantity += amount;
        }
        if (!isClear) continue;  // rather a stop too many than a position without one
        if (const int gone = tables_.TakePosition(account, code, side, quantity); gone > 0)
            Log(QStringLiteral("自动交易：帐户%1 %2 %3的持仓在别处平掉了%4手，这部分不再监控。")
                    .arg(account, code, BuySellText(side), QString::number(gone)));
    }
}

}  // namespace trading
