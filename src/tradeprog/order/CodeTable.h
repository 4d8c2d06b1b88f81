#pragma once

#include <QStringList>

#include <vector>

#include "tradeprog/order/Quotes.h"

namespace tradeprog {

struct TPriceLimits {
    double Up = 0, Down = 0;  // 0: none
    QString UpText, DownText;
};

struct TClientCode {
    QString Code, Name;
    TPriceLimits Limits;  // of the time when the table came
    int Group = -1;
    QString GroupName;
};

/// The contracts that the server trades.
class TCodeTable {
public:
    TCodeTable() = default;
    /// The server's answer; one that is no table gives no codes.
    explicit TCodeTable(const QString& answer);

    /// In any letter case; nullptr when it isn't traded.
    const TClientCode* Find(const QString& code) const;
    const std::vector<TClientCode>& Codes() const { return codes_; }
    /// Those of the code's quote, which change with the day, unless it is older than the table or has none.
    TPriceLimits GetLimits(const TClientCode& code, const TClientQuotes& quotes) const;
    /// As lists offer them: products of the exchange first.
    QStringList Listed() const;

private:
    std::vector<TClientCode> codes_;
    foundation::TSec1900 arrivedAt_ = 0;
};

}  // namespace tradeprog
