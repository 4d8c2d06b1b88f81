#pragma once

#include "details/TableRows.h"
#include "feeds/DayFeed.h"

namespace details {

/// A day's minutes as the rows of a table. Minutes in which the total volume fell are left out.
class TMinuteRows : public ITableRows {
public:
    TMinuteRows(const feeds::TDayFeed& feed, const pages::TDealTexts& texts) : feed_(feed), texts_(texts) {}

    /// Reads all minutes again.
    void Read();
    /// Reads the feed's newest minute, which is new or has changed.
    void ReadNewest();

    int Count() const override { return static_cast<int>(rows_.size()); }
    pages::TDealText Cell(int row, int field) const override;
    std::optional<double> Value(int row, int field) const override;
    /// The rows of an hour are a group.
    int Group(int row) const override;

private:
    struct TRow {
        datacenter::TMinuteRecord Record;
        quint32 Volume = 0;  // of the minute
    };
    const TRow& At(int row) const { return rows_[static_cast<size_t>(row)]; }
    void Append(const datacenter::TMinuteRecord& before, const datacenter::TMinuteRecord& minute);

    const feeds::TDayFeed& feed_;
    const pages::TDealTexts& texts_;
    std::vector<TRow> rows_;
};

}  // namespace details
