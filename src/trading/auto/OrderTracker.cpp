#include "trading/auto/OrderTracker.h"

#include <algorithm>
#include <cstdlib>

#include "trading/auto/AutoPrices.h"

namespace trading {

namespace {

/// Milliseconds that a counter may take to list an order that it has accepted.
constexpr qint64 SlowestListing = 5000;

EMachineState StateOf(const TBookOrder& order) {
    if (order.State == EOrderState::Refused) return EMachineState::Refused;
    if (!order.HasEnded()) return EMachineState::Working;
    return order.State == EOrderState::Cancelled || order.State == EOrderState::PartCancelled
               ? EMachineState::Cancelled
               : EMachineState::Dealt;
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
    At(id).State = EMachineState::Nameless;
    At(id).Started = 0;  // any listed order may be the one
    At(id).Answered = clock;
    return id;
}

void TOrderTracker::Name(TOrderId id, TBookId known) {
    TMachineOrder& order = At(id);
    order.Known = known;
    order.Order.OrderNo = book_.Get(known).OrderNo;
    if (order.Order.Quantity == 0) {  // an order of an earlier run
        order.Order.Quantity = book_.Get(known).Quantity;
        order.Order.Price = ShortPriceText(ToUnits(book_.Get(known).Price));
    }
    order.State = EMachineState::Working;
    order.IsMissed = order.IsGone = false;
    order.LackedAt = 0;
    owners_[known] = id;
}

bool TOrderTracker::TakeAnswer(TOrderId id, const TTradeAnswer& answer, qint64 clock, const QDateTime& now) {
    TMachineOrder& order = At(id);
    order.Answered = clock;
    order.SentAt = now;
    if (answer.Fate == EFate::NotSent) {
        order.State = EMachineState::NotSent;
    } else if (const QString orderNo = answer.OrderNos.value(0); answer.Ok && !orderNo.isEmpty()) {
        order.Order.OrderNo = orderNo;
        Name(id, book_.Claim(order.Order, order.Started, clock, now));
    } else if (answer.Ok || answer.Fate == EFate::Unknown || answer.Text.trimmed().isEmpty()) {
        order.State = EMachineState::Nameless;
        order.IsAnswered = answer.Ok;
    } else {
        order.State = EMachineState::Refused;
        order.Refusal = answer.Text.simplified();
    }
    return order.State != EMachineState::Nameless;
}

void TOrderTracker::CatchUp(TOrderId id) {
    if (Get(id).Known != TBookId::None) Follow(Get(id).Known);
}

void TOrderTracker::Follow(TBookId known) {
    const TOrderId id = OwnerOf(known);
    if (id == TOrderId::None) return;
    TMachineOrder& order = At(id);
    const TBookOrder& told = book_.Get(known);
    const bool wasMissed = std::exchange(order.IsMissed, false);
    order.IsGone = false;
    const EMachineState state = StateOf(told);
    if (state == order.State && told.Dealt == order.Filled && !wasMissed) return;
    order.State = state;
    order.Filled = told.Dealt;
    order.Turnover = told.Turnover;
    order.FirstPrice = told.FirstPrice;
    order.FirstDealAt = told.FirstDealAt;
    changed_(id);
}

bool TOrderTracker::IsLike(const TBookOrder& other, const TMachineOrder& order) {
    const auto& [orderNo, account, code, buySell, openClose, price, quantity] = order.Order;
    if (other.Account != account || other.KnownAt < order.Started) return false;
    const TOrderIdentity placed{
        orderNo.isEmpty() ? other.OrderNo : orderNo, {}, code, buySell, openClose, quantity};
    const double wanted = price.toDouble();
    return IsSameOrder(placed, other) && (wanted == 0 || wanted == other.Price);
}

QHash<TBookId, TOrderId> TOrderTracker::GuessOwners() const {
    std::vector<TOrderId> unnamed;
    for (int place = 0; place < Count(); ++place)
        if (Get(TOrderId(place)).IsUnnamed()) unnamed.push_back(TOrderId(place));
    QHash<TBookId, TOrderId> owners;
    if (unnamed.empty()) return owners;
    for (const TBookId known : book_.GetListed()) {
        if (OwnerOf(known) != TOrderId::None) continue;
        const auto like =
            std::ranges::find_if(unnamed, [&](TOrderId id) { return IsLike(book_.Get(known), Get(id)); });
        if (like != unnamed.end()) owners[known] = *like;
    }
    return owners;
}

TBookId TOrderTracker::FindNumber(TOrderId id, const TOthers& others) const {
    const TPlacedOrder& order = Get(id).Order;
    if (others.IsLikeLost(order)) return TBookId::None;
    const auto isNear = [&](const TBookOrder& other) {
        return std::abs(other.PlacedOn().secsTo(Get(id).SentAt)) <= ClockError;
    };
    std::vector<TBookId> found;
    for (const TBookId known : book_.GetListed()) {
        const TBookOrder& other = book_.Get(known);
        if (other.AskedAt == book_.ListedAt(order.Account) && IsLike(other, Get(id)) && isNear(other) &&
            OwnerOf(known) == TOrderId::None && !others.IsForeign(known, Get(id).Started - 1000 * ClockError))
            found.push_back(known);
    }
    // Equal orders may have lost their answers together. Then there may be as many matches, and any of them
    // will do.
    const auto lost = std::ranges::count_if(orders_, [&](const TMachineOrder& other) {
        return other.State == EMachineState::Nameless && !other.IsMissed && other.Order == order;
    });
    return found.empty() || std::ssize(found) > lost ? TBookId::None : found[0];
}

void TOrderTracker::Compare(const QString& account, const TOthers& others, const QDateTime& now) {
    for (int place = 0; place < Count(); ++place) {
        const TOrderId id{place};
        const TMachineOrder& order = Get(id);
        const bool mayLiveOn = order.IsGone && order.Known != TBookId::None;
        if (order.Order.Account != account || order.State == EMachineState::Sending ||
            !(order.Works() || mayLiveOn))
            continue;
        if (order.State == EMachineState::Nameless) {
            // A missing order stays missing. And while other answers are still to come, the order that looks
            // like it may be somebody else's.
            if (order.IsMissed || others.IsSending) continue;
            const TBookId known = FindNumber(id, others);
            if (known != TBookId::None) {
                Name(id, known);
                changed_(id);
                Follow(known);
                continue;
            }
            At(id).IsUnlisted = book_.ListedAt(account) > order.Answered;
        } else if (book_.Get(order.Known).AskedAt == book_.ListedAt(account)) {
            At(id).LackedAt = 0;
            if (order.IsMissed || order.IsGone) Follow(order.Known);
            continue;
        }
        if (order.Works()) TakeLack(id, now);
    }
}

bool TOrderTracker::IsLackedAgain(TOrderId id, bool hasClosed, const QDateTime& now) {
    TMachineOrder& order = At(id);
    const ITradeHours& hours = book_.Hours();
    const qint64 askedAt = book_.ListedAt(order.Order.Account);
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
    TMachineOrder& order = At(id);
    const bool hasClosed = book_.Hours().HasClosed(
        order.Order.Code, order.Known == TBookId::None ? order.SentAt : book_.Get(order.Known).NamedOn);
    // A closing order is never sent again, so a single list is proof enough when its trading day has ended.
    const bool hasLapsed = order.Order.OpenClose != EOpenClose::Open && order.Known != TBookId::None &&
                           book_.HasLapsed(order.Known);
    if (!hasLapsed && !IsLackedAgain(id, hasClosed, now)) return;
    order.LackedAt = 0;
    order.IsMissed = !hasClosed;
    order.IsGone = hasClosed;
    if (hasClosed) order.State = EMachineState::Cancelled;
    changed_(id);
}

bool TOrderTracker::IsUnsure() const {
    return std::ranges::any_of(orders_, [this](const TMachineOrder& order) {
        return order.Works() && order.State != EMachineState::Sending &&
               (order.LackedAt > 0 || (!order.IsMissed && (order.State == EMachineState::Nameless ||
                                                           book_.Get(order.Known).AskedAt == 0))) &&
               book_.Hours().IsOpen(order.Order.Code);  // else lists would be loaded all night
    });
}

std::set<std::pair<QString, QString>> TOrderTracker::GetNaming() const {
    std::set<std::pair<QString, QString>> naming;
    for (const TMachineOrder& order : orders_)
        if (order.IsUnnamed()) naming.emplace(order.Order.Account, order.Order.Code);
    return naming;
}

}  // namespace trading
