#pragma once

#include <QTableWidget>

#include "datacenter/DataCenter.h"
#include "formula/IndicatorEntry.h"

namespace editors {

/// The parameters of an indicator, one in each row.
class TParamGrid : public QTableWidget {
    Q_OBJECT
public:
    explicit TParamGrid(datacenter::TMarketServices& services);

    void SetParams(const std::vector<formula::TIndicatorParam>& params);
    /// Rows without a name are left out.
    std::vector<formula::TIndicatorParam> Params() const;

    struct TDuplicate {
        int First = 0, Second = 0;  // row numbers from 1
        QString Name;
    };
    /// Finds two parameters with the same name, ignoring the letter case.
    std::optional<TDuplicate> FindDuplicate() const;

private:
    enum EColumn { Number, Name, Value, Max, Min, Kind, Source, ColumnCount };

    QString Text(int row, EColumn column) const;
    /// Restores the former value if the new one isn't a whole number, which formulas need.
    void CheckNumber(int row, int column);
    void KindChanged(int row);
    void PickSource(int row);

    datacenter::TMarketServices& services_;
    std::vector<formula::TIndicatorParam> loaded_;  // also has the values that the grid doesn't show
};

}  // namespace editors
