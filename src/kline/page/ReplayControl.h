#pragma once

#include "feeds/HistoryQuestion.h"
#include "kline/page/ChartModel.h"
#include "kline/page/Replay.h"
#include "kline/page/ReplayPanel.h"

#include <QTimer>

namespace kline {

/// Replays the latest trading day in a chart: loads its ticks, and shows the panel that controls the replay.
class TReplayControl : public QObject {
    Q_OBJECT
public:
    TReplayControl(const datacenter::TMarketServices& services, TChartModel& model, QWidget* page);
    ~TReplayControl() override;

    /// Whether the chart's period can be replayed: minutes and days can.
    bool CanOpen() const;
    void Open();
    /// Ends the replay; the chart shows live bars again.
    void Close();
    /// Asks the user whether a running replay may end; false if he wants to continue it.
    bool MayEnd() const;
    void TakeHistory(const datacenter::THisEventParam& answer);
    void QuotesUpdated() { question_.AskAgain(); }

private:
    void Play();
    void Pause();
    void Step();

    datacenter::TMarketServices services_;
    TChartModel& model_;
    TReplay replay_;
    TFormRelay* panel_;
    QTimer timer_;
    feeds::THistoryQuestion question_;
    std::vector<datacenter::TTickRecord> ticks_;
    int dots_ = 0;
};

}  // namespace kline
