#pragma once

#include <map>

#include "trading/auto/AutoSender.h"
#include "trading/auto/RuleFile.h"

namespace trading {

/// The price rules of the trading day, and the orders that they sent. A rule ends with its market's day,
/// whose night session may go on behind midnight: so yesterday's file counts too. Rules live in memory; their
/// files are written at each change and read again when somebody else has written them.
class TPriceRules {
public:
    /// Files stand in the folder, which is named with its last separator.
    TPriceRules(IAutoPort& port, TOrderBook& book, QString folder);

    /// Why the rule can't be added; empty when it can.
    static QString GetRefusal(const QStringList& accounts, const datacenter::TQuoteCode& quoteCode,
                              const QString& code, ERuleKind kind, const QString& price);
    /// For each of the accounts. The answer is that of GetRefusal, or why nothing could be written.
    QString Add(const QStringList& accounts, const QString& market, const datacenter::TQuoteCode& quoteCode,
                const QString& code, ERuleKind kind, const QString& price);
    const std::vector<TPriceRule>& Rules() const { return rules_; }
    /// The trading day on which a rule of the code that is added now holds.
    QDate GetDay(const datacenter::TQuoteCode& code) const { return port_.MarketDay(code); }
    /// Whether its account is logged in at its counter.
    bool IsHere(const TPriceRule& rule) const;
    /// Those that would trade against such a rule: both act at the prices between the two.
    std::vector<TPriceRule> FindOpposed(const QString& code, ERuleKind kind, double price) const;
    /// A rule whose order still works goes on waiting for that.
    void Enable(const QString& key);
    void Disable(const QString& key);
    void Delete(const QString& key);

    /// Percent of the best level's volume that an order of the account takes, 1 to 100.
    int GetShare(const QString& account) const;
    /// False: it can't be written, and the old one goes on.
    bool SetShare(const QString& account, int percent);

    /// The rules' orders that the counter lists, with the cells of TOrderList::ECell up to the time.
    std::vector<QStringList> OrderRows() const;

    /// Rules of other accounts and counters are not checked. `findCode`: the quote code of a trading code.
    void SetAccounts(const QStringList& accounts, const QString& counter,
                     std::function<datacenter::TQuoteCode(const QString& tradeCode)> findCode);
    QList<datacenter::TQuoteCode> GetCodes() const;
    /// Those that may send an order, of all codes or of these.
    int CountArmed(const std::function<bool(const datacenter::TQuoteCode&)>& isMeant = {}) const;
    void Check(const datacenter::TQuoteCode& code, const TLivePrices& prices);
    TOrderTracker& Tracker() { return orders_; }
    const TOrderTracker& Tracker() const { return orders_; }
    /// Now and then: a day may have ended, or somebody else may have written the file.
    void Tick();

private:
    /// An order, and what it answered.
    struct TSent {
        QString Key;            // of its rule
        quint32 DayVolume = 0;  // on the quote; 0 for an order of an earlier run
        bool IsUndealtTold = false;
        qint64 LeftAt = 0;  // since then its rule doesn't order any more
    };

    TPriceRule* Find(const QString& key);
    QString PathOf(QDate day) const;
    /// Those of today and later, and the last one before.
    void FindFiles();
    /// True when somebody else had written a file: it was read again.
    bool Reread();
    /// Takes over what the file says, but not over an order that works.
    void Read(QDate day, const QByteArray& bytes);
    /// The orders that the files name: those of an earlier run are followed, those that have ended forgotten.
    void FindOrders();
    /// False when something isn't on the disk. Tick tries again.
    bool Write();
    /// Shows the rules whose day is over as ended, and tells the user once.
    void EndRules();
    void FindCodes();
    bool HasOrder(const QString& key) const;
    bool IsListed(const TMachineOrder& order) const;
    /// Nothing while nobody has told the quantity of an earlier run's order.
    std::optional<int> GetRest(const TMachineOrder& order) const;
    /// What the rules' orders leave of the offer that this rule wants.
    qint64 GetLeft(const TPriceRule& rule, quint32 offered, quint32 dayVolume) const;
    void Send(TPriceRule& rule, qint64 price, const TLivePrices& prices, int quantity);
    void Answered(TOrderId order, const TTradeAnswer& answer);
    void OrderChanged(TOrderId order);
    /// One of its orders is done, or never left.
    void Rearm(const QString& key);
    /// Once for each rule, until an order of it is taken.
    void TellRefused(TOrderId order, const QString& why);
    void TellUndealt();
    /// The rule doesn't order any more: what its orders do is told when a new list has them.
    void LeaveOrders(const QString& key);
    /// What the user can do when nobody knows what has become of an order.
    QString GetAdvice(const QString& key);
    QString Describe(TOrderId order) const;

    IAutoPort& port_;
    const TOrderBook& book_;
    const QString folder_;
    QDate today_;
    std::map<QDate, QByteArray> files_;  // as they were read or written last
    std::vector<TPriceRule> rules_;
    QStringList deleted_;  // and still in a file
    bool isUnwritten_ = false;
    qint64 writtenAt_ = 0;
    std::map<TOrderId, TSent> sent_;
    QSet<TOrderId> fateless_;  // orders of which nobody knew whether the counter took them
    QSet<QString> refused_;    // keys of rules whose last order was refused, which was told
    QStringList accounts_;
    QString counter_;
    std::function<datacenter::TQuoteCode(const QString&)> findCode_;
    TOrderTracker orders_;
};

/// 未触发, 正委托, 已禁用, 已结束.
QString GetRuleStateText(ERuleState state);

}  // namespace trading
