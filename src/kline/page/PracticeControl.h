#pragma once

#include <QObject>

namespace kline {

class TChartPanel;

/// Trading for practice on the page's chart: F9 begins and ends it. Then the chart fills the page and stands
/// still, and a window takes the deals. Only one chart of the program practises at a time.
class TPracticeControl : public QObject {
    Q_OBJECT
public:
    explicit TPracticeControl(TChartPanel& page);
    ~TPracticeControl() override;

    void Toggle();
    /// The chart follows the market again.
    void Leave();
    /// The same, but not against the user's will: false when he wants to go on practising.
    bool AskToLeave();
    /// Also after the user has closed it.
    void ShowWindow();

private:
    void Begin();
    void SetOn(bool on);

    TChartPanel& page_;
};

}  // namespace kline
