#include "pages/DealRow.h"

#include "datacenter/StockColors.h"
#include "foundation/Texts.h"

namespace pages {

using datacenter::TTickRecord;

namespace {

// Bid and ask are stored as 16-bit differences from the last price. If there is no bid or ask, the difference
// is the price itself, cut to 16 bits.
bool HasBid(const TTickRecord& tick) {
    return tick.BidVolume != 0 || tick.BidOffset != static_cast<qint16>(tick.Last);
}

bool HasAsk(const TTickRecord& tick) {
    return tick.AskVolume != 0 || tick.AskOffset != static_cast<qint16>(0U - static_cast<quint32>(tick.Last));
}

}  // namespace

std::optional<TDeal> TDealReader::Take(const TTickRecord& tick) {
    if (tick.Volume < volume_) return std::nullopt;
    const quint32 volume = tick.Volume - volume_;
    const qint64 change = qint64(tick.OpenInterest) - static_cast<qint32>(interest_);
    Start(tick);
    if (volume == 0) return std::nullopt;

    TDeal deal;
    deal.Time = tick.Time;
    deal.Price = tick.Last;
    deal.Bid = HasBid(tick) ? tick.Last - tick.BidOffset : 0;
    deal.Ask = HasAsk(tick) ? tick.Last + tick.AskOffset : 0;
    deal.BidVolume = tick.BidVolume;
    deal.AskVolume = tick.AskVolume;
    deal.TotalVolume = tick.Volume;
    deal.Volume = volume;
    deal.InterestChange = static_cast<qint32>(change);
    // If the open interest rises by the whole volume, both sides have opened positions. Impossible numbers
    // count as half of the volume.
    const auto part = [volume](qint64 doubled) {
        return doubled < 0 || doubled / 2 > volume ? volume / 2 : static_cast<quint32>(doubled / 2);
    };
    deal.Opening = part(volume + change);
    deal.Closing = part(volume - change);
    if (addsUp_ && deal.Opening + deal.Closing < volume) {
        if (deal.Opening > deal.Closing)
            deal.Closing = volume - deal.Opening;
        else
            deal.Opening = volume - deal.Closing;
    }
    return deal;
}

TDealTexts::TDealTexts(const datacenter::TCodeHandler& codes, const datacenter::TQuoteCode& code,
                       const TDealWords& words)
    : words_(&words),
      priceDecimals_(codes.GetPriceDecimals(code)),
      volumeDecimals_(codes.GetVolumeDecimals(code)),
      zoneShift_(static_cast<quint32>(codes.BeijingShift(code))) {}

TDealText TDealTexts::Price(qint32 price) const {
    if (price == 0) return {QStringLiteral("--"), 0};
    TDealText result;
    result.Text = datacenter::FormatPriceWithFlag(price, priceDecimals_, prevSettlement_, result.Color);
    return result;
}

QString TDealTexts::Volume(qint64 volume) const {
    return foundation::ScaledIntToText(volume, volumeDecimals_);
}

QString TDealTexts::Time(foundation::TSec1900 marketTime) const {
    const quint32 second = ToHomeZone(marketTime) % foundation::SecondsPerDay;
    return QStringLiteral("%1:%2:%3")
        .arg(second / 3600, 2, 10, QLatin1Char('0'))
        .arg(second / 60 % 60, 2, 10, QLatin1Char('0'))
        .arg(second % 60, 2, 10, QLatin1Char('0'));
}

TDealText TDealTexts::Get(const TDeal& deal, int field) const {
    switch (field) {
        case DealTime:
            return {Time(deal.Time), 3};
        case DealPrice:
            return Price(deal.Price);
        case DealBid:
            return Price(deal.Bid);
        case DealAsk:
            return Price(deal.Ask);
        case DealTotalVolume:
            return {Volume(deal.TotalVolume)};
        case DealBidVolume:
            return {Volume(deal.BidVolume)};
        case DealAskVolume:
            return {Volume(deal.AskVolume)};
        case DealVolume:
            return {Volume(deal.Volume)};
        case DealOpening:
            return {Volume(deal.Opening)};
        case DealClosing:
            return {Volume(deal.Closing)};
        case DealNature:
            return {Nature(deal)};
        case DealArrow: {
            const datacenter::TTrendArrow arrow = datacenter::GetTrendArrow(deal.Bid, deal.Ask, deal.Price);
            return {arrow.Text, arrow.Flag};
        }
        default:
            return {};
    }
}

QString TDealTexts::Nature(const TDeal& deal) const {
    if (!words_) return {};
    const qint64 aboveBid = qint64(deal.Price) - deal.Bid, belowAsk = qint64(deal.Ask) - deal.Price;
    const QString& side = deal.Bid == 0 || aboveBid < belowAsk ? words_->ShortSide
                          : aboveBid > belowAsk                ? words_->LongSide
                                                               : words_->BothSides;
    const qint64 change = deal.InterestChange;
    if (change == 0) return side + words_->Exchange;
    const QString& action = change > 0 ? words_->Opening : words_->Closing;
    return (std::abs(change) == deal.Volume ? words_->BothSides : side) + action;
}

}  // namespace pages
