#pragma once

#include "quotetable/files/MarketFiles.h"

namespace quotetable {

/// All markets and sectors with their files. Records stay where they are until the sector is deleted or the
/// exchange gives up the market; what must outlive an event names them by handle.
class TMarketBook {
public:
    /// `folder`: the market folder, searched with everything below it.
    TMarketBook(const TDataFacade& data, QString folder);

    /// "自选", "套利", the exchange markets in use in market-list order, then sectors that were asked for.
    const TMarkets& GetMarkets() const { return markets_; }
    const QString& GetFolder() const { return folder_; }

    /// nullptr when there is none, here and below.
    TMarketInfo* Find(TMarketHandle handle) const;
    TMarketInfo* FindMarketByName(const QString& displayName) const;
    TMarketInfo* FindMarketById(int id) const;
    /// A sector by name (id below 0), a market by id; read from its file and added when the book lacks it.
    TMarketInfo* FindMarketRecord(int id, const QString& name);
    /// The market's own name, for an exchange market without one the exchange's.
    QString GetMarketDisplayName(const TMarketInfo& market) const;

    /// Loads the markets; after the code tables changed, brings them up to date in place: nothing that was
    /// loaded is read again, nothing unsaved is lost. Answers whether there was something to do.
    bool Refresh();
    /// Drops codes that are gone and takes in new ones; costs nothing while the code tables stay the same.
    void RecheckMarketCodes(TMarketInfo& market);

    /// "新板块0" and so on, the first that no market and no file uses.
    QString NewSectorName() const;
    /// Whether a new sector can have the name; else `error` gets a sentence for the user.
    bool IsNewSectorName(const QString& name, QString* error = nullptr) const;
    /// A common sector with the given modes, the default one when there are none. nullptr for a refused name.
    TMarketInfo* AddSector(const QString& name, const TTitleModes& modes = {}, QString* error = nullptr);
    /// Removes a sector of the user with its files. False for everything else.
    bool DeleteSector(TMarketHandle handle);
    /// False for a refused name. An exchange market that takes the exchange's name follows it from then on.
    bool Rename(TMarketInfo& market, const QString& name, QString* error = nullptr);

    /// Builds the categories anew: from the sub-markets, for option markets by calls and puts.
    bool RebuildCategories(TMarketInfo& market);
    /// Exchange markets whose categories follow the sub-markets at each refresh.
    void SetKeepTreeFresh(std::vector<int> markets) { keepTreeFresh_ = std::move(markets); }

    /// Writes record and categories where they are modified. False with a sentence for the user when a file
    /// could not be written; that part stays modified.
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

/// The user may delete and rename it: a sector, but neither "自选" nor "套利".
bool IsUserSector(const TMarketInfo& market);

}  // namespace quotetable
