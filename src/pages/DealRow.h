#pragma once

#include <optional>

#include "datacenter/CodeHandler.h"
#include "datacenter/Records.h"

/// Trades as lists show them. Lists keep the numbers and ask for the texts of the cells on screen alone.
namespace pages {

/// Columns of a deal list, by the numbers that quote fields have; the last four are made here.
enum EDealField : int {
    DealTime = 3,
    DealPrice = 9,
    DealTotalVolume = 10,
    DealBid = 14,
    DealBidVolume = 15,
    DealAsk = 16,
    DealAskVolume = 17,
    DealVolume = 36,
    DealNature = 996,   // who traded, and whether it opened or closed positions
    DealClosing = 997,  // the part of the volume that closed positions
    DealOpening = 998,
    DealArrow = 999,
};

struct TDeal {
    foundation::TSec1900 Time = 0;  // market time
    qint32 Price = 0;
    qint32 Bid = 0, Ask = 0;  // 0: there was none
    quint32 BidVolume = 0;
    quint32 AskVolume = 0;
    quint32 TotalVolume = 0;  // of the day, this trade included
    quint32 Volume = 0;
    qint32 InterestChange = 0;
    quint32 Opening = 0;
    quint32 Closing = 0;
};

/// Makes trades of a row of ticks: each one is what the total rose above its highest so far, so that a tick
/// which comes late counts nothing twice. Live trades go the same way, through `datacenter::TickOf`.
class TDealReader {
public:
    /// In the exchange markets below 6 an odd lot is given to the larger part, so that both parts add up.
    explicit TDealReader(int market = datacenter::NoMarket) : addsUp_(market < 6) {}

    /// What the next trade is measured from.
    void Start(quint32 totalVolume, quint32 openInterest) {
        volume_ = totalVolume;
        interest_ = openInterest;
    }
    void Start(const datacenter::TTickRecord& tick) {
        Start(tick.Volume, static_cast<quint32>(tick.OpenInterest));
    }
    /// Nothing for a tick without a new trade.
    std::optional<TDeal> Take(const datacenter::TTickRecord& tick);
    quint32 TotalVolume() const { return volume_; }

private:
    bool addsUp_;
    quint32 volume_ = 0;
    quint32 interest_ = 0;
};

/// The words for a trade's nature.
struct TDealWords {
    QString ShortSide, LongSide, BothSides;  // who was the active one
    QString Opening, Closing, Exchange;
};

struct TDealText {
    QString Text;
    int Color = 0;  // of the stock colours: 0 fixed, 1 rise, 2 drop, 3 no change
};

/// The texts of one code's trades. The words must outlive it.
class TDealTexts {
public:
    TDealTexts() = default;
    TDealTexts(const datacenter::TCodeHandler& codes, const datacenter::TQuoteCode& code,
               const TDealWords& words);

    /// Prices take their colours by the comparison with it.
    void SetPrevSettlement(qint32 price) { prevSettlement_ = price; }
    TDealText Get(const TDeal& deal, int field) const;

    /// "--" without a price.
    TDealText Price(qint32 price) const;
    QString Volume(qint64 volume) const;
    /// "HH:NN:SS" in UTC+8, where the users are.
    QString Time(foundation::TSec1900 marketTime) const;
    foundation::TSec1900 ToHomeZone(foundation::TSec1900 marketTime) const { return marketTime + zoneShift_; }

private:
    QString Nature(const TDeal& deal) const;

    const TDealWords* words_ = nullptr;
    int priceDecimals_ = 0;
    int volumeDecimals_ = 0;
    quint32 zoneShift_ = 0;
    qint32 prevSettlement_ = 0;
};

}  // namespace pages
