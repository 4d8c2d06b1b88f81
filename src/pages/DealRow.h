#pragma once

#include <optional>

#include "datacenter/CodeHandler.h"
#include "datacenter/Records.h"

/// The rows of deal lists. Lists store numbers, and only convert the cells on screen to text.
namespace pages {

/// Columns of a deal list. They have the numbers of the quote fields, except the last four, which are
/// computed here.
enum EDealField : int {
    DealTime = 3,
    DealPrice = 9,
    DealTotalVolume = 10,
    DealBid = 14,
    DealBidVolume = 15,
    DealAsk = 16,
    DealAskVolume = 17,
    DealVolume = 36,
    DealNature = 996,   // who traded, and whether positions were opened or closed
    DealClosing = 997,  // part of the volume that closed positions
    DealOpening = 998,
    DealArrow = 999,
};

struct TDeal {
    foundation::TSec1900 Time = 0;  // market time
    qint32 Price = 0;
    std::optional<qint32> Bid, Ask;
    quint32 BidVolume = 0;
    quint32 AskVolume = 0;
    quint32 TotalVolume = 0;  // of the day, including this trade
    quint32 Volume = 0;
    qint32 InterestChange = 0;
    quint32 Opening = 0;
    quint32 Closing = 0;
};

/// Whether the code has open interest. Stocks and some other markets have none.
bool HasOpenInterest(const datacenter::TCodeHandler& codes, const datacenter::TQuoteCode& code);

/// The side of a trade: 0 sellers took the bid, 1 buyers took the ask, 2 in the middle.
int SideOf(const TDeal& deal);

/// Converts consecutive ticks to trades. The volume of a trade is the rise above the highest total so far, so
/// that a late tick isn't counted twice. Quotes are converted with `datacenter::TickOf` first.
class TDealReader {
public:
    /// In markets below 6, opening and closing always add up to the volume: an odd lot is added to the
    /// smaller part.
    explicit TDealReader(int market = datacenter::NoMarket)
        : addsUp_(market < 6), isSpread_(market == datacenter::ArbitrageMarket) {}

    /// Sets the totals before the next trade.
    void Start(quint32 totalVolume, quint32 openInterest) {
        volume_ = totalVolume;
        interest_ = openInterest;
    }
    void Start(const datacenter::TTickRecord& tick) {
        Start(tick.Volume, static_cast<quint32>(tick.OpenInterest));
    }
    /// Returns std::nullopt if the tick isn't a new trade.
    std::optional<TDeal> Take(const datacenter::TTickRecord& tick);
    quint32 TotalVolume() const { return volume_; }

private:
    bool addsUp_, isSpread_;
    quint32 volume_ = 0;
    quint32 interest_ = 0;
};

/// The words that describe what kind of trade it was.
struct TDealWords {
    QString ShortSide, LongSide, BothSides;  // the side that accepted the other's price
    QString Opening, Closing, Exchange;
};

struct TDealText {
    QString Text;
    int Color = 0;  // index of the stock colour: 0 fixed, 1 rising, 2 falling, 3 unchanged
};

/// Converts the trades of one code to text. `words` must outlive this object.
class TDealTexts {
public:
    TDealTexts() = default;
    TDealTexts(const datacenter::TCodeHandler& codes, const datacenter::TQuoteCode& code,
               const TDealWords& words);

    /// Sets the price with which others are compared for their colour.
    void SetPrevSettlement(qint32 price) { prevSettlement_ = price; }
    TDealText Get(const TDeal& deal, int field) const;

    TDealText Price(qint32 price) const;
    QString Volume(qint64 volume) const;
    /// "HH:NN:SS" in Beijing time (UTC+8).
    QString Time(foundation::TSec1900 marketTime) const;
    foundation::TSec1900 ToHomeZone(foundation::TSec1900 marketTime) const { return marketTime + zoneShift_; }

private:
    QString Nature(const TDeal& deal) const;

    const TDealWords* words_ = nullptr;
    bool hasOpenInterest_ = true;
    int priceDecimals_ = 0;
    int volumeDecimals_ = 0;
    quint32 zoneShift_ = 0;
    qint32 prevSettlement_ = 0;
};

}  // namespace pages
