#include "trading/auto/AutoTables.h"

#include <QUuid>

#include <algorithm>
#include <numeric>
#include <utility>

#include "trading/OrderTexts.h"

namespace trading {

namespace {

constexpr int MaxArmed = 2000, MaxArmedLegs = 3000;
constexpr qint64 DealPatience = 5000;  // most closing orders deal at once, and bind nothing

EAutoState StateOf(const TMachineOrder& order) {
    switch (order.State) {
        case EMachineState::Sending:
            return EAutoState::Sending;
        case EMachineState::NotSent:
            return EAutoState::Queued;
        case EMachineState::Nameless:
            return order.IsAnswered ? EAutoState::Sending : EAutoState::Unknown;
        case EMachineState::Cancelled:
            return EAutoState::Cancelled;
        case EMachineState::Refused:
            return EAutoState::Refused;
        default:
            return EAutoState::Placed;
    }
}

bool IsExpired(const TAutoEntry& entry, const QDateTime& now) {
    return entry.Kind == EAutoKind::Trigger && entry.Trigger.HasExpiry && now > entry.Trigger.Expiry;
}

QString DescribeLevels(const TAutoStopRecord& stop) {
    QString text;
    if (stop.IsStop) text += QStringLiteral(" 止损%1").arg(ShortPriceText(ToUnits(stop.StopLevel())));
    if (stop.IsProfit) text += QStringLiteral(" 获利%1").arg(ShortPriceText(ToUnits(stop.ProfitLevel())));
    return text;
}

}  // namespace

TAutoTables::TAutoTables(TOrderBook& book, std::function<void(TOrderId order)> changed)
    : book_(book), orders_(book, [this, changed = std::move(changed)](TOrderId order) {
          Settle(order);
          Touch(EntryOf(order));
          changed(order);
      }) {}

void TAutoTables::Touch(TEntryId entry) {
    for (const int code : LegCodes(entry))
        ++codes_[code].Version;
}

TEntryId TAutoTables::Add(TAutoEntry entry) {
    const TEntryId place{Count()};
    entry.Link = QUuid::createUuid().toString();
    links_[entry.Link] = place;
    TItem item;
    for (TAutoOrderRecord& leg : entry.Legs) {
        leg.Link = entry.Link;
        if (!codeNumbers_.contains(leg.QuoteCode)) {
            codeNumbers_[leg.QuoteCode] = int(codes_.size());
            codes_.push_back({leg.QuoteCode, {}});
        }
        const int code = codeNumbers_[leg.QuoteCode];
        if (codes_[code].Entries.empty() || codes_[code].Entries.back() != place)
            codes_[code].Entries.push_back(place);
        item.Codes.push_back(code);
    }
    item.Orders.resize(entry.Legs.size(), TOrderId::None);
    item.Entry = std::move(entry);
    entries_.push_back(std::move(item));
    Touch(place);
    return place;
}

const TAutoEntry* TAutoTables::Find(const QString& link) const {
    const auto place = links_.find(link);
    return place == links_.end() ? nullptr : &Entry(*place);
}

void TAutoTables::SetBroken(TEntryId entry) {
    TItem& item = entries_[size_t(entry)];
    if (std::exchange(item.IsBroken, true)) return;
    for (const TOrderId order : item.Orders)
        if (order != TOrderId::None) RoleOf(order).Position->Log.Add({ECover::Unwatched, order});
    Touch(entry);
}

TOrderId TAutoTables::OrderOf(TEntryId entry, int leg) const {
    const TOrderId order = At(entry).Orders[size_t(leg)];
    return order == TOrderId::None || orders_.Get(order).State == EMachineState::NotSent ? TOrderId::None
                                                                                         : order;
}

bool TAutoTables::IsWaiting(TEntryId entry) const {
    const TItem& item = At(entry);
    return item.Entry.Kind != EAutoKind::Order && OrderOf(entry, 0) == TOrderId::None && !item.IsBroken;
}

bool TAutoTables::IsWatched(TEntryId entry) const {
    const TItem& item = At(entry);
    return item.Entry.Kind == EAutoKind::Spread ? !item.IsBroken
                                                : item.Entry.Stop.IsStop || item.Entry.Stop.IsProfit;
}

TAutoTables::TPosition& TAutoTables::PositionOf(const QString& account, const QString& code, EBuySell side) {
    const auto lotOf = [this](TBookId known) {
        const TOrderId order = orders_.OwnerOf(known);
        if (order == TOrderId::None) return order;
        // What the user has the machine close is no lot's.
        return orders_.Get(order).Order.OpenClose == EOpenClose::Open ? order : OpeningOf(order);
    };
    return positions_.try_emplace({account, code, side}, TPositionLog(lotOf)).first->second;
}

TCoverLot TAutoTables::LotOf(TOrderId opening) const {
    const TRole& role = RoleOf(opening);
    if (orders_.Get(opening).Order.OpenClose != EOpenClose::Open) return {};
    const std::map<TOrderId, TCoverLot>& lots = role.Position->Log.Cover().Lots;
    const auto known = lots.find(opening);
    TCoverLot lot = known == lots.end() ? TCoverLot() : known->second;
    for (const TOrderId closing : role.Closings)
        if (const TMachineOrder& order = orders_.Get(closing); order.State == EMachineState::Sending) {
            const int sending = std::min(lot.Watched, order.Order.Quantity);
            lot.Watched -= sending;
            lot.Closing += sending;
        }
    return lot;
}

bool TAutoTables::IsClosing(TOrderId opening) const {
    return std::ranges::any_of(RoleOf(opening).Closings, [this](TOrderId closing) {
        return orders_.Get(closing).State != EMachineState::NotSent;
    });
}

TOrderId TAutoTables::StartOpening(TEntryId entry, int leg, qint64 price, const QString& priceText,
                                   qint64 clock, const QDateTime& now) {
    TItem& item = entries_[size_t(entry)];
    const TAutoOrderRecord& record = item.Entry.Legs[size_t(leg)];
    const TPlacedOrder order{{},        record.Account, record.TradeCode, record.BuySell, record.OpenClose,
                             priceText, record.Amount};
    TOrderId& id = item.Orders[size_t(leg)];
    id = orders_.Start(order, clock, now, id);
    roles_.resize(size_t(orders_.Count()));
    const bool opens = record.OpenClose == EOpenClose::Open;
    TPosition& position =
        PositionOf(record.Account, record.TradeCode, opens ? record.BuySell : Opposite(record.BuySell));
    RoleOf(id) = {.Entry = entry, .Leg = leg, .Position = &position, .Price = price};
    if (opens) {
        position.Code = item.Codes[size_t(leg)];
        position.Log.Add({ECover::Armed, id, record.Amount});
        if (!IsWatched(entry)) position.Log.Add({ECover::Unwatched, id});
    }
    Touch(entry);
    return id;
}

TOrderId TAutoTables::StartClosing(TOrderId opening, qint64 price, const QString& priceText, qint64 clock,
                                   const QDateTime& now) {
    TPlacedOrder order = orders_.Get(opening).Order;
    order.OrderNo.clear();
    order.BuySell = Opposite(order.BuySell);
    order.OpenClose = EOpenClose::Close;
    order.Price = priceText;
    order.Quantity = ToClose(opening);
    const std::vector<TOrderId>& closings = RoleOf(opening).Closings;
    const auto unsent = std::ranges::find_if(
        closings, [this](TOrderId closing) { return orders_.Get(closing).State == EMachineState::NotSent; });
    const bool again = unsent != closings.end();
    const TOrderId id = orders_.Start(order, clock, now, again ? *unsent : TOrderId::None);
    if (!again) RoleOf(opening).Closings.push_back(id);
    roles_.resize(size_t(orders_.Count()));
    TPosition* const position = RoleOf(opening).Position;
    RoleOf(id) = {.Entry = EntryOf(opening),
                  .Leg = LegOf(opening),
                  .Opening = opening,
                  .Position = position,
                  .Price = price};
    Touch(EntryOf(opening));
    return id;
}

bool TAutoTables::TakeAnswer(TOrderId order, const TTradeAnswer& answer, qint64 clock, const QDateTime& now) {
    const bool isNamed = orders_.TakeAnswer(order, answer, clock, now);
    Settle(order);
    Touch(EntryOf(order));
    return isNamed;
}

void TAutoTables::Settle(TOrderId id) {
    const TMachineOrder& order = orders_.Get(id);
    TRole& role = RoleOf(id);
    if (std::exchange(role.Known, order.Known) != order.Known) role.Position->Log.Refold();
    if (role.Opening == TOrderId::None || order.State <= EMachineState::NotSent) return;
    if (!std::exchange(role.IsSent, true))
        role.Position->Log.Add({ECover::Sent, role.Opening, order.Order.Quantity});
    if ((!order.Works() || order.IsMissed) && !std::exchange(role.HasEnded, true) && order.Rest() > 0)
        role.Position->Log.Add({ECover::Ended, role.Opening, order.Rest()});
}

void TAutoTables::TakeDeal(TBookId known, int dealt) {
    const TBookOrder& order = book_.Get(known);
    if (dealt != 0) {
        const bool opens = order.OpenClose == EOpenClose::Open;
        TPosition& position =
            PositionOf(order.Account, order.Code, opens ? order.BuySell : Opposite(order.BuySell));
        position.Log.AddDeal(known, opens, dealt);
        position.DealtOn = order.LastDealAt;
        if (position.Code >= 0) ++codes_[size_t(position.Code)].Version;
    }
    orders_.Follow(known);
}

bool TAutoTables::TakePositions(const QString& account, const THoldings& holdings, qint64 askedAt,
                                const QDateTime& now) {
    for (const auto& [what, quantity] : holdings)
        PositionOf(account, what.first, what.second);
    bool isSure = true;
    for (auto& [key, position] : positions_) {
        const auto& [owner, code, side] = key;
        if (owner != account) continue;
        if (position.DealtOn.isValid() && position.DealtOn.date() < now.date() &&
            book_.Hours().HasClosed(code, position.DealtOn))
            position.Log.Settle();
        const auto held = holdings.find({code, side});
        isSure &= position.Log.Compare(held == holdings.end() ? 0 : held->second, askedAt);
        if (position.Code >= 0) ++codes_[size_t(position.Code)].Version;
    }
    return isSure;
}

std::map<TAutoTables::TPositionKey, int> TAutoTables::GetClosedByOthers(qint64 clock) const {
    std::map<TPositionKey, int> closed;
    for (const TBookId id : book_.GetListed()) {
        const TBookOrder& order = book_.Get(id);
        const TOrderId owner = orders_.OwnerOf(id);
        if (order.OpenClose != EOpenClose::Open && !order.HasEnded() &&
            clock >= order.KnownAt + DealPatience &&
            (owner == TOrderId::None || OpeningOf(owner) == TOrderId::None))
            closed[{order.Account, order.Code, Opposite(order.BuySell)}] += order.Quantity - order.Dealt;
    }
    return closed;
}

std::vector<TCoverNews> TAutoTables::TakeNews(qint64 clock) {
    std::vector<TCoverNews> news;
    std::map<TPositionKey, int> closedByOthers = GetClosedByOthers(clock);
    const std::set<std::pair<QString, QString>> naming = orders_.GetNaming();
    for (auto& [key, position] : positions_) {
        const auto& [account, code, side] = key;
        if (naming.contains({account, code})) continue;  // what seems another's deal may be the machine's
        const TCover& cover = position.Log.Cover();
        const int byDeals = cover.TakenByDeals - std::exchange(position.ToldByDeals, cover.TakenByDeals);
        const int taken = cover.TakenByLists - TakenOfSpreads(cover);
        const int byLists = taken - std::exchange(position.ToldByLists, taken);
        const int watched =
            std::accumulate(cover.Lots.begin(), cover.Lots.end(), 0,
                            [](int sum, const auto& lot) { return sum + lot.second.Watched; });
        const int isBehind = watched > 0 && cover.Closing() == 0 ? std::max(position.Log.Behind(), 0) : 0;
        const int behind = std::exchange(position.ToldBehind, isBehind) == isBehind ? 0 : isBehind;
        const int bound =
            std::clamp(closedByOthers[key] - (cover.Total() - cover.Closing() - watched), 0, watched);
        const bool isBoundNews = std::exchange(position.ToldBound, bound) != bound;
        if (byDeals == 0 && byLists == 0 && behind == 0 && !isBoundNews) continue;
        news.push_back({account, code, side, byDeals, byLists, behind,
                        isBoundNews ? std::optional(bound) : std::nullopt});
    }
    return news;
}

int TAutoTables::TakenOfSpreads(const TCover& cover) const {
    int taken = 0;
    for (const auto& [opening, lot] : cover.Lots)
        if (Entry(EntryOf(opening)).Kind == EAutoKind::Spread) taken += lot.TakenByLists;
    return taken;
}

std::vector<TSpreadLeg> TAutoTables::GetLegs(TEntryId spread) const {
    const TItem& item = At(spread);
    std::vector<TSpreadLeg> legs;
    for (size_t place = 0; place < item.Orders.size(); ++place) {
        TSpreadLeg leg{.Amount = item.Entry.Legs[place].Amount};
        const TOrderId opening = OrderOf(spread, int(place));
        if (opening == TOrderId::None) {
            leg.MayOpen = place > 0 && legs[0].IsSent && IsWatched(spread);
            legs.push_back(leg);
            continue;
        }
        const auto isUnsure = [this](TOrderId id) { return orders_.Get(id).IsUnnamed(); };
        const TCoverLot lot = LotOf(opening);
        leg.IsSent = true;
        // One that no list has and whose number never came can't be followed any more.
        const TMachineOrder& order = orders_.Get(opening);
        leg.MayOpen = order.Works() && (order.State != EMachineState::Nameless || !order.IsMissed);
        leg.Opened = order.Filled;
        leg.Held = lot.Held() + lot.Missing;
        leg.Missing = lot.Missing;
        leg.IsClosing = IsClosing(opening);
        leg.IsUnsure = isUnsure(opening) || std::ranges::any_of(ClosingsOf(opening), isUnsure);
        legs.push_back(leg);
    }
    return legs;
}

bool TAutoTables::IsMissing() const {
    return std::ranges::any_of(positions_, [](const auto& position) {
        return position.second.Code >= 0 && position.second.Log.Cover().Missing > 0;
    });
}

bool TAutoTables::IsClosed(TOrderId opening) const {
    return Held(opening) == 0 && !orders_.Get(opening).Works() &&
           RoleOf(opening).Position->Log.Cover().Missing == 0;
}

bool TAutoTables::IsArmed(TEntryId entry, const QDateTime& now) const {
    const TItem& item = At(entry);
    if (IsWaiting(entry)) return !IsExpired(item.Entry, now);
    for (size_t leg = 0; leg < item.Orders.size(); ++leg) {
        const TOrderId order = OrderOf(entry, int(leg));
        if (order == TOrderId::None) continue;
        const TMachineOrder& sent = orders_.Get(order);
        if (sent.State == EMachineState::Sending) return true;
        if (IsWatched(entry) && sent.Order.OpenClose == EOpenClose::Open &&
            ((sent.Works() && !sent.IsMissed) || ToClose(order) > 0))
            return true;
    }
    return false;
}

int TAutoTables::CountArmed(EAutoKind kind, const QDateTime& now) const {
    int count = 0;
    for (int place = 0; place < Count(); ++place)
        count += entries_[size_t(place)].Entry.Kind == kind && IsArmed(TEntryId(place), now);
    return count;
}

QStringList TAutoTables::DescribeArmed(const QDateTime& now) const {
    QStringList lines;
    for (int place = 0; place < Count(); ++place) {
        if (!IsArmed(TEntryId(place), now)) continue;
        const TAutoEntry& entry = Entry(TEntryId(place));
        QStringList legs;
        for (const TAutoOrderRecord& leg : entry.Legs)
            legs += QStringLiteral("%1 %2 %3%4 %5手")
                        .arg(leg.Account, leg.TradeCode, BuySellText(leg.BuySell),
                             OpenCloseText(leg.OpenClose), QString::number(leg.Amount));
        QString line = legs.join(QStringLiteral(" / "));
        if (entry.Kind == EAutoKind::Spread)
            line += QStringLiteral(" 开仓价差%1 平仓价差%2")
                        .arg(ShortPriceText(ToUnits(entry.Spread.Open())),
                             ShortPriceText(ToUnits(entry.Spread.Close())));
        else
            line += DescribeLevels(entry.Stop);
        if (entry.Kind == EAutoKind::Trigger && IsWaiting(TEntryId(place)))
            line += QStringLiteral(" 触发价%1").arg(ShortPriceText(ToUnits(entry.Trigger.TriggerPrice)));
        lines += line;
    }
    return lines;
}

QString TAutoTables::GetFullText(const TAutoEntry& entry, const QDateTime& now) const {
    int armed = 0;
    for (int place = 0; place < Count(); ++place)
        if (const TAutoEntry& other = Entry(TEntryId(place));
            other.Kind == entry.Kind && IsArmed(TEntryId(place), now))
            armed += int(other.Legs.size());
    const int limit = entry.Kind == EAutoKind::Spread ? MaxArmedLegs : MaxArmed;
    if (armed + int(entry.Legs.size()) <= limit) return {};
    return QStringLiteral("自动交易最多同时监控%1笔委托，没有添加。").arg(limit);
}

TAutoOrderRecord TAutoTables::MakeRow(TOrderId id) const {
    const TMachineOrder& order = orders_.Get(id);
    TAutoOrderRecord row = Entry(EntryOf(id)).Legs[size_t(LegOf(id))];
    row.BuySell = order.Order.BuySell;
    row.OpenClose = order.Order.OpenClose;
    row.Amount = order.Order.Quantity;
    row.Filled = order.Filled;
    row.Price = FromUnits(RoleOf(id).Price);
    row.Turnover = order.Turnover;
    row.State = StateOf(order);
    row.OrderNo = order.Order.OrderNo;
    row.Time = order.SentAt;
    return row;
}

std::vector<TAutoOrderRecord> TAutoTables::GetRows(EAutoKind kind, EAutoTable table,
                                                   const QDateTime& now) const {
    std::vector<TAutoOrderRecord> rows;
    if (table == EAutoTable::Queued) {
        for (int place = 0; place < Count(); ++place) {
            const TItem& item = entries_[size_t(place)];
            for (size_t leg = 0; leg < item.Orders.size() && item.Entry.Kind == kind; ++leg) {
                const TOrderId order = OrderOf(TEntryId(place), int(leg));
                const bool isUnsent = order == TOrderId::None;
                rows.push_back(isUnsent ? item.Entry.Legs[leg] : MakeRow(order));
                rows.back().Time = item.Entry.Legs[leg].Time;
                if (isUnsent && kind == EAutoKind::Trigger && item.IsBroken)
                    rows.back().State = EAutoState::Passed;
                else if (isUnsent && IsExpired(item.Entry, now))
                    rows.back().State = EAutoState::Expired;
                else if (!isUnsent && rows.back().Filled > 0 && rows.back().OpenClose == EOpenClose::Open &&
                         IsClosed(order))
                    rows.back().State = EAutoState::Closed;  // its stop is set no more
            }
        }
        return rows;
    }
    for (int place = 0; place < orders_.Count(); ++place) {
        const TOrderId id{place};
        if (Entry(EntryOf(id)).Kind != kind) continue;
        const TMachineOrder& order = orders_.Get(id);
        TAutoOrderRecord row = MakeRow(id);
        if (table != EAutoTable::Sent) {
            const bool isHeld = table == EAutoTable::Held;
            const int quantity = isHeld                                      ? Held(id)
                                 : order.Order.OpenClose == EOpenClose::Open ? 0
                                                                             : order.Filled;
            if (quantity == 0) continue;
            row.Turnover = row.AveragePrice() * quantity;
            row.Filled = quantity;
            row.Price = order.FirstPrice;
            row.Time = order.FirstDealAt;
            row.State = isHeld ? EAutoState::Held : EAutoState::Closed;
            const bool isClosable = kind != EAutoKind::Spread || ReadSpread(GetLegs(EntryOf(id))).IsClosable;
            if (isHeld && isClosable) row.Watched = ToClose(id);
        } else if (order.State == EMachineState::NotSent && OpeningOf(id) == TOrderId::None)
            continue;
        rows.push_back(std::move(row));
    }
    return rows;
}

QString GetStateText(const TAutoOrderRecord& row) {
    switch (row.State) {
        case EAutoState::Queued:
            return QStringLiteral("未发出");
        case EAutoState::Sending:
            return QStringLiteral("正报");
        case EAutoState::Placed:
            return row.Filled == 0           ? QStringLiteral("已报")
                   : row.Filled < row.Amount ? QStringLiteral("部成")
                                             : QStringLiteral("已成");
        case EAutoState::Refused:
            return QStringLiteral("废单");
        case EAutoState::Unknown:
            return QStringLiteral("不明");
        case EAutoState::Cancelled:
            return row.Filled > 0 ? QStringLiteral("部撤") : QStringLiteral("已撤");
        case EAutoState::Expired:
            return QStringLiteral("已过期");
        case EAutoState::Passed:
            return QStringLiteral("已失效");
        default:
            return AutoOrderStateText(int(row.State));
    }
}

}  // namespace trading
