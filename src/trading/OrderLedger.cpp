#include "trading/OrderLedger.h"

#include <algorithm>
#include <cstdlib>
#include <map>
#include <ranges>

#include "trading/CounterHub.h"

namespace trading {

namespace {

// The words for an order's state until the counter's list has one.
const QString ReportedWord = QStringLiteral("已报"), PartDealtWord = QStringLiteral("部成"),
              CancelledWord = QStringLiteral("已撤"), PartCancelledWord = QStringLiteral("部撤");

/// Milliseconds by which a report may arrive later than a list that contains it already, as it has another
/// connection.
constexpr qint64 SlowestReport = 500;
/// Milliseconds for which a list is awaited that counts a reported deal.
constexpr qint64 UncountedLifetime = 60000;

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

/// The order's dealt quantity after the report, if its deal hasn't been counted yet. Reports with totals say
/// 已成 only when the whole order is dealt, though this last one may contain its own deal alone.
int DealtAfter(const TLedgerOrder& order, const TOrderReport& report) {
    const bool isWhole = ReadOrderState(report.State) == EOrderState::Dealt;
    const int dealt = report.IsOneDeal ? order.Dealt + report.Dealt : isWhole ? order.Quantity : report.Dealt;
    return std::max(order.Dealt, std::min(dealt, order.Quantity));
}

}  // namespace

void TLedgerOrder::SetCell(int place, const QString& text) {
    cells_.resize(std::max(cells_.size(), qsizetype(place) + 1));
    cells_[place] = text;
}

void TLedgerOrder::SetState(EOrderState state, const QString& word) {
    State = state;
    SetCell(TOrderList::State, word);
}

void TLedgerOrder::CancelRest(const QString& word) {
    Cancelled = Quantity - Dealt;
    SetCell(TOrderList::Cancelled, QString::number(Cancelled));
    // Some counters report 撤单成功 also for an order of which a part was dealt.
    if (Dealt > 0)
        SetState(EOrderState::PartCancelled, PartCancelledWord);
    else
        SetState(EOrderState::Cancelled, word);
}

QStringList TLedgerOrder::GetCells() const {
    if (CancelTakenAt == 0 || HasEnded()) return cells_;
    TLedgerOrder shown = *this;
    shown.CancelRest(CancelledWord);
    return shown.cells_;
}

TLedgerId TOrderLedger::Claim(const TPlacedOrder& placed, qint64 since, qint64 clock, const QDateTime& now) {
    const TOrderIdentity order{placed.OrderNo, placed.Account,   placed.Code,
                               placed.BuySell, placed.OpenClose, placed.Quantity};
    TLedgerId id = FindNewest(order.Account, order.OrderNo);
    if (id == TLedgerId::None || Get(id).KnownAt <= since || !IsSameOrder(order, Get(id))) {
        id = Add(order, since, clock, now);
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

void TOrderLedger::NoteCancel(const TOrderIdentity& order, qint64 clock) {
    const TLedgerId id = FindNewest(order.Account, order.OrderNo);
    if (id != TLedgerId::None && IsSameOrder(order, Get(id))) At(id).CancelTakenAt = clock;
}

bool TOrderLedger::TakeReport(const TOrderReport& report, qint64 arrivedAt, const QDateTime& now) {
    const int place = FindAccount(accounts_, report.Account);
    if (place == -1 && !report.Account.isEmpty()) return true;  // another user's
    if (place < 0) return false;                                // the lists have to tell whose
    const QString& account = accounts_[place];
    const TLedgerId id = FindReported(account, report, arrivedAt);
    if (id != TLedgerId::None) NotePrice(At(id), report);
    if (id == TLedgerId::None || ListedAt(account) < reportsLostAt_) {  // a list has to tell which it is
        if (report.Dealt > 0) unread_[NumberOf(account, report.OrderNo)] = {arrivedAt, report};
        return false;
    }
    TLedgerOrder& order = At(id);
    if (arrivedAt + SlowestDeal < order.AskedAt) return true;  // the newest list contains the deal
    const int dealt = DealtAfter(order, report);
    if (dealt > order.Dealt && MayBeCountedAlready(id, report, arrivedAt)) {
        if (arrivedAt >= order.AskedAt) order.DoubtedAt = arrivedAt;
        return false;  // the next list will tell
    }
    if (!order.HasEnded()) ApplyReport(id, report, dealt, arrivedAt, now);
    return true;
}

TLedgerId TOrderLedger::FindReported(const QString& account, const TOrderReport& report, qint64 arrivedAt) {
    const TLedgerId id = FindNewest(account, report.OrderNo);
    if (id == TLedgerId::None) return id;
    TLedgerOrder& order = At(id);
    const TOrderIdentity told{report.OrderNo,   account,         report.Code, report.BuySell,
                              report.OpenClose, report.Quantity, report.Time};
    const bool isSame = IsSameOrder(told, order);
    if (!isSame) order.OtherAt = arrivedAt;
    const bool isTimed = told.Time.isValid() && order.Time.isValid();
    const bool isRecent = isTimed || arrivedAt <= order.LastSeenAt + OrderNumberLifetime;
    return isSame && isRecent && !HasLapsed(id) ? id : TLedgerId::None;
}

void TOrderLedger::NotePrice(TLedgerOrder& order, const TOrderReport& report) {
    const double turnover = report.Dealt * ReadPrice(report.DealPrice);
    // What goes beyond the order's quantity belongs to a new one with its number.
    if (!report.IsOneDeal || turnover <= 0 || order.ToldQuantity + report.Dealt > order.Quantity) return;
    order.ToldQuantity += report.Dealt;
    order.ToldTurnover += turnover;
    order.Turnover = order.Dealt * order.ToldTurnover / order.ToldQuantity;
}

bool TOrderLedger::MayBeCountedAlready(TLedgerId id, const TOrderReport& report, qint64 arrivedAt) const {
    const TLedgerOrder& order = Get(id);
    const bool isRepeated = reported_.contains({id, report.Dealt, report.DealPrice}),
               isListed = arrivedAt <= order.AnsweredAt + SlowestReport;
    return order.HasEnded() || (report.IsOneDeal && (isRepeated || isListed));
}

void TOrderLedger::ApplyReport(TLedgerId id, const TOrderReport& report, int dealt, qint64 arrivedAt,
                               const QDateTime& now) {
    TLedgerOrder& order = At(id);
    const int more = dealt - order.Dealt;
    if (more > 0) {
        const double price = ReadPrice(report.DealPrice);  // a total comes with the average price
        SetDealt(id, dealt, dealt == report.Dealt ? price : (order.Turnover + more * price) / dealt,
                 arrivedAt, now);
        reported_.insert({id, report.Dealt, report.DealPrice});
        counted_.push_back({id, more, arrivedAt});
        if (!report.IsOneDeal) order.SetCell(TOrderList::DealPrice, report.DealPrice);
        // Only a list has the fee and the profit of the new deal.
        std::ranges::fill(order.cells_ | std::views::drop(TOrderList::DealPrice + 1), QString());
    }
    const EOrderState state = ReadOrderState(report.State);
    if (state == EOrderState::Cancelled || state == EOrderState::PartCancelled)
        order.CancelRest(report.State);
    else if (state == EOrderState::Dealt && order.Dealt < order.Quantity)  // said of each single deal
        order.SetState(EOrderState::PartDealt, PartDealtWord);
    else if (state > std::min(order.State, EOrderState::Reported))  // a late 已报 changes nothing
        order.SetState(state, report.State);
    order.ToldAt = arrivedAt;
    std::erase_if(counted_, [arrivedAt](const TCounted& deal) {
        return deal.ArrivedAt + OrderNumberLifetime < arrivedAt;
    });
    changed_(id, more);
}

bool TOrderLedger::TakeList(ECounterType type, const QString& account, const TAnswerTable& table,
                            qint64 askedAt, qint64 answeredAt, const QDateTime& now) {
    if (table.Titles.isEmpty()) return false;
    type_ = type;
    TList& list = lists_[account];
    if (askedAt < list.AskedAt) return true;

    // The rows are applied in the order in which the orders were placed, as that decides whose deals closed
    // what.
    std::vector<TLedgerOrder> rows;
    std::multimap<std::pair<QDateTime, bool>, size_t> places;
    for (const QStringList& cells : table.Rows) {
        const TLedgerOrder row = ReadRow(type, account, ReadCells(type, table.Titles, cells));
        if (row.OrderNo.isEmpty()) continue;
        places.emplace(std::pair(MomentOf(row.Time, now), row.OpenClose != EOpenClose::Open), rows.size());
        rows.push_back(row);
    }
    bool isSure = true;
    std::vector<TLedgerId> listed(rows.size());
    for (const auto& [placed, place] : places) {
        const TLedgerOrder& row = rows[place];
        TLedgerId id = FindListed(row, askedAt, now);
        if (id == TLedgerId::None) {
            const qint64 age = row.Time.isValid() ? placed.first.msecsTo(now) : 0;
            id = Add(row, answeredAt - age, answeredAt, now);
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

    unread_.removeIf([askedAt](const auto& deal) { return deal->ArrivedAt + UncountedLifetime < askedAt; });
    return isSure && !HasUncounted(account);
}

bool TOrderLedger::HasUncounted(const QString& account) const {
    return std::any_of(unread_.keyBegin(), unread_.keyEnd(),
                       [&](const TNumber& number) { return number.first == account; });
}

qint64 TOrderLedger::UncountedAt(const QString& account, const QString& code, EBuySell closedBy) const {
    qint64 newest = 0;
    for (const auto& [number, deal] : unread_.asKeyValueRange())
        if (number.first == account && deal.Report.Code == code && deal.Report.BuySell == closedBy &&
            deal.Report.OpenClose != EOpenClose::Open)
            newest = std::max(newest, deal.ArrivedAt);
    return newest;
}

TLedgerOrder TOrderLedger::ReadRow(ECounterType type, const QString& account, const QStringList& cells) {
    const auto number = [&cells](int place) { return std::max(ReadLots(cells.value(place)).value_or(0), 0); };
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
    if (type == ECounterType::One) row.Turnover = row.Dealt * ReadPrice(cells.value(TOrderList::DealPrice));
    row.cells_ = cells;
    return row;
}

TLedgerId TOrderLedger::FindListed(const TLedgerOrder& row, qint64 askedAt, const QDateTime& now) const {
    // Newer orders are checked first: every morning's first order may be like that of the day before, to the
    // second.
    const std::vector<TLedgerId> ids = numbers_.value(NumberOf(row.Account, row.OrderNo));
    for (const TLedgerId id : std::views::reverse(ids)) {
        const TLedgerOrder& order = Get(id);
        // An order that had ended before this one was placed, or with its trading day, and that the newest
        // list lacks, is of an earlier day.
        const bool isPast = (order.HasEnded() || HasLapsed(id)) && ListedAt(row.Account) > order.LastSeenAt &&
                            MomentOf(row.Time, now) > order.LastSeenOn.addSecs(ClockError);
        const bool isNear =
            order.Time.isValid() || std::abs(order.LastSeenOn.time().secsTo(row.Time)) <= ClockError;
        const bool hasAllDeals = row.Dealt + CountedSince(id, askedAt - SlowestDeal) >= order.Dealt;
        // While the market is open, a number keeps its order. Later, time and deals have to fit, too.
        if (IsSameOrder(order, row) && !isPast &&
            ((row.Time.isValid() && isNear && hasAllDeals) || !hours_.HasClosed(row.Code, order.LastSeenOn)))
            return id;
    }
    return TLedgerId::None;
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
    const qint64 doubtedAt = order.DoubtedAt;
    if (doubtedAt < askedAt) order.DoubtedAt = TLedgerOrder::Never;

    // The row may contain the deals that were reported since the request, or lack them.
    const int before = order.Dealt, since = CountedSince(id, askedAt),
              dealt = std::clamp(before, row.Dealt, row.Dealt + since);
    if (dealt < before) {
        if (askedAt >= order.DealtAt + SlowestDeal) order.LessAt = std::min(order.LessAt, askedAt);
        if (askedAt - SecondLook < order.LessAt) return false;
    }
    order.LessAt = TLedgerOrder::Never;
    const EOrderState stateBefore = order.State;
    if (order.ToldAt < askedAt) {
        order.State = row.State;
        order.Cancelled = row.Cancelled;
        order.cells_ = row.cells_;
    }
    if (dealt != before) {
        const TNumber number = NumberOf(order.Account, order.OrderNo);
        const qint64 at = std::min({answeredAt, doubtedAt, unread_.value(number, {answeredAt}).ArrivedAt});
        unread_.remove(number);
        SetDealt(id, dealt, row.Turnover / std::max(row.Dealt, 1), at, now);
    }
    if (dealt != before || order.State != stateBefore) changed_(id, dealt - before);
    // The row's additional deals may be those that were reported since the request, or others. Only a newer
    // list can tell.
    return dealt <= before || since == 0;
}

TLedgerId TOrderLedger::Add(const TOrderIdentity& order, qint64 since, qint64 clock, const QDateTime& now) {
    if (const TLedgerId before = FindNewest(order.Account, order.OrderNo); before != TLedgerId::None) {
        At(before).OtherAt = clock;
        if (const int wrong = CountedSince(before, since); wrong > 0) {
            SetDealt(before, Get(before).Dealt - wrong, 0, clock, now);
            changed_(before, -wrong);
        }
    }
    const TLedgerId id{int(orders_.size())};
    numbers_[NumberOf(order.Account, order.OrderNo)].push_back(id);
    orders_.emplace_back();
    static_cast<TOrderIdentity&>(orders_.back()) = order;
    orders_.back().KnownAt = clock;
    return id;
}

TLedgerId TOrderLedger::FindNewest(const QString& account, const QString& orderNo) const {
    return numbers_.value(NumberOf(account, orderNo), {TLedgerId::None}).back();
}

void TOrderLedger::SetDealt(TLedgerId id, int dealt, double price, qint64 at, const QDateTime& now) {
    TLedgerOrder& order = At(id);
    const int more = dealt - order.Dealt;
    if (order.ToldQuantity > 0) price = order.ToldTurnover / order.ToldQuantity;
    if (price <= 0) price = order.Dealt > 0 ? order.Turnover / order.Dealt : order.Price;
    order.Turnover = dealt * price;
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

int TOrderLedger::CountedSince(TLedgerId id, qint64 time) const {
    int quantity = 0;
    for (const TCounted& counted : counted_)
        if (counted.Id == id && counted.ArrivedAt >= time) quantity += counted.Quantity;
    return quantity;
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

}  // namespace trading
