#pragma once

#include <memory>
#include <optional>

#include "trading/CounterHub.h"
#include "trading/LineRequest.h"
#include "trading/Sides.h"

namespace trading {

/// One account at a counter: its name and password, and everything that can be asked for it.
///
/// Every operation returns after one request (see TCounterHub::SetWait), from any thread, and answers with
/// the counter's text. Questions, and a login, are given up when the background work that asks is cancelled;
/// an order or a cancel never is.
class TCommon {
public:
    /// Quantities go out as 16 bits; a larger one must not become another one.
    static constexpr int LargestQuantity = 0xFFFF;

    TCommon(ECounterType type, TCounterHub& hub) : type_(type), hub_(hub), listener_(&hub) {}

    /// Before the login, on the user-interface thread, like SetUser.
    void SetServer(const QString& host, quint16 tradePort, quint16 pushPort);
    void SetUser(const QString& user, const QString& password);
    const QString& GetUser() const { return user_; }
    ECounterType GetType() const { return type_; }

    /// These two on the user-interface thread.
    TTradeAnswer Login();
    /// The request alone: the counter knows the user again. From any thread.
    TTradeAnswer AskLogin() const;
    TTradeAnswer Logout();
    /// The account goes on with the old one until SetUser.
    TTradeAnswer ChangePassword(const QString& newPassword);

    /// The price goes out as it is written. A quantity outside 0 to LargestQuantity is refused.
    TTradeAnswer PlaceOrder(const QString& code, int quantity, const QString& price, EBuySell buySell,
                            EOpenClose openClose) const;
    TTradeAnswer CancelOrder(const QString& flag, EBuySell buySell, EOpenClose openClose,
                             const QString& orderNo) const;
    TTradeAnswer QueryMaxAmount(const QString& code, const QString& price, EBuySell buySell,
                                EOpenClose openClose) const;

    TTradeAnswer GetCodeList() const;
    TTradeAnswer GetCodeKinds() const;
    TTradeAnswer QueryEntrusts() const;
    TTradeAnswer QueryTodayDeals() const;
    TTradeAnswer QueryHoldings() const;
    TTradeAnswer QueryFunds() const;
    TTradeAnswer QueryHistoryDeals(int beginDate, int endDate, int maxRows, const QString& code) const;
    /// Dates as yyyymmdd. May take minutes: see SendRequestLong.
    TTradeAnswer GetBill(int beginDate, int endDate, const platform::TCancelFlag* cancel = nullptr) const;

private:
    using TSend = std::function<TTradeAnswer(const platform::TServerAddress& server, const QString& line)>;

    /// Adds the account's name and password to the values.
    TTradeAnswer Ask(EOperation operation, TLineValues values = {}, const TSend& send = {}) const;
    TTradeAnswer Send(const QString& line, bool mayBeGivenUp) const;

    const ECounterType type_;
    TCounterHub& hub_;
    const QPointer<TCounterHub> listener_;  // the same, for requests that outlive it
    platform::TServerAddress trade_, push_;
    QString user_, password_;
};

/// nullptr for a number that is no kind of counter.
std::shared_ptr<TCommon> CreateTradeAdapter(int counterType, TCounterHub& hub);

}  // namespace trading
