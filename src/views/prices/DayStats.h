#pragma once

#include "datacenter/TradingTimes.h"
#include "feeds/DealFeed.h"

namespace views {

/// Counts how much of a code was traded at each price of its trading day, and follows every trade.
class TDayStats : public QObject {
    Q_OBJECT
public:
    explicit TDayStats(const datacenter::TMarketServices& services, QObject* parent = nullptr);

    /// Loads the day's trades. For the same code and day, the old ones stay until the answer comes.
    void Load(const datacenter::TQuoteCode& code);
    void Clear();
    bool IsLoaded() const { return feed_.IsLoaded(); }

    /// The rows, with the highest price first.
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
    size_t counted_ = 0;  // number of deals in `rows_`
};

}  // namespace views
