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
/// So long a list may lack deals that were reported.
constexpr qint64 SlowestDeal = 60 * 1000;
/// A report that comes so long after the first one for its number may be about another day's order.
constexpr qint64 NumberLife = 5 * 3600 * 1000;

EMachineState ReadState(const QString& word) {
    if (word == QStringLiteral("已成")) return EMachineState::Dealt;
    if (word == QStringLiteral("已撤") || word == QStringLiteral("部撤")) return EMachineState::Cancelled;
    if (word == QStringLiteral("废单")) return EMachineState::Refused;
    return EMachineState::Working;
}

/// Whether a row of the counter's list may be this order. What an earlier run sent is known by its code.
bool IsAlike(const TPlacedOrder& order, ECounterType type, const QStringList& cells) {
    const QString side = cells.value(TOrderList::BuySell), kind = cells.value(TOrderList::OpenClose);
    const bool hasNumbers = type == ECounterType::One;
    return cells.value(TOrderList::Code) == order.Code &&
           (order.BuySell == EBuySell::None ||
            ((hasNumbers ? EBuySell(side.toInt()) : ParseBuySell(side)) == order.BuySell &&
             (hasNumbers ? EOpenClose(kind.toInt()) : ParseOpenClose(kind)) == order.OpenClose &&
             cells.value(TOrderList::Quantity).toInt() == order.Quantity));
}

}  // namespace

int TOrderTracker::Start(const TPlacedOrder& order, const QDateTime& now, std::optional<int> again) {
    const int id = again.value_or(int(orders_.size()));
    if (!again) orders_.emplace_back();
    orders_[id] = {};
    orders_[id].Order = order;
    orders_[id].SentAt = now;
    orders_[id].Started = TCounterHub::Now();
    before_[id] = listed_.value(order.Account);
    return id;
}

int TOrderTracker::Adopt(const TPlacedOrder& order, const QDateTime& now) {
    const int id = Start(order, now);
    before_.remove(id);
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
    before_.remove(id);
    byNumber_[orderNo] = id;
    list_.AddPlaced(type, order.Order, order.SentAt.time());
}

bool TOrderTracker::TakeAnswer(int id, ECounterType type, const TTradeAnswer& answer, const QDateTime& now) {
    TMachineOrder& order = orders_[id];
    order.Answered = TCounterHub::Now();
    order.SentAt = now;
    const QString orderNo = answer.OrderNos.value(0);
    const bool isHeard = heard_.value(orderNo) >= order.Started ||
                         listed_.value(order.Order.Account).Numbers.contains(orderNo);
    if (answer.Fate == EFate::NotSent)
        order.State = EMachineState::NotSent;
    else if (answer.Ok && !orderNo.isEmpty())
        Name(id, type, orderNo);
    else if (answer.Ok || answer.Fate == EFate::Unknown || answer.Text.trimmed().isEmpty()) {
        order.State = EMachineState::Nameless;
        order.IsAnswered = answer.Ok;
    } else
        order.State = EMachineState::Refused;
    if (order.State != EMachineState::Nameless) before_.remove(id);
    return order.State != EMachineState::Nameless && !isHeard;
}

bool TOrderTracker::HasNameless(bool wanted) const {
    return std::ranges::any_of(orders_, [wanted](const TMachineOrder& order) {
        return order.State == EMachineState::Nameless && !(wanted && order.IsMissed);
    });
}

bool TOrderTracker::Follow(int id, const TOrderList::TRow& row, const TOrderReport* report, qint64 arrivedAt,
                           const QDateTime& now, bool isNews) {
    TMachineOrder& order = orders_[id];
    const EMachineState state = ReadState(row.Cell(TOrderList::State));
    const int filled = row.Cell(TOrderList::Dealt).toInt();
    if (filled < order.Filled && order.LastDealAt + SlowestDeal > TCounterHub::Now()) return false;
    if (state == order.State && filled == order.Filled && !isNews) return true;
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
    return true;
}

TOrderTracker::EReport TOrderTracker::TakeReport(const TOrderReport& report, qint64 arrivedAt,
                                                 const QDateTime& now) {
    if (qint64& heard = heard_[report.OrderNo]; heard == 0 || heard + NumberLife < arrivedAt)
        heard = arrivedAt;
    const int id = Find(report.OrderNo);
    if (id < 0) return EReport::Foreign;
    const TOrderList::EReport result = list_.ApplyReport(report, arrivedAt);
    if (result == TOrderList::EReport::Ended) return EReport::Done;
    if (result != TOrderList::EReport::Changed ||
        !Follow(id, *list_.Find(report.OrderNo), &report, arrivedAt, now))
        return EReport::Unsure;
    // Dealt with a rest: an earlier report is missing.
    const TMachineOrder& order = orders_[id];
    return order.State == EMachineState::Dealt && order.Rest() > 0 ? EReport::Unsure : EReport::Done;
}

QString TOrderTracker::FindNumber(int id, const TAnswerTable& table, ECounterType type,
                                  const TIsForeign& isForeign) const {
    const TMachineOrder& order = orders_[id];
    const TListed before = before_.value(id);
    if (before.AskedAt == 0) return {};  // old orders look like new ones
    // Whether its price differs, length of the number (the older one is shorter, or else smaller), number.
    std::vector<std::tuple<bool, qsizetype, QString>> found;
    for (const QStringList& cells : table.Rows) {
        const QString orderNo = cells.value(TOrderList::OrderNo);
        const qint64 heard = heard_.value(orderNo);
        const bool isOlder =
            before.Numbers.contains(orderNo) || (heard >= before.AskedAt && heard < order.Started);
        if (!orderNo.isEmpty() && !isOlder && Find(orderNo) < 0 && !isForeign(orderNo, before.AskedAt) &&
            IsAlike(order.Order, type, cells))
            found.emplace_back(cells.value(TOrderList::Price).toDouble() != order.Order.Price.toDouble(),
                               orderNo.size(), orderNo);
    }
    // Stops of equal positions may have been lost together: then the first is this one's.
    const auto lost = std::ranges::count_if(orders_, [&order](const TMachineOrder& other) {
        return other.State == EMachineState::Nameless && other.Order.Account == order.Order.Account &&
               other.Order.Code == order.Order.Code && other.Order.BuySell == order.Order.BuySell &&
               other.Order.OpenClose == order.Order.OpenClose && other.Order.Quantity == order.Order.Quantity;
    });
    return found.empty() || int(found.size()) > lost ? QString()
                                                     : std::get<2>(*std::ranges::min_element(found));
}

bool TOrderTracker::TakeList(ECounterType type, const QString& account, const TAnswerTable& table,
                             qint64 askedAt, qint64 answeredAt, const QDateTime& now,
                             const TIsForeign& isForeign) {
    std::vector<int> found;  // or missed for the first time
    for (int id = 0; id < Count(); ++id) {
        TMachineOrder& order = orders_[id];
        if (order.State != EMachineState::Nameless || order.Order.Account != account) continue;
        if (const QString orderNo = FindNumber(id, table, type, isForeign); !orderNo.isEmpty())
            Name(id, type, orderNo);
        else if (!order.IsMissed && askedAt > order.Answered + SlowestListing)
            order.IsMissed = true;
        else
            continue;
        found.push_back(id);
    }
    TListed& newest = listed_[account] = {{}, askedAt};
    for (const QStringList& cells : table.Rows)
        newest.Numbers += cells.value(TOrderList::OrderNo);

    TAnswerTable own = table;
    std::erase_if(own.Rows, [this, type](const QStringList& cells) {
        const QString orderNo = cells.value(TOrderList::OrderNo);
        const int id = byNumber_.value(orderNo, -1);
        if (id < 0) return true;
        // The number of one that ended or is missed may have been given again.
        const TMachineOrder& order = orders_[id];
        return Has(orderNo) && !order.IsMissed ? order.Order.Code != cells.value(TOrderList::Code)
                                               : !IsAlike(order.Order, type, cells);
    });
    bool sure = list_.Replace(type, account, own, askedAt, answeredAt);
    QSet<int> listed;
    for (const TOrderList::TRow& row : list_.Rows())
        if (const int id = Find(row.Cell(TOrderList::OrderNo)); id >= 0 && row.Owner == account) {
            listed += id;
            const bool wasMissed = std::exchange(orders_[id].IsMissed, false);
            sure &= Follow(id, row, nullptr, answeredAt, now, wasMissed);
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
