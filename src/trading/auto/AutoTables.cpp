#include "trading/auto/AutoTables.h"

#include <QUuid>

#include <algorithm>

#include "trading/OrderTexts.h"

namespace trading {

namespace {

constexpr int MaxArmed = 2000, MaxArmedLegs = 3000;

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

TAutoTables::TAutoTables(std::function<void(int order)> changed)
    : orders_([this, changed = std::move(changed)](int order) {
          Touch(EntryOf(order));
          changed(order);
      }) {}

void TAutoTables::Touch(int entry) {
    for (const int code : entries_[entry].Codes)
        ++codes_[code].Version;
}

int TAutoTables::Add(TAutoEntry entry) {
    const int place = int(entries_.size());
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
    item.Orders.resize(entry.Legs.size(), -1);
    item.Entry = std::move(entry);
    entries_.push_back(std::move(item));
    Touch(place);
    return place;
}

const TAutoEntry* TAutoTables::Find(const QString& link) const {
    const auto place = links_.find(link);
    return place == links_.end() ? nullptr : &entries_[*place].Entry;
}

void TAutoTables::SetBroken(int entry) {
    entries_[entry].IsBroken = true;
    Touch(entry);
}

int TAutoTables::OrderOf(int entry, int leg) const {
    const int order = entries_[entry].Orders[leg];
    return order < 0 || orders_.Get(order).State == EMachineState::NotSent ? -1 : order;
}

bool TAutoTables::IsWaiting(int entry) const {
    const TItem& item = entries_[entry];
    return item.Entry.Kind != EAutoKind::Order && OrderOf(entry, 0) < 0 && !item.IsBroken;
}

bool TAutoTables::IsWatched(int entry) const {
    const TItem& item = entries_[entry];
    return item.Entry.Kind == EAutoKind::Spread ? !item.IsBroken
                                                : item.Entry.Stop.IsStop || item.Entry.Stop.IsProfit;
}

int TAutoTables::Held(int opening) const {
    const TMachineOrder& order = orders_.Get(opening);
    if (order.Order.OpenClose != EOpenClose::Open) return 0;
    int held = order.Filled - roles_[opening].TakenOff;
    for (const int closing : roles_[opening].Closings)
        held -= orders_.Get(closing).Filled;
    return std::max(held, 0);
}

int TAutoTables::ToClose(int opening) const {
    const TMachineOrder& order = orders_.Get(opening);
    if (order.Order.OpenClose != EOpenClose::Open) return 0;
    int rest = order.Filled - roles_[opening].TakenOff;
    // What a closing order left undealt isn't ordered again: the user was told.
    for (const int closing : roles_[opening].Closings)
        if (orders_.Get(closing).State != EMachineState::NotSent) rest -= orders_.Get(closing).Order.Quantity;
    return std::max(rest, 0);
}

bool TAutoTables::IsClosing(int opening) const {
    return std::ranges::any_of(roles_[opening].Closings, [this](int closing) {
        return orders_.Get(closing).State != EMachineState::NotSent;
    });
}

int TAutoTables::StartOpening(int entry, int leg, qint64 price, const QString& priceText,
                              const QDateTime& now) {
    TItem& item = entries_[entry];
    const TAutoOrderRecord& record = item.Entry.Legs[leg];
    const TPlacedOrder order{{},        record.Account, record.TradeCode, record.BuySell, record.OpenClose,
                             priceText, record.Amount};
    int& id = item.Orders[leg];
    id = orders_.Start(order, now, id < 0 ? std::nullopt : std::optional(id));
    roles_.resize(orders_.Count());
    roles_[id] = {.Entry = entry, .Leg = leg, .Price = price};
    Touch(entry);
    return id;
}

int TAutoTables::StartClosing(int opening, qint64 price, const QString& priceText, const QDateTime& now) {
    TPlacedOrder order = orders_.Get(opening).Order;
    order.OrderNo.clear();
    order.BuySell = Opposite(order.BuySell);
    order.OpenClose = EOpenClose::Close;
    order.Price = priceText;
    order.Quantity = ToClose(opening);
    const std::vector<int>& closings = roles_[opening].Closings;
    const auto unsent = std::ranges::find_if(
        closings, [this](int closing) { return orders_.Get(closing).State == EMachineState::NotSent; });
    const bool again = unsent != closings.end();
    const int id = orders_.Start(order, now, again ? std::optional(*unsent) : std::nullopt);
    if (!again) roles_[opening].Closings.push_back(id);
    roles_.resize(orders_.Count());
    roles_[id] = {.Entry = EntryOf(opening), .Leg = LegOf(opening), .Opening = opening, .Price = price};
    Touch(EntryOf(opening));
    return id;
}

bool TAutoTables::TakeAnswer(int order, ECounterType type, const TTradeAnswer& answer, const QDateTime& now) {
    Touch(EntryOf(order));
    return orders_.TakeAnswer(order, type, answer, now);
}

int TAutoTables::TakePosition(const QString& account, const QString& tradeCode, EBuySell side, int quantity) {
    struct TPart {
        int Opening, Free;  // beyond what a closing order may just have closed
    };
    std::vector<TPart> parts;
    qint64 excess = -qint64(quantity);
    for (int id = 0; id < orders_.Count(); ++id) {
        const TPlacedOrder& order = orders_.Get(id).Order;
        if (order.Account != account || order.Code != tradeCode || order.BuySell != side) continue;
        int free = Held(id);
        for (const int closing : roles_[id].Closings)
            if (const TMachineOrder& sent = orders_.Get(closing); sent.Works() && !sent.IsMissed)
                free -= sent.Rest();
        if (free <= 0) continue;
        parts.push_back({id, free});
        excess += free;
    }
    // First those that nothing watches any more: the user was asked to close them himself.
    std::ranges::stable_partition(parts, [this](const TPart& part) { return ToClose(part.Opening) == 0; });
    int taken = 0;
    for (const TPart& part : parts) {
        if (excess <= 0) break;
        const int off = int(std::min<qint64>(excess, part.Free));
        if (ToClose(part.Opening) > 0 && IsWatched(EntryOf(part.Opening))) taken += off;
        roles_[part.Opening].TakenOff += off;
        excess -= off;
        Touch(EntryOf(part.Opening));
    }
    return taken;
}

bool TAutoTables::IsArmed(int entry, const QDateTime& now) const {
    const TItem& item = entries_[entry];
    if (IsWaiting(entry)) return !IsExpired(item.Entry, now);
    for (size_t leg = 0; leg < item.Orders.size(); ++leg) {
        const int order = OrderOf(entry, int(leg));
        if (order < 0) continue;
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
    for (int entry = 0; entry < int(entries_.size()); ++entry)
        count += entries_[entry].Entry.Kind == kind && IsArmed(entry, now);
    return count;
}

QStringList TAutoTables::DescribeArmed(const QDateTime& now) const {
    QStringList lines;
    for (int place = 0; place < int(entries_.size()); ++place) {
        if (!IsArmed(place, now)) continue;
        const TAutoEntry& entry = entries_[place].Entry;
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
        if (entry.Kind == EAutoKind::Trigger && IsWaiting(place))
            line += QStringLiteral(" 触发价%1").arg(ShortPriceText(ToUnits(entry.Trigger.TriggerPrice)));
        lines += line;
    }
    return lines;
}

QString TAutoTables::GetFullText(const TAutoEntry& entry, const QDateTime& now) const {
    int armed = 0;
    for (int place = 0; place < int(entries_.size()); ++place)
        if (entries_[place].Entry.Kind == entry.Kind && IsArmed(place, now))
            armed += int(entries_[place].Entry.Legs.size());
    const int limit = entry.Kind == EAutoKind::Spread ? MaxArmedLegs : MaxArmed;
    if (armed + int(entry.Legs.size()) <= limit) return {};
    return QStringLiteral("自动交易最多同时监控%1笔委托，没有添加。").arg(limit);
}

TAutoOrderRecord TAutoTables::MakeRow(int id) const {
    const TMachineOrder& order = orders_.Get(id);
    TAutoOrderRecord row = entries_[EntryOf(id)].Entry.Legs[LegOf(id)];
    row.BuySell = order.Order.BuySell;
    row.OpenClose = order.Order.OpenClose;
    row.Amount = order.Order.Quantity;
    row.Filled = order.Filled;
    row.Price = FromUnits(roles_[id].Price);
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
        for (int place = 0; place < int(entries_.size()); ++place) {
            const TItem& item = entries_[place];
            for (size_t leg = 0; leg < item.Orders.size() && item.Entry.Kind == kind; ++leg) {
                const int order = OrderOf(place, int(leg));
                rows.push_back(order < 0 ? item.Entry.Legs[leg] : MakeRow(order));
                rows.back().Time = item.Entry.Legs[leg].Time;
                if (order < 0 && IsExpired(item.Entry, now)) rows.back().State = EAutoState::Expired;
            }
        }
        return rows;
    }
    for (int id = 0; id < orders_.Count(); ++id) {
        if (entries_[EntryOf(id)].Entry.Kind != kind) continue;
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
        } else if (order.State == EMachineState::NotSent && OpeningOf(id) < 0)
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
        default:
            return AutoOrderStateText(int(row.State));
    }
}

}  // namespace trading
