#pragma once

#include "datacenter/BarFolding.h"
#include "datacenter/LiveBars.h"
#include "feeds/HistoryQuestion.h"

namespace feeds {

/// The bars of one code in one period, from the request to the newest trade: loads them, folds them to the
/// period, fetches older ones and follows the quotes.
class TBarFeed : public QObject {
    Q_OBJECT
public:
    static constexpr int MaxBars = 40000;      // base bars that are kept
    static constexpr int MaxScrolled = 20000;  // with that many, scrolling fetches no more
    static constexpr int MaxStep = 2000;       // base bars of one request

    explicit TBarFeed(const datacenter::TMarketServices& services, QObject* parent = nullptr);

    /// Shows another code or period, with at least `count` bars if there are as many. What is held already is
    /// folded anew instead of asked for, unless `force` is set. `Loaded` follows, maybe at once.
    void Load(const datacenter::TDataID& id, int count, bool force = false);
    /// The user has come back to these bars.
    void PutFirst() { question_.PutFirst(); }
    /// Drops everything; an answer on its way is ignored.
    void Clear();

    const datacenter::TDataID& Id() const { return id_; }
    /// In the period, oldest first.
    const std::vector<datacenter::TKLineBar>& Bars() const { return folded_.Bars(); }
    /// As the servers deliver them.
    const std::vector<datacenter::TKLineBar>& BaseBars() const { return base_; }
    /// The first answer for this code and period is awaited. For a code that nobody knows none comes.
    bool IsLoading() const;
    bool IsWaiting() const { return question_.IsWaiting(); }
    bool HasOlder() const { return hasOlder_ && int(base_.size()) < MaxBars; }

    /// Fetches older bars. The answer is how many will come: 0 while a request is under way and when there
    /// are none.
    int RequestOlder(int count);
    /// Fetches older bars until that time is reached or there are none; `ReachedTime` follows.
    void ReachBack(quint32 time);

    void TakeHistory(const datacenter::THisEventParam& answer);
    void TakeQuote(const datacenter::TDailyHQ& change);
    /// All quotes were stored anew, as after a connection.
    void QuotesUpdated();

Q_SIGNALS:
    /// All bars are new; none when the servers have none.
    void Loaded();
    /// Older bars came in front.
    void Extended();
    void ReachedTime();
    /// The newest bars changed, that many.
    void Grown(int changed);

private:
    int BaseCount(int count) const;
    void Ask(bool older, const datacenter::THisRequest& request, qint32 start);
    void AskFirst();
    void AskOlder(int count);
    void Follow();
    /// Ticks tell how much of the day's volume they hold.
    void TakeFirst(std::vector<datacenter::TKLineBar> bars, std::optional<quint32> heldVolume);
    void Extend(std::vector<datacenter::TKLineBar> older);
    void ContinueReachingBack();
    void Fold();
    datacenter::TQuoteRecord Quote() const;
    datacenter::TProductTradeTime TradeTimes() const;

    datacenter::TMarketServices services_;
    datacenter::TDataID id_, baseId_;
    std::vector<datacenter::TKLineBar> base_;
    datacenter::TFoldedBars folded_;
    datacenter::TLiveBars live_;
    int wanted_ = 0;  // bars in the period

    THistoryQuestion question_;
    bool isOlder_ = false;  // what is asked for

    int available_ = 0;  // records that the server has before those that are held; ticks: of `tickDay_`
    quint32 tickDay_ = 0;
    int daysWithoutTicks_ = 0;  // in a row
    bool hasOlder_ = false;
    std::optional<quint32> reachBack_;
};

}  // namespace feeds
