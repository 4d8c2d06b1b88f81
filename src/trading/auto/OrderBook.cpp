#include "trading/auto/OrderBook.h"

#include <algorithm>
#include <cstdlib>

#include "trading/TradingDay.h"

namespace trading {

namespace {

/// A report may come on its own connection after the list that contains it.
constexpr qint64 SlowestReport = 500;
constexpr qint64 LongestQuery = 60000;
/// A list that lacks deals counts when it was asked for so long after the last one, and another says the same
/// so long after it.
constexpr qint64 SlowestDeal = 1000, SecondLook = 5000;
constexpr int ClockError = 300;  // seconds between this clock and the counter's
constexpr int SecondsPerDay = 86400;
constexpr int NightEnd = 3;  // hour at which no night session goes on

bool IsOpening(EOpenClose openClose) {
    return openClose == EOpenClose::Open;
}

/// None and an empty text agree with all.
bool Agree(const QString& code, EBuySell side, EOpenClose kind, const TBookOrder& order) {
    return (code.isEmpty() || order.Code.isEmpty() || code == order.Code) &&
           (side == EBuySell::None || order.BuySell == EBuySell::None || side == order.BuySell) &&
           (kind == EOpenClose::None || order.OpenClose == EOpenClose::None ||
            IsOpening(kind) == IsOpening(order.OpenClose));
}

bool IsNear(QTime one, QTime other) {
    const int apart = std::abs(one.secsTo(other));
    return std::min(apart, SecondsPerDay - apart) <= ClockError;
}

/// A list names only the time: it is the last one that has passed while there was trading. On a Monday the
/// counter may still show the Friday's orders.
QDateTime MomentOf(QTime time, const QDateTime& now) {
    QDateTime moment(now.date(), time.isValid() ? time : QTime(0, 0), Qt::UTC);
    if (moment > now.addSecs(ClockError)) moment = moment.addDays(-1);
    const auto isRest = [](const QDateTime& at) {
        return at.date().dayOfWeek() == Qt::Sunday ||
               (at.date().dayOfWeek() == Qt::Saturday && at.time().hour() >= NightEnd);
    };
    while (isRest(moment) && !isRest(now))
        moment = moment.addDays(-1);
    return moment;
}

TBookOrder ReadRow(ECounterType type, const QString& account, const QStringList& cells,
                   const QDateTime& now) {
    using TCells = TOrderList;
    const auto number = [&](int place) { return std::max(cells.value(place).toInt(), 0); };
    const bool hasNumbers = type == ECounterType::One;
    TBookOrder row;
    row.Account = account;
    row.OrderNo = cells.value(TCells::OrderNo);
    row.Code = cells.value(TCells::Code);
    row.BuySell = hasNumbers ? EBuySell(number(TCells::BuySell)) : ParseBuySell(cells.value(TCells::BuySell));
    row.OpenClose =
        hasNumbers ? EOpenClose(number(TCells::OpenClose)) : ParseOpenClose(cells.value(TCells::OpenClose));
    row.Quantity = number(TCells::Quantity);
    row.Price = cells.value(TCells::Price).toDouble();
    row.Dealt = std::min(number(TCells::Dealt), row.Quantity);
    row.Cancelled = number(TCells::Cancelled);
    const QString state = cells.value(TCells::State);
    row.State = ReadOrderState(hasNumbers ? EntrustStateText(state) : state);
    if (hasNumbers) row.Turnover = row.Dealt * cells.value(TCells::DealPrice).toDouble();
    row.Time = QTime::fromString(cells.value(TCells::Time), QStringLiteral("hh:mm:ss"));
    row.Day = TradingDay(MomentOf(row.Time, now));
    return row;
}

}  // namespace

bool IsAlike(const TPlacedOrder& order, const TBookOrder& other) {
    return order.Account == other.Account && Agree(order.Code, order.BuySell, order.OpenClose, other) &&
           (order.Quantity == 0 || other.Quantity == 0 || order.Quantity == other.Quantity);
}

TBookId TOrderBook::Add(TBookOrder order) {
    const TBookId id{int(orders_.size())};
    numbers_[{order.Account, order.OrderNo}].push_back(id);
    orders_.push_back(std::move(order));
    return id;
}

TBookId TOrderBook::FindNewest(const QString& orderNo, int account) const {
    TBookId newest = TBookId::None;
    for (int place = 0; place < accounts_.size(); ++place)
        if (const auto known = numbers_.constFind({accounts_[place], orderNo});
            (account < 0 || account == place) && known != numbers_.cend() && !known->empty())
            newest = std::max(newest, known->back());
    return newest;
}

void TOrderBook::Doubt(qint64 now) {
    doubtedAt_ = now;
}

int TOrderBook::CountedSince(TBookId id, qint64 time) const {
    int quantity = 0;
    for (const TCounted& counted : counted_)
        if (counted.Id == id && counted.ArrivedAt >= time) quantity += counted.Quantity;
    return quantity;
}

void TOrderBook::SetDealt(TBookId id, int dealt, double price, bool isAverage, qint64 at,
                          const QDateTime& now) {
    TBookOrder& order = At(id);
    const int more = dealt - order.Dealt;
    if (price <= 0) price = order.Price;
    order.Turnover = isAverage && price > 0 ? dealt * price : std::max(order.Turnover + more * price, 0.0);
    if (order.Dealt == 0 && dealt > 0) {
        order.FirstPrice = order.Turnover / dealt;
        order.FirstDealAt = now;
    }
    order.Dealt = dealt;
    if (more <= 0) return;
    order.DealtAt = at;
    qint64& newest = dealtAt_[order.Account];
    newest = std::max(newest, at);
}

bool TOrderBook::TakeReport(const TOrderReport& report, qint64 arrivedAt, const QDateTime& now) {
    if (report.OrderNo.isEmpty()) return true;
    const int place = FindAccount(accounts_, report.Account);
    if (place == -1 && !report.Account.isEmpty()) return true;
    TBookId id = FindNewest(report.OrderNo, place);
    if (id != TBookId::None) {
        const TBookOrder& order = Get(id);
        if (order.Day != TradingDay(now) || !Agree(report.Code, report.BuySell, report.OpenClose, order))
            id = TBookId::None;
    }
    const QString account = place >= 0 ? accounts_[place] : id == TBookId::None ? QString() : Get(id).Account;
    if (account.isEmpty() || ListedAt(account) < doubtedAt_) return false;
    if (id == TBookId::None)
        id = Add({.Account = account,
                  .OrderNo = report.OrderNo,
                  .Code = report.Code,
                  .BuySell = report.BuySell,
                  .OpenClose = report.OpenClose,
                  .Day = TradingDay(now),
                  .Time = now.time(),
                  .KnownAt = arrivedAt});

    TBookOrder& order = At(id);
    if (arrivedAt < order.AskedAt) return true;  // the list has it
    const EOrderState told = ReadOrderState(report.State);
    const int before = order.Dealt;
    const auto limit = [&order](int dealt) {
        return order.Quantity > 0 ? std::min(dealt, order.Quantity) : dealt;
    };
    const double price = report.DealPrice.toDouble();
    bool isSure = true;
    if (report.IsOneDeal && report.Dealt.value_or(0) > 0) {
        if (order.Quantity > 0 && before >= order.Quantity) return true;
        if (order.HasEnded() || reported_.contains({id, *report.Dealt, report.DealPrice}) ||
            (order.AnsweredAt > 0 && arrivedAt <= order.AnsweredAt + SlowestReport))
            return false;
        reported_.insert({id, *report.Dealt, report.DealPrice});
        SetDealt(id, limit(before + *report.Dealt), price, false, arrivedAt, now);
        order.State = order.Dealt == order.Quantity ? EOrderState::Dealt : EOrderState::PartDealt;
    } else {
        if (!report.IsOneDeal && report.Dealt && !order.HasEnded()) {
            // A last report that doesn't name the whole quantity tells of its own deal only.
            const bool isOwn =
                told == EOrderState::Dealt && order.Quantity > 0 && *report.Dealt != order.Quantity;
            const int dealt = limit(isOwn ? before + *report.Dealt : std::max(before, *report.Dealt));
            if (dealt != before) SetDealt(id, dealt, price, dealt == *report.Dealt, arrivedAt, now);
            // Dealt with a rest: an earlier report is missing.
            isSure = told != EOrderState::Dealt || order.Dealt == order.Quantity;
        }
        const bool isOlder = told <= EOrderState::Reported && order.State > told;
        if (told != EOrderState::Unknown && !isOlder && !order.HasEnded()) order.State = told;
        if ((told == EOrderState::Cancelled || told == EOrderState::PartCancelled) && order.Quantity > 0)
            order.Cancelled = order.Quantity - order.Dealt;
    }
    order.ToldAt = arrivedAt;
    while (!counted_.empty() && counted_.front().ArrivedAt + LongestQuery < arrivedAt)
        counted_.pop_front();
    const int more = order.Dealt - before;
    if (more > 0) counted_.push_back({id, more, arrivedAt});
    changed_(id, more);
    return isSure;
}

TBookId TOrderBook::FindListed(const TBookOrder& row) {
    std::vector<TBookId>& ids = numbers_[{row.Account, row.OrderNo}];
    if (ids.empty()) return TBookId::None;
    const auto agrees = [&](const TBookOrder& order) {
        return order.Account == row.Account && Agree(row.Code, row.BuySell, row.OpenClose, order) &&
               (order.Quantity == 0 || order.Quantity == row.Quantity);
    };
    const auto isSame = [&](TBookId id) {
        const TBookOrder& order = Get(id);
        return agrees(order) && order.IsListed && order.Time == row.Time;
    };
    const TBookId newest = ids.back();
    const TBookOrder& last = Get(newest);
    // Of whatever day: in the morning a time of yesterday may read as one of today.
    const auto known = std::ranges::find_if(
        ids.rbegin(), ids.rend(), [&](TBookId id) { return isSame(id) && Get(id).Price == row.Price; });
    if (known == ids.rend()) {
        const bool isNear = !last.Time.isValid() || IsNear(last.Time, row.Time);
        const bool isIt = last.IsListed ? isSame(newest) : agrees(last) && (isNear || !last.IsClaimed);
        return isIt && last.Day == row.Day ? newest : TBookId::None;
    }
    const TBookId found = *known;
    if (last.IsListed || last.IsClaimed || Get(found).HasEnded()) return found;
    // What a report seemed to begin was an order of an earlier day, which lives on.
    ids.pop_back();
    const int dealt = last.Dealt;
    At(newest).Dealt = 0;
    changed_(newest, -dealt);
    return found;
}

bool TOrderBook::TakeRow(TBookId id, const TBookOrder& row, qint64 askedAt, qint64 answeredAt,
                         const QDateTime& now) {
    TBookOrder& order = At(id);
    order.Code = row.Code;
    order.BuySell = row.BuySell;
    order.OpenClose = row.OpenClose;
    order.Quantity = row.Quantity;
    order.Price = row.Price;
    order.Time = row.Time;
    order.IsListed = true;
    order.AskedAt = askedAt;
    order.AnsweredAt = answeredAt;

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
    if (dealt != before)
        SetDealt(id, dealt, row.Turnover > 0 ? row.Turnover / row.Dealt : 0, row.Turnover > 0, answeredAt,
                 now);
    if (order.ToldAt < askedAt && !isOld) {
        order.State = row.State;
        order.Cancelled = row.Cancelled;
    }
    if (dealt != before || order.State != stateBefore) changed_(id, dealt - before);
    return isSure;
}

bool TOrderBook::TakeList(ECounterType type, const QString& account, const TAnswerTable& table,
                          qint64 askedAt, qint64 answeredAt, const QDateTime& now) {
    if (table.Titles.isEmpty()) return false;
    TListed& listed = listed_[account];
    if (askedAt < listed.Newest) return true;
    listed = {listed.First == 0 ? askedAt : listed.First, askedAt};

    // What they did counts in the order in which they were placed.
    std::vector<TBookOrder> rows;
    for (const QStringList& cells : table.Rows)
        if (TBookOrder row = ReadRow(type, account, cells, now); !row.OrderNo.isEmpty())
            rows.push_back(std::move(row));
    std::ranges::stable_sort(rows, {}, [&now](const TBookOrder& row) {
        return std::pair(MomentOf(row.Time, now), !IsOpening(row.OpenClose));
    });
    bool isSure = true;
    for (const TBookOrder& row : rows) {
        TBookId id = FindListed(row);
        if (id == TBookId::None)
            id = Add({.Account = account, .OrderNo = row.OrderNo, .Day = row.Day, .KnownAt = answeredAt});
        isSure &= TakeRow(id, row, askedAt, answeredAt, now);
    }
    return isSure;
}

TBookId TOrderBook::Claim(const TPlacedOrder& placed, qint64 since, qint64 clock, const QDateTime& now) {
    const std::vector<TBookId>& ids = numbers_[{placed.Account, placed.OrderNo}];
    TBookId id = ids.empty() ? TBookId::None : ids.back();
    if (id == TBookId::None || Get(id).KnownAt < since || !IsAlike(placed, Get(id)) ||
        (since > 0 && Get(id).Day != TradingDay(now)))
        id = Add({.Account = placed.Account,
                  .OrderNo = placed.OrderNo,
                  .State = EOrderState::Reported,
                  .Day = TradingDay(now),
                  .Time = since > 0 ? now.time() : QTime(),
                  .KnownAt = clock});
    TBookOrder& order = At(id);
    order.Code = placed.Code;
    order.BuySell = placed.BuySell;
    order.OpenClose = placed.OpenClose;
    if (placed.Quantity > 0) order.Quantity = placed.Quantity;
    if (order.Price == 0) order.Price = placed.Price.toDouble();
    order.IsClaimed = true;
    return id;
}

}  // namespace trading
