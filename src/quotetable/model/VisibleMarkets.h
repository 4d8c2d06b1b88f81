#pragma once

#include "quotetable/model/MarketRegistry.h"

namespace quotetable {

/// A market or sector as settings name it: exchange markets by id, sectors by name.
struct TMarketName {
    QString Name;
    int Id = CommonSector;

    /// Reads a text like "现货=82", or only a name for a sector.
    static TMarketName FromText(const QString& text);
    QString ToText() const;
    friend bool operator==(const TMarketName& a, const TMarketName& b) {
        return a.Id >= 0 || b.Id >= 0 ? a.Id == b.Id : a.Name == b.Name;
    }
};

/// Whether this is "自选" or "套利". Their tabs are always first, and can't be moved or hidden.
bool HasFixedTab(const TMarketName& market);

/// The markets that a price group offers as tabs, in their order: "自选,套利,现货=82". The watch list and
/// "套利" are always first.
class TVisibleMarkets {
public:
    struct TEntry {
        TMarketName Market;
        TMarketHandle Handle = TMarketHandle::None;  // none: the market doesn't exist now
    };

    TVisibleMarkets() : TVisibleMarkets(QString()) {}
    explicit TVisibleMarkets(const QString& text);
    QString ToText() const;

    const std::vector<TEntry>& GetEntries() const { return entries_; }
    /// Looks up the markets, loads them from their files if necessary, and updates their names.
    void Resolve(TMarketRegistry& registry);

    void Add(const TMarketName& market);
    /// Moves a market to the position of another one. Returns false if one of them has a fixed tab.
    bool Move(TMarketHandle from, TMarketHandle to);
    void Rename(TMarketHandle handle, const QString& name);
    /// Removes a market and returns the one before it, whose tab is shown instead.
    TMarketName Remove(TMarketHandle handle);

private:
    std::vector<TEntry> entries_;
};

}  // namespace quotetable
