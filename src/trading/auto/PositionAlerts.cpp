#include "trading/auto/PositionAlerts.h"

#include <algorithm>
#include <utility>

#include "trading/OrderTexts.h"

namespace trading {

namespace {

/// Milliseconds until a difference is told. Most orders are dealt at once, and a single list may be wrong.
constexpr qint64 Patience = 5000;
/// The same after a price has left a stop level, as it may soon be back.
constexpr qint64 LongBreak = 600000;

QString NameOf(const TPositionState& position) {
    return QStringLiteral("自动交易：帐户%1 %2 %3")
        .arg(position.Account, position.Code, BuySellText(position.Side));
}

/// Whether a difference has lasted long enough. `since` is when it began.
bool HasLasted(bool differs, qint64& since, qint64 clock, qint64 patience = Patience) {
    if (!differs)
        since = 0;
    else if (since == 0)
        since = clock;
    return differs && clock >= since + patience;
}

/// Moves `known` towards `now` by what the user has closed himself, as that is no news to him. `closed` below
/// 0: deals that were counted as his have turned out to be automatic.
void TakeOwn(int& known, int now, int closed) {
    const auto [least, most] = std::minmax({known, std::max(known - closed, 0)});
    known = std::clamp(now, least, most);
}

}  // namespace

void TPositionAlerts::Tick() {
    for (const TPositionState& now : tables_.GetPositions()) {
        TTold& told = told_[{now.Account, now.Code, now.Side}];
        TellOpen(now, told);
        // The user may cancel an order and place another at once, or a trigger may order the lots.
        told.State.Bound = std::min(told.State.Bound, now.Bound);
        if (now.IsNaming) continue;
        TellBound(now, told);
        TellKept(now, told);
        Log(now, told);
    }
}

QString TPositionAlerts::GetReason(const TPositionState& now, const TPositionState& told) const {
    if (now.Missing > told.Missing || now.Failed == TOrderId::None)
        return QStringLiteral("柜台的持仓查询里少了%1手，没有找到平仓的成交，请核对持仓。").arg(now.Missing);
    const TTrackedOrder& order = tables_.Orders().Get(now.Failed);
    if (order.IsMissed) return QStringLiteral("柜台的当日委托里找不到平仓委托，请核对委托和持仓。");
    if (order.State == ETrackedState::NumberUnknown)
        return QStringLiteral("没有收到柜台对平仓委托的完整答复，请核对委托和持仓。");
    if (order.IsGone) return QStringLiteral("平仓委托到收盘没有全部成交，已经失效。");
    if (order.State == ETrackedState::Cancelled) return QStringLiteral("平仓委托已经撤消。");
    return order.Refusal.isEmpty() ? QStringLiteral("平仓委托被柜台作废。")
                                   : QStringLiteral("平仓没有成功：") + AsSentence(order.Refusal);
}

void TPositionAlerts::TellOpen(const TPositionState& now, TTold& told) {
    TPositionState& before = told.State;
    int ofLeft = 0, ofWatched = 0, byTriggers = 0;
    if (!now.IsNaming) {  // else an automatic order's deals might be taken for his own
        ofLeft = now.ClosedByOthers - std::exchange(before.ClosedByOthers, now.ClosedByOthers);
        ofWatched = now.TakenByDeals - std::exchange(before.TakenByDeals, now.TakenByDeals);
        byTriggers = now.ClosedByTriggers - std::exchange(before.ClosedByTriggers, now.ClosedByTriggers);
    }
    // What a trigger closes is news, as the user may be away. So is the last deal of his own order for which
    // his stop has waited: he was told that the lots are open.
    const bool isOver = now.Left == 0 && now.Late == 0;
    if (byTriggers == 0 && (!isOver || before.Obstacle.isEmpty())) {
        TakeOwn(before.Left, now.Left, ofLeft);
        TakeOwn(before.Late, now.Late, ofWatched);
    }
    const int left = before.Left, late = before.Late;
    const bool isOtherwise =
        now.Left == 0 && now.Late > 0 && now.Obstacle.isEmpty() != before.Obstacle.isEmpty();
    // If the price has left a stop for which no order could be sent, that is no good news until the account
    // can trade.
    const bool hasParted =
        !before.Obstacle.isEmpty() && now.Parted > before.Parted && now.Left == left && now.Late < late;
    const bool isNew = now.Left != left || (now.Late != late && (!hasParted || port_.CanTrade(now.Account)));
    if (std::exchange(told.HasParted, hasParted) != hasParted) told.Since = 0;
    const bool hasLasted =
        HasLasted(isNew || isOtherwise, told.Since, port_.Clock(), hasParted ? LongBreak : Patience);
    if (now.Left - now.Unheard <= left && !hasLasted) return;
    const QString reason = GetReason(now, before);
    before.Left = now.Left;
    before.Missing = now.Missing;
    before.Late = now.Late;
    before.Parted = now.Parted;
    before.Obstacle = now.Obstacle;
    told.Since = 0;
    const bool isOnTheWay = now.Left == left && now.Late < late && now.Obstacle.isEmpty();
    if (isOnTheWay && !isOver && !isOtherwise) return;  // the rest follows

    QString text = NameOf(now);
    if (now.Left > 0) {
        text += QStringLiteral("：有%1手不再自动平仓，请马上自己处理。").arg(now.Left) + reason;
        if (now.Late > 0)
            text += (now.Obstacle.isEmpty() ? QStringLiteral("另有%1手正在自动平仓，还没有成交。")
                                            : QStringLiteral("另有%1手到价以后还没有平掉。"))
                        .arg(now.Late) +
                    now.Obstacle;
    } else if (now.Late > 0) {
        text += QStringLiteral("：到价以后仍有%1手持仓没有平掉。").arg(now.Late) +
                (now.Obstacle.isEmpty()
                     ? QStringLiteral("平仓委托还没有全部成交，价格可能已经离开。要自己平仓，请先撤消它。")
                     : now.Obstacle);
    } else if (now.Watched > 0) {
        text += QStringLiteral("：前面提醒的持仓不用再处理，现在有%1手继续监控。").arg(now.Watched);
        if (now.Bound > 0) text += QStringLiteral("其中%1手仍被另外的平仓委托占用。").arg(now.Bound);
    } else {
        text += QStringLiteral("：前面提醒的持仓已经平掉，不用再处理。");
    }
    port_.Warn(text);
}

void TPositionAlerts::TellBound(const TPositionState& now, TTold& told) {
    int& known = told.State.Bound;
    if (!HasLasted(now.Bound > known, told.BoundSince, port_.Clock())) return;
    known = now.Bound;
    port_.Warn(NameOf(now) + QStringLiteral("：有%1手被还没有成交的平仓委托占用，到达止损价或获利价时%2。"
                                            "需要自动平仓时，请在到价以前撤消那笔委托。")
                                 .arg(QString::number(now.Bound),
                                      now.Unbound > 0 ? QStringLiteral("只自动平掉其余%1手").arg(now.Unbound)
                                                      : QStringLiteral("柜台不会接受自动平仓")));
}

void TPositionAlerts::TellKept(const TPositionState& now, TTold& told) {
    int &known = told.State.Free, &watched = told.State.Watched;
    known = std::max(known, now.Free);
    if (now.Free == known) watched = now.Watched;
    if (!HasLasted(now.Free < known, told.FreeSince, port_.Clock())) return;
    known = now.Free;
    if (now.Watched > 0 && now.Watched == watched)
        port_.Tell(NameOf(now) +
                   QStringLiteral("：减少的是没有止损价和获利价的持仓，另外%1手仍在监控，到价时自动平仓。")
                       .arg(now.Watched));
}

void TPositionAlerts::Log(const TPositionState& now, TTold& told) {
    const int closed = now.TakenByDeals - std::exchange(told.LoggedDeals, now.TakenByDeals);
    if (closed > 0)
        port_.Log(NameOf(now) + QStringLiteral("的持仓在别处平掉了%1手，这部分不再监控。").arg(closed));
    if (std::exchange(told.LoggedBehind, now.Behind) != now.Behind && now.Behind > 0)
        port_.Log(NameOf(now) +
                  QStringLiteral("：柜台的持仓查询里还没有最后成交的%1手，仍然监控。").arg(now.Behind));
}

}  // namespace trading
