#pragma once

#include "datacenter/TradingTimes.h"
#include "feeds/DealFeed.h"

namespace views {

/// At whose price a trade was made, as AddPriceStat has it. Without asks, as at a rise to the limit, all are
/// made at the bid, without bids at the ask.
int SideOf(const pages::TDeal& deal);

/// How much of a code was traded at each price of its trading day, kept up to date by every trade.
class TDayStats : public QObject {
    Q_OBJECT
public:
    explicit TDayStats(const datacenter::TMarketServices& services, QObject* parent = nullptr);

    /// What is held of the same code and day stays until the answer is there.
    void Load(const datacenter::TQuoteCode& code);
    void Clear();
    bool IsLoaded() const { return feed_.IsLoaded(); }

    /// The highest price first.
    const std::vector<datacenter::TPriceStatRow>& Rows() const { return rows_; }
    qint64 TotalVolume() const { return total_; }

    void TakeHistory(const datacenter::THisEventParam& answer) { feed_.TakeHistory(answer); }
    void TakeQuote(const datacenter::TDailyHQ& change) { feed_.TakeQuote(change); }
    void QuotesUpdated() { feed_.QuotesUpdated(); }

Q_SIGNALS:
    void Changed();

private:
    void Count();

    feeds::TDealFeed feed_;
    std::vector<datacenter::TPriceStatRow> rows_;
    qint64 total_ = 0;
    size_t counted_ = 0;  // deals of the feed
};

}  // namespace views
