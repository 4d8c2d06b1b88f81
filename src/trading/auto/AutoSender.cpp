#include "trading/auto/AutoSender.h"

#include <algorithm>

#include "trading/OrderTexts.h"

namespace trading {

namespace {

constexpr qint64 RetryWait = 5000;     // after an order that never left
constexpr qint64 DealPatience = 5000;  // while a position stands open that shouldn't

const QString NotWatched = QStringLiteral("该持仓不再自动平仓，请马上自己处理。"),
              NotHedged = QStringLiteral("已经委托的腿没有对冲，也不再自动平仓："),
              Fateless = QStringLiteral("没有收到柜台的完整答复，不知道是否已经受理，正在核对当日委托。");

QString KindText(EAutoKind kind) {
    return kind == EAutoKind::Order     ? QStringLiteral("交易师")
           : kind == EAutoKind::Trigger ? QStringLiteral("触发单")
                                        : QStringLiteral("套利宝");
}

}  // namespace

QString TAutoSender::PriceText(TEntryId entry, qint64 price) const {
    if (tables_.Entry(entry).Kind != EAutoKind::Spread) return ShortPriceText(price);
    const QString text = ShortPriceText(price);
    return FixedPriceText(price, std::max(2, int(text.section(u'.', 1).size())));
}

QString TAutoSender::Describe(TOrderId id) const {
    const TPlacedOrder& order = tables_.Orders().Get(id).Order;
    return QStringLiteral("%1：帐户%2 %3 %4%5%6手，价格%7")
        .arg(KindText(tables_.Entry(tables_.EntryOf(id)).Kind), order.Account, order.Code,
             BuySellText(order.BuySell), OpenCloseText(order.OpenClose), QString::number(order.Quantity),
             order.Price);
}

QString TAutoSender::DescribeLegs(TEntryId entry, const QString& sentence) const {
    QStringList lines;
    for (size_t leg = 0; leg < tables_.Entry(entry).Legs.size(); ++leg)
        if (const TOrderId id = tables_.OrderOf(entry, int(leg)); id != TOrderId::None) {
            const TMachineOrder& order = tables_.Orders().Get(id);
            if (order.State == EMachineState::Refused) continue;
            lines += QStringLiteral("%1 %2 %3%4手，已成交%5手")
                         .arg(order.Order.Account, order.Order.Code, BuySellText(order.Order.BuySell),
                              QString::number(order.Order.Quantity), QString::number(order.Filled));
        }
    return QStringLiteral("\r\n") +
           (lines.isEmpty() ? QStringLiteral("没有其他腿的委托。")
                            : sentence + QStringLiteral("\r\n") + lines.join(QStringLiteral("\r\n")));
}

bool TAutoSender::LagsBehind(TOrderId id) const {
    const TMachineOrder& order = tables_.Orders().Get(id);
    const TEntryId entry = tables_.EntryOf(id);
    for (size_t leg = 0; leg < tables_.Entry(entry).Legs.size(); ++leg)
        if (const TOrderId other = tables_.OrderOf(entry, int(leg)); other != TOrderId::None) {
            const TMachineOrder& dealt = tables_.Orders().Get(other);
            if (qint64(dealt.Filled) * order.Order.Quantity > qint64(order.Filled) * dealt.Order.Quantity)
                return true;
        }
    return false;
}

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

void TAutoSender::Break(TEntryId entry) {
    tables_.SetBroken(entry);
    for (size_t leg = 0; leg < tables_.Entry(entry).Legs.size(); ++leg)
        if (const TOrderId id = tables_.OrderOf(entry, int(leg)); id != TOrderId::None) {
            unhedged_[id] = tables_.Orders().Get(id).Filled;
            if (unhedged_[id] > 0) NoteAlarm(id);
        }
}

void TAutoSender::Open(TEntryId entry, const std::vector<qint64>& prices, const QString& why,
                       const TDone& done) {
    OpenLeg(entry, 0, prices, why, done);
}

void TAutoSender::OpenLeg(TEntryId entry, size_t leg, const std::vector<qint64>& prices, const QString& why,
                          const TDone& done) {
    const TOrderId order = tables_.StartOpening(entry, int(leg), prices[leg], PriceText(entry, prices[leg]),
                                                port_.Clock(), port_.Now());
    port_.Send(tables_.Orders().Get(order).Order, [=, this](const TTradeAnswer& answer) {
        const bool isTaken = OpeningAnswered(order, answer, why, bool(done));
        tables_.Orders().CatchUp(order);  // the exchange may have refused it meanwhile
        if (isTaken && leg + 1 < prices.size() && tables_.IsWatched(entry))
            return OpenLeg(entry, leg + 1, prices, why, done);
        if (done) done(answer);
    });
}

bool TAutoSender::OpeningAnswered(TOrderId id, const TTradeAnswer& answer, const QString& why, bool isTold) {
    if (!tables_.TakeAnswer(id, answer, port_.Clock(), port_.Now())) port_.AskCounter();
    const TMachineOrder& order = tables_.Orders().Get(id);
    const TEntryId entry = tables_.EntryOf(id);
    const QString what = Describe(id) + (why.isEmpty() ? QString() : u'，' + why);
    const EAutoKind kind = tables_.Entry(entry).Kind;

    if (order.State == EMachineState::Working || order.IsAnswered) {
        told_ -= id;
        if (kind != EAutoKind::Order) undealt_[id] = {};
        port_.Log(what + u'：' + answer.Text);
        if (!order.IsAnswered) port_.Placed(order.Order);
        return true;
    }
    if (order.State == EMachineState::NotSent && tables_.LegOf(id) == 0) {
        tables_.NotBefore(entry) = port_.Clock() + RetryWait;
        if (isTold)
            port_.Log(what + QStringLiteral("：没有发出。") + answer.Text);
        else
            WarnOnce(id, what + QStringLiteral("：没有发出，条件满足时会再次尝试。") + answer.Text);
        return false;
    }
    const bool isSpread = kind == EAutoKind::Spread;
    if (isSpread) Break(entry);
    if (order.State == EMachineState::Nameless) fateless_ += id;
    const QString text =
        what +
        (order.State == EMachineState::Nameless ? QStringLiteral("：委托已经发出，但") + Fateless
                                                : QStringLiteral("：没有成功，不再尝试。") + answer.Text) +
        (isSpread ? DescribeLegs(entry, NotHedged) : QString());
    if (isTold)
        port_.Log(text);
    else
        port_.Warn(text);
    return false;
}

void TAutoSender::Close(TOrderId opening, qint64 price, const QString& why) {
    const TOrderId order = tables_.StartClosing(opening, price, PriceText(tables_.EntryOf(opening), price),
                                                port_.Clock(), port_.Now());
    waiting_ -= opening;
    port_.Send(tables_.Orders().Get(order).Order, [=, this](const TTradeAnswer& answer) {
        ClosingAnswered(order, answer, why);
        tables_.Orders().CatchUp(order);
    });
}

void TAutoSender::ClosingAnswered(TOrderId id, const TTradeAnswer& answer, const QString& why) {
    if (!tables_.TakeAnswer(id, answer, port_.Clock(), port_.Now())) port_.AskCounter();
    const TMachineOrder& order = tables_.Orders().Get(id);
    const QString what = Describe(id) + u'，' + why;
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
    const QString text = Describe(id) + QStringLiteral("：柜台的当日委托里找不到它，请核对委托和持仓。");
    if (tables_.OpeningOf(id) != TOrderId::None)
        WarnOfPosition(id, text + NotWatched);
    else
        WarnOnce(id, text + (tables_.IsWatched(tables_.EntryOf(id))
                                 ? QStringLiteral("如果它还有成交，那部分不会自动平仓。")
                                 : QString()));
}

void TAutoSender::OrderEnded(TOrderId id) {
    const TMachineOrder& order = tables_.Orders().Get(id);
    const TEntryId entry = tables_.EntryOf(id);
    const bool isSpread = tables_.Entry(entry).Kind == EAutoKind::Spread;
    const bool isRefused = order.State == EMachineState::Refused;
    const QString end = isRefused         ? QStringLiteral("被柜台作废")
                        : order.IsDayOver ? QStringLiteral("到收盘没有全部成交，已经失效")
                                          : QStringLiteral("已撤消");
    if (tables_.OpeningOf(id) != TOrderId::None) {
        WarnOfPosition(id, Describe(id) +
                               QStringLiteral("：平仓委托%1，还有%2手没有平仓。").arg(end).arg(order.Rest()) +
                               NotWatched);
    } else if (isSpread && order.Filled == 0) {
        Break(entry);
        WarnOnce(id, Describe(id) + QStringLiteral("：委托%1。").arg(end) + DescribeLegs(entry, NotHedged));
    } else if (isRefused || isSpread) {
        WarnOnce(id, Describe(id) + QStringLiteral("：委托%1，成交%2手。").arg(end).arg(order.Filled) +
                         (isSpread ? DescribeLegs(entry, QStringLiteral("到达平仓价差时只平已经成交的部分："))
                                   : QString()));
    } else if (order.IsDayOver) {
        port_.Log(Describe(id) + QStringLiteral("：委托%1，成交%2手。").arg(end).arg(order.Filled));
    }
}

void TAutoSender::OrderChanged(TOrderId id) {
    const TMachineOrder& order = tables_.Orders().Get(id);
    if (order.IsMissed) return OrderMissed(id);
    if (order.State == EMachineState::Nameless) return;
    if (fateless_.remove(id)) {
        told_ -= id;
        if (tables_.OpeningOf(id) != TOrderId::None) undealt_[id] = {port_.Clock()};
        port_.Warn(Describe(id) +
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
        const TEntryId entry = tables_.EntryOf(id);
        const bool isClosing = tables_.OpeningOf(id) != TOrderId::None;
        const bool isLeg = !isClosing && tables_.Entry(entry).Kind == EAutoKind::Spread;
        if (!order.Works() || order.Rest() <= 0 || (isLeg && !tables_.IsWatched(entry))) {
            const bool isUnhedged = isLeg && !tables_.IsWatched(entry);
            if (!isClosing && !isUnhedged && order.Rest() <= 0 && undealt_[id].ToldRest > 0)
                port_.Warn(Describe(id) + QStringLiteral("：已经全部成交，前面的提醒不用再处理。"));
            undealt_.remove(id);
            continue;
        }
        TUndealt& undealt = undealt_[id];
        if (isLeg && !LagsBehind(id)) {
            undealt = {};
            continue;
        }
        if (undealt.Since == 0) undealt.Since = now;
        if (now < undealt.Since + DealPatience || order.Rest() == undealt.ToldRest) continue;
        undealt = {now, order.Rest()};
        if (isClosing) {
            told_ -= id;
            WarnOfPosition(
                id, Describe(id) +
                        QStringLiteral("：平仓委托还没有全部成交，仍有%1手持仓。价格可能已经离开，请注意。")
                            .arg(order.Rest()));
            told_ -= id;
        } else if (isLeg)
            port_.Warn(Describe(id) +
                       QStringLiteral("：还有%1手没有成交，价差只开了一边。").arg(order.Rest()) +
                       DescribeLegs(entry, QStringLiteral("每条腿都有成交以前不会自动平仓，请注意：")));
        else
            port_.Warn(Describe(id) +
                       QStringLiteral("：触发后的委托还有%1手没有成交。价格可能已经离开，请注意。")
                           .arg(order.Rest()));
    }
}

void TAutoSender::TellUnhedged() {
    for (auto leg = unhedged_.begin(); leg != unhedged_.end(); ++leg) {
        const TMachineOrder& order = tables_.Orders().Get(leg.key());
        if (order.Filled <= *leg) continue;
        *leg = order.Filled;
        told_ -= leg.key();
        WarnOfPosition(leg.key(),
                       Describe(leg.key()) +
                           QStringLiteral("：又有成交，现在成交了%1手，没有对冲。").arg(order.Filled) +
                           NotWatched);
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
    TellUnhedged();
    CallOff();
}

}  // namespace trading
