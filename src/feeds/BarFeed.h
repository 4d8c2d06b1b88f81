#pragma once

#include "datacenter/BarFolding.h"
#include "datacenter/LiveBars.h"
#include "feeds/HistoryQuestion.h"

namespace feeds {

/// The bars of one code in one period. Loads them, folds them to the period, loads older ones on request, and
/// extends them with the quotes.
class TBarFeed : public QObject {
    Q_OBJECT
public:
    static constexpr int MaxBars = 40000;      // base bars kept
    static constexpr int MaxScrolled = 20000;  // no older bars are loaded for scrolling beyond this
    static constexpr int MaxStep = 2000;       // base bars per request

    explicit TBarFeed(const datacenter::TMarketServices& services, QObject* parent = nullptr);

    /// Changes to another code or period, and loads at least `count` bars if there are that many. Bars that
    /// are loaded already are folded again instead of requested, unless `force` is set. `Loaded` follows,
    /// possibly during the call.
    void Load(const datacenter::TDataID& id, int count, bool force = false);
    /// Lets its requests go first, because the user is looking at these bars again.
    void Prioritize() { question_.Prioritize(); }
    /// Removes all bars. An answer on its way is ignored.
    void Clear();

    const datacenter::TDataID& Id() const { return id_; }
    /// The bars of the period, oldest first.
    const std::vector<datacenter::TKLineBar>& Bars() const { return folded_.Bars(); }
    /// The bars as delivered by the servers.
    const std::vector<datacenter::TKLineBar>& BaseBars() const { return base_; }
    /// Whether the first answer for this code and period is awaited. False for an unknown code, which gets
    /// none.
    bool IsLoading() const;
    bool IsWaiting() const { return question_.IsWaiting(); }
    bool HasOlder() const { return hasOlder_ && int(base_.size()) < MaxBars; }

    /// Loads older bars. Returns how many will come: 0 if there are none, or while another request is under
    /// way.
    int RequestOlder(int count);
    /// Loads older bars until this time is reached or there are none left. `ReachedTime` follows.
    void ReachBack(quint32 time);

    void TakeHistory(const datacenter::THisEventParam& answer);
    void TakeQuote(const datacenter::TDailyHQ& change);
    /// To be called when all quotes were loaded again, for example after a reconnection.
    void QuotesUpdated();

Q_SIGNALS:
    /// All bars have been replaced. There may be none.
    void Loaded();
    /// The beginning has changed: older bars were added, or the oldest removed, as there were more than
    /// `MaxBars`.
    void Extended();
    void ReachedTime();
    /// The newest bars have changed; `changed` is their number.
    void Grown(int changed);

private:
    int BaseCount(int count) const;
    void Ask(bool older, const datacenter::THisRequest& request, qint32 start);
    void AskFirst();
    void AskOlder(int count);
    void Follow();
    /// `heldVolume`: the day's volume up to the last tick, if the bars were made of ticks.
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
    int wanted_ = 0;  // number of bars in the period

    THistoryQuestion question_;
    bool isOlder_ = false;  // whether the request is for older bars

    int available_ = 0;  // records on the server before the loaded ones; ticks: within `tickDay_`
    quint32 tickDay_ = 0;
    int daysWithoutTicks_ = 0;  // consecutive ones
    bool hasOlder_ = false;
    std::optional<quint32> reachBack_;
};

}  // namespace feeds
