#pragma once

#include <QString>

#include <optional>
#include <vector>

#include "datacenter/Records.h"

namespace datacenter {

struct TSubMarket {
    int Id = 0;
    QString Name;
    std::optional<TProductTradeTime> TradeTime;  // replaces the market's
};

struct TMarket {
    int Id = 0;
    QString Name;
    quint8 Kind = 0;  // top two bits: 0 stock, 1 futures, 2 spot by order quantity, 3 other
    bool Use = false;
    TProductTradeTime TradeTime;
    std::vector<TSubMarket> Subs;
};

/// The markets of MarInfo.xml, in file order.
class TMarketList {
public:
    /// False and the old list kept when the document is no market list.
    bool SetDocument(const QByteArray& xml, QString* error = nullptr);
    /// Without a usable file the list stays as it is, and the server sends it again.
    void LoadFile();
    static QString FilePath();

    quint32 GetStamp() const { return stamp_; }
    const std::vector<TMarket>& GetMarkets() const { return markets_; }
    const TMarket* Find(int id) const;

private:
    quint32 stamp_ = 0;
    std::vector<TMarket> markets_;
};

}  // namespace datacenter
