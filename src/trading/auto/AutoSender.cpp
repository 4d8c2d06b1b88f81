#include "trading/auto/AutoSender.h"

#include <algorithm>

#include "trading/CounterHub.h"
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

QString TAutoSender::PriceText(int entry, qint64 price) const {
    if (tables_.Entry(entry).Kind != EAutoKind::Spread) return ShortPriceText(price);
    const QString text = ShortPriceText(price);
    return FixedPriceText(price, std::max(2, int(text.section(u'.', 1).size())));
}

QString TAutoSender::Describe(int id) const {
    const TPlacedOrder& order = tables_.Orders().Get(id).Order;
    return QStringLiteral("%1：帐户%2 %3 %4%5%6手，价格%7")
        .arg(KindText(tables_.Entry(tables_.EntryOf(id)).Kind), order.Account, order.Code,
             BuySellText(order.BuySell), OpenCloseText(order.OpenClose), QString::number(order.Quantity),
             order.Price);
}

QString TAutoSender::DescribeLegs(int entry, const QString& sentence) const {
    QStringList lines;
    for (size_t leg = 0; leg < tables_.Entry(entry).Legs.size(); ++leg)
        if (const int id = tables_.OrderOf(entry, int(leg)); id >= 0) {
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

bool TAutoSender::LagsBehind(int id) const {
    const TMachineOrder& order = tables_.Orders().Get(id);
    const int entry = tables_.EntryOf(id);
    for (size_t leg = 0; leg < tables_.Entry(entry).Legs.size(); ++leg)
        if (const int other = tables_.OrderOf(entry, int(leg)); other >= 0) {
            const TMachineOrder& dealt = tables_.Orders().Get(other);
            if (qint64(dealt.Filled) * order.Order.Quantity > qint64(order.Filled) * dealt.Order.Quantity)
                return true;
        }
    return false;
}

void TAutoSender::WarnOnce(int order, const QString& text) {
    if (told_.contains(order)) return;
    told_ += order;
    port_.Warn(text);
}

void TAutoSender::Open(int entry, const std::vector<qint64>& prices, const QString& why, const TDone& done) {
    OpenLeg(entry, 0, prices, why, done);
}

void TAutoSender::OpenLeg(int entry, size_t leg, const std::vector<qint64>& prices, const QString& why,
                          const TDone& done) {
    const int order =
        tables_.StartOpening(entry, int(leg), prices[leg], PriceText(entry, prices[leg]), port_.Now());
    port_.Send(tables_.Orders().Get(order).Order, [=, this](const TTradeAnswer& answer) {
        // The exchange may have refused the leg before meanwhile.
        if (OpeningAnswered(order, answer, why, bool(done)) && leg + 1 < prices.size() &&
            tables_.IsWatched(entry))
            return OpenLeg(entry, leg + 1, prices, why, done);
        if (done) done(answer);
    });
}

bool TAutoSender::OpeningAnswered(int id, const TTradeAnswer& answer, const QString& why, bool isTold) {
    if (!tables_.TakeAnswer(id, port_.Type(), answer, port_.Now())) port_.AskCounter();
    const TMachineOrder& order = tables_.Orders().Get(id);
    const int entry = tables_.EntryOf(id);
    const QString what = Describe(id) + (why.isEmpty() ? QString() : u'，' + why);
    const bool isSpread = tables_.Entry(entry).Kind == EAutoKind::Spread;

    if (order.State == EMachineState::Working || order.IsAnswered) {
        told_ -= id;
        if (isSpread) undealt_[id] = 0;
        port_.Log(what + u'：' + answer.Text);
        if (!order.IsAnswered) port_.Placed(order.Order);
        return true;
    }
    if (order.State == EMachineState::NotSent && tables_.LegOf(id) == 0) {
        tables_.NotBefore(entry) = TCounterHub::Now() + RetryWait;
        if (isTold)
            port_.Log(what + QStringLiteral("：没有发出。") + answer.Text);
        else
            WarnOnce(id, what + QStringLiteral("：没有发出，条件满足时会再次尝试。") + answer.Text);
        return false;
    }
    if (isSpread) tables_.SetBroken(entry);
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

void TAutoSender::Close(int opening, qint64 price, const QString& why) {
    const int order =
        tables_.StartClosing(opening, price, PriceText(tables_.EntryOf(opening), price), port_.Now());
    port_.Send(tables_.Orders().Get(order).Order,
               [=, this](const TTradeAnswer& answer) { ClosingAnswered(order, answer, why); });
}

void TAutoSender::ClosingAnswered(int id, const TTradeAnswer& answer, const QString& why) {
    if (!tables_.TakeAnswer(id, port_.Type(), answer, port_.Now())) port_.AskCounter();
    const TMachineOrder& order = tables_.Orders().Get(id);
    const QString what = Describe(id) + u'，' + why;
    if (order.State == EMachineState::Working || order.IsAnswered) undealt_[id] = TCounterHub::Now();
    switch (order.State) {
        case EMachineState::Working:
            told_ -= id;
            port_.Log(what + u'：' + answer.Text);
            return port_.Placed(order.Order);
        case EMachineState::NotSent:
            tables_.NotBefore(tables_.EntryOf(id)) = TCounterHub::Now() + RetryWait;
            return WarnOnce(
                id, what + QStringLiteral("：平仓委托没有发出，条件仍然满足时会再次尝试。") + answer.Text);
        case EMachineState::Nameless:
            if (order.IsAnswered) return port_.Log(what + u'：' + answer.Text);
            fateless_ += id;
            return port_.Warn(what + QStringLiteral("：平仓委托已经发出，但") + Fateless + NotWatched);
        default:
            told_ += id;
            return port_.Warn(what + QStringLiteral("：平仓没有成功。") + answer.Text + u'。' + NotWatched);
    }
}

void TAutoSender::OrderChanged(int id) {
    const TMachineOrder& order = tables_.Orders().Get(id);
    const int entry = tables_.EntryOf(id);
    const bool isClosing = tables_.OpeningOf(id) >= 0;
    const TAutoEntry& armed = tables_.Entry(entry);
    if (order.IsMissed || order.State == EMachineState::Nameless) {
        if (!order.IsMissed) return;
        undealt_.remove(id);
        fateless_ += id;
        return WarnOnce(
            id, Describe(id) + QStringLiteral("：柜台的当日委托里找不到它，请核对委托和持仓。") +
                    (isClosing                  ? NotWatched
                     : tables_.IsWatched(entry) ? QStringLiteral("如果它还有成交，那部分不会自动平仓。")
                                                : QString()));
    }
    if (fateless_.remove(id)) {
        told_ -= id;
        if (isClosing) undealt_[id] = TCounterHub::Now();
        port_.Warn(Describe(id) +
                   QStringLiteral("：柜台受理了这笔委托，委托号%1。").arg(order.Order.OrderNo));
    }
    const bool isRefused = order.State == EMachineState::Refused;
    if ((!isRefused && order.State != EMachineState::Cancelled) || order.Rest() == 0) return;
    const QString end = isRefused ? QStringLiteral("被柜台作废") : QStringLiteral("已撤消");
    if (isClosing) {
        WarnOnce(id, Describe(id) +
                         QStringLiteral("：平仓委托%1，还有%2手没有平仓。").arg(end).arg(order.Rest()) +
                         NotWatched);
    } else if (armed.Kind == EAutoKind::Spread && order.Filled == 0) {
        tables_.SetBroken(entry);
        WarnOnce(id, Describe(id) + QStringLiteral("：委托%1。").arg(end) + DescribeLegs(entry, NotHedged));
    } else if (isRefused || armed.Kind == EAutoKind::Spread)
        WarnOnce(id, Describe(id) + QStringLiteral("：委托%1，成交%2手。").arg(end).arg(order.Filled) +
                         (armed.Kind == EAutoKind::Spread
                              ? DescribeLegs(entry, QStringLiteral("到达平仓价差时只平已经成交的部分："))
                              : QString()));
}

void TAutoSender::Tick(qint64 now) {
    if (tables_.Orders().HasNameless(true)) port_.AskCounter();
    for (const int id : undealt_.keys()) {
        const TMachineOrder& order = tables_.Orders().Get(id);
        const int entry = tables_.EntryOf(id);
        const bool isClosing = tables_.OpeningOf(id) >= 0;
        if (!order.Works() || order.Rest() <= 0 || (!isClosing && !tables_.IsWatched(entry))) {
            undealt_.remove(id);
            continue;
        }
        qint64& since = undealt_[id];
        if (!isClosing && !LagsBehind(id)) {
            since = 0;
            continue;
        }
        if (since == 0) since = now;
        if (now < since + DealPatience) continue;
        undealt_.remove(id);
        if (isClosing)
            port_.Warn(Describe(id) +
                       QStringLiteral("：平仓委托还没有全部成交，仍有%1手持仓。价格可能已经离开，请注意。")
                           .arg(order.Rest()));
        else
            port_.Warn(Describe(id) +
                       QStringLiteral("：还有%1手没有成交，价差只开了一边。").arg(order.Rest()) +
                       DescribeLegs(entry, QStringLiteral("每条腿都有成交以前不会自动平仓，请注意：")));
    }
}

}  // namespace trading
