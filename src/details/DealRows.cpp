#include "details/DealRows.h"

namespace details {

std::optional<double> TDealRows::Value(int row, int field) const {
    const pages::TDeal& deal = At(row);
    const auto price = [](qint32 value) { return value ? std::optional<double>(value) : std::nullopt; };
    switch (field) {
        case pages::DealTime:
            return deal.Time;
        case pages::DealPrice:
            return price(deal.Price);
        case pages::DealBid:
            return price(deal.Bid);
        case pages::DealAsk:
            return price(deal.Ask);
        case pages::DealBidVolume:
            return deal.BidVolume;
        case pages::DealAskVolume:
            return deal.AskVolume;
        case pages::DealVolume:
            return deal.Volume;
        case pages::DealOpening:
            return deal.Opening;
        case pages::DealClosing:
            return deal.Closing;
        default:
            return std::nullopt;
    }
}

}  // namespace details
