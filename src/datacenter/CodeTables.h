#pragma once

#include <QHash>
#include <QString>

#include <array>
#include <vector>

#include "datacenter/Records.h"

namespace datacenter {

enum class EServerKind : quint8 { Futures = 0, Stock = 1, Spot = 2, Options = 3 };
constexpr int ServerKindCount = 4;
constexpr int GlobalIndexCount = 40000;
/// First global index of each server kind; the last entry is the end of the options' range.
constexpr std::array<int, ServerKindCount + 1> GlobalIndexOffsets{0, 10000, 20000, 25000, 30000};

/// `TCodeFileRecord::Kind` of a code that isn't offered in any list or search.
constexpr quint8 HiddenKind = 255;

/// How many local indexes a server may use. In the futures' range, the indexes after them are for the user's
/// spreads.
int LocalIndexCount(EServerKind server);

/// One known code: its table entry, and what follows from it.
struct TCodeItem {
    TQuoteCode Code;
    TCodeFileRecord Record;
    EServerKind Server = EServerKind::Futures;
    int GlobalIndex = -1;
};

/// The code tables of all servers (FutureTable.dat, StockTable.dat and so on) and the codes of the user's
/// spreads in market 88.
class TCodeTables {
public:
    struct TLoadResult {
        bool Ok = true;
        QString Error;
        bool IsNew = false;  // the table has other records than before
        /// Codes that are new, or belong to another contract or price unit than in the old table.
        std::vector<TQuoteCode> Changed = {};
        /// Other codes that have another index than in the old table.
        std::vector<TQuoteCode> Moved = {};
    };

    /// Reads the content of a server's table file: u32 stamp, u16 count, then the records.
    TLoadResult SetTable(EServerKind server, const QByteArray& fileBytes);
    /// Reads the server's table file. If there is none, the table stays as it is, which is no error.
    TLoadResult LoadTableFile(EServerKind server);
    static QString TableFileName(EServerKind server);
    /// The version number of the loaded table; 0 without one.
    quint32 GetStamp(EServerKind server) const;

    /// Replaces the codes of the user's spreads. Codes with a local index outside 8800 to 9999 are left out.
    /// Returns how many were taken.
    int SetArbitrageCodes(const std::vector<TCodeFileRecord>& codes);
    int AddArbitrageCodes(const std::vector<TCodeFileRecord>& codes);

    /// Returns nullptr if unknown. The result is valid until a table or the user's codes change.
    const TCodeItem* Find(const TQuoteCode& code) const;
    /// Also of a code that the present tables lack, as pages still show its prices; 0 if it was never known.
    int GetDecimals(const TQuoteCode& code) const { return decimals_.value(code); }
    const TCodeItem* FindByIndex(int globalIndex) const;
    /// The code at an index of a server's table; never one of the user's own codes.
    const TCodeItem* FindServerCode(EServerKind server, int localIndex) const;
    /// The codes in use, in the order of the tables.
    const std::vector<TCodeItem>& GetItems() const { return items_; }
    /// Positions in `GetItems()` of the codes of one market, in the order of the table.
    const std::vector<int>& GetMarketItems(int market) const;
    /// A number that grows with every change of the tables.
    int GetGeneration() const { return generation_; }

private:
    void Rebuild();

    std::array<std::vector<TCodeFileRecord>, ServerKindCount> tables_;
    std::array<quint32, ServerKindCount> stamps_{};
    std::vector<TCodeFileRecord> arbitrage_;
    std::vector<TCodeItem> items_;
    std::vector<int> byIndex_;  // position in `items_` by global index; -1: none
    QHash<TQuoteCode, int> byCode_;
    QHash<TQuoteCode, int> decimals_;  // of all codes since the start of the program
    QHash<int, std::vector<int>> byMarket_;
    int generation_ = 0;
};

}  // namespace datacenter
