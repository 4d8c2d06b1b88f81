#include "trading/OrderLedger.h"

#include <algorithm>
#include <cstdlib>
#include <ranges>

#include "trading/CounterHub.h"

namespace trading {

namespace {

// The words for an order's state until the counter's list has one.
const QString ReportedWord = QStringLiteral("已报"), PartDealtWord = QStringLiteral("部成"),
              DealtWord = QStringLiteral("已成"), CancelledWord = QStringLiteral("已撤"),
              PartCancelledWord = QStringLiteral("部撤");

/// Milliseconds by which a report may arrive later than a list that contains it already, as it has another
/// connection.
constexpr qint64 SlowestReport = 500;
constexpr qint64 LongestQuery = 60000;

/// The account as lists show it: except for the first kind of counter, leading zeros are dropped.
QString ShownAccount(ECounterType type, const QString& account) {
    return type == ECounterType::One ? account : WithoutZeros(account);
}

/// Brings a list's row into the usual form. For the first kind of counter, numbers become words, by the
/// column's title.
QStringList ReadCells(ECounterType type, const QStringList& titles, QStringList cells) {
    if (type == ECounterType::One) {
        cells[TOrderList::State] = EntrustStateText(cells[TOrderList::State]);
        for (qsizetype i = 1; i < std::min(cells.size(), titles.size()); ++i)
            if (titles[i].contains(QStringLiteral("买卖")))
                cells[i] = BuySellText(EBuySell(cells[i].toInt()));
            else if (titles[i].contains(QStringLiteral("开平")))
                cells[i] = OpenCloseText(EOpenClose(cells[i].toInt()));
    } else if (cells.size() > TOrderList::Account) {
        cells[TOrderList::Account] = ShownAccount(type, cells[TOrderList::Account]);
    }
    return cells;
}

QStringList CellsOf(ECounterType type, const TPlacedOrder& order, QTime time) {
    const QString zero = QStringLiteral("0"), none = QStringLiteral("-");
    return {ReportedWord,
            order.OrderNo,
            ShownAccount(type, order.Account),
            order.Code,
            OpenCloseText(order.OpenClose),
            BuySellText(order.BuySell),
            order.Price,
            QString::number(order.Quantity),
            zero,
            zero,
            time.toString(QStringLiteral("hh:mm:ss")),
            none,
            none};
}

TOrderIdentity IdentityOf(const TPlacedOrder& order) {
    return {order.OrderNo, order.Account, order.Code, order.BuySell, order.OpenClose, order.Quantity};
}

}  // namespace

void TLedgerOrder::SetCell(int place, const QString& text) {
    while (cells_.size() <= place)
        cells_ += QString();
    cells_[place] = text;
}

QStringList TLedgerOrder::GetCells() const {
    if (CancelTakenAt == 0 || HasEnded()) return cells_;
    TLedgerOrder shown = *this;
    shown.SetCell(TOrderList::State, Dealt > 0 ? PartCancelledWord : CancelledWord);
    shown.SetCell(TOrderList::Cancelled, QString::number(Quantity - Dealt));
    return shown.cells_;
}

TLedgerId TOrderLedger::Add(const TOrderIdentity& order, qint64 clock) {
    const TLedgerId id{int(orders_.size())};
    numbers_[NumberOf(order.Account, order.OrderNo)].push_back(id);
    orders_.emplace_back();
    static_cast<TOrderIdentity&>(orders_.back()) = order;
    orders_.back().KnownAt = clock;
    return id;
}

TLedgerId TOrderLedger::FindNewest(const QString& account, const QString& orderNo) const {
    const auto ids = numbers_.constFind(NumberOf(account, orderNo));
    return ids == numbers_.cend() ? TLedgerId::None : ids->back();
}

std::vector<TLedgerId> TOrderLedger::Collect(std::vector<TLedgerId> TList::*part) const {
    std::vector<TLedgerId> orders;
    for (const QString& account : accounts_) {
        const auto list = lists_.constFind(account);
        if (list == lists_.cend()) continue;
        const std::vector<TLedgerId>& more = *list.*part;
        orders.insert(orders.end(), more.begin(), more.end());
    }
    return orders;
}

qint64 TOrderLedger::ListedAt(const QString& account) const {
    const auto list = lists_.constFind(account);
    return list == lists_.cend() ? 0 : list->AskedAt;
}

int TOrderLedger::CountedSince(TLedgerId id, qint64 time) const {
    int quantity = 0;
    for (const TCounted& counted : counted_)
        if (counted.Id == id && counted.ArrivedAt >= time) quantity += counted.Quantity;
    return quantity;
}

void TOrderLedger::SetDealt(TLedgerId id, int dealt, double price, bool isAverage, qint64 at,
                            const QDateTime& now) {
    TLedgerOrder& order = At(id);
    const int more = dealt - order.Dealt;
    if (!isAverage && order.ToldQuantity > 0) {
        price = order.ToldTurnover / order.ToldQuantity;
        isAverage = true;
    }
    if (price <= 0) price = order.Dealt > 0 ? order.Turnover / order.Dealt : order.Price;
    order.Turnover = isAverage && price > 0 ? dealt * price : std::max(order.Turnover + more * price, 0.0);
    if (order.Dealt == 0 && dealt > 0) {
        order.FirstPrice = order.Turnover / dealt;
        order.FirstDealAt = now;
    }
    order.Dealt = dealt;
    order.SetCell(TOrderList::Dealt, QString::number(dealt));
    if (more <= 0) return;
    order.LastDealAt = now;
    order.DealtAt = at;
    qint64& newest = dealtAt_[order.Account];
    newest = std::max(newest, at);
}

void TOrderLedger::TakeBack(TLedgerId id, qint64 since, qint64 at, const QDateTime& now) {
    const int wrong = CountedSince(id, since);
    if (wrong == 0) return;
    SetDealt(id, Get(id).Dealt - wrong, 0, false, at, now);
    changed_(id, -wrong);
}

bool TOrderLedger::TakeReport(const TOrderReport& report, qint64 arrivedAt, const QDateTime& now) {
    if (report.OrderNo.isEmpty()) return true;
    const int place = FindAccount(accounts_, report.Account);
    if (place == -1 && !report.Account.isEmpty()) return true;
    TLedgerId id = TLedgerId::None;
    for (const QString& account : place < 0 ? accounts_ : accounts_.mid(place, 1))
        id = std::max(id, FindNewest(account, report.OrderNo));
    const TOrderIdentity told{report.OrderNo,  {},         report.Code, report.BuySell, report.OpenClose,
                              report.Quantity, report.Time};
    const bool isOther = id != TLedgerId::None && !IsSameOrder(told, Get(id));
    if (isOther) At(id).OtherAt = arrivedAt;
    const bool isKnown = id != TLedgerId::None && !isOther && !HasLapsed(id) &&
                         ((told.Time.isValid() && Get(id).Time.isValid()) ||
                          arrivedAt <= Get(id).LastSeenAt + OrderNumberLifetime);
    const double price = ReadPrice(report.DealPrice);
    // What goes beyond the order's quantity belongs to a new one with its number.
    if (isKnown && report.IsOneDeal && report.Dealt.value_or(0) > 0 && price > 0 &&
        (Get(id).Quantity == 0 || Get(id).ToldQuantity + *report.Dealt <= Get(id).Quantity)) {
        TLedgerOrder& order = At(id);
        order.ToldQuantity += *report.Dealt;
        order.ToldTurnover += *report.Dealt * price;
        order.Turnover = order.Dealt * order.ToldTurnover / order.ToldQuantity;
    }
    if (!isKnown || ListedAt(Get(id).Account) < doubtedAt_) {
        if (report.Dealt.value_or(0) > 0)
            unread_[NumberOf(accounts_.value(place), report.OrderNo)] = arrivedAt;
        return false;
    }

    TLedgerOrder& order = At(id);
    if (arrivedAt < order.AskedAt)  // the list contains the deal, unless it was requested too soon
        return report.Dealt.value_or(0) == 0 || arrivedAt + SlowestDeal < order.AskedAt;
    const EOrderState state = ReadOrderState(report.State);
    const int before = order.Dealt;
    const bool hadEnded = order.HasEnded();
    const auto limit = [&order](int dealt) {
        return order.Quantity > 0 ? std::min(dealt, order.Quantity) : dealt;
    };
    bool isSure = true;
    if (report.IsOneDeal && report.Dealt.value_or(0) > 0) {
        if (order.Quantity > 0 && before >= order.Quantity) return true;
        if (hadEnded || reported_.contains({id, *report.Dealt, report.DealPrice}) ||
            (order.AnsweredAt > 0 && arrivedAt <= order.AnsweredAt + SlowestReport)) {
            order.DoubtedAt = arrivedAt;
            return false;
        }
        reported_.insert({id, *report.Dealt, report.DealPrice});
        SetDealt(id, limit(before + *report.Dealt), price, false, arrivedAt, now);
        const bool isWhole = order.Dealt == order.Quantity;
        order.State = isWhole ? EOrderState::Dealt : EOrderState::PartDealt;
        order.SetCell(TOrderList::State, isWhole ? DealtWord : PartDealtWord);
    } else {
        if (!report.IsOneDeal && report.Dealt && !hadEnded) {
            // If the final report names less than the order's quantity, that is the quantity of its last
            // deal.
            const bool isOwn =
                state == EOrderState::Dealt && order.Quantity > 0 && *report.Dealt != order.Quantity;
            const int dealt = limit(isOwn ? before + *report.Dealt : std::max(before, *report.Dealt));
            if (dealt != before) SetDealt(id, dealt, price, dealt == *report.Dealt, arrivedAt, now);
            // If an order is reported as dealt with a rest, an earlier report is missing.
            isSure = state != EOrderState::Dealt || order.Dealt == order.Quantity;
            order.SetCell(TOrderList::DealPrice, report.DealPrice);
        }
        const bool isOlder = state <= EOrderState::Reported && order.State > state;
        if (state != EOrderState::Unknown && !isOlder && !hadEnded) {
            order.State = state;
            // Some counters report 撤单成功 also for an order of which a part was dealt.
            const bool isPart = state == EOrderState::Cancelled && order.Dealt > 0;
            order.SetCell(TOrderList::State, isPart ? PartCancelledWord : report.State);
        }
        if ((state == EOrderState::Cancelled || state == EOrderState::PartCancelled) && order.Quantity > 0) {
            order.Cancelled = order.Quantity - order.Dealt;
            order.SetCell(TOrderList::Cancelled, QString::number(order.Cancelled));
        }
    }
    order.ToldAt = arrivedAt;
    while (!counted_.empty() && counted_.front().ArrivedAt + OrderNumberLifetime < arrivedAt)
        counted_.pop_front();
    const int more = order.Dealt - before;
    if (more > 0) {
        counted_.push_back({id, more, arrivedAt});
        // Only a list has the fee and the profit of the new deal.
        for (qsizetype cell = TOrderList::DealPrice + 1; cell < order.cells_.size(); ++cell)
            order.cells_[cell].clear();
    }
    changed_(id, more);
    return isSure;
}

TLedgerId TOrderLedger::FindListed(const TLedgerOrder& row, qint64 askedAt, const QDateTime& now) const {
    const auto ids = numbers_.constFind(NumberOf(row.Account, row.OrderNo));
    if (ids == numbers_.cend()) return TLedgerId::None;
    // Newer orders are checked first: every morning's first order may be like that of the day before, to the
    // second.
    const auto isNear = [&row](const TLedgerOrder& order) {
        return order.Time.isValid() || std::abs(order.LastSeenOn.time().secsTo(row.Time)) <= ClockError;
    };
    // An order that had ended before this one was placed, and that the newest list lacks, is of an earlier
    // day.
    const auto isPast = [&](const TLedgerOrder& order) {
        return order.HasEnded() && ListedAt(row.Account) > order.LastSeenAt &&
               MomentOf(row.Time, now) > order.LastSeenOn.addSecs(ClockError);
    };
    for (const TLedgerId id : std::views::reverse(*ids))
        if (const TLedgerOrder& order = Get(id);
            row.Time.isValid() && isNear(order) && IsSameOrder(order, row) && !isPast(order) &&
            (row.Dealt + CountedSince(id, askedAt - SlowestDeal) >= order.Dealt ||
             !hours_.HasClosed(row.Code, order.LastSeenOn)))
            return id;
    // Without times to compare, a number can only have passed to another order while the market was closed.
    const TLedgerOrder& newest = Get(ids->back());
    const bool isTimed = newest.Time.isValid() && row.Time.isValid();
    return !isTimed && IsSameOrder(newest, row) && !hours_.HasClosed(row.Code, newest.LastSeenOn)
               ? ids->back()
               : TLedgerId::None;
}

bool TOrderLedger::TakeRow(TLedgerId id, const TLedgerOrder& row, qint64 askedAt, qint64 answeredAt,
                           const QDateTime& now) {
    TLedgerOrder& order = At(id);
    const TOrderIdentity known = std::exchange(static_cast<TOrderIdentity&>(order), row);
    // A side that can't be read leaves the known one: without it, no deal would get its stop.
    if (order.BuySell == EBuySell::None) order.BuySell = known.BuySell;
    if (order.OpenClose == EOpenClose::None) order.OpenClose = known.OpenClose;
    order.Price = row.Price;
    order.LastSeenOn = now;
    order.LastSeenAt = order.AnsweredAt = answeredAt;
    order.AskedAt = askedAt;
    if (order.CancelTakenAt < askedAt) order.CancelTakenAt = 0;

    const EOrderState stateBefore = order.State;
    const int before = order.Dealt, since = CountedSince(id, askedAt);
    const bool isLess = row.Dealt + since < before;
    bool isSure = true;
    int dealt = before;
    if (row.Dealt > before) {
        dealt = row.Dealt;
        isSure = since == 0;
    } else if (isLess && order.LessAt > 0 && askedAt >= order.LessAt + SecondLook) {
        dealt = row.Dealt + since;
    } else if (isLess) {
        if (order.LessAt == 0 && askedAt >= order.DealtAt + SlowestDeal) order.LessAt = askedAt;
        isSure = false;
    }
    const bool isOld = isLess && dealt == before;
    if (!isOld) order.LessAt = 0;
    if (order.ToldAt < askedAt && !isOld) {
        order.State = row.State;
        order.Cancelled = row.Cancelled;
        order.cells_ = row.cells_;
    }
    if (dealt != before) {
        qint64 at = order.DoubtedAt > 0 ? order.DoubtedAt : answeredAt;
        for (const TNumber& number : {NumberOf(order.Account, order.OrderNo), NumberOf({}, order.OrderNo)}) {
            at = std::min(at, unread_.value(number, at));
            unread_.remove(number);
        }
        SetDealt(id, dealt, row.Turnover > 0 ? row.Turnover / row.Dealt : 0, row.Turnover > 0, at, now);
    }
    if (order.DoubtedAt < askedAt) order.DoubtedAt = 0;
    if (dealt != before || order.State != stateBefore) changed_(id, dealt - before);
    return isSure;
}

bool TOrderLedger::TakeList(ECounterType type, const QString& account, const TAnswerTable& table,
                            qint64 askedAt, qint64 answeredAt, const QDateTime& now) {
    if (table.Titles.isEmpty()) return false;
    type_ = type;
    TList& list = lists_[account];
    if (askedAt < list.AskedAt) return true;

    std::vector<TLedgerOrder> rows;
    for (const QStringList& told : table.Rows) {
        const QStringList cells = ReadCells(type, table.Titles, told);
        const auto number = [&](int place) { return std::max(ReadLots(cells.value(place)).value_or(0), 0); };
        TLedgerOrder row;
        static_cast<TOrderIdentity&>(row) = {cells.value(TOrderList::OrderNo),
                                             account,
                                             cells.value(TOrderList::Code),
                                             ParseBuySell(cells.value(TOrderList::BuySell)),
                                             ParseOpenClose(cells.value(TOrderList::OpenClose)),
                                             number(TOrderList::Quantity),
                                             ParseOrderTime(cells.value(TOrderList::Time))};
        row.Price = ReadPrice(cells.value(TOrderList::Price));
        row.Dealt = std::min(number(TOrderList::Dealt), row.Quantity);
        row.Cancelled = number(TOrderList::Cancelled);
        row.State = ReadOrderState(cells.value(TOrderList::State));
        if (type == ECounterType::One)
            row.Turnover = row.Dealt * ReadPrice(cells.value(TOrderList::DealPrice));
        row.cells_ = cells;
        if (!row.OrderNo.isEmpty()) rows.push_back(std::move(row));
    }

    // The rows are applied in the order in which the orders were placed, as that decides whose deals closed
    // what.
    std::vector<size_t> places(rows.size());
    for (size_t place = 0; place < places.size(); ++place)
        places[place] = place;
    std::ranges::stable_sort(places, {}, [&](size_t place) {
        return std::pair(MomentOf(rows[place].Time, now), rows[place].OpenClose != EOpenClose::Open);
    });
    bool isSure = true;
    std::vector<TLedgerId> listed(rows.size());
    for (const size_t place : places) {
        const TLedgerOrder& row = rows[place];
        TLedgerId id = FindListed(row, askedAt, now);
        if (id == TLedgerId::None) {
            const TLedgerId before = FindNewest(account, row.OrderNo);
            id = Add(row, answeredAt);
            // Deals that were reported since this order was placed can't belong to the older order with its
            // number.
            const QDateTime placedOn = MomentOf(row.Time, now);
            const bool mayBeWrong = row.Time.isValid() && before != TLedgerId::None &&
                                    Get(before).AskedAt != askedAt && Get(before).LastDealAt >= placedOn;
            if (mayBeWrong) TakeBack(before, answeredAt - placedOn.msecsTo(now), answeredAt, now);
        }
        listed[place] = id;
        isSure &= TakeRow(id, row, askedAt, answeredAt, now);
    }
    std::set<TLedgerId> seen;  // a damaged list may have its rows twice
    std::erase_if(listed, [&seen](TLedgerId id) { return !seen.insert(id).second; });
    // Orders that were placed since the request stay on top.
    std::vector<TLedgerId> newer, lacked;
    for (const TLedgerId id : list.Orders) {
        const TLedgerOrder& order = Get(id);
        if (order.AskedAt == askedAt) continue;
        if (order.LastSeenAt > askedAt)
            newer.push_back(id);
        else if (!order.HasEnded() && !HasLapsed(id))
            lacked.push_back(id);
    }
    listed.insert(listed.begin(), newer.begin(), newer.end());
    list = {askedAt, std::move(listed), std::move(lacked)};

    unread_.removeIf([askedAt](const auto& deal) { return deal.value() + LongestQuery < askedAt; });
    for (const TNumber& number : unread_.keys())
        isSure &= !number.first.isEmpty() && number.first != account;
    return isSure;
}

void TOrderLedger::NoteCancel(const TOrderIdentity& order, qint64 clock) {
    const TLedgerId id = FindNewest(order.Account, order.OrderNo);
    if (id != TLedgerId::None && IsSameOrder(order, Get(id))) At(id).CancelTakenAt = clock;
}

TLedgerId TOrderLedger::Claim(const TPlacedOrder& placed, qint64 since, qint64 clock, const QDateTime& now) {
    TLedgerId id = FindNewest(placed.Account, placed.OrderNo);
    if (id == TLedgerId::None || Get(id).KnownAt <= since || !IsSameOrder(IdentityOf(placed), Get(id))) {
        if (id != TLedgerId::None) {
            At(id).OtherAt = clock;
            TakeBack(id, since, clock, now);
        }
        id = Add(IdentityOf(placed), clock);
        At(id).State = EOrderState::Reported;
        At(id).Price = placed.Price.toDouble();
        At(id).cells_ = CellsOf(type_, placed, now.time());
        std::vector<TLedgerId>& orders = lists_[placed.Account].Orders;
        orders.insert(orders.begin(), id);
    }
    At(id).LastSeenOn = now;
    At(id).LastSeenAt = clock;
    return id;
}

}  // namespace trading
