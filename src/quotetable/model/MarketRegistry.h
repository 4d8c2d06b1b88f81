#pragma once

#include "quotetable/files/MarketFiles.h"

namespace quotetable {

/// All markets and sectors, with their files. A record stays at its address until the sector is deleted or
/// the exchange drops the market. Code that runs later, such as after a dialog, has to find it again by its
/// handle.
class TMarketRegistry {
public:
    /// Files are searched in `folder` and its subfolders.
    TMarketRegistry(const TDataFacade& data, QString folder);

    /// "自选", "套利", the exchange markets in use in the order of the market list, then the other sectors
    /// loaded so far.
    const TMarkets& GetMarkets() const { return markets_; }
    const QString& GetFolder() const { return folder_; }

    /// nullptr if there is none. The same for the next functions.
    TMarketInfo* Find(TMarketHandle handle) const;
    TMarketInfo* FindMarketByName(const QString& displayName) const;
    TMarketInfo* FindMarketById(int id) const;
    /// Finds a market by its id, or a sector (id below 0) by its name. If it isn't loaded yet, it is read
    /// from its file.
    TMarketInfo* FindMarketRecord(int id, const QString& name);
    /// The name that the user has given the market, or else the exchange's name for it.
    QString GetMarketDisplayName(const TMarketInfo& market) const;

    /// Loads the markets, or updates them if the code tables have changed. Loaded records stay, with their
    /// unsaved changes. Returns false if there was nothing to do.
    bool Refresh();
    /// Removes codes that no longer exist and adds new ones, if the code tables have changed.
    void RecheckMarketCodes(TMarketInfo& market);

    /// The first name like "新板块0" that no market and no file has.
    QString NewSectorName() const;
    /// Whether a new sector can have the name; else `error` gets a sentence for the user.
    bool IsNewSectorName(const QString& name, QString* error = nullptr) const;
    /// Adds a sector with these layouts, or with the default one if there are none. Returns nullptr if the
    /// name can't be used.
    TMarketInfo* AddSector(const QString& name, const TTitleModes& modes = {}, QString* error = nullptr);
    /// Deletes a sector of the user, with its files. Returns false for any other market.
    bool DeleteSector(TMarketHandle handle);
    /// Returns false if the name can't be used. An exchange market that gets the exchange's name again also
    /// follows later changes of that name.
    bool Rename(TMarketInfo& market, const QString& name, QString* error = nullptr);

    /// Builds the categories anew: from the sub-markets, for option markets by calls and puts.
    bool RebuildCategories(TMarketInfo& market);
    /// Sets the exchange markets whose categories are made from the sub-markets at each refresh.
    void SetKeepTreeFresh(std::vector<int> markets) { keepTreeFresh_ = std::move(markets); }

    /// Saves the record and the categories, if modified. Returns false with a message for the user if a file
    /// can't be written; that part stays modified.
    bool SaveMarket(TMarketInfo& market, QString* error = nullptr);
    bool SaveModified();

private:
    TMarketInfo* Add(std::unique_ptr<TMarketInfo> market);
    std::unique_ptr<TMarketInfo> InitMarketInfo(const QString& name, int id) const;
    std::unique_ptr<TMarketInfo> LoadSector(const QString& name, int id) const;
    std::unique_ptr<TMarketInfo> LoadExchangeMarket(int id) const;
    void LoadCategories(TMarketInfo& market) const;
    void RefreshCategories(TMarketInfo& market);
    QString MarketFilePath(const TMarketInfo& market) const;
    QString TypeFilePath(const QString& name) const;

    const TDataFacade& data_;
    QString folder_;
    TMarkets markets_;
    std::vector<int> keepTreeFresh_;
    int lastHandle_ = 0;
    std::pair<int, quint32> refreshedAt_{-1, 0};  // generation of the code tables, stamp of the market list
};

/// Whether the user may delete and rename the market: any sector but "自选" and "套利".
bool IsUserSector(const TMarketInfo& market);

}  // namespace quotetable
