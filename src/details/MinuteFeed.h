#pragma once

#include <QObject>

#include <optional>
#include <vector>

#include "datacenter/DataCenter.h"
#include "datacenter/HistoryRequester.h"
#include "details/TableRows.h"

namespace details {

struct TMinuteRow {
    datacenter::TMinuteRecord Record;
    quint32 Volume = 0;  // of the minute
};

/// The minutes of one code's trading day, live. A Monday begins with the night session from before the
/// weekend.
class TMinuteFeed : public QObject, public datacenter::IHistoryRequester {
    Q_OBJECT
public:
    TMinuteFeed(datacenter::TMarketServices& services, QObject* parent);

    const std::vector<TMinuteRow>& Minutes() const { return rows_; }
    QList<datacenter::TQuoteCode> GetCodes() override { return {code_}; }
    /// Start of the trading day.
    foundation::TSec1900 Day() const { return day_; }

    void Load(const datacenter::TQuoteCode& code);
    /// When the request was refused; there are no older minutes to load.
    void LoadIfRefused();
    void TakeAnswer(const datacenter::THisEventParam& answer);
    void TakeQuote(const datacenter::TDailyHQ& change);

    /// The minutes of an answer, or of several days one after the other. One whose total volume fell is none.
    static void AppendRows(std::vector<TMinuteRow>& rows, std::span<const datacenter::TMinuteRecord> records);

Q_SIGNALS:
    void Loaded();
    /// The newest minute changed or a new one began.
    void Traded();

private:
    void Ask(foundation::TSec1900 day);

    datacenter::TMarketServices& services_;
    datacenter::TQuoteCode code_;
    bool runsOverMidnight_ = false;
    foundation::TSec1900 day_ = 0;
    std::optional<foundation::TSec1900> nightBefore_;  // until it has come
    datacenter::THisRequest asked_;
    std::vector<datacenter::TMinuteRecord> records_;  // of the day, as the server has them
    std::vector<TMinuteRow> rows_;
    size_t firstOfDay_ = 0;  // its first row
    bool isLoaded_ = false;
    bool isRefused_ = false;
};

/// Its minutes as the rows of a table.
class TMinuteRows : public ITableRows {
public:
    TMinuteRows(const std::vector<TMinuteRow>& minutes, const pages::TDealTexts& texts)
        : minutes_(minutes), texts_(texts) {}

    int Count() const override { return static_cast<int>(minutes_.size()); }
    pages::TDealText Cell(int row, int field) const override;
    std::optional<double> Value(int row, int field) const override;
    /// By the hour.
    int Group(int row) const override;

private:
    const TMinuteRow& At(int row) const { return minutes_[static_cast<size_t>(row)]; }

    const std::vector<TMinuteRow>& minutes_;
    const pages::TDealTexts& texts_;
};

}  // namespace details
