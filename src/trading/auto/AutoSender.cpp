#include "trading/auto/AutoSender.h"

#include <algorithm>

#include "trading/auto/AutoViews.h"
#include "trading/OrderTexts.h"

namespace trading {

namespace {

constexpr qint64 RetryWait = 5000;     // after an order that never left
constexpr qint64 DealPatience = 5000;  // while a position stands open that shouldn't

const QString NotWatched = QStringLiteral("该持仓不再自动平仓，请马上自己处理。"),
              Fateless = QStringLiteral("没有收到柜台的完整答复，不知道是否已经受理，正在核对当日委托。");

}  // namespace

void TAutoSender::WarnOnce(TOrderId order, const QString& text) {
    if (told_.contains(order)) return;
    told_ += order;
    port_.Warn(text);
}

void TAutoSender::NoteAlarm(TOrderId opening) {
    const TPlacedOrder& order = tables_.Orders().Get(opening).Order;
    alarms_[opening] =
        QStringLiteral("帐户%1 %2 %3").arg(order.Account, order.Code, BuySellText(order.BuySell));
}

void TAutoSender::WarnOfPosition(TOrderId id, const QString& text) {
    const TOrderId closed = tables_.OpeningOf(id);
    NoteAlarm(closed == TOrderId::None ? id : closed);
    WarnOnce(id, text);
}

void TAutoSender::Open(TEntryId entry, qint64 price, const QString& why, const TDone& done) {
    const TOrderId order =
        tables_.StartOpening(entry, 0, price, ShortPriceText(price), port_.Clock(), port_.Now());
    port_.Send(tables_.Orders().Get(order).Order, [=, this](const TTradeAnswer& answer) {
        OpeningAnswered(order, answer, why, bool(done));
        tables_.Orders().CatchUp(order);  // the exchange may have refused it meanwhile
        if (done) done(answer);
    });
}

void TAutoSender::OpeningAnswered(TOrderId id, const TTradeAnswer& answer, const QString& why, bool isTold) {
    if (!tables_.TakeAnswer(id, answer, port_.Clock(), port_.Now())) port_.AskCounter();
    const TMachineOrder& order = tables_.Orders().Get(id);
    const TEntryId entry = tables_.EntryOf(id);
    const QString what = DescribeOrder(tables_, id) + (why.isEmpty() ? QString() : u'，' + why);

    if (order.State == EMachineState::Working || order.IsAnswered) {
        told_ -= id;
        if (tables_.Entry(entry).Kind == EAutoKind::Trigger) undealt_[id] = {port_.Clock()};
        port_.Log(what + u'：' + answer.Text);
        if (!order.IsAnswered) port_.Placed(order.Order);
        return;
    }
    if (order.State == EMachineState::NotSent) {
        tables_.NotBefore(entry) = port_.Clock() + RetryWait;
        if (isTold)
            port_.Log(what + QStringLiteral("：没有发出。") + answer.Text);
        else
            WarnOnce(id, what + QStringLiteral("：没有发出，条件满足时会再次尝试。") + answer.Text);
        return;
    }
    if (order.State == EMachineState::Nameless) fateless_ += id;
    const QString text = what + (order.State == EMachineState::Nameless
                                     ? QStringLiteral("：委托已经发出，但") + Fateless
                                     : QStringLiteral("：没有成功，不再尝试。") + answer.Text);
    if (isTold)
        port_.Log(text);
    else
        port_.Warn(text);
}

void TAutoSender::Close(TOrderId opening, qint64 price, const QString& why) {
    const TOrderId order =
        tables_.StartClosing(opening, price, ShortPriceText(price), port_.Clock(), port_.Now());
    waiting_ -= opening;
    port_.Send(tables_.Orders().Get(order).Order, [=, this](const TTradeAnswer& answer) {
        ClosingAnswered(order, answer, why);
        tables_.Orders().CatchUp(order);
    });
}

void TAutoSender::ClosingAnswered(TOrderId id, const TTradeAnswer& answer, const QString& why) {
    if (!tables_.TakeAnswer(id, answer, port_.Clock(), port_.Now())) port_.AskCounter();
    const TMachineOrder& order = tables_.Orders().Get(id);
    const QString what = DescribeOrder(tables_, id) + u'，' + why;
    if (order.State == EMachineState::Working || order.IsAnswered) undealt_[id] = {port_.Clock()};
    switch (order.State) {
        case EMachineState::Working:
            told_ -= id;
            port_.Log(what + u'：' + answer.Text);
            return port_.Placed(order.Order);
        case EMachineState::NotSent:
            tables_.NotBefore(tables_.EntryOf(id)) = port_.Clock() + RetryWait;
            return WarnOfPosition(
                id, what + QStringLiteral("：平仓委托没有发出，条件仍然满足时会再次尝试。") + answer.Text);
        case EMachineState::Nameless:
            if (order.IsAnswered) return port_.Log(what + u'：' + answer.Text);
            fateless_ += id;
            told_ -= id;
            WarnOfPosition(id, what + QStringLiteral("：平仓委托已经发出，但") + Fateless + NotWatched);
            told_ -= id;  // what becomes of it is news
            return;
        default:
            told_ -= id;
            return WarnOfPosition(
                id, what + QStringLiteral("：平仓没有成功。") + answer.Text + u'。' + NotWatched);
    }
}

void TAutoSender::GiveUp(TEntryId entry, const QString& why) {
    tables_.SetBroken(entry);
    const TAutoOrderRecord& leg = tables_.Entry(entry).Legs[0];
    port_.Warn(
        QStringLiteral("触发单：帐户%1 %2 %3%4手，%5。没有下单，这笔触发单已经失效。")
            .arg(leg.Account, leg.TradeCode, BuySellText(leg.BuySell), QString::number(leg.Amount), why));
}

void TAutoSender::WaitForPrice(TOrderId opening, const QString& why) {
    if (waiting_.contains(opening)) return;
    waiting_ += opening;
    const TPlacedOrder& order = tables_.Orders().Get(opening).Order;
    const bool isBought = order.BuySell == EBuySell::Buy;
    told_ -= opening;
    WarnOfPosition(opening, QStringLiteral("帐户%1 %2 %3%4手：%5，但现在没有人%6，平仓委托等到有%7时发出。")
                                .arg(order.Account, order.Code, BuySellText(order.BuySell),
                                     QString::number(tables_.ToClose(opening)), why,
                                     isBought ? QStringLiteral("买") : QStringLiteral("卖"),
                                     isBought ? QStringLiteral("叫买价") : QStringLiteral("叫卖价")));
    told_ -= opening;
}

void TAutoSender::OrderMissed(TOrderId id) {
    undealt_.remove(id);
    fateless_ += id;
    const QString text =
        DescribeOrder(tables_, id) + QStringLiteral("：柜台的当日委托里找不到它，请核对委托和持仓。");
    if (tables_.OpeningOf(id) != TOrderId::None)
        WarnOfPosition(id, text + NotWatched);
    else
        WarnOnce(id, text + (tables_.IsWatched(tables_.EntryOf(id))
                                 ? QStringLiteral("如果它还有成交，那部分不会自动平仓。")
                                 : QString()));
}

void TAutoSender::OrderEnded(TOrderId id) {
    const TMachineOrder& order = tables_.Orders().Get(id);
    const bool isRefused = order.State == EMachineState::Refused;
    const QString end = isRefused      ? QStringLiteral("被柜台作废")
                        : order.IsGone ? QStringLiteral("到收盘没有全部成交，已经失效")
                                       : QStringLiteral("已撤消");
    const QString what = DescribeOrder(tables_, id);
    if (tables_.OpeningOf(id) != TOrderId::None)
        WarnOfPosition(id, what +
                               QStringLiteral("：平仓委托%1，还有%2手没有平仓。").arg(end).arg(order.Rest()) +
                               NotWatched);
    else if (isRefused)
        WarnOnce(id, what + QStringLiteral("：委托%1，成交%2手。").arg(end).arg(order.Filled));
    else if (order.IsGone)
        port_.Log(what + QStringLiteral("：委托%1，成交%2手。").arg(end).arg(order.Filled));
}

void TAutoSender::OrderChanged(TOrderId id) {
    if (tables_.Entry(tables_.EntryOf(id)).Kind == EAutoKind::Spread) return;
    const TMachineOrder& order = tables_.Orders().Get(id);
    if (order.IsMissed) return OrderMissed(id);
    if (order.State == EMachineState::Nameless) return;
    if (fateless_.remove(id)) {
        told_ -= id;
        if (tables_.OpeningOf(id) != TOrderId::None) undealt_[id] = {port_.Clock()};
        port_.Warn(DescribeOrder(tables_, id) +
                   (order.Order.OrderNo.isEmpty()
                        ? QStringLiteral("：到收盘也没有在当日委托里找到它。")
                        : QStringLiteral("：柜台受理了这笔委托，委托号%1。").arg(order.Order.OrderNo)));
    }
    if (!order.Works() && order.Rest() > 0) OrderEnded(id);
}

void TAutoSender::TellUndealt() {
    const qint64 now = port_.Clock();
    for (const TOrderId id : undealt_.keys()) {
        const TMachineOrder& order = tables_.Orders().Get(id);
        const bool isClosing = tables_.OpeningOf(id) != TOrderId::None;
        const QString what = DescribeOrder(tables_, id);
        TUndealt& undealt = undealt_[id];
        if (!order.Works() || order.Rest() <= 0) {
            if (!isClosing && order.Rest() <= 0 && undealt.ToldRest > 0)
                port_.Warn(what + QStringLiteral("：已经全部成交，前面的提醒不用再处理。"));
            undealt_.remove(id);
            continue;
        }
        if (now < undealt.Since + DealPatience || order.Rest() == undealt.ToldRest) continue;
        undealt = {now, order.Rest()};
        if (isClosing) {
            told_ -= id;
            WarnOfPosition(
                id,
                what + QStringLiteral("：平仓委托还没有全部成交，仍有%1手持仓。价格可能已经离开，请注意。")
                           .arg(order.Rest()));
            told_ -= id;
        } else
            port_.Warn(what + QStringLiteral("：触发后的委托还有%1手没有成交。价格可能已经离开，请注意。")
                                  .arg(order.Rest()));
    }
}

void TAutoSender::CallOff() {
    // Several orders may have opened what the user sees as one position.
    QSet<QString> open;
    for (const auto& [opening, position] : alarms_.asKeyValueRange())
        if (!tables_.IsClosed(opening)) open += position;
    QStringList closed;
    for (const TOrderId opening : alarms_.keys())
        if (!open.contains(alarms_[opening])) closed += alarms_.take(opening);
    closed.removeDuplicates();
    if (!closed.isEmpty())
        port_.Warn(QStringLiteral("%1：前面提醒的持仓已经平掉，不用再处理。").arg(closed.join(u'、')));
}

void TAutoSender::Tick() {
    if (tables_.Orders().IsUnsure()) port_.AskCounter();
    TellUndealt();
    CallOff();
}

}  // namespace trading
