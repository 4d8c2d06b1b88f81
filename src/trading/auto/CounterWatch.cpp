#include "trading/auto/CounterWatch.h"

#include <algorithm>
#include <utility>

#include "platform/Background.h"
#include "trading/OrderTexts.h"

namespace trading {

namespace {
constexpr int AskWait = 1000, AskAgainWait = 5000;
constexpr int SilenceReminder = 60;  // failed requests between two warnings
}  // namespace

TCounterWatch::TCounterWatch(TTradeSession& session, IAutoPort& port, TOrderLedger& ledger,
                             TAutoTables& tables, TPriceRules& rules)
    : session_(session),
      port_(port),
      tables_(tables),
      rules_(rules),
      compare_(port, ledger, tables, rules.Tracker(), [&session, &ledger] {
          const TCounterHub& hub = session.Hub();
          return TOrderTracker::TOthers{
              [&hub, &ledger](TLedgerId order, qint64 since) {
                  return hub.IsAnswered(ledger.Get(order).Account, ledger.Get(order).OrderNo, since);
              },
              [&hub](const TPlacedOrder& order) { return hub.HasLost(order); }, hub.RequestsUnderWay() > 0};
      }) {
    for (int type = 0; type < CounterTypeCount; ++type)
        session_.Hub().RegisterCallback(ECounterType(type), this,
                                        [this](const TCounterEvent& event) { TakeEvent(event); });
    connect(&session_.Hub(), &TCounterHub::Sending, this,
            [this](const TPlacedOrder& order) { tables_.OrdersByHand().NoteSending(order, port_.Clock()); });
    connect(&session_.Hub(), &TCounterHub::Answered, this,
            [this](const TPlacedOrder& order, const TTradeAnswer& answer) {
                tables_.OrdersByHand().TakeAnswer(order, answer, port_.Clock(), port_.Now());
                Ask();
            });
    connect(&session_.Hub(), &TCounterHub::Reconnected, this, &TCounterWatch::AskAfterBreak);
    connect(&session_, &TTradeSession::AccountRenewed, this, &TCounterWatch::AskAfterBreak);
}

void TCounterWatch::AskAfterBreak() {
    compare_.Doubt();
    Ask();
}

void TCounterWatch::Tick() {
    if (!compare_.Tick()) Ask();
}

void TCounterWatch::TakeEvent(const TCounterEvent& event) {
    if (event.Cap != QStringLiteral("HB")) return;
    for (const TOrderReport& report : ParseOrderReports(port_.Type(), event.ResultStr))
        if (!compare_.TakeReport(report, event.ArrivedAt)) Ask();
    port_.NoteChange();
}

void TCounterWatch::Ask() {
    for (const QString& name : session_.AccountNames())
        AskSoon(name, AskWait);
}

bool TCounterWatch::IsAsking() const {
    return std::ranges::any_of(accounts_, [](const auto& account) { return account.second.IsAsking; });
}

void TCounterWatch::AskSoon(const QString& name, int wait) {
    const auto [place, isNew] = accounts_.try_emplace(name);
    TAccount& account = place->second;
    if (isNew) {
        account.Wait.setSingleShot(true);
        connect(&account.Wait, &QTimer::timeout, this, [this, name] { AskNow(name); });
    }
    if (account.IsAsking)
        account.IsWanted = true;
    else if (!account.Wait.isActive() || account.Wait.remainingTime() > wait)
        account.Wait.start(wait);
}

void TCounterWatch::AskNow(const QString& name) {
    const auto place = session_.AccountNames().indexOf(name);
    if (place < 0) return;
    accounts_[name].IsAsking = true;
    platform::RunInBackground(
        this,
        [common = *session_.Accounts()[size_t(place)].Common](const platform::TCancelFlag&) {
            TCounterLists lists;
            lists.PositionsAskedAt = TCounterHub::Now();
            lists.Positions = common.QueryHoldings();
            lists.OrdersAskedAt = TCounterHub::Now();
            lists.Orders = common.QueryEntrusts();
            return lists;
        },
        [this, name](const TCounterLists& lists) { TakeLists(name, lists); });
}

void TCounterWatch::TakeLists(const QString& name, const TCounterLists& lists) {
    TAccount& account = accounts_[name];
    account.IsAsking = false;
    if (lists.Orders.Ok) session_.Hub().NoteOrderNumbers(lists.Orders);
    const bool isAnswered = lists.Orders.Ok && lists.Positions.Ok;
    account.Failures = isAnswered ? 0 : account.Failures + 1;
    if (!isAnswered)
        TellFailure(name, lists.Orders.Ok ? lists.Positions.Text : lists.Orders.Text);
    else if (std::exchange(account.TellAt, LongSilence) != LongSilence)
        port_.Warn(QStringLiteral("自动交易：帐户%1的委托和持仓又查到了，成交照常监控。").arg(name));
    if (!compare_.TakeLists(name, lists)) AskSoon(name, AskAgainWait);
    if (std::exchange(account.IsWanted, false)) AskSoon(name, AskWait);
    port_.NoteChange();
}

void TCounterWatch::TellFailure(const QString& name, const QString& answer) {
    // Warns the user that deals and refusals may go unnoticed, for example if the counter has forgotten the
    // login.
    TAccount& account = accounts_[name];
    if (account.Failures < account.TellAt || !port_.IsTrading()) return;
    const auto owner = std::ranges::find(session_.Accounts(), name, &TTradeAccount::Name);
    if (owner != session_.Accounts().end() && owner->IsLossTold) return;
    if (rules_.CountArmed() == 0 && tables_.DescribeArmed(port_.Now()).isEmpty()) return;
    account.TellAt = account.Failures + SilenceReminder;
    port_.Warn(
        QStringLiteral("自动交易：帐户%1的委托和持仓一直查不到，漏掉的成交没有人监控，请检查这个帐户。%2")
            .arg(name, AsSentence(answer)));
}

}  // namespace trading
