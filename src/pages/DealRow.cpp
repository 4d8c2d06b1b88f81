#include "pages/DealRow.h"

#include <array>

#include "datacenter/LiveRecords.h"
#include "datacenter/StockColors.h"
#include "foundation/Texts.h"

namespace pages {

using datacenter::TTickRecord;

bool HasOpenInterest(const datacenter::TCodeHandler& codes, const datacenter::TQuoteCode& code) {
    const int kind = codes.GetMarketKind(code.Market) >> 6;
    return kind == 1 || kind == 2;
}

int SideOf(const TDeal& deal) {
    // With only a bid or only an ask left, a trade at another price has taken the last order of the other
    // side.
    if (!deal.Ask) return deal.Bid ? deal.Price != *deal.Bid : 2;
    if (!deal.Bid) return deal.Price == *deal.Ask;
    const qint64 toBid = qint64(deal.Price) - *deal.Bid, toAsk = qint64(*deal.Ask) - deal.Price;
    return toBid < toAsk ? 0 : toAsk < toBid ? 1 : 2;
}

std::optional<TDeal> TDealReader::Take(const TTickRecord& tick) {
    if (tick.Volume < volume_) return std::nullopt;
    const quint32 volume = tick.Volume - volume_;
    const qint64 change = qint64(tick.OpenInterest) - static_cast<qint32>(interest_);
    Start(tick);
    if (volume == 0) return std::nullopt;

    TDeal deal;
    deal.Time = tick.Time;
    deal.Price = tick.Last;
    deal.Bid = datacenter::BidOf(tick, isSpread_);
    deal.Ask = datacenter::AskOf(tick, isSpread_);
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
      hasOpenInterest_(HasOpenInterest(codes, code)),
      priceDecimals_(codes.GetPriceDecimals(code)),
      volumeDecimals_(codes.GetVolumeDecimals(code)),
      zoneShift_(static_cast<quint32>(codes.BeijingShift(code))) {}

TDealText TDealTexts::Price(qint32 price) const {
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
    const auto priceOrNone = [this](std::optional<qint32> price) {
        return price ? Price(*price) : TDealText{QStringLiteral("--")};
    };
    const bool isOfInterest = field == DealOpening || field == DealClosing || field == DealNature;
    if (isOfInterest && !hasOpenInterest_) return {QStringLiteral("--")};
    switch (field) {
        case DealTime:
            return {Time(deal.Time), 3};
        case DealPrice:
            return Price(deal.Price);
        case DealBid:
            return priceOrNone(deal.Bid);
        case DealAsk:
            return priceOrNone(deal.Ask);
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
            static const TDealText arrows[] = {
                {QStringLiteral("↓"), 2}, {QStringLiteral("↑"), 1}, {QStringLiteral("→"), 3}};
            return arrows[SideOf(deal)];
        }
        default:
            return {};
    }
}

QString TDealTexts::Nature(const TDeal& deal) const {
    if (!words_) return {};
    const QString& side =
        *std::array{&words_->ShortSide, &words_->LongSide, &words_->BothSides}[size_t(SideOf(deal))];
    const qint64 change = deal.InterestChange;
    if (change == 0) return side + words_->Exchange;
    const QString& action = change > 0 ? words_->Opening : words_->Closing;
    return (std::abs(change) == deal.Volume ? words_->BothSides : side) + action;
}

}  // namespace pages
