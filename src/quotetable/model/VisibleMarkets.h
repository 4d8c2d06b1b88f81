#pragma once

#include "quotetable/model/MarketBook.h"

namespace quotetable {

/// A market or sector as settings name it: exchange markets by id, sectors by name.
struct TMarketName {
    QString Name;
    int Id = CommonSector;

    /// "现货=82"; a sector by its name alone.
    static TMarketName FromText(const QString& text);
    QString ToText() const;
    friend bool operator==(const TMarketName& a, const TMarketName& b) {
        return a.Id >= 0 || b.Id >= 0 ? a.Id == b.Id : a.Name == b.Name;
    }
};

/// The markets that a price group offers as tabs, in their order: "自选,套利,现货=82". The watch list and
/// "套利" always stand first.
class TVisibleMarkets {
public:
    struct TEntry {
        TMarketName Market;
        TMarketHandle Handle = TMarketHandle::None;  // none: no such market now
    };

    TVisibleMarkets() : TVisibleMarkets(QString()) {}
    explicit TVisibleMarkets(const QString& text);
    QString ToText() const;

    const std::vector<TEntry>& GetEntries() const { return entries_; }
    /// Finds the markets, from their files where need be, and takes their present names.
    void Resolve(TMarketBook& book);

    void Add(const TMarketName& market);
    /// To the place of another one; the two first stay where they are.
    bool Move(TMarketHandle from, TMarketHandle to);
    void Rename(TMarketHandle handle, const QString& name);
    /// Answers the market before it, whose tab takes its place.
    TMarketName Remove(TMarketHandle handle);

private:
    std::vector<TEntry> entries_;
};

}  // namespace quotetable
