#include "trading/auto/AutoTables.h"

#include <QUuid>

#include <algorithm>
#include <utility>

#include "trading/OrderTexts.h"

namespace trading {

namespace {

constexpr int MaxArmed = 2000, MaxArmedLegs = 3000;

EAutoState StateOf(const TTrackedOrder& order) {
    switch (order.State) {
        case ETrackedState::Sending:
            return EAutoState::Sending;
        case ETrackedState::NotSent:
            return EAutoState::Queued;
        case ETrackedState::NumberUnknown:
            return order.IsAnswered ? EAutoState::Sending : EAutoState::Unknown;
        case ETrackedState::Cancelled:
            return EAutoState::Cancelled;
        case ETrackedState::Refused:
            return EAutoState::Refused;
        default:
            return order.IsMissed ? EAutoState::Unknown : EAutoState::Placed;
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

/// The position that a closing order with this data would close.
TAutoTables::TPositionKey KeyToClose(const TAutoOrderRecord& leg) {
    return {leg.Account, leg.TradeCode, Opposite(leg.BuySell)};
}

/// What the trigger waits for. One of the kind 自动 orders at any price.
QString DescribeTrigger(const TTriggerRecord& trigger) {
    if (trigger.Kind != ETriggerKind::Auto)
        return QStringLiteral(" 触发价%1").arg(ShortPriceText(ToUnits(trigger.TriggerPrice)));
    return trigger.HasStart ? QStringLiteral(" 触发时间%1")
                                  .arg(trigger.Start.toString(QStringLiteral("yyyy-MM-dd HH:mm:ss")))
                            : QString();
}

}  // namespace

TAutoTables::TAutoTables(TOrderLedger& ledger, std::function<void(TOrderId order)> changed)
    : ledger_(ledger),
      orders_(ledger,
              [this, changed = std::move(changed)](TOrderId order) {
                  Settle(order);
                  Touch(EntryOf(order));
                  changed(order);
              }),
      ordersByHand_(ledger) {}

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
        const int code =
            int(std::ranges::find(codes_, leg.TradeCode, &TCodeItems::TradeCode) - codes_.begin());
        if (code == int(codes_.size())) {
            codeNumbers_[leg.QuoteCode] = code;
            codes_.push_back({leg.QuoteCode, leg.TradeCode, {}});
        }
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

void TAutoTables::FindCodes(const std::function<datacenter::TQuoteCode(const QString& tradeCode)>& find) {
    codeNumbers_.clear();
    for (TCodeItems& items : codes_) {
        items.Code = find(items.TradeCode);
        if (!items.Code.IsEmpty()) codeNumbers_[items.Code] = int(&items - codes_.data());
    }
    for (TItem& item : entries_)
        for (size_t leg = 0; leg < item.Codes.size(); ++leg)
            item.Entry.Legs[leg].QuoteCode = codes_[size_t(item.Codes[leg])].Code;
}

const TAutoEntry* TAutoTables::Find(const QString& link) const {
    const auto place = links_.find(link);
    return place == links_.end() ? nullptr : &Entry(*place);
}

void TAutoTables::SetBroken(TEntryId entry) {
    TItem& item = entries_[size_t(entry)];
    if (std::exchange(item.IsBroken, true)) return;
    for (const TOrderId order : item.Orders)
        if (order != TOrderId::None) RoleOf(order).Position->Log.Add({EPositionEvent::Unwatched, order});
    Touch(entry);
}

void TAutoTables::SetTold(TEntryId spread, const std::vector<int>& lots, qint64 clock) {
    for (size_t leg = 0; leg < lots.size(); ++leg)
        if (const TOrderId order = OrderOf(spread, int(leg)); order != TOrderId::None)
            RoleOf(order).Position->Log.Add({EPositionEvent::Told, order, lots[leg]}, clock);
}

TOrderId TAutoTables::OrderOf(TEntryId entry, int leg) const {
    const TOrderId order = At(entry).Orders[size_t(leg)];
    return order == TOrderId::None || orders_.Get(order).State == ETrackedState::NotSent ? TOrderId::None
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
    const auto lotOf = [this](TLedgerId known) {
        const TOrderId order = orders_.OwnerOf(known);
        if (order == TOrderId::None) return order;
        // A closing order that the user has armed himself belongs to no opening order.
        return orders_.Get(order).Order.OpenClose == EOpenClose::Open ? order : OpeningOf(order);
    };
    return positions_.try_emplace({account, code, side}, TPositionLog(lotOf, listed_.contains(account)))
        .first->second;
}

TPositionLot TAutoTables::LotOf(TOrderId opening) const {
    const TRole& role = RoleOf(opening);
    if (orders_.Get(opening).Order.OpenClose != EOpenClose::Open) return {};
    const std::map<TOrderId, TPositionLot>& lots = role.Position->Log.GetPositionLots().Lots;
    const auto known = lots.find(opening);
    TPositionLot lot = known == lots.end() ? TPositionLot() : known->second;
    for (const TOrderId closing : role.Closings)
        if (const TTrackedOrder& order = orders_.Get(closing); order.State == ETrackedState::Sending) {
            const int sending = std::min(lot.Watched, order.Order.Quantity);
            lot.Watched -= sending;
            lot.Closing += sending;
        }
    return lot;
}

bool TAutoTables::IsClosing(TOrderId opening) const {
    return std::ranges::any_of(RoleOf(opening).Closings, [this](TOrderId closing) {
        return orders_.Get(closing).State != ETrackedState::NotSent;
    });
}

TOrderId TAutoTables::StartOpening(TEntryId entry, int leg, int quantity, qint64 price,
                                   const QString& priceText, qint64 clock, const QDateTime& now) {
    TItem& item = entries_[size_t(entry)];
    const TAutoOrderRecord& record = item.Entry.Legs[size_t(leg)];
    const TPlacedOrder order{{},        record.Account, record.TradeCode, record.BuySell, record.OpenClose,
                             priceText, quantity};
    TOrderId& id = item.Orders[size_t(leg)];
    id = orders_.Start(order, clock, now, id);
    roles_.resize(size_t(orders_.Count()));
    const bool opens = record.OpenClose == EOpenClose::Open;
    TPosition& position =
        PositionOf(record.Account, record.TradeCode, opens ? record.BuySell : Opposite(record.BuySell));
    RoleOf(id) = {.Entry = entry, .Leg = leg, .Position = &position, .Price = price};
    if (opens) {
        position.Code = item.Codes[size_t(leg)];
        position.Log.Add({EPositionEvent::Armed, id, quantity}, clock);
        if (!IsWatched(entry)) position.Log.Add({EPositionEvent::Unwatched, id});
    }
    Touch(entry);
    return id;
}

TOrderId TAutoTables::StartClosing(TOrderId opening, int quantity, qint64 price, const QString& priceText,
                                   qint64 clock, const QDateTime& now) {
    TPlacedOrder order = orders_.Get(opening).Order;
    order.OrderNo.clear();
    order.BuySell = Opposite(order.BuySell);
    order.OpenClose = EOpenClose::Close;
    order.Price = priceText;
    order.Quantity = quantity;
    const std::vector<TOrderId>& closings = RoleOf(opening).Closings;
    const auto unsent = std::ranges::find_if(
        closings, [this](TOrderId closing) { return orders_.Get(closing).State == ETrackedState::NotSent; });
    const bool again = unsent != closings.end();
    const TOrderId id = orders_.Start(order, clock, now, again ? *unsent : TOrderId::None);
    if (!again) {
        RoleOf(opening).Closings.push_back(id);
        SetObstacle(opening, {});
    }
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
    const TTrackedOrder& order = orders_.Get(id);
    TRole& role = RoleOf(id);
    if (std::exchange(role.Known, order.Known) != order.Known) role.Position->Log.EvaluateAgain();
    if (role.Opening == TOrderId::None || order.State <= ETrackedState::NotSent) return;
    TPositionLog& log = role.Position->Log;
    if (!std::exchange(role.IsSent, true))
        log.AddLate({EPositionEvent::Sent, role.Opening, order.Order.Quantity}, order.Started);
    const bool isLacked = order.IsMissed || order.IsGone, hasEnded = !order.Works() || order.IsMissed;
    if (std::exchange(role.HasEnded, hasEnded) == hasEnded || order.Rest() <= 0) return;
    if (!hasEnded)
        log.Add({EPositionEvent::Resumed, role.Opening, order.Rest()});
    else if (isLacked)  // the order had ended before the latest deals of others
        log.AddLate({EPositionEvent::Ended, role.Opening, order.Rest()},
                    order.Known == TLedgerId::None ? order.Answered : ledger_.Get(order.Known).LastSeenAt);
    else
        log.Add({EPositionEvent::Ended, role.Opening, order.Rest()});
}

void TAutoTables::TakeDeal(TLedgerId known, int dealt) {
    const TLedgerOrder& order = ledger_.Get(known);
    if (dealt != 0) {
        const bool opens = order.OpenClose == EOpenClose::Open;
        TPosition& position =
            PositionOf(order.Account, order.Code, opens ? order.BuySell : Opposite(order.BuySell));
        position.Log.AddDeal(known, opens, dealt, order.DealtAt);
        position.DealtOn = order.LastDealAt;
        if (!opens) position.Closing = known;
        if (position.Code >= 0) ++codes_[size_t(position.Code)].Version;
    }
    orders_.Follow(known);
}

bool TAutoTables::TakePositions(const QString& account, const THoldings& holdings, qint64 askedAt,
                                bool isSure, const QDateTime& now) {
    for (const auto& [what, quantity] : holdings)
        PositionOf(account, what.first, what.second);
    bool agree = true;
    for (auto& [key, position] : positions_) {
        const auto& [owner, code, side] = key;
        if (owner != account) continue;
        if (position.DealtOn.isValid() && position.DealtOn.date() < now.date() &&
            ledger_.Hours().HasClosed(code, position.DealtOn))
            position.Log.Settle();
        const auto held = holdings.find({code, side});
        agree &= position.Log.Compare(held == holdings.end() ? 0 : held->second, askedAt, isSure);
        if (position.Code >= 0) ++codes_[size_t(position.Code)].Version;
    }
    if (isSure) listed_ += account;
    return agree;
}

bool TAutoTables::IsClosedByHand(TEntryId entry) const {
    const TAutoOrderRecord& leg = Entry(entry).Legs[0];
    const bool opens = leg.OpenClose == EOpenClose::Open;
    if (opens && IsWaiting(entry)) return false;
    return ordersByHand_.AreClosing(leg.Account, leg.TradeCode, opens ? leg.BuySell : Opposite(leg.BuySell));
}

bool TAutoTables::IsUnderWay(TOrderId id) const {
    const TTrackedOrder& order = orders_.Get(id);
    return order.State == ETrackedState::Sending ||
           (order.State == ETrackedState::NumberUnknown && OpeningOf(id) == TOrderId::None &&
            !order.IsMissed && !order.IsUnlisted);
}

std::map<TAutoTables::TPositionKey, int> TAutoTables::GetClosedByOthers() const {
    std::map<TPositionKey, int> closed;
    const QHash<TLedgerId, TOrderId> guessed = orders_.GuessOwners();
    std::vector<TLedgerId> orders = ledger_.GetListed();
    std::ranges::copy(ledger_.GetLacked(), std::back_inserter(orders));
    for (const TLedgerId id : orders) {
        const TLedgerOrder& order = ledger_.Get(id);
        if (order.OpenClose == EOpenClose::Open || (order.HasEnded() && !guessed.contains(id))) continue;
        int& wanted = closed[{order.Account, order.Code, Opposite(order.BuySell)}];
        const TOrderId owner = guessed.value(id, orders_.OwnerOf(id));
        const bool isCounted =
            owner != TOrderId::None && (OpeningOf(owner) != TOrderId::None || IsUnderWay(owner));
        if (!isCounted)
            wanted += order.HasEnded() || ledger_.HasLapsed(id) ? 0 : order.Quantity - order.Dealt;
        else if (guessed.contains(id))
            wanted -= order.Dealt;  // these deals are counted as others' until the order's number is known
    }
    return closed;
}

int TAutoTables::CountFree(TOrderId opening) const {
    const TPlacedOrder& opened = orders_.Get(opening).Order;
    return CountFree(*positions_.find({opened.Account, opened.Code, opened.BuySell}));
}

int TAutoTables::CountFree(const TPositions::value_type& entry) const {
    const auto& [key, position] = entry;
    const TPositionLots& positionLots = position.Log.GetPositionLots();
    const std::map<TPositionKey, int> closed = GetClosedByOthers();
    const auto byOthers = closed.find(key);
    int free =
        positionLots.Total() - (byOthers == closed.end() ? 0 : byOthers->second) - positionLots.Closing();
    for (int place = 0; place < orders_.Count(); ++place)
        if (const TOrderId id{place};
            RoleOf(id).Position == &position && orders_.Get(id).Order.OpenClose != EOpenClose::Open) {
            const TTrackedOrder& order = orders_.Get(id);
            if (IsUnderWay(id))
                free -= order.Order.Quantity;
            else if (OpeningOf(id) != TOrderId::None && order.Works() && order.Known != TLedgerId::None &&
                     ledger_.HasLapsed(order.Known))
                free += order.Rest();  // ended with the day, which no list has shown yet
        }
    return free;
}

TLotsToOrder TAutoTables::CountToOrder(TEntryId entry) const {
    const TAutoOrderRecord& leg = Entry(entry).Legs[0];
    const TLotsToOrder all{.Free = leg.Amount};
    if (Entry(entry).Kind != EAutoKind::Trigger || leg.OpenClose == EOpenClose::Open) return all;
    const auto position = positions_.find(KeyToClose(leg));
    if (position == positions_.end() || !position->second.Log.IsComplete()) return all;
    const int held = std::min(position->second.Log.GetPositionLots().Total(), leg.Amount);
    // A deal that only a later list can count may have opened more.
    if (held < leg.Amount && ledger_.HasUncounted(leg.Account)) return all;
    const int free = std::clamp(CountFree(*position), 0, held);
    return {free, held - free};
}

bool TAutoTables::HasClosed(const TPlacedOrder& wanted, qint64 since) const {
    const auto position = positions_.find({wanted.Account, wanted.Code, Opposite(wanted.BuySell)});
    if (wanted.OpenClose == EOpenClose::Open || position == positions_.end()) return false;
    for (int place = 0; place < orders_.Count(); ++place) {
        const TOrderId id{place};
        const TTrackedOrder& order = orders_.Get(id);
        const bool isByHand = Entry(EntryOf(id)).Kind == EAutoKind::Order && OpeningOf(id) == TOrderId::None;
        if (RoleOf(id).Position == &position->second && order.Order.OpenClose != EOpenClose::Open &&
            !isByHand && order.State != ETrackedState::NotSent && order.State != ETrackedState::Refused &&
            std::max(order.Started, order.Answered) >= since)
            return true;
    }
    return false;
}

int TAutoTables::CountTriggers(const TPositionKey& key, const QDateTime& now) const {
    return int(std::ranges::count_if(entries_, [&, place = 0](const TItem& item) mutable {
        const TEntryId entry{place++};
        const TAutoOrderRecord& leg = item.Entry.Legs[0];
        return IsWaiting(entry) && IsArmed(entry, now) && leg.OpenClose != EOpenClose::Open &&
               key == KeyToClose(leg);
    }));
}

std::vector<TAutoTables::TStray> TAutoTables::TakeStrayTriggers(const QDateTime& now) {
    std::vector<TStray> strays;
    for (auto& [key, position] : positions_) {
        if (position.Closing == TLedgerId::None || !position.Log.IsComplete()) continue;
        const TOrderId owner = orders_.OwnerOf(position.Closing);
        // A stop's position may still grow while its opening order works.
        if (const TOrderId opening = owner == TOrderId::None ? owner : OpeningOf(owner);
            opening != TOrderId::None && !IsClosed(opening) && !orders_.Get(opening).IsMissed)
            continue;
        position.Closing = TLedgerId::None;
        if (position.Log.GetPositionLots().Total() > 0) continue;
        if (const int triggers = CountTriggers(key, now); triggers > 0)
            strays.push_back({key, owner, triggers});
    }
    return strays;
}

void TAutoTables::SetReached(int code, const std::vector<int>& openings) {
    const quint64 look = ++codes_[size_t(code)].Looks;
    for (const int opening : openings)
        RoleOf(TOrderId(opening)).ReachedAt = look;
}

void TAutoTables::AddLot(TPositionState& state, TOrderId opening) const {
    const TPositionLot lot = LotOf(opening);
    int unsure = 0, unheard = 0;
    for (const TOrderId closing : ClosingsOf(opening)) {
        const TTrackedOrder& order = orders_.Get(closing);
        const bool isUnsure =
            order.State == ETrackedState::NumberUnknown && !order.IsAnswered && !order.IsMissed;
        if (isUnsure) (order.IsUnlisted ? unsure : unheard) += order.Rest();
        const bool hasFailed =
            lot.Left + lot.Missing + lot.Closing > 0 &&
            (isUnsure || order.IsMissed || (order.State > ETrackedState::Working && order.Rest() > 0));
        if (hasFailed &&
            (state.Failed == TOrderId::None || orders_.Get(state.Failed).Answered <= order.Answered))
            state.Failed = closing;
    }
    unsure = std::min(unsure, lot.Closing);
    unheard = std::min(unheard, lot.Closing - unsure);
    const TRole& role = RoleOf(opening);
    // While no prices come, the last one counts.
    const bool isReached = role.ReachedAt == codes_[size_t(role.Position->Code)].Looks,
               isHeldUp = isReached && !role.Obstacle.isEmpty();
    (isHeldUp ? state.Late : state.Watched) += lot.Watched;
    if (!isReached && !role.Obstacle.isEmpty()) state.Parted += lot.Watched;
    if ((isHeldUp ? lot.Watched : 0) + lot.Closing > 0 && !role.Obstacle.isEmpty())
        state.Obstacle = role.Obstacle;
    state.Late += lot.Closing - unsure - unheard;
    state.Left += lot.Left + lot.Missing + unsure + unheard;
    state.Missing += lot.Missing;
    state.Unheard += unheard;
    state.TakenByDeals += lot.TakenByDeals;
    state.ClosedByOthers += lot.ClosedByOthers;
}

std::vector<TPositionState> TAutoTables::GetPositions() const {
    std::vector<TPositionState> states;
    const std::map<TPositionKey, int> closed = GetClosedByOthers();
    const std::set<std::pair<QString, QString>> naming = orders_.GetNaming();
    std::map<const TPosition*, int> closedByTriggers;
    for (int place = 0; place < orders_.Count(); ++place)
        if (const TOrderId id{place}; Entry(EntryOf(id)).Kind == EAutoKind::Trigger &&
                                      OpeningOf(id) == TOrderId::None &&
                                      orders_.Get(id).Order.OpenClose != EOpenClose::Open)
            closedByTriggers[RoleOf(id).Position] += orders_.Get(id).Filled;
    for (const auto& [key, position] : positions_) {
        if (position.Code < 0) continue;
        const auto& [account, code, side] = key;
        const TPositionLots& positionLots = position.Log.GetPositionLots();
        TPositionState state{
            .Account = account, .Code = code, .Side = side, .ClosedByTriggers = closedByTriggers[&position]};
        int watched = 0;
        bool hasStops = false;
        for (const auto& [opening, lot] : positionLots.Lots) {
            if (!lot.IsWatched || IsOfSpread(opening)) continue;
            AddLot(state, opening);
            watched += lot.Watched;
            hasStops = true;
        }
        if (!hasStops) continue;
        if (const auto byOthers = closed.find(key); byOthers != closed.end())
            state.Bound = std::clamp(
                byOthers->second - (positionLots.Total() - positionLots.Closing() - watched), 0, watched);
        state.Unbound = watched - state.Bound;
        state.Free = positionLots.Free;
        if (watched > 0 && positionLots.Closing() == 0) state.Behind = std::max(position.Log.Behind(), 0);
        state.IsNaming = naming.contains({account, code});
        states.push_back(std::move(state));
    }
    return states;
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
        const TPositionLot lot = LotOf(opening);
        leg.IsSent = true;
        // An order without a number that no list contains can't be followed any more.
        const TTrackedOrder& order = orders_.Get(opening);
        leg.MayOpen = order.Works() && (order.State != ETrackedState::NumberUnknown || !order.IsMissed);
        leg.Opened = order.Filled;
        leg.Held = lot.Held() + lot.Missing;
        leg.Missing = lot.Missing;
        leg.IsClosing = IsClosing(opening);
        leg.IsUnsure = isUnsure(opening) || std::ranges::any_of(ClosingsOf(opening), isUnsure);
        legs.push_back(leg);
    }
    return legs;
}

bool TAutoTables::IsUnsettled() const {
    const auto isOpen = [](const auto& position) {
        const TPositionLots& positionLots = position.second.Log.GetPositionLots();
        return position.second.Code >= 0 && (positionLots.Missing > 0 || positionLots.Closing() > 0);
    };
    for (int place = 0; place < orders_.Count(); ++place)
        if (RoleOf(TOrderId(place)).IsHeldBack && GetLotsToClose(TOrderId(place)) > 0) return true;
    return std::ranges::any_of(positions_, isOpen);
}

bool TAutoTables::IsClosed(TOrderId opening) const {
    return Held(opening) == 0 && !orders_.Get(opening).Works() &&
           RoleOf(opening).Position->Log.GetPositionLots().Missing == 0;
}

bool TAutoTables::IsArmed(TEntryId entry, const QDateTime& now) const {
    const TItem& item = At(entry);
    if (IsWaiting(entry)) return !IsExpired(item.Entry, now);
    for (size_t leg = 0; leg < item.Orders.size(); ++leg) {
        const TOrderId order = OrderOf(entry, int(leg));
        if (order == TOrderId::None) continue;
        const TTrackedOrder& sent = orders_.Get(order);
        if (sent.State == ETrackedState::Sending) return true;
        if (IsWatched(entry) && sent.Order.OpenClose == EOpenClose::Open &&
            ((sent.Works() && !sent.IsMissed) || GetLotsToClose(order) > 0))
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

QString TAutoTables::DescribeLeg(const TAutoOrderRecord& leg, TOrderId order) const {
    const QString name = leg.Account + u' ' + leg.TradeCode + u' ' + BuySellText(leg.BuySell);
    if (order == TOrderId::None || leg.OpenClose != EOpenClose::Open)
        return name + QStringLiteral("%1 %2手").arg(OpenCloseText(leg.OpenClose)).arg(leg.Amount);
    const TTrackedOrder& sent = orders_.Get(order);
    const int rest = sent.Works() && !sent.IsMissed ? sent.Rest() : 0;
    return name + QStringLiteral(" 持仓%1手").arg(Held(order)) +
           (rest > 0 ? QStringLiteral("，委托还有%1手没有成交").arg(rest) : QString());
}

QStringList TAutoTables::DescribeArmed(const QDateTime& now) const {
    QStringList lines;
    for (int place = 0; place < Count(); ++place) {
        if (!IsArmed(TEntryId(place), now)) continue;
        const TAutoEntry& entry = Entry(TEntryId(place));
        QStringList legs;
        for (size_t leg = 0; leg < entry.Legs.size(); ++leg)
            legs += DescribeLeg(entry.Legs[leg], OrderOf(TEntryId(place), int(leg)));
        QString line = legs.join(QStringLiteral(" / "));
        if (entry.Kind == EAutoKind::Spread)
            line += QStringLiteral(" 开仓价差%1 平仓价差%2")
                        .arg(ShortPriceText(ToUnits(entry.Spread.Open())),
                             ShortPriceText(ToUnits(entry.Spread.Close())));
        else
            line += DescribeLevels(entry.Stop);
        if (entry.Kind == EAutoKind::Trigger && IsWaiting(TEntryId(place)))
            line += DescribeTrigger(entry.Trigger);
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
    const TTrackedOrder& order = orders_.Get(id);
    TAutoOrderRecord row = Entry(EntryOf(id)).Legs[size_t(LegOf(id))];
    row.BuySell = order.Order.BuySell;
    row.OpenClose = order.Order.OpenClose;
    row.Amount = order.Order.Quantity;
    row.Filled = order.Filled;
    row.Price = FromUnits(RoleOf(id).Price);
    if (order.Known != TLedgerId::None) row.Turnover = ledger_.Get(order.Known).Turnover;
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
                    rows.back().State = EAutoState::Closed;  // its stop isn't watched any more
            }
        }
        return rows;
    }
    for (int place = 0; place < orders_.Count(); ++place) {
        const TOrderId id{place};
        if (Entry(EntryOf(id)).Kind != kind) continue;
        const TTrackedOrder& order = orders_.Get(id);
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
            if (isHeld && isClosable) row.Watched = GetLotsToClose(id);
        } else if (order.State == ETrackedState::NotSent && OpeningOf(id) == TOrderId::None)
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
