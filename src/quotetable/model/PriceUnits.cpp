#include "quotetable/model/PriceUnits.h"

#include <algorithm>
#include <cmath>

#include "foundation/Files.h"
#include "platform/Gbk.h"
#include "platform/Paths.h"
#include "platform/XmlFile.h"
#include "quotetable/files/UserFiles.h"
#include "quotetable/model/PriceTexts.h"

namespace quotetable {

namespace {

const QString OldestVersion = QStringLiteral("20071113134318");

QString ChildText(const QDomElement& element, const char* name) {
    return element.firstChildElement(QLatin1String(name)).text().trimmed();
}

/// Reads a factor or rate; 0 if the text isn't a positive number.
double ToFactor(const QString& text) {
    bool ok = false;
    const double number = text.trimmed().toDouble(&ok);
    return ok && std::isfinite(number) && number > 0 ? number : 0;
}

template <typename TRead>
void ForEachChild(const QDomElement& parent, TRead read) {
    for (QDomElement child = parent.firstChildElement(); !child.isNull(); child = child.nextSiblingElement())
        read(child);
}

TCurrency ReadCurrency(const QDomElement& element) {
    const QDomElement convert = element.firstChildElement(QStringLiteral("Convert"));
    TCurrency currency{ChildText(element, "Name").left(32),
                       TextToInt(ChildText(element, "Id"), 0),
                       ToFactor(convert.attribute(QStringLiteral("Default"))),
                       {}};
    const int market = TextToInt(ChildText(convert, "MarketId"), datacenter::NoMarket);
    if (market >= 0 && market < datacenter::NoMarket)
        currency.RateCode.Code = {static_cast<quint16>(market), ChildText(convert, "CodeAlias2")};
    return currency;
}

TPriceCodeUnit ReadCodeUnit(const QDomElement& element) {
    TPriceCodeUnit unit;
    unit.SubMarketName = ChildText(element, "SubMarketName").left(16);
    unit.Market = TextToInt(ChildText(element, "Market"), datacenter::NoMarket);
    unit.SubMarket = TextToInt(ChildText(element, "SubMarket"), -1);
    unit.Currency = TextToInt(ChildText(element, "Currency"), 0);
    unit.Weight = TextToInt(ChildText(element, "Weight"), 0);
    ForEachChild(element.firstChildElement(QStringLiteral("WeightUnitList")), [&](const QDomElement& child) {
        unit.Weights.push_back({ChildText(child, "Name").left(32), TextToInt(ChildText(child, "Id"), 0),
                                ToFactor(ChildText(child, "Convert"))});
    });
    return unit;
}

template <typename TUnit>
int IndexOfUnit(const std::vector<TUnit>& units, int number, int own) {
    const auto found =
        std::find_if(units.begin(), units.end(), [&](const TUnit& unit) { return unit.Id == number; });
    if (found != units.end()) return static_cast<int>(found - units.begin());
    return number >= 0 && number < static_cast<int>(units.size()) ? number : own;
}

bool IsIndex(int index, size_t size) {
    return index >= 0 && index < static_cast<int>(size);
}

}  // namespace

QByteArray TPriceUnitDB::DefaultFile() {
    const QString currencies = QStringLiteral(R"(
  <CurrencyUnitList>
    <CurrencyUnit><Name>人民币</Name><Id>0</Id>
      <Convert Default="7.5055"><MarketId>18</MarketId><CodeAlias2>111000</CodeAlias2></Convert></CurrencyUnit>
    <CurrencyUnit><Name>美元</Name><Id>1</Id><Convert Default="1"/></CurrencyUnit>
  </CurrencyUnitList>)");
    const QString code = QStringLiteral(R"(
    <Code><Market>1</Market><SubMarketName>%1</SubMarketName><SubMarket>%2</SubMarket><Currency>0</Currency>
      <Weight>%3</Weight><WeightUnitList>
        <WeightUnit><Name>手</Name><Id>0</Id><Convert>1</Convert></WeightUnit>
        <WeightUnit><Name>吨</Name><Id>1</Id><Convert>%4</Convert></WeightUnit></WeightUnitList></Code>)");
    QString text = QStringLiteral(R"(<?xml version="1.0" encoding="GB2312"?>
<CodeInfo Source="ZorvanServer2.01" Version="20071113134318" UpdateTime="2007-11-13 13:43:18">)") +
                   currencies + QStringLiteral("\n  <CodeList>");
    text += code.arg(QStringLiteral("沪铜")).arg(0).arg(1).arg(5);
    text += code.arg(QStringLiteral("铝")).arg(1).arg(1).arg(5);
    text += code.arg(QStringLiteral("天胶燃油锌")).arg(2).arg(0).arg(10);
    text += code.arg(QStringLiteral("燃油")).arg(3).arg(0).arg(10);
    text += code.arg(QStringLiteral("锌")).arg(4).arg(0).arg(10);
    text += QStringLiteral("\n  </CodeList>\n</CodeInfo>\n");
    return platform::ToGbk(text);
}

bool TPriceUnitDB::Load(const QString& file, const TDataFacade& data, QString* error) {
    const QByteArray bytes = platform::ReadWholeFile(file);
    bool found = !bytes.isEmpty();
    QString problem;
    if (found && Read(bytes, &problem)) {
        if (version_ >= OldestVersion) {
            RefreshRateCodes(data);
            return true;
        }
        foundation::KeepDamagedFile(file, QStringLiteral("文件 %1 的版本太旧。").arg(file));
        found = false;
    }
    if (found) {
        currencies_.clear();
        codeUnits_.clear();
        if (error) *error = FormatPriceText(cLoadPriceUnitFileError, file, problem);
        return false;
    }
    // The built-in units are used even if the file can't be written, for example in a folder without write
    // permission.
    BeginUserFile(file, DefaultFile());
    Read(DefaultFile(), nullptr);
    RefreshRateCodes(data);
    return true;
}

bool TPriceUnitDB::Read(const QByteArray& bytes, QString* error) {
    const platform::TXmlLoadResult loaded = platform::ParseXml(bytes);
    const QDomElement root = loaded.Document.documentElement();
    version_ = root.attribute(QStringLiteral("Version")).trimmed();
    currencies_.clear();
    codeUnits_.clear();
    const QDomElement currencies = root.firstChildElement(QStringLiteral("CurrencyUnitList"));
    const QDomElement codes = root.firstChildElement(QStringLiteral("CodeList"));
    ForEachChild(currencies, [&](const QDomElement& child) { currencies_.push_back(ReadCurrency(child)); });
    ForEachChild(codes, [&](const QDomElement& child) {
        TPriceCodeUnit unit = ReadCodeUnit(child);
        unit.Currency = IndexOfUnit(currencies_, unit.Currency, unit.Currency);
        unit.Weight = IndexOfUnit(unit.Weights, unit.Weight, unit.Weight);
        codeUnits_.push_back(std::move(unit));
    });
    if (error) {
        *error = root.isNull()         ? loaded.Error
                 : currencies.isNull() ? PriceText(cLoadXmlFileNotFoundPriceCurrencyUnitInfoError)
                                       : PriceText(cLoadXmlFileNotFoundPriceCodeUnitInfoError);
    }
    // An outdated file is replaced, so it doesn't matter what it lacks.
    return !root.isNull() && (version_ < OldestVersion || (!currencies.isNull() && !codes.isNull()));
}

void TPriceUnitDB::RefreshRateCodes(const TDataFacade& data) {
    for (TCurrency& currency : currencies_) {
        if (!currency.RateCode.IsEmpty())
            currency.RateCode.SubMarket = data.Codes().GetCodeKind(currency.RateCode.Code);
    }
}

const TPriceCodeUnit* TPriceUnitDB::FindPriceCodeUnit(const TPriceCode& code, const TDataFacade& data) const {
    if (!data.IsValidCode(code)) return nullptr;
    const int subMarket = data.Codes().GetCodeKind(code.Code);
    const auto found = std::find_if(codeUnits_.begin(), codeUnits_.end(), [&](const TPriceCodeUnit& unit) {
        return unit.Market == code.Code.Market && unit.SubMarket == subMarket;
    });
    return found == codeUnits_.end() ? nullptr : &*found;
}

int TPriceUnitDB::CurrencyIndex(int unit, const TPriceCodeUnit& codeUnit) const {
    return IndexOfUnit(currencies_, unit, codeUnit.Currency);
}

int TPriceUnitDB::WeightIndex(int unit, const TPriceCodeUnit& codeUnit) {
    return IndexOfUnit(codeUnit.Weights, unit, codeUnit.Weight);
}

double TPriceUnitDB::GetCurrencyRate(int index, const TDataFacade& data) const {
    if (!IsIndex(index, currencies_.size())) return 0;
    const TCurrency& currency = currencies_[index];
    if (!UseFixedRates && data.IsValidCode(currency.RateCode)) {
        const double rate = data.Prices().GetFieldValue(currency.RateCode.Code, datacenter::FieldLast);
        if (rate > 0) return rate;
    }
    return currency.DefaultRate;
}

std::optional<double> TPriceUnitDB::Convert(double value, EConvertKind kind, const TPriceCodeUnit& codeUnit,
                                            int currency, int weight, const TDataFacade& data) const {
    const bool byCurrency =
        (kind == EConvertKind::Amount || kind == EConvertKind::Price) && currency != codeUnit.Currency;
    const bool byWeight =
        (kind == EConvertKind::Quantity || kind == EConvertKind::Price) && weight != codeUnit.Weight;
    if (!byCurrency && !byWeight) return std::nullopt;
    double factor = 1;
    if (byCurrency) factor *= GetCurrencyRate(currency, data) / GetCurrencyRate(codeUnit.Currency, data);
    if (byWeight) {
        if (!IsIndex(weight, codeUnit.Weights.size()) || !IsIndex(codeUnit.Weight, codeUnit.Weights.size()))
            return std::nullopt;
        factor *= codeUnit.Weights[codeUnit.Weight].Convert / codeUnit.Weights[weight].Convert;
    }
    // The file may lack a rate or a factor.
    if (!std::isfinite(factor) || factor <= 0) return std::nullopt;
    return value * factor;
}

}  // namespace quotetable
