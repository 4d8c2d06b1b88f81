#pragma once

#include <QHash>
#include <QString>

#include <vector>

#include "datacenter/CodeTables.h"
#include "datacenter/MarketList.h"
#include "foundation/Times.h"

namespace datacenter {

class ITLDataInterface;

/// Queries about codes and markets over the code tables and the market list; keeps nothing of its own but the
/// user's names of codes. "Unknown" is a code that the tables don't hold.
class TCodeHandler {
public:
    TCodeHandler(TCodeTables& tables, const TMarketList& markets) : tables_(tables), markets_(markets) {}

    /// The user's spreads; null until their book exists.
    ITLDataInterface* TLDataIntf = nullptr;

    bool IsValidCode(const TQuoteCode& code) const;
    /// The user's own name, else the table's; empty when unknown.
    QString GetCodeName(const TQuoteCode& code) const;
    QString GetTradeCode(const TQuoteCode& code) const;
    /// Sub-market number; -1 when unknown.
    int GetCodeKind(const TQuoteCode& code) const;
    int GetPriceDecimals(const TQuoteCode& code) const;
    int GetVolumeDecimals(const TQuoteCode& code) const;
    /// Whether the value that the code's quote record holds is a price. 0 stands for "none" in every record
    /// but a spread's.
    bool HasPrice(const TQuoteCode& code, int field, qint64 value) const;
    /// A spread may have none. Then each new price counts as a trade.
    bool HasVolumes(const TQuoteCode& code) const;
    /// Zeros when unknown. A market of 301 or more is reported, and the output stays as it is.
    void GetProductTradeTime(const TQuoteCode& code, TProductTradeTime& out) const;
    /// From this computer's clock to the clock of the code's market.
    foundation::TSec1900 ToLocalTime(const TQuoteCode& code, foundation::TSec1900 pcTime) const;
    /// And back.
    foundation::TSec1900 ToPcTime(const TQuoteCode& code, foundation::TSec1900 marketTime) const;
    /// Seconds from the clock of the code's market to Beijing time, in which pages show all markets side by
    /// side.
    int BeijingShift(const TQuoteCode& code) const;

    EServerKind GetServerType(const TQuoteCode& code) const;
    /// 0 to 39999, -1 when unknown.
    int GetServerIndex(const TQuoteCode& code) const;

    int GetMarketCount() const;
    int GetEnabledMarketId(int index) const;
    bool IsMarketUsed(int market) const;
    QString GetMarketName(int market) const;
    quint8 GetMarketKind(int market) const;
    int GetMarketCodeCount(int market) const;
    /// In table order, at most 10000.
    std::vector<TQuoteCode> GetMarketCodes(int market) const;
    /// Ascending, at most 20.
    std::vector<int> GetSubMarketIds(int market) const;
    QString GetSubMarketName(int market, int subMarket) const;
    /// Whether the table that holds this market's codes is there, so that a code which it lacks is really
    /// gone.
    bool IsMarketTableLoaded(int market) const;

    void SetArbitrageCodes(const std::vector<TAddCodeV3>& codes) { tables_.SetArbitrageCodes(codes); }
    void AddArbitrageCodes(const std::vector<TAddCodeV3>& codes) { tables_.AddArbitrageCodes(codes); }

    /// Decimal market, separator, numeric code; empty when unknown.
    QString MakeCodeKey(const TQuoteCode& code, QChar separator) const;

    /// Reads User\CodeNames.ini.
    void LoadCodeNames();

    const TCodeTables& GetTables() const { return tables_; }
    const TMarketList& GetMarkets() const { return markets_; }

private:
    /// Of the sub-market when it has its own, else of the market; of a spread's main contract. nullptr when
    /// unknown.
    const TProductTradeTime* FindTradeTime(const TQuoteCode& code) const;
    int ZoneShift(const TQuoteCode& code) const;

    TCodeTables& tables_;
    const TMarketList& markets_;
    QHash<TQuoteCode, QString> ownNames_;
};

}  // namespace datacenter
