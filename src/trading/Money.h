#pragma once

#include <QString>

#include <optional>

namespace trading {

/// An amount of money in hundredths of a yuan.
struct TFen {
    qint64 Value = 0;
    bool IsExact = true;  // false: the text had more than two decimals, which are cut
};

/// From decimal text in yuan; nothing for any other text and beyond 64 bits.
std::optional<TFen> ReadFen(const QString& yuan);

/// As on cheques: 壹佰元零伍分.
QString MoneyToCapitalText(qint64 fen);

}  // namespace trading
