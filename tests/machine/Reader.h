#pragma once

#include <QStringList>

#include <map>
#include <tuple>
#include <vector>

/// A user who reads all urgent news and knows what he does himself: what he believes of lots that a stop or
/// spread once watched, and of triggers and price rules. Reader.cpp is the only file that knows what the
/// texts say.
class TReader {
public:
    using TPosition = std::tuple<QString, QString, bool>;  // account, contract, whether it was bought
    enum class EClaim {
        None,
        Accepted,  // the counter has an order of the machine.
        // Of a position that stops watch, as it is now:
        Unsure,   // nobody knows whether the counter has the order that closes lots,
        Lacking,  // lists lack them,
        Left,     // or nobody closes them;
        Working,  // they are being closed;
        Watched,  // what was told is over, and others are watched,
        Closed,   // or none is left;
        Bound,    // an order of the user's is for lots that a stop watches.
        // Of a trigger or a price rule:
        GoesOn,       // its order didn't go through, and it will order again,
        Over,         // it won't,
        Stuck,        // it won't before he has switched it off and on,
        Undealt,      // some lots of its order don't deal,
        Cancellable,  // its order goes on without it.
    };
    struct TClaim {
        EClaim What = EClaim::None;
        TPosition Position = {};
        QString Number = {};  // lots, or that of the order
    };
    struct TView {
        int Left = 0;   // lots that nobody closes
        int Bound = 0;  // lots that an order of his own is for
    };
    struct TNamed {
        QString Account, No;
    };
    /// What he is to do about a spread.
    struct TDuty {
        std::map<TPosition, int> Close = {};
        std::vector<TNamed> Cancel = {};
        bool IsLeft = false;  // the machine won't
        bool IsNone() const { return Close.empty() && Cancel.empty(); }
    };

    /// What he believes of his triggers and price rules.
    struct TPlans {
        int Armed = 0;
        int Over = 0;                   // of these: they won't order any more
        bool IsStuck = false;           // he is to switch the rule off and on
        bool IsPostponed = false;       // it tries again
        std::vector<int> Undealt = {};  // lots that their orders lack
    };

    TClaim Read(const QString& text);
    /// He placed an order that closes.
    void HasOrdered(const TPosition& position) { beliefs_[position].ToldBound = 0; }
    /// It closed so many lots that nobody watched any more.
    void HasClosed(const TPosition& position, int left);
    /// His orders are for no more watched lots than that.
    void HasBound(const TPosition& position, int lots);
    void HasCancelled(const TNamed& order);

    /// He waits for one more trigger or price rule.
    void HasArmed() { ++plans_.Armed; }
    /// The time has come that he set himself.
    void HasExpired() { ++plans_.Over; }
    void HasRestarted() { plans_ = {plans_.Armed}; }

    TView View(const TPosition& position) const;
    const TPlans& Plans() const { return plans_; }
    const TDuty& Duty() const { return duty_; }
    /// News that told him only what he knew.
    const QStringList& Repeated() const { return repeated_; }

private:
    struct TBelief {
        int Left = 0, Bound = 0;
        int ToldBound = 0;  // since his last order
    };
    void ReadSpread(const QString& text);

    std::map<TPosition, TBelief> beliefs_;
    TDuty duty_;
    TPlans plans_;
    QStringList repeated_;
};
