#pragma once

#include <QHash>
#include <QObject>
#include <QSet>

#include <functional>
#include <memory>

#include "trading/LineRequest.h"
#include "trading/OrderLine.h"
#include "trading/PreOrders.h"

namespace trading {

/// Sends and deletes the prepared orders of one account. They are sent one after the other, as long as each
/// gets an answer. None is sent while the user is asked whether to delete some.
class TPreOrderSender : public QObject {
    Q_OBJECT
public:
    using TDone = std::function<void(const TTradeAnswer&)>;
    /// What differs between the servers and their pages.
    struct TUse {
        std::function<QString()> GetAccount;
        /// Sends an order when its turn comes. Has to call `begin` right before, and must not send the order
        /// if that returns false. Otherwise, `done` gets the answer, or why the order wasn't sent.
        std::function<void(const TPlacedOrder&, const std::function<bool()>& begin, const TDone& done)> Place;
        std::function<QString(const TPlacedOrder&)> Describe;
        std::function<QString(EOpenClose)> KindText;
    };
    /// Columns of a row.
    enum ECell : int { State, Number, Side = 4, Result = 9 };

    TPreOrderSender(std::shared_ptr<TPreOrderList> orders, TUse use);

    /// To be called when this program takes over the file from one that has ended. Returns the orders that
    /// were being sent then.
    QStringList TakeOver();

    /// The account's orders, the newest first. `onlyOpen` leaves out those that were accepted or deleted.
    QList<QStringList> GetRows(bool onlyOpen) const;
    /// The numbers of the waiting orders in these rows, the oldest first.
    QList<int> GetWaiting(const QList<QStringList>& rows) const;
    QList<int> GetWaiting() const { return GetWaiting(GetRows(true)); }
    /// Number of orders from earlier days, whose prices may be outdated. The night belongs to the day before.
    qsizetype CountOld(const QList<int>& numbers) const;
    TPlacedOrder GetOrder(int number) const;
    QString Name(int number) const;
    /// One line for each order.
    QString Names(const QList<int>& numbers) const;

    void Send(const QList<int>& numbers);
    bool IsSending() const { return isUnderWay_ || !next_.isEmpty(); }
    /// Deletes the waiting orders in these rows if the user agrees, and without a question those that have
    /// failed. Returns false if there is nothing to delete.
    bool Delete(const QList<QStringList>& rows, const std::function<bool(const QString& question)>& ask);

    /// Marks orders as sent for which the file couldn't be written before. Returns a warning about those that
    /// still can't be marked.
    QString WriteSent();

Q_SIGNALS:
    /// `GetRows` or `IsSending` has changed.
    void Changed();
    /// Not all orders were accepted, or the file couldn't be written: a text for the user.
    void Failed(const QString& text);

private:
    bool IsWaiting(int number) const { return orders_->IsWaiting(number) && !unwritten_.contains(number); }
    /// The order as in the file, with what couldn't be written there.
    TStoredOrders::TOrder Get(int number) const;
    void SendNext();
    bool Begin(int number);
    void TakeAnswer(int number, const TTradeAnswer& answer);
    void Finish();

    const std::shared_ptr<TPreOrderList> orders_;
    const TUse use_;
    QList<int> next_;          // orders still to be sent
    bool isUnderWay_ = false;  // whether `Place` has an order
    bool isAsking_ = false;    // whether a question about deleting is open
    QSet<int> unwritten_;      // sent, but still waiting in the file
    QStringList untold_;       // for the message at the end
    /// By number: the server's answers, and why orders weren't sent, as the file may not have that.
    QHash<int, QString> notes_;
};

}  // namespace trading
