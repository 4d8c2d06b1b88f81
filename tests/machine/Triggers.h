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
    /// Somebody's order or deal has changed what is free of the position. The program learns that later.
    void HasChanged(int account, bool isBought, bool isOpening = false);
    /// The program sends a closing order.
    void HasSent(const TRequest& request, int account);
    /// The order of a trigger has left the program, and the counter has accepted it or not.
    void HasArrived(int id, bool isTaken);

    /// Returns why the message isn't true.
    QString Hear(const TReader::TClaim& claim);
    /// To be called after a quiet period. Returns what has gone wrong with the triggers, or what the user
    /// doesn't know.
    QString FindWrong() const;

private:
    struct TItem {
        int Account;
        TTrigger Trigger;
        bool HasOrdered = false, IsTaken = false;  // whether the order has left, and was accepted
        int Bound = 0;        // lots that it couldn't order, as other orders were for them; -1: unknown
        int ToldBound = 0;    // the same as the user was told
        bool IsOver = false;  // whether he was told that it won't order
    };
    struct TPosition {
        qint64 ChangedAt = 0;
        qint64 StrayAt = 0;  // when he was told, and the price then
        int StrayPrice = 0;
        bool IsStrayKnown = false;  // whether the user knows that triggers wait for a later position
    };

    TPosition& PositionOf(int account, bool isBought) { return positions_[{account, isBought}]; }
    /// Whether the program has had time to learn how many lots are free.
    bool IsSettled(int account, bool isBought) const;
    bool IsReached(const TItem& item) const;
    int CountWaiting(int account, bool isBought) const;
    QString FindWrong(int id, const TItem& item) const;

    TWorld& world_;
    bool isSure_ = true;  // whether the program can know how many lots there are
    std::map<int, TItem> triggers_;
    std::map<std::pair<int, bool>, TPosition> positions_;
};
