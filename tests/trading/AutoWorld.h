#pragma once

#include "trading/auto/Monitors.h"
#include "trading/CounterHub.h"

namespace trading {

const datacenter::TQuoteCode CU{1, QStringLiteral("cu03")}, AL{1, QStringLiteral("al03")},
    ZN{1, QStringLiteral("zn03")};

inline qint64 U(double price) {
    return ToUnits(price);
}

/// A counter and a market that do what the test says, in place of the network.
struct TAutoWorld : IAutoPort {
    TAutoWorld()
        : Tables([this](int order) { Sender.OrderChanged(order); }),
          Sender(*this, Tables),
          Pass(*this, Tables) {}

    struct TSent {
        TPlacedOrder Order;
        std::function<void(const TTradeAnswer&)> Done;
    };
    std::optional<TLivePrices> GetPrices(const datacenter::TQuoteCode& code) const override {
        const auto prices = Prices.find(code);
        return prices == Prices.end() ? std::nullopt : std::optional(*prices);
    }
    QDateTime Now() const override { return Time; }
    ECounterType Type() const override { return Counter; }
    void Send(const TPlacedOrder& order, std::function<void(const TTradeAnswer&)> done) override {
        Sent.push_back({order, std::move(done)});
    }
    void Placed(const TPlacedOrder&) override {}
    void Log(const QString& text) override { Logs += text; }
    void Warn(const QString& text) override { Warnings += text; }
    void AskCounter() override { ++Asked; }

    /// The answer to the order that was sent last; "" accepts it.
    QString Answer(const QString& refusal = {}, EFate fate = EFate::Answered) {
        const QString no = QString::number(++LastNo);
        const bool ok = refusal.isEmpty() && fate == EFate::Answered;
        Sent.back().Done(
            {ok, ok ? QStringLiteral("成功") : refusal, fate, ok ? QStringList(no) : QStringList()});
        return no;
    }
    /// A report of one deal.
    void Deal(const QString& no, int quantity, const QString& price = QStringLiteral("100")) {
        Report({no, {}, QStringLiteral("已成"), quantity, {}, price, false, true});
    }
    void Report(const TOrderReport& report) {
        Tables.Orders().TakeReport(report, TCounterHub::Now() + 1, Time);
    }
    void Quote(const datacenter::TQuoteCode& code, double bid, double ask, double last) {
        Prices[code] = {U(bid), U(ask), U(last), 10, 10, 2};
        Pass.Begin();
        const int number = Tables.FindCode(code);
        if (number < 0) return;
        Spreads.Check(Tables, Sender, number, Pass);
        Stops.Check(Tables, Sender, number, Prices[code]);
        Triggers.Check(Tables, Sender, number, Prices[code], Time);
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
    /// An immediate order that the counter took.
    QString Open(EBuySell side, int amount, const TAutoStopRecord& stop) {
        const int place = Tables.Add({EAutoKind::Order, {Leg(CU, side, amount)}, stop});
        Sender.Open(place, {U(100)}, {});
        return Answer();
    }

    ECounterType Counter = ECounterType::Two;
    QHash<datacenter::TQuoteCode, TLivePrices> Prices;
    QDateTime Time{QDate(2026, 1, 5), QTime(10, 0), Qt::UTC};
    std::vector<TSent> Sent;
    QStringList Logs, Warnings;
    int Asked = 0, LastNo = 0;
    TAutoTables Tables;
    TAutoSender Sender;
    TPassPrices Pass;
    TStopProfitMonitor Stops;
    TtriggerMonitor Triggers;
    TMonitorAritrage Spreads;
};

}  // namespace trading
