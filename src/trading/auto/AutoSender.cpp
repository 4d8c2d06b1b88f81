#include "trading/auto/AutoSender.h"

#include <algorithm>

#include "trading/auto/AutoViews.h"
#include "trading/OrderTexts.h"

namespace trading {

namespace {

constexpr qint64 RetryWait = 5000;     // ms, after an order that could not be sent
constexpr qint64 DealPatience = 5000;  // ms, before the user is warned of an undealt order

}  // namespace

void TAutoSender::WarnOnce(TOrderId order, const QString& text) {
    if (told_.contains(order)) return;
    told_ += order;
    port_.Warn(text);
}

void TAutoSender::NoteTaken(TOrderId order) {
    if (tables_.Entry(tables_.EntryOf(order)).Kind == EAutoKind::Trigger) undealt_[order] = {port_.Clock()};
}

void TAutoSender::Open(TEntryId entry, qint64 price, const QString& why, const TDone& done) {
    const int quantity = unsent_.CountToOrder(entry, why);
    if (quantity == 0) return;
    const TOrderId order =
        tables_.StartOpening(entry, 0, quantity, price, ShortPriceText(price), port_.Clock(), port_.Now());
    port_.Send(tables_.Orders().Get(order).Order, [=, this](const TTradeAnswer& answer) {
        OpeningAnswered(order, answer, why, bool(done));
        tables_.Orders().CatchUp(order);  // the exchange may have refused the order meanwhile
        if (done) done(answer);
    });
}

void TAutoSender::OpeningAnswered(TOrderId id, const TTradeAnswer& answer, const QString& why, bool isTold) {
    if (!tables_.TakeAnswer(id, answer, port_.Clock(), port_.Now())) port_.AskCounter();
    const TTrackedOrder& order = tables_.Orders().Get(id);
    const TEntryId entry = tables_.EntryOf(id);
    const QString what = DescribeOrder(tables_, id) + (why.isEmpty() ? QString() : u'，' + why);

    if (order.State == ETrackedState::Working || order.IsAnswered) {
        NoteTaken(id);
        const QString text = what + u'：' + AsSentence(answer.Text);
        const bool wasUnsent = unsent_.TakeTold(entry) | notSent_.remove(entry);
        if (const QString rest = unsent_.KeepRest(id); wasUnsent)
            port_.Warn(text + rest + QStringLiteral("前面说没有下单的提醒不用再处理。"));
        else if (!rest.isEmpty())
            port_.Tell(text + rest);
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
                                unsent_.KeepRest(id));
    if (!isRefused) {
        fateless_ += id;
        notSent_ -= entry;
    }
    if (isTold)
        port_.Log(text);
    else if (!isRefused || !unsent_.TakeRefusal(id, text))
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

void TAutoSender::WaitForPrice(TOrderId opening, const QString& why) {
    const bool isBought = tables_.Orders().Get(opening).Order.BuySell == EBuySell::Buy;
    tables_.SetObstacle(opening, QStringLiteral("%1，但现在没有人%2，等到有%3、价格仍然到达时发出平仓委托。")
                                     .arg(why, isBought ? QStringLiteral("买") : QStringLiteral("卖"),
                                          isBought ? QStringLiteral("叫买价") : QStringLiteral("叫卖价")));
}

void TAutoSender::WaitForUser(TOrderId opening) {
    const bool isNew = tables_.HoldBack(
        opening,
        QStringLiteral("被另外的平仓委托占用的部分，等那笔委托成交或撤消以后，价格仍然到达时再自动平仓。"));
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
        if (!unsent_.TakeRefusal(id, what + end)) WarnOnce(id, what + end);
    } else if (hasEnded) {
        port_.Log(what + end);
        if (!isClosing) unsent_.NoteCancelled(id);
    }
}

void TAutoSender::Tick() {
    if (tables_.Orders().IsUnsure()) port_.AskCounter();
    unsent_.Tick();
    const qint64 now = port_.Clock();
    for (const TOrderId id : undealt_.keys()) {
        const TTrackedOrder& order = tables_.Orders().Get(id);
        const QString what = DescribeOrder(tables_, id);
        TUndealt& undealt = undealt_[id];
        if (!order.Works() || order.Rest() <= 0) {
            if (order.Rest() <= 0 && undealt.ToldRest > 0)
                port_.Warn(what + QStringLiteral("：已经全部成交，前面的提醒不用再处理。"));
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
