#pragma once

#include <QString>

#include <optional>
#include <vector>

#include "datacenter/Records.h"

namespace datacenter {

struct TSubMarket {
    int Id = 0;
    QString Name;
    std::optional<TProductTradeTime> TradeTime;  // replaces that of the market

    friend bool operator==(const TSubMarket&, const TSubMarket&) = default;
};

struct TMarket {
    int Id = 0;
    QString Name;
    quint8 Kind = 0;  // top two bits: 0 stock, 1 futures, 2 spot by order quantity, 3 other
    bool Use = false;
    TProductTradeTime TradeTime;
    std::vector<TSubMarket> Subs;

    friend bool operator==(const TMarket&, const TMarket&) = default;
};

/// The markets of MarInfo.xml, in the order of the file.
class TMarketList {
public:
    /// Returns false and keeps the old list if the document is no market list.
    bool SetDocument(const QByteArray& xml, QString* error = nullptr);
    /// Reads the saved file. Without a usable one the list is unchanged; the server sends it again.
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
