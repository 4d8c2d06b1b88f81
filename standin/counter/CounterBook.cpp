#include "standin/counter/CounterBook.h"

#include <algorithm>
#include <utility>

#include "foundation/Texts.h"

namespace standin {

namespace {

constexpr double BeginFunds = 1'000'000;

int Opposite(int buySell) {
    return buySell == 1 ? 2 : 1;
}

}  // namespace

QDateTime CounterNow() {
    return QDateTime::currentDateTimeUtc().addSecs(8 * 3600);
}

const TCounterCode* TCounterBook::FindCode(const QString& code) const {
    const auto at = std::ranges::find(codes_, code, &TCounterCode::Code);
    return at == codes_.end() ? nullptr : &*at;
}

void TCounterBook::SetQuote(const QString& code, const datacenter::TQuoteRecord& quote) {
    const auto at = std::ranges::find(codes_, code, &TCounterCode::Code);
    if (at == codes_.end()) return;
    const double unit = foundation::PowerOf10(at->Decimals);
    at->Quote = quote;
    at->Bid = quote.Bid[0].Price / unit;
    at->Ask = quote.Ask[0].Price / unit;
}

bool TCounterBook::CheckPassword(const QString& user, const QString& password) const {
    const auto at = passwords_.find(user);
    return at != passwords_.end() && at->second == password;
}

TCounterPosition& TCounterBook::Position(const QString& user, const QString& code, int buySell) {
    for (TCounterPosition& position : positions_)
        if (position.User == user && position.Code == code && position.BuySell == buySell) return position;
    return positions_.emplace_back(TCounterPosition{user, code, buySell});
}

const TCounterOrder* TCounterBook::Place(TCounterOrder order, QString& refusal) {
    refusal.clear();
    if (!FindCode(order.Code)) refusal = QStringLiteral("没有该合约");
    if (order.Quantity <= 0) refusal = QStringLiteral("数量不正确");
    if (order.Price <= 0 && !order.IsMarket) refusal = QStringLiteral("价格不正确");
    if (order.BuySell < 1 || order.BuySell > 2 || order.OpenClose < 1 || order.OpenClose > 4)
        refusal = QStringLiteral("买卖或开平不正确");
    if (refusal.isEmpty() &&
        order.Quantity > MaxQuantity(order.User, order.Code, order.BuySell, order.OpenClose))
        refusal = order.OpenClose == 1 ? QStringLiteral("资金不足") : QStringLiteral("持仓不足");
    if (!refusal.isEmpty()) return nullptr;
    order.No = nextOrderNo_++;
    if (!order.Time.isValid()) order.Time = CounterNow();
    if (order.OpenClose != 1)
        Position(order.User, order.Code, Opposite(order.BuySell)).Pending += order.Quantity;
    return &orders_.emplace_back(std::move(order));
}

TCounterOrder* TCounterBook::FindWaiting(int orderNo) {
    const auto at = std::ranges::find(orders_, orderNo, &TCounterOrder::No);
    return at == orders_.end() || !at->IsOpen() ? nullptr : &*at;
}

const TCounterOrder* TCounterBook::Cancel(int orderNo) {
    TCounterOrder* const order = FindWaiting(orderNo);
    if (!order) return nullptr;
    if (order->OpenClose != 1)
        Position(order->User, order->Code, Opposite(order->BuySell)).Pending -= order->Rest();
    order->Cancelled = order->Rest();
    order->State = order->Dealt > 0 ? 'b' : 'd';
    return order;
}

const TCounterOrder* TCounterBook::Reject(int orderNo) {
    TCounterOrder* const order = FindWaiting(orderNo);
    if (!order) return nullptr;
    Cancel(orderNo);
    order->State = 'm';
    return order;
}

void TCounterBook::EndDay() {
    for (const TCounterOrder& order : orders_)
        Cancel(order.No);
    orders_.clear();
    nextOrderNo_ = firstOrderNo_;
}

void TCounterBook::PassTime(const QDateTime& now) {
    const QDateTime before = std::exchange(now_, now);
    if (!habits_.NewDayHour || !before.isValid()) return;
    const qint64 begin = *habits_.NewDayHour * 3600;
    if (before.addSecs(-begin).date() < now.addSecs(-begin).date()) EndDay();
}

const TCounterOrder* TCounterBook::Deal(int orderNo, int quantity, double price) {
    TCounterOrder* const order = FindWaiting(orderNo);
    quantity = order ? std::min(quantity, order->Rest()) : 0;
    if (quantity <= 0) return nullptr;
    order->Dealt += quantity;
    order->Turnover += price * quantity;
    order->State = order->Rest() == 0 ? 'c' : 'p';
    double gain = 0;
    fees_[order->User] += FeePerPiece * quantity;
    const bool isOpening = order->OpenClose == 1;
    TCounterPosition& position =
        Position(order->User, order->Code, isOpening ? order->BuySell : Opposite(order->BuySell));
    beforeDeal_[order->User] = position;
    if (isOpening) {
        position.AveragePrice =
            (position.AveragePrice * position.Quantity + price * quantity) / (position.Quantity + quantity);
        position.Quantity += quantity;
    } else {
        position.Quantity -= quantity;
        position.Pending -= quantity;
        gain = (price - position.AveragePrice) * quantity * (position.BuySell == 1 ? 1 : -1);
        closedProfit_[order->User] += gain;
        order->Profit += gain;
    }
    deals_.push_back({int(deals_.size()) + 1, order->No, order->User, order->Code, order->BuySell,
                      order->OpenClose, price, quantity, CounterNow(), gain});
    return order;
}

double TCounterBook::BestPrice(const TCounterOrder& order) const {
    const TCounterCode& code = *FindCode(order.Code);
    return order.BuySell == 1 ? code.Ask : code.Bid;
}

double TCounterBook::Profit(const TCounterPosition& position) const {
    const TCounterCode& code = *FindCode(position.Code);
    return position.Quantity *
           (position.BuySell == 1 ? code.Bid - position.AveragePrice : position.AveragePrice - code.Ask);
}

std::vector<TCounterDeal> TCounterBook::NextDeals() const {
    std::vector<TCounterDeal> deals;
    for (const TCounterOrder& order : orders_) {
        if (!order.IsOpen()) continue;
        const double price = BestPrice(order);
        const bool isMissed = order.BuySell == 1 ? order.Price < price : order.Price > price;
        if (price <= 0 || (isMissed && !order.IsMarket)) continue;
        TCounterDeal deal;
        deal.OrderNo = order.No;
        deal.Price = price;
        deal.Quantity = order.Dealt == 0 ? (order.Quantity + 1) / 2 : order.Rest();
        deals.push_back(deal);
    }
    return deals;
}

int TCounterBook::MaxQuantity(const QString& user, const QString& code, int buySell, int openClose) const {
    if (openClose != 1) {
        for (const TCounterPosition& position : positions_)
            if (position.User == user && position.Code == code && position.BuySell == Opposite(buySell))
                return position.Available();
        return 0;
    }
    const TCounterCode* const entry = FindCode(code);
    if (!entry) return 0;
    const double margin = std::max(entry->Ask, entry->Step) * MarginRate;
    return std::clamp(int(Funds(user).Available() / margin), 0, 5000);
}

const TCounterOrder* TCounterBook::FindOrder(int orderNo) const {
    const auto at = std::ranges::find(orders_, orderNo, &TCounterOrder::No);
    return at == orders_.end() ? nullptr : &*at;
}

std::vector<TCounterOrder> TCounterBook::Orders(const QString& user) const {
    std::vector<TCounterOrder> orders;
    std::copy_if(orders_.rbegin(), orders_.rend(), std::back_inserter(orders),
                 [&](const TCounterOrder& order) { return order.User == user; });
    return orders;
}

std::vector<TCounterDeal> TCounterBook::Deals(const QString& user, const QDate& from, const QDate& to,
                                              const QString& code) const {
    std::vector<TCounterDeal> deals;
    for (const TCounterDeal& deal : deals_)
        if (deal.User == user && deal.Time.date() >= from && deal.Time.date() <= to &&
            (code.isEmpty() || deal.Code == code))
            deals.push_back(deal);
    return deals;
}

std::vector<TCounterPosition> TCounterBook::Positions(const QString& user) const {
    std::vector<TCounterPosition> positions;
    for (const TCounterPosition& position : positions_)
        if (position.User == user && position.Quantity > 0) positions.push_back(position);
    return positions;
}

std::vector<TCounterPosition> TCounterBook::ListedPositions(const QString& user) const {
    const auto before = beforeDeal_.find(user);
    if (!habits_.ListsPositionsLate || before == beforeDeal_.end()) return Positions(user);
    const TCounterPosition& old = before->second;
    std::vector<TCounterPosition> positions;
    for (TCounterPosition position : positions_) {
        if (position.User != user) continue;
        if (position.Code == old.Code && position.BuySell == old.BuySell) {
            // Undoes the newest deal: the lots that it closed are pending again.
            position.Pending += std::max(old.Quantity - position.Quantity, 0);
            position.Pending = std::min(position.Pending, old.Quantity);
            position.Quantity = old.Quantity;
            position.AveragePrice = old.AveragePrice;
        }
        if (position.Quantity > 0) positions.push_back(position);
    }
    return positions;
}

TCounterFunds TCounterBook::Funds(const QString& user) const {
    const auto find = [&](const std::map<QString, double>& values) {
        const auto at = values.find(user);
        return at == values.end() ? 0.0 : at->second;
    };
    TCounterFunds funds;
    funds.Begin = BeginFunds;
    funds.Closed = find(closedProfit_);
    funds.Fees = find(fees_);
    funds.Moved = find(moved_);
    for (const TCounterPosition& position : Positions(user)) {
        const TCounterCode& code = *FindCode(position.Code);
        const double price = position.BuySell == 1 ? code.Bid : code.Ask;
        funds.Margin += position.AveragePrice * position.Quantity * MarginRate;
        if (price > 0) funds.Floating += Profit(position);
    }
    return funds;
}

}  // namespace standin
