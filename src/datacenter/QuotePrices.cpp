#include "datacenter/QuotePrices.h"

#include <algorithm>
#include <limits>
#include <optional>

#include "datacenter/FieldTable.h"
#include "datacenter/PriceLimit.h"
#include "datacenter/SpreadData.h"
#include "foundation/Texts.h"
#include "foundation/ValueFile.h"
#include "platform/Gbk.h"
#include "platform/IniFile.h"
#include "platform/Paths.h"

namespace datacenter {

namespace {

constexpr int TextFieldCount = 200;

QString NothingText() {
    return QStringLiteral("--");
}

bool IsSpread(const TQuoteCode& code) {
    return code.Market == ArbitrageMarket;
}

qint64 RawValue(const TQuoteCode& code, const TQuoteRecord& quote, int field) {
    qint64 value = 0;
    VisitField(quote, field, [&value](const auto& place) { value = place; });
    if (field == FieldAmount) return ReadAmount(quote.Amount);
    // The latest trade may arrive before the new high that it causes. Not for spreads, whose high has a
    // formula of its own.
    return field == FieldHigh && !IsSpread(code) ? std::max<qint64>(value, quote.Last) : value;
}

QString CountText(qint64 value, int decimals) {
    if (decimals > 0) return foundation::ScaledIntToText(value, decimals);
    if (value > 1000000) return QString::number(value / 10000) + u'万';
    return QString::number(value);
}

QString TimeText(foundation::TSec1900 time) {
    const quint32 second = time % foundation::SecondsPerDay;
    QString text(8, u':');
    const auto put = [&text](qsizetype at, quint32 value) {
        text[at] = QChar(u'0' + value / 10);
        text[at + 1] = QChar(u'0' + value % 10);
    };
    put(0, second / 3600);
    put(3, second / 60 % 60);
    put(6, second % 60);
    return text;
}

int CompareFlag(qint64 value, qint64 reference) {
    return value > reference ? 1 : value < reference ? 2 : 3;
}

struct TChange {
    qint64 Value = 0;
    qint64 Reference = 0;
};

// Fields 37 and 38 compare with the previous settlement, 110 and 111 with the opening price.
std::optional<TChange> ChangeOf(const TCodeHandler& codes, const TQuoteCode& code, const TQuoteRecord& quote,
                                int field) {
    const int referenceField = field >= 110 ? FieldOpen : FieldPrevSettlement;
    const qint64 reference = RawValue(code, quote, referenceField);
    if (!codes.HasPrice(code, FieldLast, quote.Last) || !codes.HasPrice(code, referenceField, reference))
        return {};
    return TChange{quote.Last - reference, reference};
}

// There is no percentage if the reference is 0 or negative, as it may be for a spread.
std::optional<double> ChangePercentOf(const TCodeHandler& codes, const TQuoteCode& code,
                                      const TQuoteRecord& quote, int field) {
    const std::optional<TChange> change = ChangeOf(codes, code, quote, field);
    if (!change || change->Reference <= 0) return {};
    return change->Value * 100.0 / change->Reference;
}

qint64 VolumeSum(const std::array<TQuoteLevel, 10>& levels) {
    qint64 sum = 0;
    for (size_t level = 0; level < 5; ++level)
        sum += levels[level].Volume;
    return sum;
}

qint64 WholeValue(const TQuoteRecord& quote, int field) {
    const qint64 interest = quote.OpenInterest, before = quote.PrevOpenInterest, volume = quote.Volume;
    switch (field) {
        case 40:
            return interest - before;
        case 41:
            return before ? (interest + volume - before) >> 1 : 0;
        case 42:
            return before ? (volume + before - interest) >> 1 : 0;
        case 44:
            return VolumeSum(quote.Bid) - VolumeSum(quote.Ask);
        default:
            return 0;
    }
}

double PercentValue(const TCodeHandler& codes, const TQuoteCode& code, const TQuoteRecord& quote, int field) {
    const auto percent = [](qint64 part, qint64 whole) { return whole > 0 ? part * 100.0 / whole : 0.0; };
    switch (field) {
        case 39: {
            const int market = code.Market;
            const bool none = market == 5 || market == 6 || market == 46 || market == 50;
            return none ? 0 : percent(quote.Volume, quote.OpenInterest);
        }
        case 43: {
            const qint64 bid = VolumeSum(quote.Bid), ask = VolumeSum(quote.Ask);
            return percent(bid - ask, bid + ask);
        }
        case 45: {
            const qint64 outer = quote.OuterVolume, inner = quote.InnerVolume;
            return percent(std::abs(outer - inner), outer + inner);
        }
        case 51:
            if (!codes.HasPrice(code, FieldHigh, quote.High) || !codes.HasPrice(code, FieldLow, quote.Low))
                return 0;
            return percent(qint64(quote.High) - quote.Low, quote.PrevClose);
        default:
            return ChangePercentOf(codes, code, quote, field).value_or(0);
    }
}

}  // namespace

TQuotePrices::TQuotePrices(const TCodeHandler& codes) : codes_(codes) {}

void TQuotePrices::FollowTables() const {
    const TCodeTables& tables = codes_.GetTables();
    if (generation_ == tables.GetGeneration()) return;
    generation_ = tables.GetGeneration();
    byIndex_.assign(GlobalIndexCount, nullptr);
    for (const TCodeItem& item : tables.GetItems()) {
        TQuoteRecord*& record = byCode_[item.Code];
        if (!record) record = &records_.emplace_back();
        byIndex_[static_cast<size_t>(item.GlobalIndex)] = record;
    }
}

const TQuoteRecord* TQuotePrices::GetQuoteRecord(const TQuoteCode& code) const {
    if (code.Market == ArbitrageMarket && codes_.TLDataIntf) codes_.TLDataIntf->RefreshQuotes(code);
    const TCodeItem* item = codes_.GetTables().Find(code);
    if (!item) return nullptr;
    FollowTables();
    return byIndex_[static_cast<size_t>(item->GlobalIndex)];
}

TQuoteRecord* TQuotePrices::GetRecordByIndex(int globalIndex) {
    FollowTables();
    return globalIndex >= 0 && globalIndex < static_cast<int>(byIndex_.size())
               ? byIndex_[static_cast<size_t>(globalIndex)]
               : nullptr;
}

TFieldText TQuotePrices::GetFieldText(const TQuoteCode& code, int field) const {
    const TCodeItem* item = codes_.GetTables().Find(code);
    if (!item || field < 0 || field >= TextFieldCount) return {NothingText()};
    if (!fixedTexts_.isEmpty()) {
        const auto fixed = fixedTexts_.constFind({code, field});
        if (fixed != fixedTexts_.cend()) return {*fixed};
    }
    const EFieldForm form = GetFieldForm(field);
    TFieldText result;
    switch (form) {
        case EFieldForm::None:
            break;
        case EFieldForm::Name:
            result.Text = codes_.GetCodeName(code);
            break;
        case EFieldForm::TradingCode:
            result.Text = item->Record.TradingCode;
            break;
        case EFieldForm::NumericCode:
            result.Text = item->Record.NumericCode;
            break;
        default:
            result = QuoteText(*GetQuoteRecord(code), *item, field, form);
    }
    if (result.Text.isEmpty()) return {NothingText()};
    return result;
}

// Returns an empty text if there is nothing to show.
TFieldText TQuotePrices::QuoteText(const TQuoteRecord& quote, const TCodeItem& item, int field,
                                   EFieldForm form) const {
    const auto price = [&](qint64 value) {
        return foundation::ScaledIntToText(value, codes_.GetPriceDecimals(item.Code));
    };
    const auto count = [&](qint64 value) { return CountText(value, codes_.GetVolumeDecimals(item.Code)); };
    const TQuoteLevel &bid = quote.Bid[0], &ask = quote.Ask[0];
    switch (form) {
        case EFieldForm::Time:
            return {quote.Time ? TimeText(quote.Time) : QString()};
        case EFieldForm::Price:
        case EFieldForm::ComparedPrice: {
            const qint64 value = RawValue(item.Code, quote, field);
            if (!codes_.HasPrice(item.Code, field, value)) return {};
            const bool isCompared = form == EFieldForm::ComparedPrice &&
                                    codes_.HasPrice(item.Code, FieldPrevSettlement, quote.PrevSettlement);
            return {price(value), isCompared ? CompareFlag(value, quote.PrevSettlement) : 0};
        }
        case EFieldForm::Count: {
            const qint64 value = RawValue(item.Code, quote, field);
            return {value ? count(value) : QString()};
        }
        case EFieldForm::Change:
        case EFieldForm::ChangePercent: {
            const std::optional<TChange> change = ChangeOf(codes_, item.Code, quote, field);
            const std::optional<double> percent = ChangePercentOf(codes_, item.Code, quote, field);
            if (!change || (form == EFieldForm::ChangePercent && !percent)) return {};
            if (change->Value == 0) return {QStringLiteral("→"), 3};
            const QString size = form == EFieldForm::Change
                                     ? price(std::abs(change->Value))
                                     : foundation::FixedText(std::abs(*percent), 2) + u'%';
            return {(change->Value > 0 ? u'▲' : u'▼') + size, change->Value > 0 ? 1 : 2};
        }
        case EFieldForm::Percent: {
            const double value = PercentValue(codes_, item.Code, quote, field);
            if (value == 0) return {};
            QString text = foundation::FixedText(value, 2) + u'%';
            if (field == 39 && text.size() > 7) text.clear();
            return {text};
        }
        case EFieldForm::Whole: {
            const qint64 value = WholeValue(quote, field);
            const int decimals = codes_.GetVolumeDecimals(item.Code);
            return {value ? foundation::ScaledIntToText(value, decimals) : QString()};
        }
        case EFieldForm::BothPrices: {
            const bool hasBid = codes_.HasPrice(item.Code, FieldBid1, bid.Price);
            const bool hasAsk = codes_.HasPrice(item.Code, FieldAsk1, ask.Price);
            // A spread needs both prices: a missing one would be shown as 0, which is a possible price.
            if (IsSpread(item.Code) ? !hasBid || !hasAsk : !hasBid && !hasAsk) return {};
            return {price(bid.Price) + u'-' + price(ask.Price)};
        }
        case EFieldForm::BothVolumes:
            if (bid.Volume == 0 && ask.Volume == 0) return {};
            return {count(bid.Volume) + u'-' + count(ask.Volume)};
        default:
            return {};
    }
}

double TQuotePrices::GetFieldValue(const TQuoteCode& code, int field) const {
    const TQuoteRecord* quote = GetQuoteRecord(code);
    if (!quote) return 0;
    const auto unscaled = [&](qint64 value) {
        return static_cast<double>(value) / foundation::PowerOf10(codes_.GetPriceDecimals(code));
    };
    const auto count = [&](qint64 value) {
        return static_cast<double>(value) / foundation::PowerOf10(codes_.GetVolumeDecimals(code));
    };
    switch (GetFieldForm(field)) {
        case EFieldForm::Price:
        case EFieldForm::ComparedPrice:
            return unscaled(RawValue(code, *quote, field));
        case EFieldForm::Change:
            return unscaled(ChangeOf(codes_, code, *quote, field).value_or(TChange()).Value);
        case EFieldForm::ChangePercent:
        case EFieldForm::Percent:
            return PercentValue(codes_, code, *quote, field);
        case EFieldForm::Whole:
            return count(WholeValue(*quote, field));
        case EFieldForm::Count:
            return count(RawValue(code, *quote, field));
        default:
            return static_cast<double>(RawValue(code, *quote, field));
    }
}

QString TQuotePrices::GetFieldTitle(int field) const {
    if (field < 0 || field >= FieldTitleCount) return QStringLiteral("Unknown");
    return titles_.empty() ? GetBuiltInTitle(field) : titles_[static_cast<size_t>(field)];
}

void TQuotePrices::LoadFieldFiles() {
    titles_.clear();
    const foundation::TValueFile xml(platform::AppPath(QStringLiteral("PriceTitleName.xml")));
    bool found = false;
    const QByteArray ini =
        platform::ReadWholeFile(platform::AppPath(QStringLiteral("PriceTitleName.ini")), &found);
    if (xml.GetLoadState() == platform::EXmlLoad::Loaded) {
        for (int field = 0; field < FieldTitleCount; ++field)
            titles_.push_back(xml.ReadText(QStringLiteral("F%1").arg(field)));
    } else if (found) {
        // One "id=title" per line, without a section. Blanks are part of the titles.
        titles_.resize(FieldTitleCount);
        for (QString line : platform::FromGbk(ini).split(u'\n')) {
            if (line.endsWith(u'\r')) line.chop(1);
            const qsizetype equals = line.indexOf(u'=');
            bool isNumber = false;
            const uint field = QStringView(line).first(std::max<qsizetype>(equals, 0)).toUInt(&isNumber);
            if (isNumber && field < titles_.size()) titles_[field] = line.mid(equals + 1);
        }
    }

    fixedTexts_.clear();
    const platform::TIniFile values(platform::AppPath(QStringLiteral("PriceValue.ini")));
    for (const QString& section : values.ReadSections()) {
        for (const QString& key : values.ReadSection(section)) {
            bool isNumber = false;
            const int field = key.toInt(&isNumber);
            if (isNumber) fixedTexts_.insert({ParseCodeKey(section), field}, values.ReadString(section, key));
        }
    }
}

bool TQuotePrices::StoreField(TQuoteRecord& record, int field, qint32 value) {
    return VisitField(record, field, [field, value](auto& place) {
        using TPlace = std::remove_reference_t<decltype(place)>;
        if constexpr (sizeof(TPlace) < sizeof value) {
            // The volume of a large trade may exceed 16 bits and is limited to the largest value.
            place = static_cast<TPlace>(std::clamp<qint64>(value, 0, std::numeric_limits<TPlace>::max()));
        } else if constexpr (std::is_signed_v<TPlace>) {
            place = field == FieldAmount ? value : LimitPrice(value);
        } else {
            place = static_cast<TPlace>(value);
        }
    });
}

}  // namespace datacenter
