#pragma once

#include <QHash>

#include <deque>
#include <functional>

#include "trading/LineRequest.h"
#include "trading/OrderList.h"

namespace trading {

enum class EMachineState {
    Sending,
    NotSent,
    Nameless,  // the counter took it and gave no number, or nobody knows whether it did
    Working,
    Dealt,
    Cancelled,  // ended with a rest
    Refused,
};

/// An order that a machine sent, and what became of it.
struct TMachineOrder {
    TPlacedOrder Order;
    EMachineState State = EMachineState::Sending;
    bool IsAnswered = false;  // Nameless: the counter took it
    int Filled = 0;
    double Turnover = 0;
    double FirstPrice = 0;
    QDateTime SentAt, FirstDealAt;
    qint64 LastDealAt = 0;  // on the clock of TCounterHub::Now, like the next two
    qint64 Started = 0;
    qint64 Answered = 0;
    qint64 Changed = 0;
    bool IsMissed = false;  // not in the counter's list

    bool Works() const { return State <= EMachineState::Working && State != EMachineState::NotSent; }
    int Rest() const { return Order.Quantity - Filled; }
};

/// Follows the orders that a machine sent through the counters' answers, reports and lists: the one place
/// where deals are counted for automatic trading. Numbers of orders are their places here.
class TOrderTracker {
public:
    /// `changed` hears of each order whose state or deals have changed, by reports and lists.
    explicit TOrderTracker(std::function<void(int id)> changed) : changed_(std::move(changed)) {}

    /// About to go out. With `again`: one that never left.
    int Start(const TPlacedOrder& order, const QDateTime& now, std::optional<int> again = {});
    /// One that an earlier run of the program sent; the counter's list tells the rest.
    int Adopt(const TPlacedOrder& order, const QDateTime& now);
    /// Tells nobody: the caller has the answer. False when deals may have been reported before the order's
    /// number was known, or it isn't known at all: ask for today's orders.
    bool TakeAnswer(int id, ECounterType type, const TTradeAnswer& answer, const QDateTime& now);

    enum class EReport {
        Done,
        Foreign,  // not one of these
        Unsure,   // ask for today's orders
    };
    EReport TakeReport(const TOrderReport& report, qint64 arrivedAt, const QDateTime& now);
    using TIsForeign = std::function<bool(const QString& orderNo, qint64 since)>;
    /// Today's orders of one account; false: ask again. `isForeign`: somebody else got that number since
    /// then.
    bool TakeList(ECounterType type, const QString& account, const TAnswerTable& table, qint64 askedAt,
                  qint64 answeredAt, const QDateTime& now, const TIsForeign& isForeign);

    const TMachineOrder& Get(int id) const { return orders_[id]; }
    int Count() const { return int(orders_.size()); }
    bool Has(const QString& orderNo) const { return Find(orderNo) >= 0; }
    /// Orders whose number isn't known; `wanted`: and that no list was asked about.
    bool HasNameless(bool wanted = false) const;
    /// As rows of the counter's list.
    const TOrderList& List() const { return list_; }

private:
    /// -1: none, or one of an earlier day whose number was given again.
    int Find(const QString& orderNo) const;
    void Name(int id, ECounterType type, const QString& orderNo);
    /// `isNews`: tells of it also when nothing changes. False when the row is behind what is known.
    bool Follow(int id, const TOrderList::TRow& row, const TOrderReport* report, qint64 arrivedAt,
                const QDateTime& now, bool isNews = false);
    /// A new order of the list that is like this one; empty when there are more than were lost.
    QString FindNumber(int id, const TAnswerTable& table, ECounterType type,
                       const TIsForeign& isForeign) const;

    std::function<void(int)> changed_;
    std::deque<TMachineOrder> orders_;  // whoever hears of a change may look at one while others come
    QHash<QString, int> byNumber_;
    TOrderList list_;
    // To find an order whose number never came among those that are new. Numbers come again each day.
    struct TListed {
        QSet<QString> Numbers;
        qint64 AskedAt = 0;  // 0: never
    };
    QHash<QString, TListed> listed_;  // by account, in the newest list
    QHash<int, TListed> before_;      // the same when an order went out, until its number is known
    QHash<QString, qint64> heard_;    // when a report first named an order
};

}  // namespace trading
