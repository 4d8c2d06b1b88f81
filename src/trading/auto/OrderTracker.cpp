#include "trading/auto/OrderTracker.h"

#include <algorithm>

#include "trading/CounterHub.h"
#include "trading/OrderTexts.h"

namespace trading {

namespace {

/// A counter may list an order some time after it took it.
constexpr qint64 SlowestListing = 5000;
/// Nothing more comes for an order that has ended so long ago.
constexpr qint64 EndedLife = 3600 * 1000;

EMachineState ReadState(const QString& word) {
    if (word == QStringLiteral("已成")) return EMachineState::Dealt;
    if (word == QStringLiteral("已撤") || word == QStringLiteral("部撤")) return EMachineState::Cancelled;
    if (word == QStringLiteral("废单")) return EMachineState::Refused;
    return EMachineState::Working;
}

}  // namespace

int TOrderTracker::Start(const TPlacedOrder& order, const QDateTime& now, std::optional<int> again) {
    const int id = again.value_or(int(orders_.size()));
    if (!again) orders_.emplace_back();
    orders_[id] = {};
    orders_[id].Order = order;
    orders_[id].SentAt = now;
    orders_[id].Started = TCounterHub::Now();
    return id;
}

int TOrderTracker::Adopt(const TPlacedOrder& order, const QDateTime& now) {
    const int id = Start(order, now);
    orders_[id].State = EMachineState::Working;
    byNumber_[order.OrderNo] = id;
    return id;
}

int TOrderTracker::Find(const QString& orderNo) const {
    const int id = byNumber_.value(orderNo, -1);
    return id < 0 || orders_[id].Works() || orders_[id].Changed + EndedLife > TCounterHub::Now() ? id : -1;
}

void TOrderTracker::Name(int id, ECounterType type, const QString& orderNo) {
    TMachineOrder& order = orders_[id];
    order.Order.OrderNo = orderNo;
    order.State = EMachineState::Working;
    order.IsMissed = false;
    byNumber_[orderNo] = id;
    list_.AddPlaced(type, order.Order, order.SentAt.time());
}

void TOrderTracker::TakeAnswer(int id, ECounterType type, const TTradeAnswer& answer, const QDateTime& now) {
    TMachineOrder& order = orders_[id];
    order.Answered = TCounterHub::Now();
    order.SentAt = now;
    const QString orderNo = answer.OrderNos.value(0);
    if (answer.Fate == EFate::NotSent)
        order.State = EMachineState::NotSent;
    else if (answer.Ok && !orderNo.isEmpty())
        Name(id, type, orderNo);
    else if (answer.Ok || answer.Fate == EFate::Unknown || answer.Text.trimmed().isEmpty()) {
        order.State = EMachineState::Nameless;
        order.IsAnswered = answer.Ok;
    } else
        order.State = EMachineState::Refused;
}

bool TOrderTracker::HasNameless(bool wanted) const {
    return std::ranges::any_of(orders_, [wanted](const TMachineOrder& order) {
        return order.State == EMachineState::Nameless && !(wanted && order.IsMissed);
    });
}

void TOrderTracker::Follow(int id, const TOrderList::TRow& row, const TOrderReport* report, qint64 arrivedAt,
                           const QDateTime& now) {
    TMachineOrder& order = orders_[id];
    const EMachineState state = ReadState(row.Cell(TOrderList::State));
    const int filled = row.Cell(TOrderList::Dealt).toInt();
    if (state == order.State && filled == order.Filled) return;
    order.State = state;
    order.Changed = TCounterHub::Now();
    if (filled != order.Filled) {
        // A price belongs to the quantity that stands beside it: the deal's, or the sum of all.
        const double price = (report ? report->DealPrice : row.Cell(TOrderList::DealPrice)).toDouble();
        if (price > 0 && (!report || report->Dealt == filled))
            order.Turnover = filled * price;
        else
            order.Turnover += (filled - order.Filled) * (price > 0 ? price : order.Order.Price.toDouble());
        if (order.Filled == 0) {
            order.FirstPrice = order.Turnover / filled;
            order.FirstDealAt = now;
        }
        order.Filled = filled;
        order.LastDealAt = arrivedAt;
    }
    changed_(id);
}

TOrderTracker::EReport TOrderTracker::TakeReport(const TOrderReport& report, qint64 arrivedAt,
                                                 const QDateTime& now) {
    if (!firstSeen_.contains(report.OrderNo)) firstSeen_[report.OrderNo] = arrivedAt;
    const int id = Find(report.OrderNo);
    if (id < 0) return EReport::Foreign;
    const TOrderList::EReport result = list_.ApplyReport(report, arrivedAt);
    if (result == TOrderList::EReport::Changed)
        Follow(id, *list_.Find(report.OrderNo), &report, arrivedAt, now);
    return result == TOrderList::EReport::Unsure || result == TOrderList::EReport::NoOrder ? EReport::Unsure
                                                                                           : EReport::Done;
}

QString TOrderTracker::FindNumber(const TMachineOrder& order, const TAnswerTable& table, ECounterType type,
                                  const std::function<bool(const QString&)>& isForeign) const {
    const auto firstList = firstList_.find(order.Order.Account);
    if (firstList == firstList_.end() || *firstList > order.Started)
        return {};  // old orders look like new ones
    const auto side = [type](const QString& cell) {
        return type == ECounterType::One ? EBuySell(cell.toInt()) : ParseBuySell(cell);
    };
    const auto kind = [type](const QString& cell) {
        return type == ECounterType::One ? EOpenClose(cell.toInt()) : ParseOpenClose(cell);
    };
    QStringList found;
    for (const QStringList& cells : table.Rows) {
        const QString orderNo = cells.value(TOrderList::OrderNo);
        const auto seen = firstSeen_.find(orderNo);
        if (!orderNo.isEmpty() && Find(orderNo) < 0 && !isForeign(orderNo) &&
            (seen == firstSeen_.end() || *seen >= order.Started) &&
            cells.value(TOrderList::Code) == order.Order.Code &&
            side(cells.value(TOrderList::BuySell)) == order.Order.BuySell &&
            kind(cells.value(TOrderList::OpenClose)) == order.Order.OpenClose &&
            cells.value(TOrderList::Quantity).toInt() == order.Order.Quantity)
            found += orderNo;
    }
    return found.size() == 1 ? found[0] : QString();
}

bool TOrderTracker::TakeList(ECounterType type, const QString& account, const TAnswerTable& table,
                             qint64 askedAt, qint64 answeredAt, const QDateTime& now,
                             const std::function<bool(const QString&)>& isForeign) {
    std::vector<int> found;  // or missed for the first time
    for (int id = 0; id < Count(); ++id) {
        TMachineOrder& order = orders_[id];
        if (order.State != EMachineState::Nameless || order.Order.Account != account) continue;
        if (const QString orderNo = FindNumber(order, table, type, isForeign); !orderNo.isEmpty())
            Name(id, type, orderNo);
        else if (!order.IsMissed && askedAt > order.Answered)
            order.IsMissed = true;
        else
            continue;
        found.push_back(id);
    }
    for (const QStringList& cells : table.Rows)
        if (const QString orderNo = cells.value(TOrderList::OrderNo); !firstSeen_.contains(orderNo))
            firstSeen_[orderNo] = answeredAt;
    if (!firstList_.contains(account)) firstList_[account] = answeredAt;

    TAnswerTable own = table;
    std::erase_if(own.Rows, [this](const QStringList& cells) {
        const int id = Find(cells.value(TOrderList::OrderNo));
        return id < 0 || orders_[id].Order.Code != cells.value(TOrderList::Code);
    });
    const bool sure = list_.Replace(type, account, own, askedAt, answeredAt);
    QSet<int> listed;
    for (const TOrderList::TRow& row : list_.Rows())
        if (const int id = Find(row.Cell(TOrderList::OrderNo)); id >= 0 && row.Owner == account) {
            listed += id;
            orders_[id].IsMissed = false;
            Follow(id, row, nullptr, answeredAt, now);
        }
    for (int id = 0; id < Count(); ++id) {
        TMachineOrder& order = orders_[id];
        if (order.State == EMachineState::Working && order.Order.Account == account && !listed.contains(id) &&
            askedAt > order.Answered + SlowestListing && !std::exchange(order.IsMissed, true))
            found.push_back(id);
    }
    for (const int id : found)
        changed_(id);
    return sure;
}

}  // namespace trading
