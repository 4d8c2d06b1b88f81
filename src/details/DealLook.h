#pragma once

#include <QColor>
#include <QString>
#include <QStringList>

#include "datacenter/StockColors.h"

namespace details {

/// Markets with columns of their own, and where the columns of the trade details stand.
struct TDealColumns {
    QStringList FullMarkets;   // with all columns, and the user may choose among them
    QStringList ShortMarkets;  // with the short form alone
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
    QString TitleName;  // empty: the text "ST"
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

/// The user's file (User\PriceLabel\AcceptList.xml) with what the style's own file says instead. What both
/// lack is built in.
TDealLook LoadDealLook(const QString& style);
/// Into the user's file, whose other content stays.
bool SaveDealLook(const TDealLook& look, QString* error = nullptr);

}  // namespace details
