#pragma once

#include <QStringList>

#include <vector>

namespace tradeprog {

struct TClientCode {
    QString Code, Name;
    double LimitUp = 0, LimitDown = 0;  // 0: none
    QString LimitUpText, LimitDownText;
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
    /// As lists offer them: products of the exchange first.
    QStringList Listed() const;

private:
    std::vector<TClientCode> codes_;
};

}  // namespace tradeprog
