#include "trading/auto/UnsentTriggers.h"

#include <algorithm>
#include <utility>

#include "trading/auto/AutoViews.h"
#include "trading/OrderTexts.h"

namespace trading {

namespace {

// Milliseconds.
constexpr qint64 ListPatience = 20000;  // for the list that shows why an order was refused
constexpr qint64 AskAgainWait = 15000;  // between two lists while a trigger waits for other orders
constexpr qint64 WaitPatience = 5000;   // until the user is told, as most orders are dealt at once
constexpr qint64 Recent = 600000;       // a price that comes back within this time has hardly left

QString DescribeUnsent(const TAutoOrderRecord& leg, const QString& why) {
    return QStringLiteral("触发单：帐户%1 %2 %3%4%5手，%6。没有下单，")
        .arg(leg.Account, leg.TradeCode, BuySellText(leg.BuySell), OpenCloseText(leg.OpenClose),
             QString::number(leg.Amount), why);
}

}  // namespace

bool TUnsentTriggers::IsWaiting(const TWait& wait) const {
    return wait.At > 0 && port_.Clock() < wait.At + Recent;
}

TUnsentTriggers::TWait& TUnsentTriggers::Wait(TEntryId trigger, qint64 since) {
    TWait& wait = waits_[trigger];
    if (!IsWaiting(wait)) wait = {.Since = since, .ToldOn = wait.ToldOn};
    wait.At = port_.Clock();
    return wait;
}

int TUnsentTriggers::CountToOrder(TEntryId entry, const QString& why) {
    const int armed = tables_.Entry(entry).Legs[0].Amount;
    const std::optional<TLotsToClose> lots = tables_.FindLots(entry);
    const TWait wait = waits_.value(entry);
    const bool isWaiting = IsWaiting(wait);
    if (!lots || (lots->MayBeMore && lots->Held < armed && !isWaiting)) return armed;
    // While the trigger waits, it doesn't order what was opened since, or cancelled by the user.
    const int notMeant = isWaiting ? tables_.CountGained(entry, wait.Since, wait.Cancelled) : 0;
    if (lots->Free > notMeant) return std::min(lots->Free - notMeant, armed);
    if (lots->Held == 0)
        GiveUp(entry, why + QStringLiteral("，但持仓已经全部平掉"));
    else if (lots->Held <= notMeant)
        GiveUp(entry, why + QStringLiteral("，但它等待的持仓已经平掉"));
    else
        HoldBack(entry, why);
    return 0;
}

void TUnsentTriggers::HoldBack(TEntryId trigger, const QString& why) {
    const TAutoOrderRecord& leg = tables_.Entry(trigger).Legs[0];
    const qint64 now = port_.Clock();
    const bool isNew = !IsWaiting(waits_.value(trigger));
    TWait& wait = Wait(trigger, now);
    if (isNew || now >= askedAt_ + AskAgainWait) {  // the other order may have ended already
        askedAt_ = now;
        port_.AskCounter();
    }
    const QDate day = port_.MarketDay(leg.QuoteCode);
    if (now < wait.Since + WaitPatience || std::exchange(wait.ToldOn, day) == day) return;
    port_.Warn(DescribeUnsent(leg, why) +
               QStringLiteral("因为持仓都被另外的平仓委托占用。那笔委托撤消以后，条件满足时会再次尝试。"));
}

void TUnsentTriggers::GiveUp(TEntryId trigger, const QString& why) {
    tables_.SetBroken(trigger);
    port_.Warn(DescribeUnsent(tables_.Entry(trigger).Legs[0], why) + QStringLiteral("这笔触发单已经失效。"));
}

bool TUnsentTriggers::TakeTold(TEntryId trigger) {
    const auto wait = waits_.find(trigger);
    return wait != waits_.end() && std::exchange(wait->ToldOn, {}).isValid();
}

QString TUnsentTriggers::KeepRest(TOrderId id) {
    const TTrackedOrder& order = tables_.Orders().Get(id);
    const TEntryId trigger = tables_.EntryOf(id);
    const TAutoOrderRecord& leg = tables_.Entry(trigger).Legs[0];
    const int armed = leg.Amount, ordered = order.Order.Quantity;
    if (ordered >= armed) return {};
    const QString text = QStringLiteral("触发单原来是%1手，").arg(armed);
    const std::optional<TLotsToClose> lots = tables_.FindLots(trigger);
    const int dealt = order.Known == TLedgerId::None ? 0 : tables_.Ledger().Get(order.Known).Dealt;
    // Among the lots that closing orders are for, there are those of this one.
    const int taken = lots ? lots->Held - lots->Free - (ordered - dealt) : 0,
              rest = std::clamp(taken, 0, armed - ordered);
    if (rest == 0) return text + QStringLiteral("它要平的持仓只剩这些。");
    tables_.WaitAgain(trigger, rest);
    Wait(trigger, order.Started).ToldOn = port_.MarketDay(leg.QuoteCode);
    return text +
           QStringLiteral("其中%1手被另外的平仓委托占用，那笔委托撤消以后，条件满足时再平仓。").arg(rest);
}

void TUnsentTriggers::NoteCancelled(TOrderId order) {
    const auto wait = waits_.find(tables_.EntryOf(order));
    if (wait != waits_.end()) wait->Cancelled += tables_.Orders().Get(order).Rest();
}

bool TUnsentTriggers::TakeRefusal(TOrderId id, const QString& warning) {
    const TTrackedOrder& order = tables_.Orders().Get(id);
    if (tables_.Entry(tables_.EntryOf(id)).Kind != EAutoKind::Trigger ||
        order.Order.OpenClose == EOpenClose::Open || order.Filled > 0)
        return false;
    refused_[id] = {port_.Clock(), warning};
    port_.AskCounter();
    return true;
}

void TUnsentTriggers::CheckRefused() {
    for (const TOrderId id : refused_.keys()) {
        const qint64 listedAt = tables_.Ledger().ListedAt(tables_.Orders().Get(id).Order.Account);
        const auto& [refusedAt, warning] = refused_[id];
        const bool isListed = listedAt > refusedAt;
        if (!isListed && port_.Clock() < refusedAt + ListPatience) continue;
        const TEntryId trigger = tables_.EntryOf(id);
        // The answer to the trigger's next order decides how many lots it still waits for.
        if (const TOrderId next = tables_.OrderOf(trigger, 0);
            next != TOrderId::None && tables_.Orders().Get(next).State == ETrackedState::Sending)
            continue;
        const bool isTaken = isListed && tables_.IsTaken(id);
        if (isTaken) {
            // The trigger may wait for other lots already, if the counter had accepted the order at first.
            const int armed = tables_.Entry(trigger).Legs[0].Amount,
                      refused = tables_.Orders().Get(id).Order.Quantity;
            const bool isLast = tables_.OrderOf(trigger, 0) == id;
            tables_.WaitAgain(trigger, isLast ? armed : refused + (tables_.IsWaiting(trigger) ? armed : 0));
            Wait(trigger, tables_.Orders().Get(id).Started);
        }
        if (isTaken && tables_.IsArmed(trigger, port_.Now()))
            port_.Log(DescribeOrder(tables_, id) +
                      QStringLiteral("：没有成功，持仓被另外的平仓委托占用，触发单继续等待。"));
        else  // also if the trigger has expired meanwhile
            port_.Warn(warning);
        refused_.remove(id);
    }
}

void TUnsentTriggers::TellStray() {
    for (const auto& [position, closedBy, triggers] : tables_.TakeStrayTriggers(port_.Now())) {
        const auto& [account, code, side] = position;
        port_.Warn((closedBy == TOrderId::None
                        ? QStringLiteral("触发单：帐户%1 %2 %3的持仓").arg(account, code, BuySellText(side))
                        : DescribeOrder(tables_, closedBy)) +
                   QStringLiteral("：已经平仓。还有%1笔同样的平仓触发单在等待，以后再开仓会被它们平掉；要撤回"
                                  "它们，只能退出程序。")
                       .arg(triggers));
        // The user knows now that these triggers are for what he opens later.
        for (const TEntryId trigger : waits_.keys())
            if (const auto lots = tables_.FindLots(trigger); lots && lots->Held == 0) waits_[trigger].At = 0;
    }
}

void TUnsentTriggers::Tick() {
    CheckRefused();
    TellStray();
}

}  // namespace trading
