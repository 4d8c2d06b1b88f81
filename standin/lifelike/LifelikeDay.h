#pragma once

#include <vector>

#include "standin/lifelike/PriceWalk.h"

namespace standin {

/// All trades of one day, computed in the constructor along a `TPriceWalk`. `code` has to outlive the object.
class TLifelikeDay : public IDayTrades {
public:
    TLifelikeDay(const TLifelikeCode& code, const TDayClock& clock, int dayNumber);

    const TDayClock& Clock() const { return clock_; }

    int CountUntil(int minute, int second) const override;
    TTrade Trade(int index) const override { return trades_[size_t(index)]; }
    TTradeSums Sum(int count) const override;
    TPriceRange Range(int from, int to) const override;
    quint32 Waiting(int index, bool isAsk, int level) const override;

private:
    struct TStored : TTrade {
        TTradeSums Sums;    // including this trade
        TPriceRange Range;  // including this trade
    };
    struct TMinute {
        int Number = 0;
        double Start = 0, End = 0;  // price in steps
        double Activity = 0;        // factor around 1
        double Pieces = 0;          // lots in an average trade
        int Interest = 0;           // planned open interest at the end of the minute
        bool IsLast = false;
    };

    /// The open interest between the day before and this one. Stocks have none.
    double InterestBefore(int dayNumber) const;
    void MakeTrades(const TPriceWalk& walk);
    void MakeMinute(const TMinute& plan);
    /// Sets the trade's open interest, and moves it towards the planned one.
    void TakeInterest(TTrade& trade, const TMinute& plan, quint64 chance, bool isLast);
    void Add(const TTrade& trade, bool atAsk, bool atBid);

    const TLifelikeCode& code_;
    const TDayClock clock_;
    const int dayNumber_;
    const bool hasInterest_;
    // The state after the latest trade so far.
    int interest_ = 0;
    TTradeSums sums_;
    TPriceRange range_;
    std::vector<TStored> trades_;
    std::vector<int> firstOf_;  // first trade of each minute, and at the end the number of trades
};

}  // namespace standin
