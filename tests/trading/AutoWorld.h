#pragma once

#include "trading/auto/Monitors.h"
#include "trading/auto/PositionAlerts.h"
#include "trading/CounterHub.h"

namespace trading {

const datacenter::TQuoteCode CU{1, QStringLiteral("cu03")}, AL{1, QStringLiteral("al03")},
    ZN{1, QStringLiteral("zn03")};

inline qint64 U(double price) {
    return ToUnits(price);
}

/// Replaces the network with a counter and a market that are controlled by the test, including the time.
struct TAutoWorld : IAutoPort {
    TAutoWorld()
        : Book(*this,
               [this](TLedgerId order, int dealt) {
                   Tables.TakeDeal(order, dealt);
                   if (Follow) Follow(order);
               }),
          Tables(Book,
                 [this](TOrderId order) {
                     Sender.OrderChanged(order);
                     SpreadTrader.OrderChanged(order);
                 }),
          Sender(*this, Tables),
          News(*this, Tables),
          SpreadTrader(*this, Tables),
          Pass(*this, Tables) {
        Book.SetAccounts({Demo});
    }

    struct TSent {
        TPlacedOrder Order;
        std::function<void(const TTradeAnswer&)> Done;
    };
    TMarketPrices GetPrices(const datacenter::TQuoteCode& code) const override { return Prices.value(code); }
    QDateTime Now() const override { return Time; }
    /// The market trades until half past two at night.
    QDate MarketDay(const datacenter::TQuoteCode&) const override { return Time.addSecs(-9000).date(); }
    qint64 Clock() const override { return Ticks; }
    ECounterType Type() const override { return Counter; }
    bool CanTrade(const QString& account) const override { return !LostLogins.contains(account); }
    void Cancel(const TPlacedOrder& order, std::function<void(const TTradeAnswer&)>) override {
        Cancels += order.OrderNo;
    }
    void Send(const TPlacedOrder& order, std::function<void(const TTradeAnswer&)> done) override {
        Sent.push_back({order, std::move(done)});
    }
    void Placed(const TPlacedOrder&) override {}
    void Log(const QString& text) override { Logs += text; }
    void TellSent(const QString& text) override { Log(text); }
    void Tell(const QString& text) override { Warn(text); }
    void Warn(const QString& text) override { Warnings += text; }
    void AskCounter() override { ++Asked; }
    bool IsTrading() const override { return Trades; }
    bool OpensSoon() const override { return false; }
    bool IsOpen(const QString&) const override { return Trades; }
    bool HasClosed(const QString&, const QDateTime& since) const override { return since < ClosedOn; }
    bool HasLapsed(const QString&, const QDateTime& placed, const QDateTime& named) const override {
        return named < ClosedOn && placed.date() < ClosedOn.date();
    }
    void CheckSoon() override {}
    void NoteChange() override {}

    void Wait(qint64 milliseconds) {
        Ticks += milliseconds;
        Time = Time.addMSecs(milliseconds);
        Sender.Tick();
        News.Tick();
        SpreadTrader.Tick();
    }
    /// Answers the order that was sent last; an empty text accepts it.
    QString Answer(const QString& refusal = {}, EFate fate = EFate::Answered) {
        ++Ticks;
        const QString no = QString::number(++LastNo);
        const bool ok = refusal.isEmpty() && fate == EFate::Answered;
        Sent.back().Done(
            {ok, ok ? QStringLiteral("成功") : refusal, fate, ok ? QStringList(no) : QStringList()});
        return no;
    }
    /// Reports a deal.
    bool Deal(const QString& no, int quantity, const QString& price = QStringLiteral("100")) {
        Ticks += 2000;
        return Report({.OrderNo = no,
                       .State = QStringLiteral("已成"),
                       .Dealt = quantity,
                       .DealPrice = price,
                       .IsOneDeal = true});
    }
    /// Reports a deal of an order that was placed by hand.
    bool DealByHand(const QString& no, EBuySell side, EOpenClose kind, int quantity) {
        Ticks += 2000;
        Book.Claim({no, Demo, QStringLiteral("CU03"), side, kind, QStringLiteral("100"), quantity}, 0, Ticks,
                   Time);
        return DealElsewhere(no, side, kind, quantity);
    }
    /// Reports a deal of an order that was placed elsewhere, so that no answer has shown it.
    bool DealElsewhere(const QString& no, EBuySell side, EOpenClose kind, int quantity) {
        return Report({.OrderNo = no,
                       .Account = Demo,
                       .Code = QStringLiteral("CU03"),
                       .BuySell = side,
                       .OpenClose = kind,
                       .State = QStringLiteral("已成"),
                       .Dealt = quantity,
                       .DealPrice = QStringLiteral("100"),
                       .IsOneDeal = true});
    }
    /// Adds the account of the order, as a counter does.
    bool Report(TOrderReport report) {
        for (int id = 0; id < Book.Count() && report.Account.isEmpty(); ++id)
            if (const TLedgerOrder& order = Book.Get(TLedgerId(id)); order.OrderNo == report.OrderNo)
                report.Account = order.Account;
        return Book.TakeReport(report, Ticks, Time);
    }
    /// Delivers the list of today's orders. Each row has its cells separated by ";".
    bool ListOrders(const QStringList& rows) {
        TAnswerTable table{QStringLiteral("成功"), DefaultOrderTitles(), {}};
        for (const QString& row : rows)
            table.Rows.push_back(row.split(u';'));
        const bool isSure = Book.TakeList(Counter, Demo, table, Ticks, Ticks + 1, Time);
        Tables.Orders().Compare(Demo, Others(), Time);
        return isSure;
    }
    TOrderTracker::TOthers Others() const {
        return {
            [this](TLedgerId order, qint64) { return Book.Get(order).OrderNo == QStringLiteral("foreign"); },
            [](const TPlacedOrder&) { return false; }, IsSending};
    }
    /// Delivers the list of positions, with this many lots of CU03.
    bool ListPosition(int bought) {
        return Tables.TakePositions(Demo, {{{QStringLiteral("CU03"), EBuySell::Buy}, bought}}, Ticks, true,
                                    Time);
    }
    void Quote(const datacenter::TQuoteCode& code, double bid, double ask, double last) {
        Prices[code] = {EPriceState::Live, {U(bid), U(ask), U(last), 10, 10, 2}};
        Pass.Begin();
        const int number = Tables.FindCode(code);
        if (number < 0) return;
        Spreads.Check(Tables, SpreadTrader, number, Pass);
        Stops.Check(Tables, Sender, number, Prices[code].Last);
        Triggers.Check(Tables, Sender, number, Prices[code].Last, Time);
    }
    static TAutoOrderRecord Leg(const datacenter::TQuoteCode& code, EBuySell side, int amount) {
        TAutoOrderRecord leg;
        leg.Account = QStringLiteral("demo");
        leg.QuoteCode = code;
        leg.TradeCode = code.Code.toUpper();
        leg.BuySell = side;
        leg.Amount = amount;
        return leg;
    }
    /// Sends an order at once, and lets the counter accept it.
    QString Open(EBuySell side, int amount, const TAutoStopRecord& stop) {
        const TEntryId place = Tables.Add({EAutoKind::Order, {Leg(CU, side, amount)}, stop});
        Sender.Open(place, U(100), {});
        return Answer();
    }

    ECounterType Counter = ECounterType::Two;
    const QString Demo = QStringLiteral("demo");
    QHash<datacenter::TQuoteCode, TMarketPrices> Prices;
    QDateTime Time{QDate(2026, 1, 5), QTime(10, 0), Qt::UTC};
    qint64 Ticks = 1'000'000;
    std::vector<TSent> Sent;
    QStringList Logs, Warnings, Cancels, LostLogins;
    int Asked = 0, LastNo = 0;
    bool Trades = true;
    bool IsSending = false;                 // the answer to somebody else's order is still to come
    QDateTime ClosedOn = Time.addDays(-1);  // the last close of the market
    std::function<void(TLedgerId)> Follow;
    TOrderLedger Book;
    TAutoTables Tables;
    TAutoSender Sender;
    TPositionAlerts News;
    TSpreadTrader SpreadTrader;
    TPassPrices Pass;
    TStopProfitMonitor Stops;
    TtriggerMonitor Triggers;
    TMonitorAritrage Spreads;
};

}  // namespace trading
