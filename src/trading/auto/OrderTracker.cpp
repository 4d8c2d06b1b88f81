#include "trading/auto/OrderTracker.h"

#include <algorithm>
#include <tuple>

#include "trading/TradingDay.h"

namespace trading {

namespace {

/// A counter may list an order some time after it took it; and one list may be wrong.
constexpr qint64 SlowestListing = 5000, SecondLook = 5000;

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

TOrderId TOrderTracker::Adopt(const TPlacedOrder& order, qint64 clock, const QDateTime& now) {
    const TOrderId id = Start(order, clock, now);
    At(id).State = EMachineState::Working;
    Name(id, book_.Claim(order, 0, clock, now));
    return id;
}

void TOrderTracker::Name(TOrderId id, TBookId known) {
    TMachineOrder& order = At(id);
    order.Known = known;
    order.Order.OrderNo = book_.Get(known).OrderNo;
    order.State = EMachineState::Working;
    order.IsMissed = false;
    order.MissedAt = 0;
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
    EMachineState state = StateOf(told);
    if (order.IsDayOver && state == EMachineState::Working) state = EMachineState::Cancelled;
    if (state == order.State && told.Dealt == order.Filled && !wasMissed) return;
    order.State = state;
    order.Filled = told.Dealt;
    order.Turnover = told.Turnover;
    order.FirstPrice = told.FirstPrice;
    order.FirstDealAt = told.FirstDealAt;
    changed_(id);
}

TBookId TOrderTracker::FindNumber(TOrderId id, const TIsForeign& isForeign) const {
    const TMachineOrder& order = Get(id);
    const qint64 first = book_.FirstListedAt(order.Order.Account);
    if (first == 0) return TBookId::None;
    // What only the first list told of may be older than the program.
    const auto isNew = [&](const TBookOrder& other) {
        return other.KnownAt >= order.Started && (first <= order.Started || other.KnownAt < first);
    };
    // Whether its price differs, length of the number (the older one is shorter, or else smaller), number.
    std::vector<std::tuple<bool, qsizetype, QString, TBookId>> found;
    for (int place = 0; place < book_.Count(); ++place) {
        const TBookId known{place};
        const TBookOrder& other = book_.Get(known);
        if (other.IsListed && isNew(other) && IsAlike(order.Order, other) &&
            OwnerOf(known) == TOrderId::None && !isForeign(known, order.Started))
            found.emplace_back(other.Price != order.Order.Price.toDouble(), other.OrderNo.size(),
                               other.OrderNo, known);
    }
    // Stops of equal positions may have been lost together: then the first is this one's.
    const auto lost = std::ranges::count_if(orders_, [&order](const TMachineOrder& other) {
        return other.State == EMachineState::Nameless && other.Order.Account == order.Order.Account &&
               other.Order.Code == order.Order.Code && other.Order.BuySell == order.Order.BuySell &&
               other.Order.OpenClose == order.Order.OpenClose && other.Order.Quantity == order.Order.Quantity;
    });
    return found.empty() || std::ssize(found) > lost ? TBookId::None
                                                     : std::get<3>(*std::ranges::min_element(found));
}

void TOrderTracker::Compare(const QString& account, const TIsForeign& isForeign) {
    const qint64 askedAt = book_.ListedAt(account);
    for (int place = 0; place < Count(); ++place) {
        const TOrderId id{place};
        TMachineOrder& order = At(id);
        if (order.Order.Account != account || !order.Works() || order.State == EMachineState::Sending)
            continue;
        if (order.State == EMachineState::Nameless) {
            if (const TBookId known = FindNumber(id, isForeign); known != TBookId::None) {
                Name(id, known);
                changed_(id);
                Follow(known);
                continue;
            }
        } else if (book_.Get(order.Known).AskedAt == askedAt) {
            order.MissedAt = 0;
            if (order.IsMissed) Follow(order.Known);
            continue;
        }
        if (order.IsMissed || askedAt <= order.Answered + SlowestListing) continue;
        if (order.MissedAt == 0)
            order.MissedAt = askedAt;
        else if (askedAt >= order.MissedAt + SecondLook) {
            order.IsMissed = true;
            changed_(id);
        }
    }
}

void TOrderTracker::EndDay(const QDateTime& now) {
    const QDate today = TradingDay(now);
    for (int place = 0; place < Count(); ++place) {
        TMachineOrder& order = orders_[size_t(place)];
        if (!order.Works() || order.State == EMachineState::Sending || TradingDay(order.SentAt) == today)
            continue;
        order.State = EMachineState::Cancelled;
        order.IsDayOver = true;
        changed_(TOrderId(place));
    }
}

bool TOrderTracker::IsUnsure() const {
    return std::ranges::any_of(orders_, [](const TMachineOrder& order) {
        return order.Works() && !order.IsMissed &&
               (order.State == EMachineState::Nameless || order.MissedAt > 0);
    });
}

bool TOrderTracker::IsSending() const {
    return std::ranges::count(orders_, EMachineState::Sending, &TMachineOrder::State) > 0;
}

}  // namespace trading
