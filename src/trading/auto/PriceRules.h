#pragma once

#include <map>

#include "trading/auto/AutoPort.h"
#include "trading/auto/OrderTracker.h"
#include "trading/auto/RuleFile.h"

namespace trading {

/// The price rules of the trading day, and the orders that they have sent. A rule ends with its market's
/// trading day, whose night session may continue after midnight, so yesterday's file counts, too. Files are
/// written at each change, and read again when somebody else has written them.
class TPriceRules {
public:
    /// `folder` contains the files, and ends with a separator.
    TPriceRules(IAutoPort& port, TOrderLedger& ledger, QString folder);

    /// Why the rule can't be added; empty if it can.
    static QString GetRefusal(const QStringList& accounts, const datacenter::TQuoteCode& quoteCode,
                              const QString& code, ERuleKind kind, const QString& price);
    /// Adds the rule for each of the accounts. Returns what `GetRefusal` returns, or why no file could be
    /// written.
    QString Add(const QStringList& accounts, const QString& market, const datacenter::TQuoteCode& quoteCode,
                const QString& code, ERuleKind kind, const QString& price);
    const std::vector<TPriceRule>& Rules() const { return rules_; }
    /// The trading day for which a rule of this code would be added now.
    QDate GetDay(const datacenter::TQuoteCode& code) const { return port_.MarketDay(code); }
    /// Whether the rule's account is logged in at the rule's counter.
    bool IsAccountLoggedIn(const TPriceRule& rule) const;
    /// The rules that would trade against such a rule, as both act at the prices between their limits.
    std::vector<TPriceRule> FindOpposed(const QString& code, ERuleKind kind, double price) const;
    /// If an order of the rule is still working, the rule waits for its end.
    void Enable(const QString& key);
    void Disable(const QString& key);
    void Delete(const QString& key);

    /// The percentage of the volume at the best price that an order of the account takes at this counter, 1
    /// to 100.
    int GetShare(const QString& account) const;
    /// False if the percentage can't be saved. The old one still counts then.
    bool SetShare(const QString& account, int percent);

    /// The rules' orders that are in the counter's lists, with the cells of `TOrderList::ECell` up to the
    /// time.
    std::vector<QStringList> OrderRows() const;

    /// Rules of other accounts and counters are not checked. `findCode` returns the quote code of a trading
    /// code.
    void SetAccounts(const QStringList& accounts, const QString& counter,
                     std::function<datacenter::TQuoteCode(const QString& tradeCode)> findCode);
    /// Looks up the quote code of each rule again. To be called after the code tables have changed.
    void RenewCodes();
    QList<datacenter::TQuoteCode> GetCodes() const;
    /// The number of rules that may send an order, for all codes or for those that `isMeant` accepts.
    int CountArmed(const std::function<bool(const datacenter::TQuoteCode&)>& isMeant = {}) const;
    void Check(const datacenter::TQuoteCode& code, const TLivePrices& prices);
    TOrderTracker& Tracker() { return orders_; }
    const TOrderTracker& Tracker() const { return orders_; }
    /// To be called regularly, as a day may have ended, or somebody else may have written a file.
    void Tick();

private:
    /// An order of a rule, with the offer to which it responded.
    struct TSent {
        QString Key;            // of its rule
        quint32 DayVolume = 0;  // in the quote when it was sent; 0 for an order of an earlier run
        bool IsUndealtTold = false;
        qint64 LeftAt = 0;  // when its rule stopped ordering; 0: the user needn't be told of the order
    };

    TPriceRule* Find(const QString& key);
    QString PathOf(QDate day) const;
    QString ShareKey(const QString& account) const;
    /// Finds the files of today and later, and the last one before.
    void FindFiles();
    /// Reads the files again that somebody else has written. True if there was one, or if a new day has
    /// begun, at which old rules are forgotten.
    bool Reread();
    /// Takes over the rules of a file, but not the state of a rule whose order is working.
    void Read(QDate day, const QByteArray& bytes);
    /// Follows the orders of an earlier run that the files name, and removes those that have ended from the
    /// rules.
    void FindOrders();
    /// False if a file could not be written. `Tick` tries it again.
    bool Write();
    /// Marks the rules whose day is over as ended, and tells the user once.
    void EndRules();
    /// Tells the user if the rule's contract has no quotes.
    void WarnIfBlind(const TPriceRule& rule);
    void FindCodes();
    bool HasOrder(const QString& key) const;
    bool IsListed(const TTrackedOrder& order) const;
    /// The undealt quantity. nullopt for an order of an earlier run, until a list shows its quantity.
    std::optional<int> GetRest(const TTrackedOrder& order) const;
    /// The volume on offer for this rule that the orders of all rules leave over.
    qint64 GetLeft(const TPriceRule& rule, quint32 offered, quint32 dayVolume) const;
    void Send(TPriceRule& rule, qint64 price, const TLivePrices& prices, int quantity);
    void Answered(TOrderId order, const TTradeAnswer& answer);
    void OrderChanged(TOrderId order);
    /// Lets a rule order again after one of its orders has ended or could not be sent.
    void Rearm(const QString& key);
    /// Tells the user of a refused order, but only once for each rule until one of its orders is accepted.
    void TellRefused(TOrderId order, const QString& why);
    void TellUndealt();
    /// To be called when a rule stops ordering. If a new list still has orders of it, the user is told.
    void LeaveOrders(const QString& key);
    /// What the user can do about an order whose fate is unknown.
    QString GetAdvice(const QString& key);
    QString Describe(TOrderId order) const;

    IAutoPort& port_;
    const TOrderLedger& ledger_;
    const QString folder_;
    QDate today_;
    std::map<QDate, QByteArray> files_;  // contents as last read or written
    std::vector<TPriceRule> rules_;
    QStringList deleted_;  // keys that are still in a file
    bool isUnwritten_ = false;
    qint64 writtenAt_ = 0;
    std::map<TOrderId, TSent> sent_;
    QSet<TOrderId> fateless_;  // orders that the counter may or may not have accepted
    QSet<QString> refused_;    // keys of rules for which `TellRefused` has told the user
    QStringList accounts_;
    QString counter_;
    std::function<datacenter::TQuoteCode(const QString&)> findCode_;
    TOrderTracker orders_;
};

/// The word for a rule's state: 未触发, 正委托, 已禁用, 已结束.
QString GetRuleStateText(ERuleState state);

}  // namespace trading
