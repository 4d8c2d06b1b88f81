#pragma once

#include "feeds/HistoryQuestion.h"
#include "pages/DealRow.h"

namespace feeds {

/// The trades of one code's trading day as rows: the newest ones first, earlier pages when asked for, or all
/// at once, and every new trade. A Monday begins with the night session from before the weekend.
///
/// Earlier pages join by the places of their records in the day's list, so no trade is missing or doubled.
class TDealFeed : public QObject {
    Q_OBJECT
public:
    /// How many trades a page of the list has.
    TDealFeed(const datacenter::TMarketServices& services, int pageSize, QObject* parent = nullptr);

    /// Oldest first.
    const std::vector<pages::TDeal>& Deals() const { return deals_; }
    const datacenter::TQuoteCode& Code() const { return code_; }
    /// Start of the trading day that is shown.
    foundation::TSec1900 Day() const { return days_.empty() ? 0 : days_.back(); }
    /// False until the first answer.
    bool IsLoaded() const { return isLoaded_; }
    /// There are earlier trades, which nobody has loaded yet.
    bool HasOlder() const { return first_ > 0 || at_ > 0; }

    /// Market 60 ends at 10:30 for those who list its deals; the trade details show all.
    void SetMorningOnly(bool on) { morningOnly_ = on; }

    /// Asks for the newest trades, also when the code is the same; what is there stays until they come. The
    /// trades of a new day go on below.
    void Load(const datacenter::TQuoteCode& code);
    /// For statistics: `Loaded` comes when the whole day is there, and again when a new day begins.
    void LoadAll(const datacenter::TQuoteCode& code);
    void Clear();
    /// False when there are none or an answer is still to come.
    bool LoadOlder();

    void TakeHistory(const datacenter::THisEventParam& answer);
    void TakeQuote(const datacenter::TDailyHQ& change);
    void QuotesUpdated();
    /// The user has come back to these trades.
    void PutFirst() { question_.PutFirst(); }

Q_SIGNALS:
    /// The newest trades were loaded: every row is another. None when nothing was traded.
    void Loaded();
    /// An earlier page came, possibly with nothing new.
    void OlderLoaded(int count);
    /// Trades were added at the end.
    void Traded();

private:
    void Start(const datacenter::TQuoteCode& code, bool all);
    /// The newest trades of one of the days.
    void AskDay(size_t at);
    void TakeNewest(const datacenter::THisData& data);
    int TakeOlder(const datacenter::THisData& data);
    /// The trades of a page, of which the first record only tells what the next is measured from.
    std::vector<pages::TDeal> TakePage(std::vector<datacenter::TTickRecord> ticks);
    void TakeNewTrades(const datacenter::TQuoteRecord& quote);
    bool IsShown(const pages::TDeal& deal) const;

    datacenter::TMarketServices services_;
    const int pageSize_;
    bool isAll_ = false;
    bool morningOnly_ = false;
    datacenter::TQuoteCode code_;
    bool runsOverMidnight_ = false;
    std::vector<foundation::TSec1900> days_;  // whose lists make the trading day
    size_t at_ = 0, askedAt_ = 0;             // the one whose trades stand first, and the one asked for

    std::vector<pages::TDeal> deals_;
    datacenter::TTickRecord oldest_;  // its trade is known once the record before it is
    datacenter::TTickRecord header_;  // of a Monday, in case the night has no trades
    qint32 first_ = 0;                // place of the oldest record in the day's list
    pages::TDealReader live_;
    foundation::TSec1900 liveDay_ = 0;
    bool hasNewest_ = false, isLoaded_ = false;
    THistoryQuestion question_;
};

}  // namespace feeds
