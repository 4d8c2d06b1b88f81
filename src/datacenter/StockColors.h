#pragma once

#include <QString>

#include <array>

namespace datacenter {

/// Colours of fixed, rising, falling and unchanged prices as 0xAARRGGBB, by the flag of a field text.
struct TStockColors {
    std::array<quint32, 4> Colors{0xFFFFFF00, 0xFFFF0000, 0xFF00FF00, 0xFFFFFFFF};

    /// Grey outside 0 to 3.
    quint32 Get(int index) const { return index >= 0 && index < 4 ? Colors[index] : 0xFF808080; }
};

/// From the style's StockColor.xml, else the program folder's, else built in.
TStockColors LoadStockColors(const QString& style);

/// A price text with its flag against a reference: 1 above, 2 below, 3 equal.
QString FormatPriceWithFlag(qint32 value, int decimals, qint32 reference, int& flag);

struct TTrendArrow {
    QString Text;
    int Flag = 0;
};
TTrendArrow GetTrendArrow(qint32 bid, qint32 ask, qint32 price);

}  // namespace datacenter
