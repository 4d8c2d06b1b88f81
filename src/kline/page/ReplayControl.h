#pragma once

#include "feeds/HistoryQuestion.h"
#include "kline/page/ChartFlow.h"
#include "kline/page/Replay.h"
#include "kline/page/ReplayPanel.h"

#include <QTimer>

namespace kline {

/// Plays the latest trading day in a chart: fetches its ticks and lets the user steer.
class TReplayControl : public QObject {
    Q_OBJECT
public:
    TReplayControl(const datacenter::TMarketServices& services, TChartFlow& flow, QWidget* page);
    ~TReplayControl() override;

    /// Minutes and days alone can be replayed.
    bool CanOpen() const;
    void Open();
    /// Leaves the replay; the chart follows the market again.
    void Close();
    /// False when one is running that the user wants to go on.
    bool MayEnd() const;
    void TakeHistory(const datacenter::THisEventParam& answer);
    void QuotesUpdated() { question_.AskAgain(); }

private:
    void Play();
    void Pause();
    void Step();

    datacenter::TMarketServices services_;
    TChartFlow& flow_;
    TReplay replay_;
    TFormRelay* panel_;
    QTimer timer_;
    feeds::THistoryQuestion question_;
    std::vector<datacenter::TTickRecord> ticks_;
    int dots_ = 0;
};

}  // namespace kline
