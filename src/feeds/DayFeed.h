#pragma once

#include "feeds/HistoryQuestion.h"

#include <span>

namespace feeds {

/// The ticks or minutes of one trading day of a code, today's or a past one, without headers and
/// placeholders. Today's are extended with the quotes, except while they are being loaded, and replaced when
/// the next day begins. A Monday includes the night session before the weekend, and its volumes continue from
/// there.
class TDayFeed : public QObject {
    Q_OBJECT
public:
    /// `kind`: Ticks or Minutes.
    TDayFeed(const datacenter::TMarketServices& services, datacenter::EPeriodKind kind,
             QObject* parent = nullptr);

    /// Loads only the last `count` ticks; 0: the whole day.
    void SetMostTicks(int count) { mostTicks_ = count; }

    /// Loads the trading day that contains `day` (market time; 0: now), or the one before if there was no
    /// trading. `Loaded` follows. Until then, records of the same code and day stay.
    void Load(const datacenter::TQuoteCode& code, foundation::TSec1900 day = 0);
    /// Starts the present day without records, for example after a reset. Only new quotes will fill it.
    void Begin(const datacenter::TQuoteCode& code);
    /// Loads the same day from the server again, even if this computer has it on disk.
    void Refresh();
    void Clear();

    const datacenter::TQuoteCode& Code() const { return code_; }
    /// Start of the trading day; 0 without a code.
    foundation::TSec1900 Day() const { return days_.empty() ? 0 : days_.back(); }
    /// Start of the previous trading day, which may have no records if it was a holiday.
    foundation::TSec1900 DayBefore() const;
    /// Whether this is the present trading day.
    bool IsCurrent() const;
    bool IsLoading() const { return isLoading_; }

    /// Oldest first.
    std::span<const datacenter::TTickRecord> Ticks() const { return WithoutHeader(ticks_); }
    std::span<const datacenter::TMinuteRecord> Minutes() const { return WithoutHeader(minutes_); }
    /// The header, with the values before the first record: volume, open interest (ticks only) and reference
    /// price. Zeros if the server sent none.
    datacenter::TTickRecord TickBefore() const {
        return ticks_.empty() ? datacenter::TTickRecord() : ticks_[0];
    }
    datacenter::TMinuteRecord MinuteBefore() const {
        return minutes_.empty() ? datacenter::TMinuteRecord() : minutes_[0];
    }

    void TakeHistory(const datacenter::THisEventParam& answer);
    void TakeQuote(const datacenter::TDailyHQ& change);
    /// To be called when all quotes were loaded again, for example after a reconnection. Loads the trades
    /// that were missed.
    void QuotesUpdated();

Q_SIGNALS:
    /// All records have been replaced. There may be none.
    void Loaded();
    /// The newest record has changed, or one was added.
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
    std::vector<foundation::TSec1900> days_;  // calendar days that make up the trading day
    bool isFollowing_ = false;                // loaded as the present day
    bool isLoading_ = false;

    // Each with the header as its first record.
    std::vector<datacenter::TTickRecord> ticks_;
    std::vector<datacenter::TMinuteRecord> minutes_;
    datacenter::THisData coming_;  // collects the answers until the last one
    size_t at_ = 0;                // index in `days_` of the one requested
    foundation::TSec1900 askedForLost_ = 0;
    THistoryQuestion question_;
};

}  // namespace feeds
