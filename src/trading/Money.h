#pragma once

#include <QString>

#include <optional>

namespace trading {

/// An amount of money in hundredths of a yuan.
struct TFen {
    qint64 Value = 0;
    bool IsExact = true;  // false: further decimals were cut off
};

/// Reads an amount in yuan; nullopt if the text is no decimal number, or the amount is too large.
std::optional<TFen> ReadFen(const QString& yuan);

/// The amount in capital numerals, as on cheques: 壹佰元零伍分.
QString MoneyToCapitalText(qint64 fen);

}  // namespace trading
