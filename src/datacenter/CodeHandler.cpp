#include "datacenter/CodeHandler.h"

#include <algorithm>

#include "datacenter/QuotePrices.h"
#include "datacenter/SpreadData.h"
#include "foundation/Log.h"
#include "platform/IniFile.h"
#include "platform/Paths.h"

namespace datacenter {

namespace {

constexpr int LastMarketWithTimes = 300;
constexpr size_t MaxMarketCodes = 10000;
constexpr size_t MaxSubMarkets = 20;

}  // namespace

bool TCodeHandler::IsValidCode(const TQuoteCode& code) const {
    return !code.IsEmpty() && tables_.Find(code);
}

QString TCodeHandler::GetCodeName(const TQuoteCode& code) const {
    const TCodeItem* item = tables_.Find(code);
    if (!item) return {};
    const auto own = ownNames_.constFind(code);
    return own == ownNames_.cend() ? item->Record.Name : *own;
}

QString TCodeHandler::GetTradeCode(const TQuoteCode& code) const {
    const TCodeItem* item = tables_.Find(code);
    return item ? item->Record.TradingCode : QString();
}

int TCodeHandler::GetCodeKind(const TQuoteCode& code) const {
    const TCodeItem* item = tables_.Find(code);
    return item ? item->Record.Kind : -1;
}

int TCodeHandler::GetPriceDecimals(const TQuoteCode& code) const {
    if (code.Market == ArbitrageMarket && TLDataIntf) {
        if (const std::optional<int> decimals = TLDataIntf->GetDecimals(code)) return *decimals;
    }
    return tables_.GetDecimals(code);
}

int TCodeHandler::GetVolumeDecimals(const TQuoteCode& code) const {
    const TProductTradeTime* times = FindTradeTime(code);
    return times ? times->AcceptDot : 0;
}

bool TCodeHandler::HasPrice(const TQuoteCode& code, int field, qint64 value) const {
    if (code.Market != ArbitrageMarket) return value != 0;
    return TLDataIntf && TLDataIntf->HasPrice(code, field);
}

bool TCodeHandler::HasVolumes(const TQuoteCode& code) const {
    return code.Market != ArbitrageMarket || HasPrice(code, FieldVolume, 0);
}

const TProductTradeTime* TCodeHandler::FindTradeTime(const TQuoteCode& code) const {
    if (code.Market == ArbitrageMarket && TLDataIntf) {
        const TQuoteCode main = TLDataIntf->GetMainCode(code);
        const bool isContract = !main.IsEmpty() && main.Market != ArbitrageMarket;
        if (const TProductTradeTime* times = isContract ? FindTradeTime(main) : nullptr) return times;
    }
    const TCodeItem* item = tables_.Find(code);
    const TMarket* market = item ? markets_.Find(code.Market) : nullptr;
    if (!market) return nullptr;
    for (const TSubMarket& sub : market->Subs) {
        if (sub.Id == item->Record.Kind && sub.TradeTime) return &*sub.TradeTime;
    }
    return &market->TradeTime;
}

void TCodeHandler::GetProductTradeTime(const TQuoteCode& code, TProductTradeTime& out) const {
    if (!code.IsEmpty() && code.Market > LastMarketWithTimes) {
        foundation::WriteLog(QStringLiteral("error TCodeHandler.GetProductTradeTime"));
        return;
    }
    if (const TProductTradeTime* times = FindTradeTime(code)) {
        out = *times;
    } else {
        out = {};
        out.Timezone = 0;
    }
}

int TCodeHandler::ZoneShift(const TQuoteCode& code) const {
    const TProductTradeTime* times = FindTradeTime(code);
    return (times ? times->Timezone : 0) * 3600 - foundation::GetPcUtcOffset();
}

foundation::TSec1900 TCodeHandler::ToLocalTime(const TQuoteCode& code, foundation::TSec1900 pcTime) const {
    return pcTime + static_cast<quint32>(ZoneShift(code));
}

foundation::TSec1900 TCodeHandler::ToPcTime(const TQuoteCode& code, foundation::TSec1900 marketTime) const {
    return marketTime - static_cast<quint32>(ZoneShift(code));
}

int TCodeHandler::BeijingShift(const TQuoteCode& code) const {
    constexpr int BeijingZone = 8;
    const TProductTradeTime* times = FindTradeTime(code);
    return times ? (BeijingZone - times->Timezone) * 3600 : 0;
}

EServerKind TCodeHandler::GetServerType(const TQuoteCode& code) const {
    const TCodeItem* item = tables_.Find(code);
    return item ? item->Server : EServerKind::Futures;
}

int TCodeHandler::GetServerIndex(const TQuoteCode& code) const {
    const TCodeItem* item = tables_.Find(code);
    return item ? item->GlobalIndex : -1;
}

int TCodeHandler::GetMarketCount() const {
    return static_cast<int>(markets_.GetMarkets().size());
}

int TCodeHandler::GetEnabledMarketId(int index) const {
    for (const TMarket& market : markets_.GetMarkets()) {
        if (market.Use && index-- == 0) return market.Id;
    }
    return -1;
}

bool TCodeHandler::IsMarketUsed(int market) const {
    const TMarket* found = market < 300 ? markets_.Find(market) : nullptr;
    return found && found->Use;
}

QString TCodeHandler::GetMarketName(int market) const {
    const TMarket* found = markets_.Find(market);
    return found ? found->Name : QString();
}

quint8 TCodeHandler::GetMarketKind(int market) const {
    const TMarket* found = markets_.Find(market);
    return found ? found->Kind : 0;
}

int TCodeHandler::GetMarketCodeCount(int market) const {
    return static_cast<int>(tables_.GetMarketItems(market).size());
}

std::vector<TQuoteCode> TCodeHandler::GetMarketCodes(int market) const {
    std::vector<TQuoteCode> codes;
    const std::vector<int>& positions = tables_.GetMarketItems(market);
    codes.reserve(std::min(positions.size(), MaxMarketCodes));
    for (const int position : positions) {
        if (codes.size() == MaxMarketCodes) break;
        codes.push_back(tables_.GetItems()[position].Code);
    }
    return codes;
}

std::vector<int> TCodeHandler::GetSubMarketIds(int market) const {
    std::vector<int> ids;
    if (const TMarket* found = markets_.Find(market)) {
        for (const TSubMarket& sub : found->Subs)
            ids.push_back(sub.Id);
    }
    std::sort(ids.begin(), ids.end());
    if (ids.size() > MaxSubMarkets) ids.resize(MaxSubMarkets);
    return ids;
}

QString TCodeHandler::GetSubMarketName(int market, int subMarket) const {
    if (const TMarket* found = markets_.Find(market)) {
        for (const TSubMarket& sub : found->Subs) {
            if (sub.Id == subMarket) return sub.Name;
        }
    }
    return {};
}

bool TCodeHandler::IsMarketTableLoaded(int market) const {
    return GetMarketCodeCount(market) > 0;
}

QString TCodeHandler::MakeCodeKey(const TQuoteCode& code, QChar separator) const {
    return IsValidCode(code) ? datacenter::MakeCodeKey(code, separator) : QString();
}

void TCodeHandler::LoadCodeNames() {
    const platform::TIniFile file(platform::GetUserFolder() + QStringLiteral("CodeNames.ini"));
    const QString section = QStringLiteral("Names");
    ownNames_.clear();
    for (const QString& key : file.ReadSection(section)) {
        const QString name = file.ReadString(section, key);
        if (!name.isEmpty()) ownNames_.insert(ParseCodeKey(key), name);
    }
}

}  // namespace datacenter
