#include "Machine.h"

#include <algorithm>
#include <map>

#include "datacenter/QuoteCode.h"
#include "trading/auto/DataReceive.h"
#include "trading/CodeGroups.h"

using namespace trading;

namespace {

const datacenter::TQuoteCode QuoteCode{1, QStringLiteral("cu03")};
datacenter::TQuoteCode QuoteCodeOf(int code) {
    return {1, CodeNames[code].toLower()};
}
const QString TradeCode = QStringLiteral("CU03");

TAutoOrderRecord MakeLeg(const QString& account, bool isBuy, int quantity) {
    TAutoOrderRecord leg;
    leg.Account = account;
    leg.QuoteCode = QuoteCode;
    leg.TradeCode = TradeCode;
    leg.BuySell = isBuy ? EBuySell::Buy : EBuySell::Sell;
    leg.Amount = quantity;
    return leg;
}

TAutoStopRecord MakeStop(double price) {
    return {.IsStop = price > 0, .StopPrice = price};
}

}  // namespace

/// Put together as TDataReceive does it. What TCounterWatch and TCounterHub do with real timers and
/// connections is done here in the world's time: lists are asked for a second after the wish and again after
/// five, and reports of unknown orders wait while an order is on its way.
struct TMachine::TParts : IAutoPort {
    static constexpr int AskWait = 1000, AskAgainWait = 5000;

    struct TAsking {
        bool IsAsking = false, IsWanted = false;
        qint64 Due = 0;
    };
    struct THeld {
        QString Line;
        qint64 ArrivedAt;
    };

    TParts(IWorld& world, int kind, const QStringList& accounts, const TMarketHours& hours,
           const QString& folder)
        : World(world),
          Kind(kind),
          Book(*this,
               [this](TBookId order, int dealt) {
                   Tables.TakeDeal(order, dealt);
                   Rules.Tracker().Follow(order);
               }),
          Tables(Book,
                 [this](TOrderId order) {
                     Sender.OrderChanged(order);
                     SpreadTrader.OrderChanged(order);
                 }),
          Sender(*this, Tables),
          SpreadTrader(*this, Tables),
          Rules(*this, Book, folder + u'/'),
          Compare(*this, Book, Tables, Rules.Tracker(), [this] {
              return TOrderTracker::TOthers{
                  [this](TBookId order, qint64 since) {
                      return Answered.value({Book.Get(order).Account, Book.Get(order).OrderNo}, since - 1) >=
                             since;
                  },
                  [](const TPlacedOrder&) { return false; }, UnderWay > 0};
          }) {
        std::ranges::transform(hours.Sessions, Times.Sessions.begin(), [](const auto& session) {
            return datacenter::TProductTradeTime::TSession{quint16(session.first), quint16(session.second)};
        });
        Times.WeekendTrade = hours.IsAtWeekends;
        Times.TradeJoint = hours.HasNight;
        for (const QString& account : accounts)
            Asking[account];
        Book.SetAccounts(accounts);
        Rules.SetAccounts(accounts, QStringLiteral("here:1"), [](const QString&) { return QuoteCode; });
        AskCounter();
    }

    TMarketPrices GetPrices(const datacenter::TQuoteCode& code) const override {
        const auto quote = Quotes.constFind(code);
        return quote == Quotes.cend() ? Prices : *quote;
    }
    QDateTime Now() const override { return World.Now(); }
    QDate MarketDay(const datacenter::TQuoteCode&) const override { return trading::MarketDay(Times, Now()); }
    bool IsOpen(const QString&) const override { return trading::IsOpen(Times, Now()); }
    bool HasClosed(const QString&, const QDateTime& since) const override {
        return trading::HasClosed(Times, since, Now());
    }
    qint64 Clock() const override { return World.Clock(); }
    ECounterType Type() const override { return ECounterType(Kind); }
    void Placed(const TPlacedOrder&) override {}
    void Log(const QString& text) override { World.Tell(text, false); }
    void Warn(const QString& text) override { World.Tell(text, true); }
    bool IsTrading() const override { return World.IsTrading(); }
    void NoteChange() override {}

    bool CanTrade(const QString& account) const override { return World.IsLoggedIn(account); }
    void Cancel(const TPlacedOrder& order, std::function<void(const TTradeAnswer&)> done) override {
        World.Cancel(order.Account, order.OrderNo, [done](const TReply& reply) {
            const bool isTaken = reply.What == EReply::Taken;
            done({.Ok = isTaken, .Text = isTaken ? QStringLiteral("成功") : QStringLiteral("失败")});
        });
    }
    void Send(const TPlacedOrder& order, std::function<void(const TTradeAnswer&)> done) override {
        ++UnderWay;
        World.Send({order.Account, order.BuySell == EBuySell::Buy, order.OpenClose == EOpenClose::Open,
                    order.Quantity, std::max(int(std::ranges::find(CodeNames, order.Code) - CodeNames), 0),
                    int(order.Price.toDouble())},
                   [this, done, order](const TReply& reply) {
                       const bool isTaken = reply.What == EReply::Taken;
                       const EFate fate = reply.What == EReply::NotSent   ? EFate::NotSent
                                          : reply.What == EReply::Unknown ? EFate::Unknown
                                                                          : EFate::Answered;
                       done({.Ok = isTaken,
                             .Text = isTaken ? QStringLiteral("成功") : QStringLiteral("失败"),
                             .Fate = fate,
                             .OrderNos = isTaken ? QStringList(reply.OrderNo) : QStringList(),
                             .IsAcceptance = isTaken});
                       EndRequest(order.Account, reply.OrderNo);
                   });
    }

    void EndRequest(const QString& account, const QString& orderNo) {
        if (!orderNo.isEmpty()) Named[orderNo] = Answered[{account, orderNo}] = Clock();
        --UnderWay;
        for (const THeld& report : std::exchange(Held, {}))
            TakeReport(report);
    }

    void AskCounter() override {
        for (const auto& [account, asking] : Asking)
            AskSoon(account, AskWait);
    }

    void AskSoon(const QString& account, int wait) {
        TAsking& asking = Asking[account];
        const qint64 due = Clock() + wait;
        if (asking.IsAsking) asking.IsWanted = true;
        if (asking.IsAsking || (asking.Due > 0 && asking.Due <= due)) return;
        asking.Due = due;
        World.After(wait, [this, account, due] {
            if (Asking[account].Due == due) AskNow(account);
        });
    }

    void AskNow(const QString& account) {
        Asking[account] = {.IsAsking = true};
        World.AskLists(account, [this, account](const TLists& answers) {
            const auto read = [](const QString& text) {
                return TTradeAnswer{.Ok = !text.isEmpty(), .Text = text};
            };
            const TCounterLists lists{read(answers.Positions), read(answers.Orders), answers.PositionsAskedAt,
                                      answers.OrdersAskedAt};
            for (const QStringList& row : ParseAnswerTable(lists.Orders.Text).Rows)
                Named[row.value(TOrderList::OrderNo)] = Clock();
            const bool isWanted = std::exchange(Asking[account], {}).IsWanted;
            if (!Compare.TakeLists(account, lists)) AskSoon(account, AskAgainWait);
            if (isWanted) AskSoon(account, AskWait);
        });
    }

    void TakeReport(const THeld& held) {
        const std::vector<TOrderReport> reports = ParseOrderReports(Type(), held.Line);
        const auto isUnknown = [this](const TOrderReport& report) {
            const bool isBehind = std::ranges::any_of(Held, [&](const THeld& other) {
                return ParseOrderReports(Type(), other.Line).at(0).OrderNo == report.OrderNo;
            });
            return isBehind || Named.value(report.OrderNo, -NameLife) + NameLife < Clock();
        };
        if (UnderWay > 0 && std::ranges::any_of(reports, isUnknown)) return Held.push_back(held);
        for (const TOrderReport& report : reports)
            if (!Compare.TakeReport(report, held.ArrivedAt)) AskCounter();
    }

    IWorld& World;
    const int Kind;
    datacenter::TProductTradeTime Times;
    TMarketPrices Prices;  // of the first code
    QHash<datacenter::TQuoteCode, TMarketPrices> Quotes;
    std::map<QString, TAsking> Asking;
    QHash<QString, qint64> Named;  // order numbers
    QHash<std::pair<QString, QString>, qint64> Answered;
    std::vector<THeld> Held;
    int UnderWay = 0;
    TOrderBook Book;
    TAutoTables Tables;
    TAutoSender Sender;
    TSpreadTrader SpreadTrader;
    TPriceRules Rules;
    TCounterCompare Compare;
    TStopProfitMonitor Stops;
    TPassPrices Pass{*this, Tables};
    TMonitorAritrage Spreads;
};

TMachine::TMachine(IWorld& world, int counterKind, const QStringList& accounts, const TMarketHours& hours,
                   const QString& folder)
    : parts_(std::make_unique<TParts>(world, counterKind, accounts, hours, folder)) {}

TMachine::~TMachine() = default;

void TMachine::SetPrice(int price) {
    constexpr int Offered = 5;
    const TLivePrices prices{.Bid = ToUnits(price),
                             .Ask = ToUnits(price + 1),
                             .Last = ToUnits(price),
                             .BidVolume = Offered,
                             .AskVolume = Offered};
    parts_->Prices = {parts_->IsTrading() ? EPriceState::Live : EPriceState::Resting, prices};
    if (!parts_->IsTrading()) return;
    const int code = parts_->Tables.FindCode(QuoteCode);
    if (code >= 0) parts_->Stops.Check(parts_->Tables, parts_->Sender, code, prices);
    parts_->Rules.Check(QuoteCode, prices);
}

void TMachine::SetQuote(int code, const TQuote& quote) {
    const TLivePrices prices{.Bid = quote.HasBid ? ToUnits(quote.Last) : 0,
                             .Ask = quote.HasAsk ? ToUnits(quote.Last + 1) : 0,
                             .Last = ToUnits(quote.Last)};
    parts_->Quotes[QuoteCodeOf(code)] = {parts_->IsTrading() ? EPriceState::Live : EPriceState::Resting,
                                         prices};
    const int number = parts_->Tables.FindCode(QuoteCodeOf(code));
    if (!parts_->IsTrading() || number < 0) return;
    parts_->Pass.Begin();
    parts_->Spreads.Check(parts_->Tables, parts_->SpreadTrader, number, parts_->Pass);
}

void TMachine::ArmSpread(const TSpread& spread) {
    TAutoEntry entry{EAutoKind::Spread, {}};
    for (const TSpread::TLeg& leg : spread.Legs) {
        entry.Legs.push_back(MakeLeg(leg.Account, entry.Legs.size() != 1, leg.Quantity));
        entry.Legs.back().QuoteCode = QuoteCodeOf(leg.Code);
        entry.Legs.back().TradeCode = CodeNames[leg.Code];
    }
    entry.Spread = {ESpreadKind::Bull, double(spread.Open), double(spread.Close), 0, 0};
    parts_->Tables.Add(std::move(entry));
}

void TMachine::Open(const QString& account, bool isBuy, int quantity, int stop) {
    const TEntryId entry =
        parts_->Tables.Add({EAutoKind::Order, {MakeLeg(account, isBuy, quantity)}, MakeStop(stop)});
    parts_->Sender.Open(entry, parts_->Prices.Last.Last, {});
}

void TMachine::AddRule(const QString& account, int price) {
    parts_->Rules.Add({account}, {}, QuoteCode, TradeCode, ERuleKind::BuyBelow, QString::number(price));
}

int TMachine::Watched(const QString& account, bool isBought) const {
    int count = 0;
    for (const TAutoOrderRecord& row :
         parts_->Tables.GetRows(EAutoKind::Order, EAutoTable::Held, parts_->Now()))
        if (row.Account == account && (row.BuySell == EBuySell::Buy) == isBought) count += row.Watched;
    return count;
}

int TMachine::WatchedLeg(const QString& account, int code) const {
    int count = 0;
    for (const TAutoOrderRecord& row :
         parts_->Tables.GetRows(EAutoKind::Spread, EAutoTable::Held, parts_->Now()))
        if (row.Account == account && row.TradeCode == CodeNames[code]) count += row.Watched;
    return count;
}

void TMachine::Tick() {
    if (!parts_->Rules.Rules().empty()) parts_->Rules.Tick();  // it reads files
    if (!parts_->Compare.Tick()) parts_->AskCounter();
    parts_->Sender.Tick();
    parts_->SpreadTrader.Tick();
}

void TMachine::TakeReport(const QString& line) {
    parts_->TakeReport({line, parts_->Clock()});
}

void TMachine::ConnectionIsBack() {
    parts_->Compare.Doubt();
    parts_->AskCounter();
}

void TMachine::BeginRequest() {
    ++parts_->UnderWay;
}

void TMachine::EndRequest(const QString& account, const QString& orderNo) {
    parts_->EndRequest(account, orderNo);
}
