#include "trading/auto/SpreadTrader.h"

#include <algorithm>

#include "trading/auto/AutoViews.h"
#include "trading/OrderTexts.h"

namespace trading {

namespace {

constexpr qint64 RetryWait = 5000;      // ms, after an order that wasn't sent, or a cancel without effect
constexpr qint64 OpeningTries = 30000;  // ms, for each leg behind the first
constexpr qint64 CancelWait = 1000;     // ms for which the closing waits for cancels
constexpr qint64 CancelTries = 30000;   // ms; later the order's number may mean another one
constexpr qint64 Patience = 5000;       // ms, before the user is told of something that may pass
constexpr qint64 ShortBreak = 2000, LongBreak = 600000;

constexpr int LeastDecimals = 2;

QString PriceText(qint64 price) {
    const QString text = ShortPriceText(price);
    return FixedPriceText(price, std::max(LeastDecimals, int(text.section(u'.', 1).size())));
}

const QString Separator = QStringLiteral("、"), NewLine = QStringLiteral("\r\n");

}  // namespace

bool TSpreadTrader::TDuty::IsNone() const {
    return Useless.empty() && std::ranges::all_of(Close, [](int lots) { return lots == 0; });
}

TSpreadTrader::TRun& TSpreadTrader::RunOf(TEntryId spread) {
    TRun& run = runs_[spread];
    run.NotBefore.resize(tables_.Entry(spread).Legs.size());
    run.CancelledAt.resize(run.NotBefore.size());
    return run;
}

// ---- conditions

QString TSpreadTrader::FindObstacle(const TAutoOrderRecord& leg, EBuySell side) const {
    if (!port_.CanTrade(leg.Account)) return QStringLiteral("帐户%1没有登录").arg(leg.Account);
    const TMarketPrices prices = port_.GetPrices(leg.QuoteCode);
    if (!prices.IsLive()) return QStringLiteral("%1现在不能交易").arg(leg.TradeCode);
    if (prices.Last.Last <= 0) return QStringLiteral("%1还没有成交价").arg(leg.TradeCode);
    const bool isBuying = side == EBuySell::Buy;
    if ((isBuying ? prices.Last.Ask : prices.Last.Bid) > 0) return {};
    return QStringLiteral("%1现在没有人%2")
        .arg(leg.TradeCode, isBuying ? QStringLiteral("卖") : QStringLiteral("买"));
}

int TSpreadTrader::CountToClose(TEntryId spread, size_t leg) const {
    const TOrderId opening = tables_.OrderOf(spread, int(leg));
    return opening == TOrderId::None ? 0 : tables_.GetLotsToClose(opening);
}

bool TSpreadTrader::IsBound(TEntryId spread, size_t leg) const {
    const int lots = CountToClose(spread, leg);
    return lots > 0 && tables_.CountFree(tables_.OrderOf(spread, int(leg))) < lots;
}

QString TSpreadTrader::FindObstacle(TEntryId spread, bool isOpening) const {
    const std::vector<TAutoOrderRecord>& legs = tables_.Entry(spread).Legs;
    for (size_t place = 0; place < legs.size(); ++place) {
        if (!isOpening && CountToClose(spread, place) == 0) continue;
        const EBuySell side = legs[place].BuySell;
        const QString obstacle = FindObstacle(legs[place], isOpening ? side : Opposite(side));
        if (!obstacle.isEmpty()) return obstacle;
    }
    // Checked last, as it looks through all orders, and many spreads may be waiting for a price.
    for (size_t place = 0; place < legs.size() && !isOpening; ++place)
        if (IsBound(spread, place))
            return QStringLiteral("%1 %2的持仓被另外的平仓委托占用")
                .arg(legs[place].Account, legs[place].TradeCode);
    return {};
}

void TSpreadTrader::TellObstacle(TEntryId spread, const QString& obstacle, const QString& why) {
    TRun& run = RunOf(spread);
    const qint64 now = port_.Clock(), since = now - std::exchange(run.BlockedAt, now);
    if (since > ShortBreak) run.BlockedSince = now;
    if (since > LongBreak) run.IsBlockTold = false;
    if (now < run.BlockedSince + Patience || std::exchange(run.IsBlockTold, true)) return;
    port_.Warn(Name(spread) +
               QStringLiteral("：%1，但%2。所有腿都没有平仓，等到都能交易、价差仍然到达时一起平仓。")
                   .arg(why, obstacle));
}

void TSpreadTrader::Open(TEntryId spread, const QString& why) {
    if (const auto run = runs_.find(spread); run != runs_.end() && port_.Clock() < run->second.NotBefore[0])
        return;
    if (!FindObstacle(spread, true).isEmpty()) return;
    RunOf(spread).Why = why;
    SendOpening(spread, 0);
}

void TSpreadTrader::Close(TEntryId spread, const QString& why) {
    TRun& run = RunOf(spread);
    if (run.ClosingAt == 0) {
        if (!ReadSpread(tables_.GetLegs(spread)).IsClosable) return;
        if (const QString obstacle = FindObstacle(spread, false); !obstacle.isEmpty())
            return TellObstacle(spread, obstacle, why);
        run.ClosingAt = port_.Clock();
        run.Why = why;
    }
    Advance(spread);
}

void TSpreadTrader::Advance(TEntryId spread) {
    const auto run = runs_.find(spread);
    if (run == runs_.end()) return;
    if (run->second.ClosingAt == 0) return SendNextOpening(spread);
    if (!CancelOpenings(spread) && port_.Clock() < run->second.ClosingAt + CancelWait) return;
    // While cancels were awaited, a leg may have lost its login or price. So all legs are checked again
    // before the first closing order.
    const bool isFirst = ReadSpread(tables_.GetLegs(spread)).What != ESpreadState::Closing;
    if (isFirst && !FindObstacle(spread, false).isEmpty())
        run->second.ClosingAt = 0;
    else
        SendClosings(spread);
}

// ---- opening

void TSpreadTrader::SendNextOpening(TEntryId spread) {
    if (!tables_.IsWatched(spread)) return;
    const std::vector<TAutoOrderRecord>& legs = tables_.Entry(spread).Legs;
    int leg = 0;
    for (; leg < int(legs.size()) && tables_.OrderOf(spread, leg) != TOrderId::None; ++leg) {
    }
    if (leg == 0 || leg == int(legs.size())) return;  // the first leg waits for the opening threshold
    for (int before = 0; before < leg; ++before) {
        const TOrderId id = tables_.OrderOf(spread, before);
        const TTrackedOrder& order = tables_.Orders().Get(id);
        if (!order.Works() && order.Rest() > 0)
            return GiveUp(spread, DescribeOrder(tables_, id) + QStringLiteral("：委托已经结束。"));
        if (order.State < ETrackedState::Working && !order.IsAnswered) return;
    }
    const TAutoOrderRecord& next = legs[size_t(leg)];
    TRun& run = RunOf(spread);
    const qint64 now = port_.Clock();
    if (run.GiveUpAt == 0) run.GiveUpAt = now + OpeningTries;
    const QString obstacle = FindObstacle(next, next.BuySell);
    if (now >= run.GiveUpAt)
        GiveUp(spread, QStringLiteral("%1 %2的委托一直没有发出，不再尝试。%3")
                           .arg(next.Account, next.TradeCode, AsSentence(obstacle)));
    else if (now >= run.NotBefore[size_t(leg)] && obstacle.isEmpty())
        SendOpening(spread, leg);
}

void TSpreadTrader::SendOpening(TEntryId spread, int leg) {
    const TAutoOrderRecord& record = tables_.Entry(spread).Legs[size_t(leg)];
    const qint64 price = port_.GetPrices(record.QuoteCode).Last.Last;
    const TOrderId order =
        tables_.StartOpening(spread, leg, record.Amount, price, PriceText(price), port_.Clock(), port_.Now());
    port_.Send(tables_.Orders().Get(order).Order, [=, this](const TTradeAnswer& answer) {
        TakeOpeningAnswer(order, answer);
        tables_.Orders().CatchUp(order);  // the exchange may have refused the order meanwhile
        Advance(spread);
    });
}

void TSpreadTrader::TakeOpeningAnswer(TOrderId id, const TTradeAnswer& answer) {
    if (!tables_.TakeAnswer(id, answer, port_.Clock(), port_.Now())) port_.AskCounter();
    const TTrackedOrder& order = tables_.Orders().Get(id);
    const TEntryId spread = tables_.EntryOf(id);
    const int leg = tables_.LegOf(id);
    TRun& run = RunOf(spread);
    const QString what = DescribeOrder(tables_, id) + u'，' + run.Why;
    if (order.State == ETrackedState::Working || order.IsAnswered) {
        run.GiveUpAt = 0;
        const QString text = what + u'：' + AsSentence(answer.Text);
        if (std::exchange(run.IsUnsentTold, false))
            port_.Tell(text + QStringLiteral("前面的提醒不用再处理。"));
        else
            port_.TellSent(text);
        if (!order.IsAnswered) port_.Placed(order.Order);
    } else if (order.State == ETrackedState::NotSent) {
        run.NotBefore[size_t(leg)] = port_.Clock() + RetryWait;
        const bool isNew = leg == 0 && !std::exchange(run.IsUnsentTold, true);
        const QString text = what +
                             QStringLiteral("：没有发出，%1会再次尝试。")
                                 .arg(leg == 0 ? QStringLiteral("条件满足时") : QString()) +
                             answer.Text;
        if (isNew)
            port_.Tell(text);
        else
            port_.Log(text);
    } else if (order.State == ETrackedState::NumberUnknown) {
        run.GiveUpAt = 0;
        fateless_ += id;
        port_.Warn(what + QStringLiteral("：委托已经发出，但没有收到柜台的完整答复，正在核对当日委托。"
                                         "核对以前其他腿不会委托。"));
    } else {
        GiveUp(spread, what + QStringLiteral("：没有成功，不再尝试。") + AsSentence(answer.Text));
    }
}

void TSpreadTrader::GiveUp(TEntryId spread, const QString& what) {
    tables_.SetBroken(spread);
    Warn(spread, what + QStringLiteral("这组套利不再继续。"));
}

// ---- closing

bool TSpreadTrader::CancelOpenings(TEntryId spread) {
    TRun& run = RunOf(spread);
    const qint64 now = port_.Clock();
    bool haveEnded = true;
    for (size_t leg = 0; leg < run.CancelledAt.size(); ++leg) {
        const TOrderId id = tables_.OrderOf(spread, int(leg));
        if (id == TOrderId::None || !tables_.Orders().Get(id).Works()) continue;
        haveEnded = false;
        const TTrackedOrder& order = tables_.Orders().Get(id);
        if (order.State != ETrackedState::Working || order.IsMissed || !tables_.Orders().CanCancel(id) ||
            now >= run.ClosingAt + CancelTries ||
            (run.CancelledAt[leg] > 0 && now < run.CancelledAt[leg] + RetryWait))
            continue;
        run.CancelledAt[leg] = now;
        port_.Cancel(order.Order, [=, this](const TTradeAnswer& answer) {
            port_.Log(DescribeOrder(tables_, id) + QStringLiteral("：撤单。") + AsSentence(answer.Text));
            port_.AskCounter();
        });
    }
    return haveEnded;
}

void TSpreadTrader::SendClosings(TEntryId spread) {
    TRun& run = RunOf(spread);
    for (size_t leg = 0; leg < run.NotBefore.size(); ++leg) {
        const TOrderId opening = tables_.OrderOf(spread, int(leg));
        const TAutoOrderRecord& record = tables_.Entry(spread).Legs[leg];
        if (CountToClose(spread, leg) == 0 || port_.Clock() < run.NotBefore[leg] ||
            !FindObstacle(record, Opposite(record.BuySell)).isEmpty() || IsBound(spread, leg))
            continue;
        const qint64 price = port_.GetPrices(record.QuoteCode).Last.Last;
        const TOrderId order = tables_.StartClosing(opening, CountToClose(spread, leg), price,
                                                    PriceText(price), port_.Clock(), port_.Now());
        port_.Send(tables_.Orders().Get(order).Order, [=, this](const TTradeAnswer& answer) {
            TakeClosingAnswer(order, answer);
            tables_.Orders().CatchUp(order);
        });
    }
}

void TSpreadTrader::TakeClosingAnswer(TOrderId id, const TTradeAnswer& answer) {
    if (!tables_.TakeAnswer(id, answer, port_.Clock(), port_.Now())) port_.AskCounter();
    const TTrackedOrder& order = tables_.Orders().Get(id);
    const TEntryId spread = tables_.EntryOf(id);
    const QString what = DescribeOrder(tables_, id) + u'，' + RunOf(spread).Why;
    if (order.State == ETrackedState::Working || order.IsAnswered) {
        port_.TellSent(what + u'：' + AsSentence(answer.Text));
        if (!order.IsAnswered) port_.Placed(order.Order);
    } else if (order.State == ETrackedState::NotSent) {
        RunOf(spread).NotBefore[size_t(tables_.LegOf(id))] = port_.Clock() + RetryWait;
        port_.Log(what + QStringLiteral("：平仓委托没有发出，会再次尝试。") + AsSentence(answer.Text));
    } else if (order.State == ETrackedState::NumberUnknown) {
        fateless_ += id;
        port_.Warn(
            what +
            QStringLiteral("：平仓委托已经发出，但没有收到柜台的完整答复，正在核对当日委托，不会再次平仓。"));
    } else {
        Warn(spread, what + QStringLiteral("：平仓没有成功。") + AsSentence(answer.Text));
    }
}

// ---- results of orders

void TSpreadTrader::OrderChanged(TOrderId id) {
    const TTrackedOrder& order = tables_.Orders().Get(id);
    const TEntryId spread = tables_.EntryOf(id);
    if (tables_.Entry(spread).Kind != EAutoKind::Spread) return;
    const QString what = DescribeOrder(tables_, id);
    if (order.IsMissed && order.Works()) {
        const QString text = what + QStringLiteral("：柜台的当日委托里找不到它，请核对委托和持仓。");
        // Without a number, later lists can't identify the order either.
        const bool isLost =
            order.State == ETrackedState::NumberUnknown && tables_.OpeningOf(id) == TOrderId::None;
        fateless_ += id;
        return isLost ? GiveUp(spread, text) : Warn(spread, text);
    }
    if (order.State == ETrackedState::NumberUnknown) return;
    if (fateless_.remove(id) && (order.Works() || order.Filled > 0))
        port_.Warn(what + FoundText(order.Order.OrderNo));
    if (!order.Works() && order.Rest() > 0) OrderEnded(id);
}

void TSpreadTrader::OrderEnded(TOrderId id) {
    const TTrackedOrder& order = tables_.Orders().Get(id);
    const TEntryId spread = tables_.EntryOf(id);
    const bool isRefused = order.State == ETrackedState::Refused;
    const QString what = DescribeOrder(tables_, id) +
                         QStringLiteral("：委托%1，成交%2手。")
                             .arg(isRefused ? QStringLiteral("被柜台作废") : QStringLiteral("已经结束"))
                             .arg(order.Filled);
    // Without a deal in each leg the spread can't be completed. If the user has cancelled the order, he knows
    // that; `Tick` tells him of lots that are not balanced now.
    if (order.Filled == 0 && tables_.OpeningOf(id) == TOrderId::None) tables_.SetBroken(spread);
    if (isRefused)
        Warn(spread, what);
    else
        port_.Log(what);
}

// ---- messages to the user

QString TSpreadTrader::Name(TEntryId spread) const {
    QStringList legs;
    for (const TAutoOrderRecord& leg : tables_.Entry(spread).Legs)
        legs += QStringLiteral("%1 %2 %3%4手")
                    .arg(leg.Account, leg.TradeCode, BuySellText(leg.BuySell))
                    .arg(leg.Amount);
    return QStringLiteral("套利宝：") + legs.join(QStringLiteral(" / "));
}

TSpreadTrader::TDuty TSpreadTrader::FindDuty(TEntryId spread, std::span<const TSpreadLeg> legs) const {
    const TSpreadState state = ReadSpread(legs);
    TDuty duty{.Close = state.Loose};
    // It is over, too, when the user has closed all lots that were opened so far.
    const bool isOver = state.What == ESpreadState::Closing || !tables_.IsWatched(spread) ||
                        (std::ranges::any_of(legs, [](const auto& leg) { return leg.Opened > 0; }) &&
                         std::ranges::none_of(legs, [](const auto& leg) { return leg.Held > 0; }));
    for (size_t leg = 0; leg < legs.size(); ++leg) {
        const TOrderId opening = tables_.OrderOf(spread, int(leg));
        if (opening == TOrderId::None) continue;
        int covered = tables_.GetLotsToClose(opening);  // lots that are closed automatically sooner or later
        const auto add = [&](TOrderId id) {
            const TTrackedOrder& order = tables_.Orders().Get(id);
            if (!order.Works() || order.IsMissed || order.Rest() <= 0) return;
            if (!order.Order.OrderNo.isEmpty()) duty.Orders.insert(id);
            if (id != opening)
                covered += order.Rest();
            else if (isOver && legs[leg].MayOpen)
                duty.Useless.insert(id);
        };
        for (const TOrderId id : tables_.ClosingsOf(opening))
            add(id);
        add(opening);
        duty.IsLeft |= covered < duty.Close[leg];
    }
    return duty;
}

bool TSpreadTrader::HasToBeTold(const TDuty& duty, const TDuty& told) const {
    const auto isTold = [&told](TOrderId id) { return told.Orders.contains(id); };
    const auto hasLapsed = [this](TOrderId id) {
        const TTrackedOrder& order = tables_.Orders().Get(id);
        return !order.Works() && order.Rest() > 0;
    };
    return !duty.IsNone() &&
           (duty.Close != told.Close || (duty.IsLeft && !told.IsLeft) ||
            !std::ranges::all_of(duty.Useless, isTold) || std::ranges::any_of(told.Orders, hasLapsed));
}

void TSpreadTrader::Warn(TEntryId spread, const QString& what) {
    const std::vector<TSpreadLeg> legs = tables_.GetLegs(spread);
    const TSpreadState state = ReadSpread(legs);
    // While an answer is missing, nobody knows how many lots are too many. `Tick` tells the user later.
    const TDuty duty =
        state.IsUnsure ? TDuty{.Close = std::vector<int>(legs.size())} : FindDuty(spread, legs);
    if (!state.IsUnsure) {
        RunOf(spread).Told = duty;
        tables_.SetTold(spread, duty.Close, port_.Clock());
    }

    QStringList lines{what}, working, loose;
    bool isUnsent = false;
    for (size_t leg = 0; leg < legs.size(); ++leg) {
        const TAutoOrderRecord& record = tables_.Entry(spread).Legs[leg];
        const QString name =
            QStringLiteral("%1 %2 %3").arg(record.Account, record.TradeCode, BuySellText(record.BuySell));
        lines += name + QStringLiteral("%1手，已成交%2手").arg(record.Amount).arg(legs[leg].Opened);
        if (legs[leg].Held != legs[leg].Opened)
            lines.last() += QStringLiteral("，还持有%1手").arg(legs[leg].Held);
        if (duty.Close[leg] > 0) loose += name + QStringLiteral("的%1手").arg(duty.Close[leg]);
        const TOrderId opening = tables_.OrderOf(spread, int(leg));
        isUnsent |= opening != TOrderId::None && tables_.GetLotsToClose(opening) > 0;
    }
    for (const TOrderId id : duty.Orders) {
        const TTrackedOrder& order = tables_.Orders().Get(id);
        working += QStringLiteral("%1 %2 %3%4%5手（委托号%6，还有%7手没有成交）")
                       .arg(order.Order.Account, order.Order.Code, BuySellText(order.Order.BuySell),
                            OpenCloseText(order.Order.OpenClose), QString::number(order.Order.Quantity),
                            order.Order.OrderNo, QString::number(order.Rest()));
    }
    if (!duty.IsNone() && !working.isEmpty())
        lines += QStringLiteral("要自己处理，请先撤消：%1。").arg(working.join(Separator));
    if (!loose.isEmpty()) lines += QStringLiteral("请平掉：%1。").arg(loose.join(Separator));
    if (state.IsUnsure) return port_.Warn(lines.join(NewLine));
    if (duty.IsLeft)
        lines += QStringLiteral("这些持仓不会自动平仓。");
    else if (state.What == ESpreadState::Closing && isUnsent)
        lines += QStringLiteral("还没有发出的平仓委托，能交易时会自动发出。");
    else if (isUnsent)
        lines += state.IsClosable ? QStringLiteral("没有处理的，到达平仓价差时全部自动平仓。")
                                  : QStringLiteral("每条腿都有成交以前不会自动平仓。");
    port_.Warn(lines.join(NewLine));
}

void TSpreadTrader::TellMissing(TEntryId spread, const TSpreadState& state) {
    TRun& run = RunOf(spread);
    if (state.IsMissing == std::exchange(run.IsMissingTold, state.IsMissing)) return;
    if (!state.IsMissing)
        return port_.Warn(
            Name(spread) +
            QStringLiteral("：柜台又列出了全部持仓，恢复监控，前面说查不到持仓的提醒不用再处理。"));
    QStringList missing;
    const std::vector<TSpreadLeg> legs = tables_.GetLegs(spread);
    for (size_t leg = 0; leg < legs.size(); ++leg)
        if (const TAutoOrderRecord& record = tables_.Entry(spread).Legs[leg]; legs[leg].Missing > 0)
            missing += QStringLiteral("%1 %2 %3的%4手")
                           .arg(record.Account, record.TradeCode, BuySellText(record.BuySell),
                                QString::number(legs[leg].Missing));
    port_.Warn(Name(spread) + QStringLiteral("：柜台的持仓查询里没有%1，也没有平仓的成交，请核对持仓。柜台再"
                                             "列出它以前，这组套利的所有腿都不自动平仓。")
                                  .arg(missing.join(Separator)));
}

void TSpreadTrader::TellDuty(TEntryId spread) {
    const std::vector<TSpreadLeg> legs = tables_.GetLegs(spread);
    const TSpreadState state = ReadSpread(legs);
    TellMissing(spread, state);
    TRun& run = RunOf(spread);
    const bool isLegToCome =
        std::ranges::any_of(legs, [](const TSpreadLeg& leg) { return !leg.IsSent && leg.MayOpen; });
    if (state.IsUnsure || state.IsMissing || isLegToCome) {
        run.DutySince = 0;
        return;
    }
    const TDuty duty = FindDuty(spread, legs);
    if (duty.IsNone()) {
        run.DutySince = 0;
        const bool isFlat = std::ranges::none_of(legs, [](const TSpreadLeg& leg) { return leg.Held > 0; });
        if (std::exchange(run.Told, {}).IsNone()) return;
        tables_.SetTold(spread, duty.Close, port_.Clock());
        port_.Warn(Name(spread) + (isFlat ? QStringLiteral("：前面提醒的持仓已经平掉，不用再处理。")
                                          : QStringLiteral("：各腿已经配平，前面的提醒不用再处理。")));
        return;
    }
    const qint64 now = port_.Clock();
    // Once the user knows, the next message waits until the deals that change the lots have stopped.
    if (std::exchange(run.LotsSeen, duty.Close) != duty.Close && !run.Told.IsNone()) run.DutySince = 0;
    if (run.DutySince == 0) run.DutySince = now;
    if (now < run.DutySince + Patience || !HasToBeTold(duty, run.Told)) return;
    run.DutySince = now;
    const bool isLoose = std::ranges::any_of(duty.Close, [](int lots) { return lots > 0; });
    const bool isClosing = state.What == ESpreadState::Closing;
    Warn(spread, Name(spread) +
                     (isLoose ? isClosing ? QStringLiteral("：平仓还没有全部成交，价格可能已经离开。")
                                          : QStringLiteral("：各腿没有配平，多出来的持仓没有对冲。")
                      : isClosing ? QStringLiteral("：已经平仓，但开仓委托没能撤消，再有成交时会自动平掉。")
                                  : QStringLiteral("：这组套利不再继续，但还有委托可能成交。")));
}

void TSpreadTrader::Tick() {
    for (const auto& [spread, run] : runs_) {
        Advance(spread);
        TellDuty(spread);
    }
}

}  // namespace trading
