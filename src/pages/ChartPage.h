#pragma once

namespace pages {

/// A K-line page as other parts of the program steer it. Ask for it with dynamic_cast.
class IChartPage {
public:
    virtual ~IChartPage() = default;

    /// 2 to 22, see ChartPeriods.h; others change nothing. The page shows the new period at its next reload.
    /// The answer is how many of the server's bars that takes.
    virtual int SetPeriodCode(int code) = 0;
    virtual int GetPeriodCode() = 0;
    /// The named layout "组合<number>".
    virtual void ApplyLayoutNumber(int number) = 0;
    /// The next indicator of the chart's indicator list goes into the main pane.
    virtual void NextStripIndicator() = 0;
    virtual void ShowSignalIndicator() = 0;
};

}  // namespace pages
