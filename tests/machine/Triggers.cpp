#include "Triggers.h"

#include <algorithm>

#include "World.h"

namespace {

/// Ticks of the program until it knows of an order that was placed or has ended elsewhere, from reports and
/// lists.
constexpr qint64 SlowestNews = 6;
/// Milliseconds for which a message has to stay true.
constexpr qint64 Lasting = 3000;

}  // namespace

void TClosingTriggers::Add(int id, int account, const TTrigger& trigger) {
    triggers_[id] = {account, trigger};
}

void TClosingTriggers::Forget() {
    triggers_.clear();
    // From an outdated first list, it may believe in lots that were closed before.
    isSure_ = world_.HasSoundLists();
}

void TClosingTriggers::HasChanged(int account, bool isBought, bool isOpening) {
    TPosition& position = PositionOf(account, isBought);
    position.ChangedAt = world_.Clock();
    if (isOpening) position.IsStrayKnown = false;
}

bool TClosingTriggers::IsSettled(int account, bool isBought) const {
    const auto position = positions_.find({account, isBought});
    if (!isSure_ || world_.MayHideOrders()) return false;
    return position == positions_.end() ||
           world_.Clock() > position->second.ChangedAt + SlowestNews * world_.Pace();
}

bool TClosingTriggers::IsReached(const TItem& item) const {
    return item.Trigger.IsHigh ? world_.Price() >= item.Trigger.Price : world_.Price() <= item.Trigger.Price;
}

int TClosingTriggers::CountWaiting(int account, bool isBought) const {
    return int(std::ranges::count_if(triggers_, [&](const auto& trigger) {
        return trigger.second.Account == account && trigger.second.Trigger.IsBuy != isBought &&
               world_.IsWaiting(trigger.first);
    }));
}

void TClosingTriggers::HasSent(const TRequest& request, int account) {
    const auto trigger = triggers_.find(request.Trigger);
    if (trigger == triggers_.end()) return;
    TItem& item = trigger->second;
    if (item.HasOrdered)
        world_.Note(QStringLiteral("the trigger at %1 orders again").arg(item.Trigger.Price));
    const bool isBought = !request.IsBuy, isSettled = IsSettled(account, isBought);
    const int held = std::min(world_.Owned(account, isBought).Total(), item.Trigger.Quantity),
              wanted = std::min(world_.CountFree(account, isBought), held);
    item.Bound = isSettled ? held - wanted : -1;
    if (isSettled && request.Quantity != wanted)
        world_.Note(QStringLiteral("the trigger at %1 orders %2 lots, wanted: %3")
                        .arg(item.Trigger.Price)
                        .arg(request.Quantity)
                        .arg(wanted));
}

void TClosingTriggers::HasArrived(int id, bool isTaken) {
    const auto trigger = triggers_.find(id);
    if (trigger == triggers_.end()) return;
    trigger->second.HasOrdered = true;
    trigger->second.IsTaken = isTaken;
}

QString TClosingTriggers::Hear(const TReader::TClaim& claim) {
    using enum TReader::EClaim;
    const auto& [name, contract, isBought] = claim.Position;
    const int account = name == TWorld::Name(0) ? 0 : 1;
    const bool isSettled = IsSettled(account, isBought);
    TPosition& position = PositionOf(account, isBought);
    if (claim.What == Stray) {
        position.StrayAt = world_.Clock();
        position.StrayPrice = world_.Price();
        if (std::exchange(position.IsStrayKnown, true)) return QStringLiteral("told again");
        if (isSettled && world_.Owned(account, isBought).Total() > 0)
            return QStringLiteral("the position isn't closed");
        const int waiting = CountWaiting(account, isBought);
        return waiting == claim.Number.toInt() ? QString()
                                               : QStringLiteral("%1 triggers are waiting").arg(waiting);
    }
    // Only the news that an order can't be found doesn't name the trigger.
    const auto trigger = std::ranges::find_if(triggers_, [&](const auto& other) {
        const auto& [id, item] = other;
        return claim.Level > 0
                   ? item.Trigger.Price == claim.Level
                   : claim.What == Over && item.Account == account && item.Trigger.IsBuy != isBought &&
                         !item.IsOver && !item.IsTaken && !world_.IsWaiting(id);
    });
    if (trigger == triggers_.end()) return {};
    TItem& item = trigger->second;
    if (claim.What == Unordered) {
        item.ToldBound = claim.Number.toInt();
        if (item.Bound >= 0 && item.Bound != item.ToldBound)
            return QStringLiteral("other orders were for %1 lots").arg(item.Bound);
    } else if (claim.What == Over) {
        item.IsOver = true;
        if (item.IsTaken) return QStringLiteral("it has ordered");
        if (position.StrayAt > 0 && position.StrayPrice == world_.Price() &&
            world_.Clock() < position.StrayAt + Lasting)
            return QStringLiteral("its position was just said to be closed");
        if (!item.HasOrdered && isSettled && world_.CountFree(account, isBought) > 0)
            return QStringLiteral("it could have ordered");
    }
    return {};
}

QString TClosingTriggers::FindWrong() const {
    for (const auto& [id, item] : triggers_)
        if (const QString wrong = FindWrong(id, item); !wrong.isEmpty())
            return QStringLiteral("the trigger at %1 %2").arg(item.Trigger.Price).arg(wrong);
    for (const int account : {0, 1})
        for (const bool isBought : {true, false}) {
            const auto position = positions_.find({account, isBought});
            const int waiting = CountWaiting(account, isBought);
            if (position != positions_.end() && !position->second.IsStrayKnown && waiting > 0 &&
                world_.Owned(account, isBought).Total() == 0 && !world_.MayGrow(account, isBought))
                return QStringLiteral("%1 triggers of %2 wait for a later position, and nobody told")
                    .arg(waiting)
                    .arg(TWorld::Name(account));
        }
    return {};
}

QString TClosingTriggers::FindWrong(int id, const TItem& item) const {
    if (world_.IsWaiting(id)) {
        if (item.IsOver) return QStringLiteral("still waits, but the user was told that it is over");
        const bool canOrder = world_.IsTrading() && world_.IsLoggedIn(TWorld::Name(item.Account));
        return IsReached(item) && canOrder ? QStringLiteral("still waits at its price") : QString();
    }
    if (!item.IsTaken) return item.IsOver ? QString() : QStringLiteral("is lost, and nobody told");
    return item.Bound > 0 && item.ToldBound == 0
               ? QStringLiteral("hasn't ordered %1 lots, and nobody told").arg(item.Bound)
               : QString();
}
