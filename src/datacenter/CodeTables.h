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
/// First global index of each server kind; the last entry ends the options.
constexpr std::array<int, ServerKindCount + 1> GlobalIndexOffsets{0, 10000, 20000, 25000, 30000};

/// Kind of a code that has a record but is offered nowhere.
constexpr quint8 HiddenKind = 255;

/// How many local indexes a server may use. Those behind them in the futures' range are the user's own.
int LocalIndexCount(EServerKind server);

/// One known code: its table entry with the places that are derived from it.
struct TCodeItem {
    TQuoteCode Code;
    TCodeFileRecord Record;
    EServerKind Server = EServerKind::Futures;
    int GlobalIndex = -1;
};

/// The code tables of all servers (FutureTable.dat and its sisters) and the user's own codes of market 88.
class TCodeTables {
public:
    struct TLoadResult {
        bool Ok = true;
        QString Error;
    };

    /// Reads one server's table file content: u32 stamp, u16 count, the records.
    TLoadResult SetTable(EServerKind server, const QByteArray& fileBytes);
    TLoadResult LoadTableFile(EServerKind server);
    static QString TableFileName(EServerKind server);
    /// Stamp of the loaded table, 0 without one.
    quint32 GetStamp(EServerKind server) const;

    /// The user's spread codes replace the earlier ones; local indexes from 8800, items above 9999 are
    /// refused.
    int SetArbitrageCodes(const std::vector<TCodeFileRecord>& codes);
    int AddArbitrageCodes(const std::vector<TCodeFileRecord>& codes);

    /// Valid until the next change of a table or of the user's codes; nullptr when unknown.
    const TCodeItem* Find(const TQuoteCode& code) const;
    const TCodeItem* FindByIndex(int globalIndex) const;
    /// The code that a server means by an index of its table; never one of the user's own.
    const TCodeItem* FindServerCode(EServerKind server, int localIndex) const;
    /// In-use codes in table order.
    const std::vector<TCodeItem>& GetItems() const { return items_; }
    /// Positions in GetItems() of one market's codes, in table order.
    const std::vector<int>& GetMarketItems(int market) const;
    /// Raised by every change.
    int GetGeneration() const { return generation_; }

private:
    void Rebuild();

    std::array<std::vector<TCodeFileRecord>, ServerKindCount> tables_;
    std::array<quint32, ServerKindCount> stamps_{};
    std::vector<TCodeFileRecord> arbitrage_;
    std::vector<TCodeItem> items_;
    std::vector<int> byIndex_;  // global index -> position in items_, -1 none
    QHash<TQuoteCode, int> byCode_;
    QHash<int, std::vector<int>> byMarket_;
    int generation_ = 0;
};

}  // namespace datacenter
