#pragma once

#include <QObject>

namespace kline {

class TChartPanel;

/// Starts and ends practice trading (F9) on the page's chart. Meanwhile the chart fills the desktop page
/// and ignores live bars, and a window takes the deals. Only one chart of the program can do this at a time.
class TPracticeControl : public QObject {
    Q_OBJECT
public:
    explicit TPracticeControl(TChartPanel& page);
    ~TPracticeControl() override;

    void Toggle();
    /// Ends practice trading.
    void Leave();
    /// Ends practice trading after asking the user; false if he wants to continue.
    bool AskToLeave();
    /// Shows the window for the deals, also after the user has closed it.
    void ShowWindow();

private:
    /// Tells the user that practice goes on, although its window was closed.
    void TellGoingOn();
    void Begin();
    void SetOn(bool on);

    TChartPanel& page_;
};

}  // namespace kline
