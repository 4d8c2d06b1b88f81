#pragma once

#include "trading/auto/AutoSender.h"

namespace trading {

enum class ERuleKind { None = 0, BuyBelow = 1, SellAbove = 2 };
enum class ERuleState { Armed = 0, Working = 1, Disabled = 2 };

/// Holds a product's price: buys what is offered below the rule's price, or sells into bids above it.
struct TPriceRule {
    QString Account;
    QString Id;  // hhnnss of its making
    ERuleState State = ERuleState::Armed;
    QString Market = {}, Code = {};  // product group, trading code
    ERuleKind Kind = ERuleKind::None;
    QString Price = {};                           // as typed
    QString EntrustSerial = QStringLiteral("0");  // number of the order that works for it
    int LastChkTime = 0;                          // hhnnss

    // What the file doesn't hold.
    QDateTime CheckedAt = {};  // LastChkTime with its day
    datacenter::TQuoteCode QuoteCode = {};

    QString Key() const { return Account + u'-' + Id; }
};

/// The price rules of one day and the orders that they sent. They live in memory; the day's file is written
/// at each change and read again when somebody else has written it.
class TPriceRules {
public:
    /// Files stand in the folder, which is named with its last separator.
    TPriceRules(IAutoPort& port, QString folder);

    /// Why the rule can't be added; empty when it was, for each of the accounts.
    QString Add(const QStringList& accounts, const QString& market, const datacenter::TQuoteCode& quoteCode,
                const QString& code, ERuleKind kind, const QString& price);
    const std::vector<TPriceRule>& Rules() const { return rules_; }
    /// A rule whose order still works goes on waiting for that.
    void Enable(const QString& key);
    void Disable(const QString& key);
    void Delete(const QString& key);

    /// Percent of the best level's volume that an order of the account takes, 1 to 100.
    int GetShare(const QString& account) const;
    void SetShare(const QString& account, int percent);

    /// The rules' orders, with the cells of TOrderList::ECell.
    const TOrderList& Orders() const { return orders_.List(); }

    /// Rules of other accounts are not checked. `findCode`: the quote code of a trading code.
    void SetAccounts(const QStringList& accounts,
                     std::function<datacenter::TQuoteCode(const QString& tradeCode)> findCode);
    QList<datacenter::TQuoteCode> GetCodes() const;
    /// Those that may send an order.
    int CountArmed() const;
    void Check(const datacenter::TQuoteCode& code, const TLivePrices& prices);
    TOrderTracker& Tracker() { return orders_; }
    /// Reads the file again when somebody else has written it; true when he had.
    bool Tick();

private:
    TPriceRule* Find(const QString& key);
    /// Takes over what the file says, but not over an order that works.
    void Read();
    void Write(const QString& deletedKey = {});
    void FindCodes();
    bool HasOrder(const QString& key) const;
    void Send(TPriceRule& rule, EBuySell side, qint64 price, int decimals, int quantity);
    void Answered(int order, const TTradeAnswer& answer);
    void OrderChanged(int order);
    /// One of its orders is done, or never left.
    void Rearm(const QString& key);
    QString Describe(int order) const;

    IAutoPort& port_;
    const QString folder_, path_;
    QByteArray known_;  // the file as it was read or written last
    std::vector<TPriceRule> rules_;
    std::vector<QString> keys_;  // of each order
    QSet<int> fateless_;         // orders of which nobody knew whether the counter took them
    QStringList accounts_;
    std::function<datacenter::TQuoteCode(const QString&)> findCode_;
    TOrderTracker orders_;
};

}  // namespace trading
