#include "trading/auto/DataReceive.h"

#include <algorithm>

#include "foundation/Log.h"
#include "foundation/Times.h"
#include "platform/Paths.h"
#include "trading/auto/AutoViews.h"
#include "trading/MarketDay.h"

namespace trading {

namespace {
constexpr int TickInterval = 1000, ChangeWait = 100, CheckWait = 100;
}  // namespace

TDataReceive::TDataReceive(TTradeSession& session, datacenter::TMarketServices& services, QObject* parent)
    : QObject(parent),
      session_(session),
      services_(services),
      hours_(services.Codes),
      ledger_(*this,
              [this](TLedgerId order, int dealt) {
                  tables_.TakeDeal(order, dealt);
                  rules_.Tracker().Follow(order);
              }),
      tables_(ledger_,
              [this](TOrderId order) {
                  sender_.OrderChanged(order);
                  spreads_.OrderChanged(order);
                  NoteChange();
              }),
      sender_(*this, tables_),
      positionAlerts_(*this, tables_),
      spreads_(*this, tables_),
      rules_(*this, ledger_, platform::AppPath(QStringLiteral("banker")) + u'/'),
      queue_(session),
      counter_(session, *this, ledger_, tables_, rules_),
      quotes_(services, *this, tables_, sender_, spreads_, rules_) {
    connect(&session_, &TTradeSession::AccountAdded, this, &TDataReceive::TakeAccounts);
    connect(&session_, &TTradeSession::CodesChanged, this, &TDataReceive::TakeAccounts);
    connect(&session_, &TTradeSession::LoginLost, this,
            [this](const QString& account, const QString& answer) {
                Warn(QStringLiteral(
                         "帐户%1的登录已经失效：%2重新登录以前，它的止损、触发单和条件都不能发出委托。请在"
                         "“交易帐户”中登录。")
                         .arg(account, AsSentence(answer)));
                lostLogins_ += account;
            });
    connect(&session_, &TTradeSession::AccountRenewed, this, [this](const QString& account) {
        if (lostLogins_.remove(account))
            Warn(QStringLiteral("帐户%1已经重新登录，它的止损、触发单和条件重新有效。").arg(account));
    });
    connect(&quotes_, &TQuoteWatch::CodesChanged, this, &TDataReceive::CodesChanged);
    connect(&quotes_, &TQuoteWatch::Found, &counter_, &TCounterWatch::Ask);
    change_.setSingleShot(true);
    change_.setInterval(ChangeWait);
    connect(&change_, &QTimer::timeout, this, [this] {
        quotes_.AnnounceCodes();
        Q_EMIT Changed();
    });
    check_.setSingleShot(true);
    connect(&check_, &QTimer::timeout, &quotes_, &TQuoteWatch::OnQuotesUpdated);
    connect(&tick_, &QTimer::timeout, this, &TDataReceive::Tick);
    tick_.start(TickInterval);
    session_.Hub().SetFindClosing(
        [this](const TPlacedOrder& order, qint64 since) { return tables_.HasClosed(order, since); });
    TakeAccounts();
}

TDataReceive::~TDataReceive() {
    session_.Hub().SetFindClosing({});
    for (const QString& line : tables_.DescribeArmed(Now()))
        Q_EMIT Acted(QStringLiteral("退出前仍在监控：") + line);
    for (const EAutoKind kind : {EAutoKind::Order, EAutoKind::Trigger, EAutoKind::Spread})
        for (int view = 0; view <= int(EAutoView::Conditions); ++view)
            for (const QString& line : GetViewLines(tables_, kind, EAutoView(view), Now()))
                foundation::WriteLog(QStringLiteral("auto %1/%2 %3").arg(int(kind)).arg(view).arg(line));
}

void TDataReceive::TakeAccounts() {
    const QStringList accounts = session_.AccountNames();
    if (accounts.isEmpty()) return;
    ledger_.SetAccounts(accounts);
    const int before = rules_.CountArmed();
    rules_.SetAccounts(accounts, session_.CounterName(), [this](const QString& tradeCode) {
        return session_.TradeCodes().contains(tradeCode)
                   ? FindQuoteCodeOfTradeCode(services_.Codes, tradeCode)
                   : datacenter::TQuoteCode();
    });
    if (const int count = rules_.CountArmed() - before; count > 0)
        Tell(QStringLiteral("庄家控价：帐户%1有%2条规则有效，价格满足时会自动下单。")
                 .arg(accounts.last())
                 .arg(count));
    AskCounter();  // later lists are compared with this first one
    NoteChange();
}

QDateTime TDataReceive::Now() const {
    return foundation::BeijingTime();
}

QDate TDataReceive::MarketDay(const datacenter::TQuoteCode& code) const {
    if (code.IsEmpty()) return NightDay(Now());  // the code tables lack the contract for now
    datacenter::TProductTradeTime times;
    services_.Codes.GetProductTradeTime(code, times);
    return trading::MarketDay(times, Now());
}

bool TDataReceive::OpensSoon() const {
    return std::ranges::any_of(GetCodes(), [this, now = Now()](const datacenter::TQuoteCode& code) {
        datacenter::TProductTradeTime times;
        services_.Codes.GetProductTradeTime(code, times);
        return trading::OpensSoon(times, now);
    });
}

TMarketPrices TDataReceive::GetPrices(const datacenter::TQuoteCode& code) const {
    return quotes_.GetPrices(code);
}

bool TDataReceive::CanClose(const TAutoOrderRecord& position) const {
    const auto canClose = [this](const TAutoOrderRecord& leg) {
        return CanTrade(leg.Account) && !leg.QuoteCode.IsEmpty() && !quotes_.IsLost(leg.QuoteCode);
    };
    const TAutoEntry* const entry = tables_.Find(position.Link);
    // A spread is only closed as a whole.
    return entry ? std::ranges::all_of(entry->Legs, canClose) : canClose(position);
}

std::optional<double> TDataReceive::GetSpreadValue(ESpreadKind kind,
                                                   const QList<datacenter::TQuoteCode>& legs) const {
    std::vector<qint64> prices;
    for (const datacenter::TQuoteCode& leg : legs)
        prices.push_back(GetPrices(leg).Last.Last);
    const std::optional<qint64> value = SpreadValue(kind, prices);
    return value ? std::optional(FromUnits(*value)) : std::nullopt;
}

std::optional<TAutoRefusal> TDataReceive::GetRefusal(const TAutoEntry& entry) const {
    TArmingFacts facts{session_.AccountNames(), Now(), {}};
    for (const TAutoOrderRecord& leg : entry.Legs)
        facts.Prices.push_back(GetPrices(leg.QuoteCode));
    if (const auto* quote =
            entry.Legs.empty() ? nullptr : services_.Prices.GetQuoteRecord(entry.Legs[0].QuoteCode)) {
        // The price must be within the day's limits or, if the exchange sets none, within the day's range so
        // far.
        const bool hasLimits = quote->LimitUp > 0 && quote->LimitDown > 0;
        const int decimals = services_.Codes.GetPriceDecimals(entry.Legs[0].QuoteCode);
        facts.LowestPrice = ScaledToUnits(hasLimits ? quote->LimitDown : quote->Low, decimals);
        facts.HighestPrice = ScaledToUnits(hasLimits ? quote->LimitUp : quote->High, decimals);
    }
    if (auto refusal = CheckEntry(entry, facts)) return refusal;
    if (const QString full = tables_.GetFullText(entry, facts.Now); !full.isEmpty())
        return {{full, EAutoField::Amount}};
    return {};
}

std::optional<TAutoRefusal> TDataReceive::Arm(TAutoEntry entry, TAutoSender::TDone done) {
    for (TAutoOrderRecord& leg : entry.Legs)  // the codes may have changed while the user was asked
        if (!leg.QuoteCode.IsEmpty())
            leg.QuoteCode = FindQuoteCodeOfTradeCode(services_.Codes, leg.TradeCode);
    if (auto refusal = GetRefusal(entry)) return refusal;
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
    const TEntryId place = tables_.Add(std::move(entry));
    quotes_.AnnounceCodes();
    if (isOrder)
        sender_.Open(place, price, {}, [this, done = std::move(done)](const TTradeAnswer& answer) {
            QMetaObject::invokeMethod(
                this,
                [done, answer] {
                    if (done) done(answer);
                },
                Qt::QueuedConnection);
        });
    NoteChange();
    return {};
}

void TDataReceive::Tick() {
    rules_.Tick();
    counter_.Tick();
    quotes_.OnQuotesUpdated();
    sender_.Tick();
    positionAlerts_.Tick();
    spreads_.Tick();
    quotes_.AnnounceCodes();
}

QString TDataReceive::GetEndWarning() const {
    const QDateTime now = Now();
    QStringList parts;
    const auto add = [&parts](const QString& text, int count) {
        if (count > 0) parts += text.arg(count);
    };
    add(QStringLiteral("交易师委托%1笔"), tables_.CountArmed(EAutoKind::Order, now));
    add(QStringLiteral("触发单%1笔"), tables_.CountArmed(EAutoKind::Trigger, now));
    add(QStringLiteral("套利%1组"), tables_.CountArmed(EAutoKind::Spread, now));
    int sent = 0, held = 0;
    bool isWorking = false;
    for (int place = 0; place < tables_.Count(); ++place) {
        const TEntryId entry{place};
        const bool isSent = tables_.IsArmed(entry, now) && !tables_.IsWaiting(entry);
        sent += isSent;
        for (size_t leg = 0; leg < tables_.Entry(entry).Legs.size(); ++leg) {
            const TOrderId order = tables_.OrderOf(entry, int(leg));
            if (isSent && order != TOrderId::None) held += tables_.Held(order);
        }
    }
    for (int place = 0; place < tables_.Orders().Count(); ++place) {
        const TTrackedOrder& order = tables_.Orders().Get(TOrderId(place));
        isWorking |= order.Works() && order.Rest() > 0;
    }
    QString text;
    if (!parts.isEmpty())
        text = QStringLiteral("自动交易正在监控%1%2，退出后不再执行，也不会恢复。")
                   .arg(parts.join(u'、'),
                        sent == 0 ? QString()
                                  : QStringLiteral("（其中%1个已经下单，持仓%2手）").arg(sent).arg(held));
    if (isWorking) text += QStringLiteral("已经发出、没有成交的委托仍然有效，不需要时请先撤单。");
    if (const int rules = rules_.CountArmed(); rules > 0)
        text += QStringLiteral("庄家控价的%1条规则在退出期间不起作用。").arg(rules);
    return text;
}

void TDataReceive::Log(const QString& text) {
    Q_EMIT Acted(text);
    NoteChange();
}

void TDataReceive::TellUser(const QString& text, foundation::EMessageKind kind) {
    // Queued, as the receiver may wait for the user, and order reports are held back until this call ends.
    QMetaObject::invokeMethod(
        this, [=, this] { Q_EMIT Warned(text, kind); }, Qt::QueuedConnection);
    NoteChange();
}

void TDataReceive::Placed(const TPlacedOrder& order) {
    Q_EMIT OrderPlaced(order);
}

void TDataReceive::CheckSoon() {
    if (!check_.isActive()) check_.start(CheckWait);
}

void TDataReceive::NoteChange() {
    if (!change_.isActive()) change_.start();
}

void TDataReceive::Cancel(const TPlacedOrder& order, std::function<void(const TTradeAnswer&)> done) {
    queue_.Cancel(order, std::move(done));
}

void TDataReceive::Send(const TPlacedOrder& order, std::function<void(const TTradeAnswer&)> done) {
    queue_.Send(order, std::move(done));
}

}  // namespace trading
