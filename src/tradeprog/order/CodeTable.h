#pragma once

#include <QStringList>

#include <vector>

#include "tradeprog/order/Quotes.h"

namespace tradeprog {

struct TPriceLimits {
    double Up = 0, Down = 0;  // 0: no limit
    QString UpText, DownText;
};

struct TClientCode {
    QString Code, Name;
    TPriceLimits Limits;  // as they were when the table came
    int Group = -1;
    QString GroupName;
};

/// The contracts that are traded at the server.
class TCodeTable {
public:
    TCodeTable() = default;
    /// Reads the server's answer. An answer without a table gives no codes.
    explicit TCodeTable(const QString& answer);

    /// Ignores the letter case. nullptr if the code isn't traded.
    const TClientCode* Find(const QString& code) const;
    const std::vector<TClientCode>& Codes() const { return codes_; }
    /// The code's price limits. They change daily, so those of its quote are used, unless the quote is older
    /// than the table or has none.
    TPriceLimits GetLimits(const TClientCode& code, const TClientQuotes& quotes) const;
    /// The codes in the order in which lists offer them: the exchange's own products first.
    QStringList Listed() const;

private:
    std::vector<TClientCode> codes_;
    foundation::TSec1900 arrivedAt_ = 0;
};

}  // namespace tradeprog
