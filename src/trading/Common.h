#pragma once

#include <QDate>

#include <memory>
#include <optional>

#include "trading/CounterHub.h"
#include "trading/LineRequest.h"
#include "trading/Sides.h"

namespace trading {

/// One account at a counter: its name and password, and everything that can be asked for it.
///
/// Every operation returns after one request (see TCounterHub::SetWait), from any thread, and answers with
/// the counter's text; one that the counter doesn't know answers with an empty text and sends nothing.
/// Queries with `async` return at once: their answer comes through the hub, and only if it is a table.
class TCommon {
public:
    TCommon(ECounterType type, TCounterHub& hub) : type_(type), hub_(hub) {}

    /// Before the login, on the user-interface thread, like SetUser.
    void SetServer(const QString& host, quint16 tradePort, quint16 pushPort);
    void SetUser(const QString& user, const QString& password);
    const QString& GetUser() const { return user_; }
    ECounterType GetType() const { return type_; }

    /// These two on the user-interface thread.
    TTradeAnswer Login();
    TTradeAnswer Logout();
    /// The account goes on with the old one until SetUser.
    TTradeAnswer ChangePassword(const QString& newPassword);

    /// The price goes out as it is written. A quantity outside 0 to 65535 is refused.
    TTradeAnswer PlaceOrder(const QString& code, int quantity, const QString& price, EBuySell buySell,
                            EOpenClose openClose) const;
    TTradeAnswer CancelOrder(const QString& flag, EBuySell buySell, EOpenClose openClose,
                             const QString& orderNo) const;
    TTradeAnswer QueryMaxAmount(const QString& code, const QString& price, EBuySell buySell,
                                EOpenClose openClose) const;

    TTradeAnswer GetCodeList() const;
    TTradeAnswer GetCodeKinds() const;
    TTradeAnswer QueryEntrusts(bool async = false) const;
    TTradeAnswer QueryQuote(const QString& a, const QString& b) const;
    TTradeAnswer QueryTodayDeals(bool async = false) const;
    TTradeAnswer QueryDealSummary(bool async = false) const;
    TTradeAnswer QueryHoldings(bool async = false) const;
    TTradeAnswer QueryFunds(bool async = false) const;
    TTradeAnswer QueryHistoryDeals(int beginDate, int endDate, int maxRows, const QString& code,
                                   bool async = false) const;
    TTradeAnswer QueryCurrentEntrusts(int n) const;
    /// Dates as yyyymmdd. May take minutes: see SendRequestLong.
    TTradeAnswer GetBill(int beginDate, int endDate, const platform::TCancelFlag* cancel = nullptr) const;
    TTradeAnswer ConfirmBill(int n) const;

    TTradeAnswer AddAutoEntrust(const QString& code, int quantity, const QString& price, EBuySell buySell,
                                EOpenClose openClose, const QString& t1, const QString& t2,
                                const QDate& date) const;
    TTradeAnswer FindAutoEntrusts(bool async = false) const;
    TTradeAnswer DeleteAutoEntrust(int n) const;
    TTradeAnswer SetStopLossesEarnings(const QString& code, quint16 w, quint32 u1, quint32 u2, quint32 u3,
                                       quint32 u4) const;
    TTradeAnswer DeleteStopLossesEarnings(const QString& code, quint16 w) const;
    TTradeAnswer FindStopLossesEarnings(bool async = false) const;
    TTradeAnswer Op111111(const QString& code, int quantity, const QString& price, EBuySell buySell,
                          EOpenClose openClose, quint16 w, const QString& t) const;

private:
    using TSend = std::function<TTradeAnswer(const platform::TServerAddress& server, const QString& line)>;

    /// Adds the account's name and password to the values.
    TTradeAnswer Ask(EOperation operation, TLineValues values = {}, const TSend& send = {}) const;
    TTradeAnswer Send(const QString& line) const;
    TTradeAnswer Query(EOperation operation, bool async, TLineValues values = {}) const;

    const ECounterType type_;
    TCounterHub& hub_;
    platform::TServerAddress trade_, push_;
    QString user_, password_;
};

/// nullptr for a number that is no kind of counter.
std::shared_ptr<TCommon> CreateTradeAdapter(int counterType, TCounterHub& hub);

}  // namespace trading
