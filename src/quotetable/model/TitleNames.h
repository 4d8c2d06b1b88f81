#pragma once

#include <QStringList>

#include "quotetable/model/DataFacade.h"
#include "quotetable/model/MarketRecord.h"

namespace quotetable {

/// Captions of the columns, and the user's own captions for the arbitrage sector (MarketTitle.dat).
class TTitleNames {
public:
    /// Reads the captions from the present table of field titles.
    void InitTitleNames(const TDataFacade& data);
    /// Reads the user's captions. Without a file, the built-in ones are used.
    void LoadArbitrageTitles(const QString& file);
    bool SaveArbitrageTitles(const QString& file, QString* error = nullptr);

    /// The captions in grid headers and menus.
    std::span<const QString> GetTitleNames() const { return titles_; }
    /// The captions with "_" instead of blanks, for lists and layout texts.
    std::span<const QString> GetTitleListNames() const { return listNames_; }

    /// Caption of a column in this market, or the usual one without a market. Empty if the column doesn't
    /// exist.
    QString GetColumnCaption(int column, const TMarketInfo* market, const TDataFacade& data) const;
    /// 201 captions for the title dialogs of a market.
    std::vector<QString> GetMarketTitleNames(int marketId, const TDataFacade& data) const;
    /// Names of the shown columns joined by ",", with the order-quantity captions in square brackets behind
    /// those of columns 11 and 40.
    QString GetTitleLayoutCaptions(const TTitleLayout& layout) const;

    /// The layouts that title dialogs and new sectors offer; the first is the default one.
    TTitleModes GetBuiltInTitleModes() const;

    /// The user's own caption in the arbitrage sector; empty when there is none.
    QString GetArbitrageCaption(const TMarketInfo& market, int column) const;
    void SetArbitrageCaption(const TMarketInfo& market, int column, const QString& caption);

private:
    std::array<QString, ColumnCount> titles_;
    std::array<QString, ColumnCount> listNames_;
    QStringList arbitrageTitles_;  // lines like "套利-3,6=结算价差": sector with id, column, caption
    bool arbitrageModified_ = false;
};

/// Columns that the title dialog doesn't offer for a market (User\NotNeedTitle.ini).
std::vector<int> GetNotNeedTitles(int marketId);

}  // namespace quotetable
