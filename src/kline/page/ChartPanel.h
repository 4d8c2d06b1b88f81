#pragma once

#include "kline/BaseGraphic.h"
#include "kline/indicators/JysSummary.h"
#include "kline/page/ChartModel.h"
#include "kline/page/CursorBoard.h"
#include "kline/page/PageState.h"
#include "kline/page/PracticeControl.h"
#include "kline/page/ReplayControl.h"
#include "kline/page/ToolStrip.h"
#include "pages/LiveWatch.h"
#include "pages/PageInterfaces.h"

namespace kline {

/// The K-line page of a desktop. It joins the chart control with the data behind it (`Model`), its settings
/// (`State`), and what the user does with it (`ChartCommands.h`).
class TChartPanel : public QWidget,
                    public pages::TPageComponent,
                    public pages::INotification,
                    public pages::ICodeReset {
    Q_OBJECT
public:
    TChartPanel(datacenter::TMarketServices& services, std::shared_ptr<TChartCommons> commons,
                QWidget* parent = nullptr, bool mini = false);
    ~TChartPanel() override;

    datacenter::TMarketServices& Services() { return services_; }
    TXBaseGaphic& Canvas() { return canvas_; }
    TChart& Chart() { return canvas_.Chart; }
    TChartModel& Model() { return model_; }
    TPageState& State() { return state_; }
    bool IsMini() const { return canvas_.Chart.Mini; }

    void SetPeriod(datacenter::EPeriodKind kind, int multiplier);
    /// Loads the current code and period; with `force`, from the servers even if the bars are there.
    void Load(bool force = false);
    /// Shows another layout of panes; false if there is none of that name.
    bool ApplyLayout(const QString& name);
    /// Shows the indicator in the active pane, or adds it to the indicator list if there is none.
    void ChooseIndicator(const QString& name, const QString& caption);
    /// Applies a style to this chart alone.
    void ChooseStyle(const QString& style);
    TReplayControl& Replay() { return replay_; }
    TPracticeControl& Practice() { return practice_; }
    /// Loads the bars back to this day, after a question, as that may take a while.
    void GoToDay(const QDate& day);
    void ShowCalendar();
    void ShowOptions();
    /// Shows a tool tip that closes by itself.
    void ShowHint(const QPoint& at, const QString& text);

    // To be called after a change of what they show.
    void UpdateTimes();
    void UpdateStyle();
    void AxisSideChanged() { board_.PlaceAnew(); }
    void UpdateCountdown();
    void UpdatePeriodStrip();
    /// Sets what the mouse wheel does: show another code, or zoom.
    void SetWheelForCode(bool on);
    /// Saves the number of visible bars for the code and period.
    void StoreView();
    void Redraw();

    QList<datacenter::TQuoteCode> GetCodes() override;
    void SetCode(const datacenter::TQuoteCode& code) override;
    datacenter::TQuoteCode GetCode() override { return code_; }
    void OnRealHQ(const datacenter::TDailyHQ& change) override;
    void OnQuotesUpdated() override;
    void OnHisData(const datacenter::THisEventParam& answer) override;
    void LoadSettings(QDomElement node) override;
    void Reload() override;
    void SaveSettings(QDomElement node) override;
    void SetStyle(const QString& style) override;
    QString GetStyleFile() override { return state_.Style; }
    void SetActive(bool active) override;
    void SetUseSelfCode(bool on) override;

    qintptr Notify(QObject* sender, int code, quintptr data, quintptr param) override;
    QString GetCaption() override;
    void CodeReset(const datacenter::TQuoteCode& code) override;

protected:
    void resizeEvent(QResizeEvent* event) override;
    /// Ends practice trading, replay and drawing when the user goes to another page.
    void hideEvent(QHideEvent* event) override;

private:
    void ConnectChart();
    void ConnectMainWindow();
    void ChartZoomed();
    void ToggleSeries(TSubGraphic& pane, controls::TSeries& series);
    void ShowNextIndicator(const TSubGraphic& pane);
    bool TakeEscape();
    /// Updates panes and layouts after an indicator was changed in the catalogue, or renamed.
    void TakeIndicator(const QString& before, const QString& now);
    void TellMissing(const QString& indicator);
    /// Stores the user's changes of the panes in their layout.
    void KeepPanes();
    bool ShowLayout(const QString& name);
    /// Name under which the panes of the current period are stored; empty if periods don't have their own.
    QString PeriodPanes() const;
    void ShowPeriodPanes();
    void ReadSettings(const QDomElement& page, int layoutNumber);
    QString CodeCaption(const datacenter::TQuoteCode& code) const;
    TChartCommons& Common() const { return *canvas_.Chart.Common; }
    void ShowTitle();
    int StoredView() const;

    datacenter::TMarketServices& services_;
    TXBaseGaphic canvas_{this};
    TChartModel model_;
    TReplayControl replay_;
    TPracticeControl practice_{*this};
    TJYSALLKline summary_;
    pages::TLiveWatch live_;
    TCursorBoard board_;
    TPageState state_;
    std::unique_ptr<TToolStrip> tools_;
    QTimer countdown_;
    datacenter::TQuoteCode code_;
    QStringList missing_;  // indicators that the user has not been told about
};

}  // namespace kline
