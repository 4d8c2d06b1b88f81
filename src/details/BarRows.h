#pragma once

#include "datacenter/DataCenter.h"
#include "details/TableRows.h"

namespace details {

/// Bars, kept by the caller, as the rows of a table. Field numbers are those of quotes; 995 is the close.
class TBarRows : public ITableRows {
public:
    TBarRows(datacenter::TMarketServices& services, const std::vector<datacenter::TKLineBar>& bars,
             const datacenter::TDataID& period, const pages::TDealTexts& texts)
        : services_(services), bars_(bars), period_(period), texts_(texts) {}

    int Count() const override { return static_cast<int>(bars_.size()); }
    pages::TDealText Cell(int row, int field) const override;
    std::optional<double> Value(int row, int field) const override;
    int Group(int row) const override;

private:
    const datacenter::TKLineBar& At(int row) const { return bars_[static_cast<size_t>(row)]; }
    QString TimeText(foundation::TSec1900 time) const;
    QString AmountText(qint32 amount) const;
    /// Colour index: 1 rising, 2 falling. If the bar closed at its open, the previous close decides.
    int Color(int row) const;

    datacenter::TMarketServices& services_;
    const std::vector<datacenter::TKLineBar>& bars_;
    const datacenter::TDataID& period_;
    const pages::TDealTexts& texts_;
};

/// "5分钟线", "日线"; empty for a kind that has no bars.
QString PeriodCaption(datacenter::EPeriodKind kind, int multiplier);

}  // namespace details
