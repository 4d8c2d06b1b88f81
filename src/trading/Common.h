#pragma once

#include <memory>
#include <optional>

#include "trading/CounterHub.h"
#include "trading/LineRequest.h"
#include "trading/Sides.h"

namespace trading {

/// One account at a counter: its name and password, and all requests that can be sent for it.
///
/// Every operation sends one request, from any thread, and returns the counter's answer. The user-interface
/// thread waits for it as set by `TCounterHub::SetWait`. If a background task is cancelled, so are its
/// queries and logins; orders and cancels always run to their end.
///
/// Once the counter has refused the login, queries are answered with that refusal, and not sent, until
/// `SetUser` is called.
class TCommon {
public:
    /// The counters take quantities of 16 bits. A larger one could arrive as another number, so it is
    /// refused.
    static constexpr int LargestQuantity = 0xFFFF;

    TCommon(ECounterType type, TCounterHub& hub) : type_(type), hub_(hub), listener_(&hub) {}

    /// To be called before the login. Like `SetUser`, only on the user-interface thread.
    void SetServer(const QString& host, quint16 tradePort, quint16 pushPort);
    void SetUser(const QString& user, const QString& password);
    const QString& GetUser() const { return user_; }
    ECounterType GetType() const { return type_; }

    /// Sends the login request. From any thread.
    TTradeAnswer Login() const;
    /// Starts to receive the counter's reports. Like `Logout`, only on the user-interface thread.
    void HearReports();
    TTradeAnswer Logout();
    /// Changes the password at the counter. Requests use the old one until `SetUser` is called.
    TTradeAnswer ChangePassword(const QString& newPassword);

    /// Sends an order, with the price exactly as it is written. A quantity outside 0 to `LargestQuantity` is
    /// refused.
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
    /// Loads the bill of these days (yyyymmdd). This may take minutes; see `SendRequestLong`.
    TTradeAnswer GetBill(int beginDate, int endDate, const platform::TCancelFlag* cancel = nullptr) const;

private:
    using TSend = std::function<TTradeAnswer(const platform::TServerAddress& server, const QString& line)>;

    /// Sends a request with these values and the account's name and password. `send` replaces `Send`.
    TTradeAnswer Ask(EOperation operation, TLineValues values = {}, const TSend& send = {}) const;
    TTradeAnswer Send(const QString& line, bool mayBeGivenUp) const;

    const ECounterType type_;
    TCounterHub& hub_;
    const QPointer<TCounterHub> listener_;  // the same hub; null if a request outlives it
    platform::TServerAddress trade_, push_;
    QString user_, password_;
    std::shared_ptr<TLoginRefusal> refusal_ = std::make_shared<TLoginRefusal>();  // a new one for each login
};

/// nullptr if there is no such kind of counter.
std::shared_ptr<TCommon> CreateTradeAdapter(int counterType, TCounterHub& hub);

}  // namespace trading
