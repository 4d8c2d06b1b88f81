#pragma once

#include <QHash>
#include <QString>

#include <vector>

#include "datacenter/CodeTables.h"
#include "datacenter/MarketList.h"
#include "foundation/Times.h"

namespace datacenter {

class ITLDataInterface;

/// Answers questions about codes and markets from the code tables and the market list. A code is "unknown" if
/// the tables don't hold it.
class TCodeHandler {
public:
    TCodeHandler(TCodeTables& tables, const TMarketList& markets) : tables_(tables), markets_(markets) {}

    /// The manager of the user's spreads; null until it is created.
    ITLDataInterface* TLDataIntf = nullptr;

    bool IsValidCode(const TQuoteCode& code) const;
    /// The user's own name for the code, otherwise that of the table; empty if unknown.
    QString GetCodeName(const TQuoteCode& code) const;
    QString GetTradeCode(const TQuoteCode& code) const;
    /// Sub-market number; -1 if unknown.
    int GetCodeKind(const TQuoteCode& code) const;
    int GetPriceDecimals(const TQuoteCode& code) const;
    int GetVolumeDecimals(const TQuoteCode& code) const;
    /// Whether a value from the code's quote record is a price. 0 means "none", except for spreads, which may
    /// cost 0.
    bool HasPrice(const TQuoteCode& code, int field, qint64 value) const;
    /// Whether the code has trading volumes. A spread may have none; then each new price counts as a trade.
    bool HasVolumes(const TQuoteCode& code) const;
    /// Returns zeros if unknown. For a market above 300, `out` is unchanged and an error is logged.
    void GetProductTradeTime(const TQuoteCode& code, TProductTradeTime& out) const;
    /// Converts a time of this computer's clock to the clock of the code's market.
    foundation::TSec1900 ToLocalTime(const TQuoteCode& code, foundation::TSec1900 pcTime) const;
    /// Converts a time of the market's clock to this computer's clock.
    foundation::TSec1900 ToPcTime(const TQuoteCode& code, foundation::TSec1900 marketTime) const;
    /// Seconds to add to a time of the code's market to get Beijing time, which pages use for all markets.
    int BeijingShift(const TQuoteCode& code) const;

    EServerKind GetServerType(const TQuoteCode& code) const;
    /// The code's global index, 0 to 39999; -1 if unknown.
    int GetServerIndex(const TQuoteCode& code) const;

    int GetMarketCount() const;
    int GetEnabledMarketId(int index) const;
    bool IsMarketUsed(int market) const;
    QString GetMarketName(int market) const;
    quint8 GetMarketKind(int market) const;
    int GetMarketCodeCount(int market) const;
    /// In the order of the table, at most 10000.
    std::vector<TQuoteCode> GetMarketCodes(int market) const;
    /// In ascending order, at most 20.
    std::vector<int> GetSubMarketIds(int market) const;
    QString GetSubMarketName(int market, int subMarket) const;
    /// Whether there is a code table for this market. Only then does a missing code mean that it no longer
    /// exists.
    bool IsMarketTableLoaded(int market) const;

    void SetArbitrageCodes(const std::vector<TAddCodeV3>& codes) { tables_.SetArbitrageCodes(codes); }
    void AddArbitrageCodes(const std::vector<TAddCodeV3>& codes) { tables_.AddArbitrageCodes(codes); }

    /// Market number, separator and code, such as "1|cu03"; empty if unknown.
    QString MakeCodeKey(const TQuoteCode& code, QChar separator) const;

    /// Reads the user's own names from User\CodeNames.ini.
    void LoadCodeNames();

    const TCodeTables& GetTables() const { return tables_; }
    const TMarketList& GetMarkets() const { return markets_; }

private:
    /// The trading times of the code's sub-market, or of its market if that has none; for a spread, those of
    /// its main contract. nullptr if unknown.
    const TProductTradeTime* FindTradeTime(const TQuoteCode& code) const;
    int ZoneShift(const TQuoteCode& code) const;

    TCodeTables& tables_;
    const TMarketList& markets_;
    QHash<TQuoteCode, QString> ownNames_;
};

}  // namespace datacenter
