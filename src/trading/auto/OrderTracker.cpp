#include "trading/auto/OrderTracker.h"

#include <algorithm>
#include <cstdlib>
#include <ranges>

#include "trading/auto/AutoPrices.h"

namespace trading {

namespace {

/// Milliseconds that a counter may take to list an order that it has accepted.
constexpr qint64 SlowestListing = 5000;

ETrackedState StateOf(const TLedgerOrder& order) {
    if (order.State == EOrderState::Refused) return ETrackedState::Refused;
    if (!order.HasEnded()) return ETrackedState::Working;
    return order.State == EOrderState::Cancelled || order.State == EOrderState::PartCancelled
               ? ETrackedState::Cancelled
               : ETrackedState::Dealt;
}

}  // namespace

TOrderId TOrderTracker::Start(const TPlacedOrder& order, qint64 clock, const QDateTime& now, TOrderId again) {
    const TOrderId id = again == TOrderId::None ? TOrderId(Count()) : again;
    if (again == TOrderId::None) orders_.emplace_back();
    At(id) = {.Order = order, .SentAt = now, .Started = clock};
    return id;
}

TOrderId TOrderTracker::Adopt(const TPlacedOrder& order, qint64 clock, const QDateTime& sentAt) {
    const TOrderId id = Start(order, clock, sentAt);
    At(id).State = ETrackedState::NumberUnknown;
    At(id).Started = 0;  // any listed order may be the one
    At(id).Answered = clock;
    return id;
}

void TOrderTracker::Name(TOrderId id, TLedgerId known) {
    TTrackedOrder& order = At(id);
    order.Known = known;
    order.Order.OrderNo = ledger_.Get(known).OrderNo;
    if (order.Order.Quantity == 0) {  // an order of an earlier run
        order.Order.Quantity = ledger_.Get(known).Quantity;
        order.Order.Price = ShortPriceText(ToUnits(ledger_.Get(known).Price));
    }
    order.State = ETrackedState::Working;
    order.IsMissed = order.IsGone = false;
    order.LackedAt = 0;
    owners_[known] = id;
}

bool TOrderTracker::TakeAnswer(TOrderId id, const TTradeAnswer& answer, qint64 clock, const QDateTime& now) {
    TTrackedOrder& order = At(id);
    order.Answered = clock;
    order.SentAt = now;
    if (answer.Fate == EFate::NotSent) {
        order.State = ETrackedState::NotSent;
    } else if (const QString orderNo = answer.OrderNos.value(0); answer.Ok && !orderNo.isEmpty()) {
        order.Order.OrderNo = orderNo;
        Name(id, ledger_.Claim(order.Order, order.Started, clock, now));
    } else if (answer.Ok || answer.Fate == EFate::Unknown || answer.Text.trimmed().isEmpty()) {
        order.State = ETrackedState::NumberUnknown;
        order.IsAnswered = answer.Ok;
    } else {
        order.State = ETrackedState::Refused;
        order.Refusal = answer.Text.simplified();
    }
    return order.State != ETrackedState::NumberUnknown;
}

void TOrderTracker::CatchUp(TOrderId id) {
    if (Get(id).Known != TLedgerId::None) Follow(Get(id).Known);
}

void TOrderTracker::Follow(TLedgerId known) {
    const TOrderId id = OwnerOf(known);
    if (id == TOrderId::None) return;
    TTrackedOrder& order = At(id);
    const TLedgerOrder& told = ledger_.Get(known);
    const bool wasMissed = std::exchange(order.IsMissed, false);
    order.IsGone = false;
    const ETrackedState state = StateOf(told);
    if (state == order.State && told.Dealt == order.Filled && !wasMissed) return;
    order.State = state;
    order.Filled = told.Dealt;
    order.FirstPrice = told.FirstPrice;
    order.FirstDealAt = told.FirstDealAt;
    changed_(id);
}

bool TOrderTracker::IsLike(const TLedgerOrder& other, const TTrackedOrder& order) {
    const auto& [orderNo, account, code, buySell, openClose, price, quantity] = order.Order;
    if (other.Account != account || other.KnownAt < order.Started) return false;
    const TOrderIdentity placed{
        orderNo.isEmpty() ? other.OrderNo : orderNo, {}, code, buySell, openClose, quantity};
    const double wanted = price.toDouble();
    return IsSameOrder(placed, other) && (wanted == 0 || wanted == other.Price);
}

QHash<TLedgerId, TOrderId> TOrderTracker::GuessOwners() const {
    std::vector<TOrderId> unnamed;
    for (int place = 0; place < Count(); ++place)
        if (Get(TOrderId(place)).IsUnnamed()) unnamed.push_back(TOrderId(place));
    QHash<TLedgerId, TOrderId> owners;
    if (unnamed.empty()) return owners;
    // Saves most comparisons when thousands of orders are sent at once.
    const qint64 first =
        std::ranges::min(unnamed | std::views::transform([this](TOrderId id) { return Get(id).Started; }));
    for (const TLedgerId known : ledger_.GetListed()) {
        if (ledger_.Get(known).KnownAt < first || OwnerOf(known) != TOrderId::None) continue;
        const auto like =
            std::ranges::find_if(unnamed, [&](TOrderId id) { return IsLike(ledger_.Get(known), Get(id)); });
        if (like != unnamed.end()) owners[known] = *like;
    }
    return owners;
}

TLedgerId TOrderTracker::FindNumber(TOrderId id, const TOthers& others) const {
    const TPlacedOrder& order = Get(id).Order;
    if (others.IsLikeLost(order)) return TLedgerId::None;
    const auto isNear = [&](const TLedgerOrder& other) {
        return std::abs(other.PlacedOn().secsTo(Get(id).SentAt)) <= ClockError;
    };
    std::vector<TLedgerId> found;
    for (const TLedgerId known : ledger_.GetListed()) {
        const TLedgerOrder& other = ledger_.Get(known);
        if (other.AskedAt == ledger_.ListedAt(order.Account) && IsLike(other, Get(id)) && isNear(other) &&
            OwnerOf(known) == TOrderId::None && !others.IsForeign(known, Get(id).Started - 1000 * ClockError))
            found.push_back(known);
    }
    // Equal orders may have lost their answers together. Then there may be as many matches, and any of them
    // will do.
    const auto lost = std::ranges::count_if(orders_, [&](const TTrackedOrder& other) {
        return other.State == ETrackedState::NumberUnknown && !other.IsMissed && other.Order == order;
    });
    return found.empty() || std::ssize(found) > lost ? TLedgerId::None : found[0];
}

void TOrderTracker::Compare(const QString& account, const TOthers& others, const QDateTime& now) {
    for (int place = 0; place < Count(); ++place) {
        const TOrderId id{place};
        const TTrackedOrder& order = Get(id);
        const bool mayLiveOn = order.IsGone && order.Known != TLedgerId::None;
        if (order.Order.Account != account || order.State == ETrackedState::Sending ||
            !(order.Works() || mayLiveOn))
            continue;
        if (order.State == ETrackedState::NumberUnknown) {
            // A missing order stays missing. And while other answers are still to come, the order that looks
            // like it may be somebody else's.
            if (order.IsMissed || others.IsSending) continue;
            const TLedgerId known = FindNumber(id, others);
            if (known != TLedgerId::None) {
                Name(id, known);
                changed_(id);
                Follow(known);
                continue;
            }
            At(id).IsUnlisted = ledger_.ListedAt(account) > order.Answered;
        } else if (ledger_.Get(order.Known).AskedAt == ledger_.ListedAt(account)) {
            At(id).LackedAt = 0;
            if (order.IsMissed || order.IsGone) Follow(order.Known);
            continue;
        }
        if (order.Works()) TakeLack(id, now);
    }
}

bool TOrderTracker::IsLackedAgain(TOrderId id, bool hasClosed, const QDateTime& now) {
    TTrackedOrder& order = At(id);
    const ITradeHours& hours = ledger_.Hours();
    const qint64 askedAt = ledger_.ListedAt(order.Order.Account);
    if (askedAt <= order.Answered + SlowestListing || !hours.IsOpen(order.Order.Code)) return false;
    if (order.IsMissed && !hasClosed) return false;
    if (order.LackedAt == 0 || hours.HasClosed(order.Order.Code, order.LackedOn)) {
        order.LackedAt = askedAt;
        order.LackedOn = now;
        return false;
    }
    return askedAt >= order.LackedAt + SecondLook;
}

void TOrderTracker::TakeLack(TOrderId id, const QDateTime& now) {
    TTrackedOrder& order = At(id);
    const bool hasClosed = ledger_.Hours().HasClosed(
        order.Order.Code,
        order.Known == TLedgerId::None ? order.SentAt : ledger_.Get(order.Known).LastSeenOn);
    // A closing order is never sent again, so a single list is proof enough when its trading day has ended.
    const bool hasLapsed = order.Order.OpenClose != EOpenClose::Open && order.Known != TLedgerId::None &&
                           ledger_.HasLapsed(order.Known);
    if (!hasLapsed && !IsLackedAgain(id, hasClosed, now)) return;
    order.LackedAt = 0;
    order.IsMissed = !hasClosed;
    order.IsGone = hasClosed;
    if (hasClosed) order.State = ETrackedState::Cancelled;
    changed_(id);
}

bool TOrderTracker::IsUnsure() const {
    return std::ranges::any_of(orders_, [this](const TTrackedOrder& order) {
        return order.Works() && order.State != ETrackedState::Sending &&
               (order.LackedAt > 0 || (!order.IsMissed && (order.State == ETrackedState::NumberUnknown ||
                                                           ledger_.Get(order.Known).AskedAt == 0))) &&
               ledger_.Hours().IsOpen(order.Order.Code);  // else lists would be loaded all night
    });
}

std::set<std::pair<QString, QString>> TOrderTracker::GetNaming() const {
    std::set<std::pair<QString, QString>> naming;
    for (const TTrackedOrder& order : orders_)
        if (order.IsUnnamed()) naming.emplace(order.Order.Account, order.Order.Code);
    return naming;
}

}  // namespace trading
