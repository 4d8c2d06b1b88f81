#pragma once

#include <vector>

#include "standin/lifelike/PriceWalk.h"

namespace standin {

/// One day's trades along a price walk, worked out when it is made. The code must outlive it.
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
        TTradeSums Sums;    // this trade included
        TPriceRange Range;  // the same
    };
    struct TMinute {
        int Number = 0;
        double Start = 0, End = 0;  // price in steps
        double Activity = 0;        // around 1
        double Pieces = 0;          // of a usual trade
        int Interest = 0;           // where the open interest should go
        bool IsLast = false;
    };

    /// Pieces held between that day and the one before; stocks have none.
    double InterestBefore(int dayNumber) const;
    void MakeTrades(const TPriceWalk& walk);
    void MakeMinute(const TMinute& plan);
    /// Every trade opens or closes positions, or hands them on.
    void TakeInterest(TTrade& trade, const TMinute& plan, quint64 chance, bool isLast);
    void Add(const TTrade& trade, bool atAsk, bool atBid);

    const TLifelikeCode& code_;
    const TDayClock clock_;
    const int dayNumber_;
    const bool hasInterest_;
    // After the last trade that was made.
    int interest_ = 0;
    TTradeSums sums_;
    TPriceRange range_;
    std::vector<TStored> trades_;
    std::vector<int> firstOf_;  // trade of each minute, and their number at the end
};

}  // namespace standin
