#include "details/DealRows.h"

namespace details {

std::optional<double> TDealRows::Value(int row, int field) const {
    const pages::TDeal& deal = At(row);
    switch (field) {
        case pages::DealTime:
            return deal.Time;
        case pages::DealPrice:
            return deal.Price;
        case pages::DealBid:
            return deal.Bid;
        case pages::DealAsk:
            return deal.Ask;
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
