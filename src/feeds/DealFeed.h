#pragma once

#include "feeds/HistoryQuestion.h"
#include "pages/DealRow.h"

namespace feeds {

/// The trades of one trading day of a code. Loads the newest ones first and earlier pages on request, or all
/// at once, and adds every new trade. A Monday includes the night session before the weekend.
///
/// Pages are joined by the positions of their records in the day's list, so that no trade is missing or
/// doubled.
class TDealFeed : public QObject {
    Q_OBJECT
public:
    /// `pageSize`: how many trades are loaded at once.
    TDealFeed(const datacenter::TMarketServices& services, int pageSize, QObject* parent = nullptr);

    /// Oldest first.
    const std::vector<pages::TDeal>& Deals() const { return deals_; }
    const datacenter::TQuoteCode& Code() const { return code_; }
    /// Start of the trading day.
    foundation::TSec1900 Day() const { return days_.empty() ? 0 : days_.back(); }
    /// Whether the trades have been loaded.
    bool IsLoaded() const { return isLoaded_; }
    /// Whether there are earlier trades that haven't been loaded.
    bool HasOlder() const { return first_ > 0 || at_ > 0; }

    /// Leaves out the trades of market 60 from 10:30 on, as deal lists do. The trade details show all.
    void SetMorningOnly(bool on) { morningOnly_ = on; }

    /// Loads the newest trades. If the code is the same, the old ones stay until these come. Trades of a new
    /// day are added after them.
    void Load(const datacenter::TQuoteCode& code);
    /// Loads the whole day, for statistics. `Loaded` is emitted when it is complete, and again when a new day
    /// begins.
    void LoadAll(const datacenter::TQuoteCode& code);
    void Clear();
    /// Loads an earlier page. Returns false if there is none, or while an answer is awaited.
    bool LoadOlder();

    void TakeHistory(const datacenter::THisEventParam& answer);
    void TakeQuote(const datacenter::TDailyHQ& change);
    void QuotesUpdated();
    /// Lets its requests go first, because the user is looking at these trades again.
    void Prioritize() { question_.Prioritize(); }

Q_SIGNALS:
    /// The newest trades were loaded and replace all rows. There may be none.
    void Loaded();
    /// An earlier page was loaded. It may have no trades.
    void OlderLoaded(int count);
    /// Trades were added at the end.
    void Traded();

private:
    void Start(const datacenter::TQuoteCode& code, bool all);
    /// Requests the newest trades of a calendar day, or all of them.
    void AskDay(size_t at);
    void TakeNewest(const datacenter::THisData& data);
    int TakeOlder(const datacenter::THisData& data);
    /// Converts a page of ticks to trades. The first tick only gives the volume before the second.
    std::vector<pages::TDeal> TakePage(std::vector<datacenter::TTickRecord> ticks);
    void TakeNewTrades(const datacenter::TQuoteRecord& quote);
    bool IsShown(const pages::TDeal& deal) const;

    datacenter::TMarketServices services_;
    const int pageSize_;
    bool isAll_ = false;
    bool morningOnly_ = false;
    datacenter::TQuoteCode code_;
    bool runsOverMidnight_ = false;
    std::vector<foundation::TSec1900> days_;  // calendar days that make up the trading day
    size_t at_ = 0, askedAt_ = 0;             // indexes in `days_`: the oldest one loaded, the one requested

    std::vector<pages::TDeal> deals_;
    datacenter::TTickRecord oldest_;  // no trade yet, as the tick before it isn't loaded
    datacenter::TTickRecord header_;  // of a Monday, if the night session has no trades
    qint32 first_ = 0;                // position of the oldest record in the day's list
    pages::TDealReader live_;
    foundation::TSec1900 liveDay_ = 0;
    bool hasNewest_ = false, isLoaded_ = false;
    THistoryQuestion question_;
};

}  // namespace feeds
