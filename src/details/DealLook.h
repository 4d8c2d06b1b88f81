#pragma once

#include <QColor>
#include <QString>
#include <QStringList>

#include "datacenter/StockColors.h"

namespace details {

/// Markets whose deal lists have special columns, and the offsets of the columns in the trade details.
struct TDealColumns {
    QStringList FullMarkets;   // with all columns; the user can switch the form
    QStringList ShortMarkets;  // only with the short form
    QStringList OtherHeads;    // titles for both kinds of markets; an empty one is the usual title
    std::vector<int> MinuteOffsets;
    std::vector<int> BarOffsets;

    bool HasFullForm(int market) const { return FullMarkets.contains(QString::number(market)); }
    bool HasShortForm(int market) const { return ShortMarkets.contains(QString::number(market)); }
};
/// Colours, fonts and columns of the deal lists and of the trade details.
struct TDealLook {
    static constexpr int SmallestFont = 8;

    QColor BackColor{0, 0, 0};
    QColor TitleColor{255, 255, 0};
    QColor GridColor{255, 0, 0};
    QColor TitleBackColor{0, 0, 0};
    QString TitleName;  // empty: the font in the text "ST"
    int TitleSize = 9;
    QString FontName;  // empty: as the titles
    int FontSize = 11;
    bool NewStyle = false;
    datacenter::TStockColors PriceColors;
    TDealColumns Columns;

    QColor PriceColor(int index) const { return QColor::fromRgba(PriceColors.Get(index)); }
    QString TitleFamily() const;
    QString RowFamily() const;
};

/// Reads the user's file (User\PriceLabel\AcceptList.xml) and then the style's own one, which has priority.
/// What both lack is built in.
TDealLook LoadDealLook(const QString& style);
/// Saves colours and fonts in the user's file, and keeps its other content.
bool SaveDealLook(const TDealLook& look, QString* error = nullptr);

}  // namespace details
