#pragma once

#include "details/TableRows.h"

namespace details {

/// Trades as the rows of a table. The caller keeps `deals` and `texts`.
class TDealRows : public ITableRows {
public:
    TDealRows(const std::vector<pages::TDeal>& deals, const pages::TDealTexts& texts)
        : deals_(deals), texts_(texts) {}

    int Count() const override { return static_cast<int>(deals_.size()); }
    pages::TDealText Cell(int row, int field) const override { return texts_.Get(At(row), field); }
    std::optional<double> Value(int row, int field) const override;
    /// The rows of a minute are a group.
    int Group(int row) const override { return static_cast<int>(At(row).Time / 60); }

private:
    const pages::TDeal& At(int row) const { return deals_[static_cast<size_t>(row)]; }

    const std::vector<pages::TDeal>& deals_;
    const pages::TDealTexts& texts_;
};

}  // namespace details
