#pragma once

#include <map>

#include "Machine.h"
#include "Reader.h"

class TWorld;

/// The triggers that close positions of the first code: what has become of each, and what the user was told
/// about it. Their prices have to differ, as messages name a trigger by its price.
class TClosingTriggers {
public:
    explicit TClosingTriggers(TWorld& world) : world_(world) {}

    void Add(int id, int account, const TTrigger& trigger);
    /// The program starts anew, and has forgotten what was armed.
    void Forget();
    /// The price has changed.
    void HasPriced();
    /// Somebody's order or deal has changed what is free of the position. The program learns that later.
    void HasChanged(int account, bool isBought, int opened = 0);
    /// The program sends a closing order.
    void HasSent(const TRequest& request, int account);
    /// The counter has accepted the order of a trigger or not. `isFaulty`: the order, its answer or the
    /// counter's decision went wrong.
    void HasArrived(int id, int quantity, bool isTaken, bool isFaulty);

    /// Returns why the message isn't true.
    QString Hear(const TReader::TClaim& claim);
    /// To be called after a quiet period. Returns what has gone wrong with the triggers, or what the user
    /// doesn't know.
    QString FindWrong() const;

private:
    struct TItem {
        int Account;
        TTrigger Trigger;
        qint64 ReachedAt = 0;  // when its price came first
        int OpenedThen = 0;    // lots of the position that had been opened by then
        int Ordered = 0;       // lots that the counter has accepted
        int Taken = 0;         // lots that it has refused, as other orders are for them
        qint64 AnsweredAt = 0;
        bool IsOver = false, KnowsFewer = false, KnowsWait = false;  // what the user was told
    };
    struct TPosition {
        qint64 ChangedAt = 0;
        int Opened = 0;      // lots in all
        qint64 StrayAt = 0;  // when he was told, and the price then
        int StrayPrice = 0;
        bool IsStrayKnown = false;  // whether the user knows that triggers wait for a later position
    };

    TPosition& PositionOf(int account, bool isBought) { return positions_[{account, isBought}]; }
    /// Whether the program has had time to learn how many lots are free.
    bool IsSettled(int account, bool isBought) const;
    bool IsReached(const TItem& item) const;
    int CountWaiting(int account, bool isBought) const;
    /// The lots that the trigger has to order, at least and at most. While it waits for other orders, it
    /// doesn't order what the user opens meanwhile.
    std::pair<int, int> CountWanted(const TItem& item) const;
    QString FindWrong(int id, const TItem& item) const;

    TWorld& world_;
    bool isSure_ = true;  // whether the program can know how many lots there are
    std::map<int, TItem> triggers_;
    std::map<std::pair<int, bool>, TPosition> positions_;
};
