#pragma once

#include "trading/auto/AutoTables.h"

namespace trading {

/// What automatic trading needs of the program around it.
class IAutoPort {
public:
    virtual ~IAutoPort() = default;

    /// Nothing while the code can't be traded: its server is lost, it has a break or is closed.
    virtual std::optional<TLivePrices> GetPrices(const datacenter::TQuoteCode& code) const = 0;
    virtual QDateTime Now() const = 0;
    virtual ECounterType Type() const = 0;
    /// In the background, once.
    virtual void Send(const TPlacedOrder& order, std::function<void(const TTradeAnswer&)> done) = 0;
    /// An order of the machine stands at the counter.
    virtual void Placed(const TPlacedOrder& order) = 0;
    /// The operation log.
    virtual void Log(const QString& text) = 0;
    /// The same, and the user must read it now: his money is in danger or moves in a way he can't expect.
    virtual void Warn(const QString& text) = 0;
    /// Today's orders and the positions are wanted soon.
    virtual void AskCounter() = 0;
};

/// Sends what the monitors decide, and tells the user what came of it. An order that never left may go again
/// after some seconds; any other is sent once.
class TAutoSender {
public:
    TAutoSender(IAutoPort& port, TAutoTables& tables) : port_(port), tables_(tables) {}

    using TDone = std::function<void(const TTradeAnswer&)>;
    /// All legs, one after the other, at these prices; the first that the counter doesn't take ends it.
    /// `why`: the price that fired it. `done` gets the last answer, and tells the user itself.
    void Open(int entry, const std::vector<qint64>& prices, const QString& why, const TDone& done = {});
    /// What is still to be closed of the opening order's deals.
    void Close(int opening, qint64 price, const QString& why);

    /// After a report or a list.
    void OrderChanged(int order);
    /// Now and then, with TCounterHub::Now: tells of positions that stand open because an order stays
    /// undealt.
    void Tick(qint64 now);

private:
    void OpenLeg(int entry, size_t leg, const std::vector<qint64>& prices, const QString& why,
                 const TDone& done);
    /// Whether the counter took it.
    bool OpeningAnswered(int order, const TTradeAnswer& answer, const QString& why, bool isTold);
    void ClosingAnswered(int order, const TTradeAnswer& answer, const QString& why);
    /// Not more than once for each order.
    void WarnOnce(int order, const QString& text);
    /// "交易师：帐户demo CU03 卖出平仓5手，价格50000".
    QString Describe(int order) const;
    QString PriceText(int entry, qint64 price) const;
    /// What the legs of a spread have come to, below the sentence.
    QString DescribeLegs(int entry, const QString& sentence) const;
    /// Whether another leg of the spread has been dealt further.
    bool LagsBehind(int order) const;

    IAutoPort& port_;
    TAutoTables& tables_;
    /// Closing orders and legs that wait, with the time since when they leave a position open; 0: they don't.
    QHash<int, qint64> undealt_;
    QSet<int> told_;      // what ended badly
    QSet<int> fateless_;  // nobody knew whether the counter took it
};

}  // namespace trading
