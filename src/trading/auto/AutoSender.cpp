#include "trading/auto/AutoSender.h"

#include <algorithm>

#include "trading/auto/AutoViews.h"
#include "trading/OrderTexts.h"

namespace trading {

namespace {

constexpr qint64 RetryWait = 5000;     // ms, after an order that could not be sent
constexpr qint64 DealPatience = 5000;  // ms, before the user is warned of an undealt order
constexpr qint64 LongestHold = 5000;   // ms; slow counters answer an order after 3 seconds
constexpr qint64 HoldBreak = 2000;     // ms; a price that was away for longer is reached anew

/// Why the trigger has ordered fewer lots than armed; empty if it hasn't. Other closing orders are for
/// `bound` of them.
QString DescribeRest(int armed, int ordered, int bound) {
    if (ordered == armed) return {};
    const QString text = QStringLiteral("触发单原来是%1手，").arg(armed);
    if (bound == 0) return text + QStringLiteral("要平的持仓只剩这些。");
    return text + QStringLiteral("还有%1手被另外的平仓委托占用，触发单不再监控。").arg(bound) +
           QStringLiteral("需要时请撤消那笔委托，自己平仓。");
}

}  // namespace

bool TAutoSender::CanSend(TEntryId entry) {
    const qint64 now = port_.Clock();
    if (now < tables_.NotBefore(entry)) return false;
    if (!tables_.IsClosedByHand(entry)) return true;
    THold& hold = holds_[entry];
    if (now > hold.LastAt + HoldBreak) hold.Since = now;
    hold.LastAt = now;
    if (now >= hold.Since + LongestHold) return true;
    port_.AskCounter();
    port_.CheckSoon();
    return false;
}

void TAutoSender::WarnOnce(TOrderId order, const QString& text) {
    if (told_.contains(order)) return;
    told_ += order;
    port_.Warn(text);
}

void TAutoSender::NoteTaken(TOrderId order) {
    if (tables_.Entry(tables_.EntryOf(order)).Kind == EAutoKind::Trigger) undealt_[order] = {port_.Clock()};
}

void TAutoSender::Open(TEntryId entry, qint64 price, const QString& why, const TDone& done) {
    const TLotsToOrder lots = tables_.CountToOrder(entry);
    if (lots.Free == 0 && lots.Bound == 0) return GiveUp(entry, why + QStringLiteral("，但持仓已经全部平掉"));
    if (lots.Free == 0)
        return GiveUp(entry, why + QStringLiteral("，但持仓都被另外的平仓委托占用，撤消它以后才能再平仓"));
    const TOrderId order =
        tables_.StartOpening(entry, 0, lots.Free, price, ShortPriceText(price), port_.Clock(), port_.Now());
    const TPlacedOrder& placed = tables_.Orders().Get(order).Order;
    // Stops wait for an immediate order as for any other of the user.
    const bool isByHand = tables_.Entry(entry).Kind == EAutoKind::Order;
    if (isByHand) tables_.OrdersByHand().NoteSending(placed, port_.Clock());
    port_.Send(placed, [=, this](const TTradeAnswer& answer) {
        if (isByHand) tables_.OrdersByHand().TakeAnswer(placed, answer, port_.Clock(), port_.Now());
        OpeningAnswered(order, answer, why, lots.Bound, bool(done));
        tables_.Orders().CatchUp(order);  // the exchange may have refused the order meanwhile
        if (done) done(answer);
    });
}

void TAutoSender::OpeningAnswered(TOrderId id, const TTradeAnswer& answer, const QString& why, int bound,
                                  bool isTold) {
    if (!tables_.TakeAnswer(id, answer, port_.Clock(), port_.Now())) port_.AskCounter();
    const TTrackedOrder& order = tables_.Orders().Get(id);
    const TEntryId entry = tables_.EntryOf(id);
    const QString what = DescribeOrder(tables_, id) + (why.isEmpty() ? QString() : u'，' + why),
                  rest = DescribeRest(tables_.Entry(entry).Legs[0].Amount, order.Order.Quantity, bound);

    if (order.State == ETrackedState::Working || order.IsAnswered) {
        NoteTaken(id);
        const QString text = what + u'：' + AsSentence(answer.Text) + rest;
        if (notSent_.remove(entry))
            port_.Warn(text + QStringLiteral("前面说没有发出的提醒不用再处理。"));
        else if (bound > 0)
            port_.Warn(text);
        else
            isTold ? port_.Log(text) : port_.TellSent(text);
        if (!order.IsAnswered) port_.Placed(order.Order);
        return;
    }
    if (order.State == ETrackedState::NotSent) {
        tables_.NotBefore(entry) = port_.Clock() + RetryWait;
        if (isTold) {
            port_.Log(what + QStringLiteral("：没有发出。") + AsSentence(answer.Text));
        } else if (!notSent_.contains(entry)) {
            notSent_ += entry;
            port_.Warn(what + QStringLiteral("：没有发出，条件满足时会再次尝试。") + AsSentence(answer.Text));
        }
        return;
    }
    const bool isRefused = order.State == ETrackedState::Refused;
    const QString text =
        what + (isRefused ? QStringLiteral("：没有成功，不再尝试。") + AsSentence(answer.Text)
                          : QStringLiteral("：委托已经发出，但没有收到柜台的完整答复，不知道是否已经受理，"
                                           "正在核对当日委托。") +
                                rest);
    if (!isRefused) fateless_ += id;
    if (isTold)
        port_.Log(text);
    else
        port_.Warn(text);
}

void TAutoSender::Close(TOrderId opening, int quantity, qint64 price, const QString& why) {
    const TOrderId order =
        tables_.StartClosing(opening, quantity, price, ShortPriceText(price), port_.Clock(), port_.Now());
    port_.Send(tables_.Orders().Get(order).Order, [=, this](const TTradeAnswer& answer) {
        ClosingAnswered(order, answer, why);
        tables_.Orders().CatchUp(order);
    });
}

void TAutoSender::ClosingAnswered(TOrderId id, const TTradeAnswer& answer, const QString& why) {
    if (!tables_.TakeAnswer(id, answer, port_.Clock(), port_.Now())) port_.AskCounter();
    const TTrackedOrder& order = tables_.Orders().Get(id);
    const bool isSent = order.State != ETrackedState::NotSent;
    const QString text = answer.Text.simplified();
    if (!isSent) tables_.NotBefore(tables_.EntryOf(id)) = port_.Clock() + RetryWait;
    const bool isNew = tables_.SetObstacle(
        tables_.OpeningOf(id),
        isSent ? QString()
               : QStringLiteral("平仓委托没有发出，条件仍然满足时会再次尝试。") + AsSentence(text));
    const QString what = DescribeOrder(tables_, id) + u'，' + why;
    if (order.State == ETrackedState::Working || order.IsAnswered)
        port_.TellSent(what + u'：' + AsSentence(text));
    else if (isSent)  // `TPositionAlerts` warns the user
        port_.Log(what + u'：' + AsSentence(text));
    else if (isNew)
        port_.Log(what + QStringLiteral("：没有发出。") + text);
    if (order.State == ETrackedState::Working) port_.Placed(order.Order);
}

void TAutoSender::GiveUp(TEntryId trigger, const QString& why) {
    tables_.SetBroken(trigger);
    const TAutoOrderRecord& leg = tables_.Entry(trigger).Legs[0];
    port_.Warn(QStringLiteral("触发单：帐户%1 %2 %3%4%5手，%6。没有下单，这笔触发单已经失效。")
                   .arg(leg.Account, leg.TradeCode, BuySellText(leg.BuySell), OpenCloseText(leg.OpenClose),
                        QString::number(leg.Amount), why));
}

void TAutoSender::WaitForPrice(TOrderId opening, const QString& why) {
    const bool isBought = tables_.Orders().Get(opening).Order.BuySell == EBuySell::Buy;
    tables_.SetObstacle(opening, QStringLiteral("%1，但现在没有人%2，等到有%3、价格仍然到达时发出平仓委托。")
                                     .arg(why, isBought ? QStringLiteral("买") : QStringLiteral("卖"),
                                          isBought ? QStringLiteral("叫买价") : QStringLiteral("叫卖价")));
}

void TAutoSender::WaitForUser(TOrderId opening) {
    const bool isNew = tables_.HoldBack(
        opening,
        QStringLiteral("被自动平仓以外的平仓委托占用的部分，在那笔委托撤消或失效以后，只要价格仍然到达，"
                       "就马上自动平掉。再开同方向的仓时，也会马上自动平掉同样多的手数，那笔委托仍然有效。"));
    if (isNew) port_.AskCounter();  // the user's order may have ended already
}

void TAutoSender::OrderChanged(TOrderId id) {
    const TEntryId entry = tables_.EntryOf(id);
    if (tables_.Entry(entry).Kind == EAutoKind::Spread) return;
    const TTrackedOrder& order = tables_.Orders().Get(id);
    const QString what = DescribeOrder(tables_, id);
    const bool isClosing = tables_.OpeningOf(id) != TOrderId::None;
    if (order.IsMissed) {
        const QString text = what + QStringLiteral("：柜台的当日委托里找不到它，请核对委托和持仓。");
        if (isClosing) return port_.Log(text);
        fateless_ += id;
        undealt_.remove(id);
        return WarnOnce(
            id, text + (tables_.IsWatched(entry) ? QStringLiteral("如果它还有成交，那部分不会自动平仓。")
                                                 : QString()));
    }
    if (order.State == ETrackedState::NumberUnknown) return;
    const bool hasEnded = !order.Works() && order.Rest() > 0;
    const QString end = QStringLiteral("：委托%1，成交%2手。")
                            .arg(order.State == ETrackedState::Refused ? QStringLiteral("被柜台作废")
                                 : order.IsGone ? QStringLiteral("到收盘没有全部成交，已经失效")
                                                : QStringLiteral("已撤消"))
                            .arg(order.Filled);
    if (fateless_.remove(id)) {
        told_ -= id;
        if (!hasEnded) NoteTaken(id);
        port_.Warn(what + (order.Order.OrderNo.isEmpty()
                               ? QStringLiteral("：到收盘也没有在当日委托里找到它。")
                           : hasEnded ? end
                                      : FoundText(order.Order.OrderNo)));
    } else if (hasEnded && !isClosing && order.State == ETrackedState::Refused) {
        WarnOnce(id, what + end);
    } else if (hasEnded) {
        port_.Log(what + end);
    }
}

void TAutoSender::TellStray() {
    for (const auto& [position, closedBy, triggers] : tables_.TakeStrayTriggers(port_.Now())) {
        const auto& [account, code, side] = position;
        port_.Warn((closedBy == TOrderId::None
                        ? QStringLiteral("触发单：帐户%1 %2 %3的持仓").arg(account, code, BuySellText(side))
                        : DescribeOrder(tables_, closedBy)) +
                   QStringLiteral("：已经平仓。还有%1笔同样的平仓触发单在等待，以后再开仓会被它们平掉；要撤回"
                                  "它们，只能退出程序。")
                       .arg(triggers));
    }
}

void TAutoSender::Tick() {
    if (tables_.Orders().IsUnsure()) port_.AskCounter();
    TellStray();
    const qint64 now = port_.Clock();
    for (const TOrderId id : undealt_.keys()) {
        const TTrackedOrder& order = tables_.Orders().Get(id);
        const QString what = DescribeOrder(tables_, id);
        TUndealt& undealt = undealt_[id];
        if (!order.Works() || order.Rest() <= 0) {
            if (order.Rest() <= 0 && undealt.ToldRest > 0)
                port_.Warn(what + QStringLiteral("：已经全部成交，前面说没有成交的提醒不用再处理。"));
            undealt_.remove(id);
            continue;
        }
        if (now < undealt.Since + DealPatience || order.Rest() == undealt.ToldRest) continue;
        undealt = {now, order.Rest()};
        port_.Warn(
            what +
            QStringLiteral("：触发后的委托还有%1手没有成交。价格可能已经离开，请注意。").arg(order.Rest()));
    }
}

}  // namespace trading
