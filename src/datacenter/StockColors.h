#pragma once

#include <QString>

#include <array>

namespace datacenter {

/// Colours of fixed, rising, falling and unchanged prices as 0xAARRGGBB. The index is the flag of a field
/// text.
struct TStockColors {
    std::array<quint32, 4> Colors{0xFFFFFF00, 0xFFFF0000, 0xFF00FF00, 0xFFFFFFFF};

    /// Returns grey for an index outside 0 to 3.
    quint32 Get(int index) const { return index >= 0 && index < 4 ? Colors[index] : 0xFF808080; }
};

/// Reads the colours from StockColor.xml, in the folder of the style or else in the program folder; missing
/// ones have built-in values.
TStockColors LoadStockColors(const QString& style);

/// Returns the price as text, and in `flag` how it compares with the reference: 1 above, 2 below, 3 equal.
QString FormatPriceWithFlag(qint32 value, int decimals, qint32 reference, int& flag);

}  // namespace datacenter
