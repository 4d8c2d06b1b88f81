#pragma once

#include <QElapsedTimer>
#include <QObject>

#include <functional>
#include <vector>

#include "datacenter/DataCenter.h"
#include "datacenter/HistoryRequester.h"
#include "pages/DealRow.h"

namespace details {

/// The trades of one code's trading day as far as a list needs them: the newest ones first, earlier pages
/// when asked for, and every new trade. A Monday begins with the night session from before the weekend.
///
/// Earlier pages join by the places of their records in the day's list, so no trade is missing or doubled.
class TDealFeed : public QObject, public datacenter::IHistoryRequester {
    Q_OBJECT
public:
    /// How many trades a page of the list has.
    TDealFeed(datacenter::TMarketServices& services, int pageSize, QObject* parent);

    const std::vector<pages::TDeal>& Deals() const { return deals_; }
    const datacenter::TQuoteCode& Code() const { return code_; }
    QList<datacenter::TQuoteCode> GetCodes() override { return {code_}; }
    /// Start of the trading day that is shown.
    foundation::TSec1900 Day() const { return days_.empty() ? 0 : days_.back(); }
    /// False until the first answer.
    bool IsLoaded() const { return isLoaded_; }
    /// There are earlier trades, which nobody has loaded yet.
    bool HasOlder() const { return first_ > 0 || at_ > 0; }

    /// Market 60 ends at 10:30 for those who list its deals; the trade details show all.
    void SetMorningOnly(bool on) { morningOnly_ = on; }

    /// Forgets everything and asks for the newest trades, also when the code is the same.
    void Load(const datacenter::TQuoteCode& code);
    void Clear();
    /// False when there are none or an answer is still to come. Asks for the newest ones again when that was
    /// refused.
    bool LoadOlder();
    void TakeAnswer(const datacenter::THisEventParam& answer);
    void TakeQuote(const datacenter::TDailyHQ& change);

Q_SIGNALS:
    /// The newest trades were loaded: every row is another.
    void Loaded();
    /// An earlier page came, possibly with nothing new.
    void OlderLoaded(int count);
    void Traded();

private:
    void Ask(qint32 start, qint32 count);
    void TakeNewest(const datacenter::THisData& data);
    void TakeOlder(const datacenter::THisData& data);
    void TakeNewTrades(const datacenter::TQuoteRecord& quote);
    std::vector<pages::TDeal> MakeDeals(std::span<const datacenter::TTickRecord> ticks, bool fromStart) const;
    bool IsShown(const pages::TDeal& deal) const;
    bool IsWaiting() const;

    datacenter::TMarketServices& services_;
    const int pageSize_;
    bool morningOnly_ = false;
    datacenter::TQuoteCode code_;
    bool runsOverMidnight_ = false;
    std::vector<foundation::TSec1900> days_;  // whose lists make the trading day
    size_t at_ = 0;                           // the one that is being read

    std::vector<pages::TDeal> deals_;
    datacenter::TTickRecord oldest_;  // its trade is known once the record before it is
    qint32 first_ = 0;                // its place in the day's list
    pages::TDealReader live_;
    foundation::TSec1900 liveDay_ = 0;
    bool isLoaded_ = false;

    datacenter::THisRequest asked_;
    qint32 askedStart_ = -1;
    bool isWaiting_ = false;
    QElapsedTimer waitingSince_;
};

}  // namespace details
