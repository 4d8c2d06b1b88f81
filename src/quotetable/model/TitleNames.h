#pragma once

#include <QStringList>

#include "quotetable/model/DataFacade.h"
#include "quotetable/model/MarketRecord.h"

namespace quotetable {

/// Captions of the columns, and the user's own captions for the arbitrage sector (MarketTitle.dat).
class TTitleNames {
public:
    /// Takes the captions from the field-title table of this moment.
    void InitTitleNames(const TDataFacade& data);
    /// Built-in captions when there is no file.
    void LoadArbitrageTitles(const QString& file);
    bool SaveArbitrageTitles(const QString& file, QString* error = nullptr);

    /// As grid headers and menus show them.
    std::span<const QString> GetTitleNames() const { return titles_; }
    /// The same with "_" in place of blanks, for lists and layout texts.
    std::span<const QString> GetTitleListNames() const { return listNames_; }

    /// Caption in a market, the plain one without a market; empty for no column.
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
    QStringList arbitrageTitles_;  // "name and id,column=caption"
    bool arbitrageModified_ = false;
};

/// Columns that the title dialog doesn't offer for a market (User\NotNeedTitle.ini).
std::vector<int> GetNotNeedTitles(int marketId);

}  // namespace quotetable
