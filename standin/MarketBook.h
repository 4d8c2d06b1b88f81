#pragma once

#include <array>
#include <functional>
#include <map>
#include <vector>

#include "datacenter/MarketList.h"
#include "standin/MarketFormula.h"

namespace standin {

/// Everything that is traded here: the markets, the codes of every server, and the files that describe them
/// to a terminal.
class TMarketBook {
public:
    explicit TMarketBook(EMarketKind kind = EMarketKind::Zigzag);

    /// The codes of one server, by their local index.
    const std::vector<TMarketFormula>& Codes(datacenter::EServerKind server) const;
    /// nullptr if the code isn't traded here. The pointer is valid until the book changes.
    const TMarketFormula* Find(const datacenter::TQuoteCode& code) const;

    /// Gives a market extra codes like "X820001" (market and running number), which replace those of an
    /// earlier call. Returns how many fitted into the server's table. Their prices always follow
    /// `TZigzagCourse`.
    int SetExtraCodes(int market, int count);
    /// Lets the function change the list of what is traded. The codes of a server get their local indexes by
    /// their order in the list.
    void ChangeCodes(const std::function<void(std::vector<TInstrument>&)>& change);
    /// Seconds between two possible changes of a quote.
    int Pace() const { return codes_[0].front().Pace(); }
    void SetTradeTime(int market, const datacenter::TProductTradeTime& times);

    /// The code table file of a terminal: stamp, count and records.
    QByteArray CodeTableFile(datacenter::EServerKind server) const;
    /// The content of MarInfo.xml.
    QByteArray MarketListFile() const;
    /// The version of all files together. It is computed from their content, since terminals keep the files
    /// between runs.
    quint32 Stamp() const { return stamp_; }
    /// Gives the files a new stamp even if their content hasn't changed.
    void Touch();

private:
    void Rebuild();
    void Add(const TInstrument& instrument, EMarketKind kind);

    const EMarketKind kind_;
    std::vector<datacenter::TMarket> markets_;
    std::vector<TInstrument> instruments_;  // without the extra codes
    std::map<int, int> extraCodes_;         // by market
    std::array<std::vector<TMarketFormula>, datacenter::ServerKindCount> codes_;
    quint32 stamp_ = 1;
    quint16 revision_ = 0;
};

}  // namespace standin
