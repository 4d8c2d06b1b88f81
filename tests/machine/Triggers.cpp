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

void TClosingTriggers::HasPriced() {
    for (auto& [id, item] : triggers_)
        if (item.ReachedAt == 0 && IsReached(item)) {
            item.ReachedAt = world_.Clock();
            item.OpenedThen = PositionOf(item.Account, !item.Trigger.IsBuy).Opened;
        }
}

void TClosingTriggers::HasChanged(int account, bool isBought, int opened) {
    TPosition& position = PositionOf(account, isBought);
    position.ChangedAt = world_.Clock();
    position.Opened += opened;
    if (opened > 0) position.IsStrayKnown = false;
}

bool TClosingTriggers::IsSettled(int account, bool isBought) const {
    const auto position = positions_.find({account, isBought});
    if (!isSure_) return false;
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

std::pair<int, int> TClosingTriggers::CountWanted(const TItem& item) const {
    const bool isBought = !item.Trigger.IsBuy;
    const int free = world_.CountFree(item.Account, isBought), rest = item.Trigger.Quantity - item.Ordered;
    const auto position = positions_.find({item.Account, isBought});
    const int opened = position == positions_.end() ? 0 : position->second.Opened - item.OpenedThen;
    return {std::clamp(free - opened, 0, rest), std::clamp(free, 0, rest)};
}

void TClosingTriggers::HasSent(const TRequest& request, int account) {
    const auto trigger = triggers_.find(request.Trigger);
    if (trigger == triggers_.end() || !IsSettled(account, !request.IsBuy)) return;
    const auto [least, wanted] = CountWanted(trigger->second);
    if (request.Quantity < least || request.Quantity > wanted)
        world_.Note(QStringLiteral("the trigger at %1 orders %2 lots, wanted: %3")
                        .arg(trigger->second.Trigger.Price)
                        .arg(request.Quantity)
                        .arg(wanted));
}

void TClosingTriggers::HasArrived(int id, int quantity, bool isTaken, bool isFaulty) {
    const auto trigger = triggers_.find(id);
    if (trigger == triggers_.end()) return;
    TItem& item = trigger->second;
    if (isTaken) item.Ordered += quantity;
    item.Taken = isTaken || isFaulty ? 0 : quantity;
    item.AnsweredAt = world_.Clock();
}

QString TClosingTriggers::Hear(const TReader::TClaim& claim) {
    using enum TReader::EClaim;
    const auto& [name, contract, isBought] = claim.Position;
    const int account = name == TWorld::Name(0) ? 0 : 1;
    const bool isSettled = IsSettled(account, isBought);
    TPosition& position = PositionOf(account, isBought);
    const int held = world_.Owned(account, isBought).Total(), free = world_.CountFree(account, isBought);
    if (claim.What == Stray) {
        position.StrayAt = world_.Clock();
        position.StrayPrice = world_.Price();
        if (std::exchange(position.IsStrayKnown, true)) return QStringLiteral("told again");
        if (isSettled && held > 0) return QStringLiteral("the position isn't closed");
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
                         !item.IsOver && item.Ordered == 0 && !world_.IsWaiting(id);
    });
    if (trigger == triggers_.end()) return {};
    TItem& item = trigger->second;
    if (claim.What == Waits) {
        item.KnowsWait = true;
        // Most orders are dealt at once, and then there is nothing left to wait for.
        if (world_.Clock() < item.ReachedAt + Lasting) return QStringLiteral("too early to say");
        if (isSettled && (CountWanted(item).first > 0 || held == 0))
            return QStringLiteral("no orders take up the position");
    } else if (claim.What == Fewer) {
        item.KnowsFewer = item.KnowsWait = true;
        if (item.Ordered >= item.Trigger.Quantity) return QStringLiteral("it has ordered all lots");
    } else if (claim.What == Over) {
        item.IsOver = true;
        if (item.Ordered >= item.Trigger.Quantity) return QStringLiteral("it has ordered");
        if (position.StrayAt > 0 && position.StrayPrice == world_.Price() &&
            world_.Clock() < position.StrayAt + Lasting)
            return QStringLiteral("its position was just said to be closed");
        // What was opened since its price came isn't what it waits for.
        const int old = held - (position.Opened - item.OpenedThen);
        if (item.AnsweredAt == 0 && isSettled && old > 0) return QStringLiteral("nothing was refused");
        if (world_.HasSoundLists() && free < item.Taken && position.ChangedAt < item.AnsweredAt && held > 0)
            return QStringLiteral("other orders take up the lots, so it has to wait");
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
    const bool isBought = !item.Trigger.IsBuy;
    if (item.Ordered > 0 && item.Ordered < item.Trigger.Quantity && !item.KnowsFewer)
        return QStringLiteral("has ordered only a part, and nobody told");
    if (!world_.IsWaiting(id))
        return item.Ordered == 0 && !item.IsOver ? QStringLiteral("is lost, and nobody told") : QString();
    if (item.Ordered >= item.Trigger.Quantity) return QStringLiteral("waits again after its order");
    if (item.IsOver) return QStringLiteral("still waits, but the user was told that it is over");
    if (!IsReached(item) || !world_.IsTrading() || !world_.IsLoggedIn(TWorld::Name(item.Account))) return {};
    if (world_.Owned(item.Account, isBought).Total() == 0)
        return QStringLiteral("waits at its price, though the position is closed");
    if (const int free = CountWanted(item).first; free > 0 && isSure_)
        return QStringLiteral("doesn't order, though %1 lots are free").arg(free);
    return item.KnowsWait ? QString() : QStringLiteral("waits for other orders, and nobody told");
}
