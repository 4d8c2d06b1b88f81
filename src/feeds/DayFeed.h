#pragma once

#include "feeds/HistoryQuestion.h"

#include <span>

namespace feeds {

/// The ticks or the minutes of one code's trading day, today's or any past one, without the servers' headers
/// and placeholders. Today's grow with the quotes, and the next day takes their place when it begins. A
/// Monday includes the night session from before the weekend, and its volumes count on from there. Until the
/// server has told what was traded so far nothing grows.
class TDayFeed : public QObject {
    Q_OBJECT
public:
    /// `kind`: Ticks or Minutes.
    TDayFeed(const datacenter::TMarketServices& services, datacenter::EPeriodKind kind,
             QObject* parent = nullptr);

    /// For those who show the last ticks alone; 0 is the whole day.
    void SetMostTicks(int count) { mostTicks_ = count; }

    /// `day` is any time of it in market time, 0 the current one; a day without trade counts as the one
    /// before. `Loaded` follows. What is held of the same code and day stays until then.
    void Load(const datacenter::TQuoteCode& code, foundation::TSec1900 day = 0);
    /// Begins the current day with nothing, as after a reset: it fills from live quotes alone.
    void Begin(const datacenter::TQuoteCode& code);
    /// Asks for the same day again, also when this computer keeps it on disk.
    void Refresh();
    void Clear();

    const datacenter::TQuoteCode& Code() const { return code_; }
    /// Start of the trading day; 0 without a code.
    foundation::TSec1900 Day() const { return days_.empty() ? 0 : days_.back(); }
    /// Of the trading day before it, to walk back. It may turn out to be empty, as on a holiday.
    foundation::TSec1900 DayBefore() const;
    /// Whether quotes still change it.
    bool IsCurrent() const;
    bool IsLoading() const { return isLoading_; }

    /// Oldest first.
    std::span<const datacenter::TTickRecord> Ticks() const { return WithoutHeader(ticks_); }
    std::span<const datacenter::TMinuteRecord> Minutes() const { return WithoutHeader(minutes_); }
    /// What the first one is measured from: its volume, its open interest (ticks) and the price that the day
    /// is compared with. Zeros when the server told nothing.
    datacenter::TTickRecord TickBefore() const {
        return ticks_.empty() ? datacenter::TTickRecord() : ticks_[0];
    }
    datacenter::TMinuteRecord MinuteBefore() const {
        return minutes_.empty() ? datacenter::TMinuteRecord() : minutes_[0];
    }

    void TakeHistory(const datacenter::THisEventParam& answer);
    void TakeQuote(const datacenter::TDailyHQ& change);
    /// All quotes were stored anew, as after a connection: what was traded meanwhile is asked for.
    void QuotesUpdated();

Q_SIGNALS:
    /// All records are new; none when the day has none.
    void Loaded();
    /// The newest record changed, or one was added.
    void Grown();

private:
    template <typename TRecord>
    static std::span<const TRecord> WithoutHeader(const std::vector<TRecord>& records) {
        return records.empty() ? std::span<const TRecord>() : std::span(records).subspan(1);
    }
    bool IsTicks() const { return kind_ == datacenter::EPeriodKind::Ticks; }
    foundation::TSec1900 CurrentDay() const;
    void Choose(const datacenter::TQuoteCode& code, foundation::TSec1900 day);
    void Ask();
    bool Follow();
    bool Take(const datacenter::TQuoteRecord& held);
    bool LacksTrades(const datacenter::TQuoteRecord& quote) const;

    datacenter::TMarketServices services_;
    const datacenter::EPeriodKind kind_;
    int mostTicks_ = 0;
    datacenter::TQuoteCode code_;
    datacenter::TProductTradeTime times_;
    std::vector<foundation::TSec1900> days_;  // whose lists make the trading day
    bool isFollowing_ = false;                // was asked for as the current day
    bool isLoading_ = false;

    // Header first.
    std::vector<datacenter::TTickRecord> ticks_;
    std::vector<datacenter::TMinuteRecord> minutes_;
    datacenter::THisData coming_;  // until the last answer is there
    size_t at_ = 0;                // of `days_`, the one that is asked for
    foundation::TSec1900 askedForLost_ = 0;
    THistoryQuestion question_;
};

}  // namespace feeds
