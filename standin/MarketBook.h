#pragma once

#include <array>
#include <map>
#include <vector>

#include "datacenter/MarketList.h"
#include "standin/MarketFormula.h"

namespace standin {

/// What is traded: the markets, every server's codes, and the files that tell a terminal about them.
class TMarketBook {
public:
    explicit TMarketBook(EMarketKind kind = EMarketKind::Zigzag);

    /// The codes of one server by local index.
    const std::vector<TMarketFormula>& Codes(datacenter::EServerKind server) const;
    /// nullptr when the code is not traded here. Valid until the book changes.
    const TMarketFormula* Find(const datacenter::TQuoteCode& code) const;

    /// Adds codes like "X820001" (market and running number) to those of a market, in place of earlier ones.
    /// Returns how many found room in the server's table. They zigzag in every kind of market.
    int SetExtraCodes(int market, int count);
    /// Seconds between two moments at which a quote can change.
    int Pace() const { return codes_[0].front().Pace(); }
    void SetTradeTime(int market, const datacenter::TProductTradeTime& times);

    /// Stamp, count and records, as terminals keep them.
    QByteArray CodeTableFile(datacenter::EServerKind server) const;
    /// MarInfo.xml
    QByteArray MarketListFile() const;
    /// One stamp for all files. It depends on what they hold, as terminals keep them from run to run.
    quint32 Stamp() const { return stamp_; }
    /// Gives the files a new stamp, also when they hold what they held before.
    void Touch();

private:
    void Rebuild();
    void Add(const TInstrument& instrument, EMarketKind kind);

    const EMarketKind kind_;
    std::vector<datacenter::TMarket> markets_;
    std::map<int, int> extraCodes_;  // by market
    std::array<std::vector<TMarketFormula>, datacenter::ServerKindCount> codes_;
    quint32 stamp_ = 1;
    quint16 revision_ = 0;
};

}  // namespace standin
