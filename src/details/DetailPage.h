#pragma once

#include <QPointer>

#include "details/DetailViews.h"
#include "details/PeriodBar.h"
#include "pages/LiveWatch.h"
#include "pages/PageInterfaces.h"
#include "pages/SharedState.h"

class QStackedWidget;
class QVBoxLayout;

namespace details {

class TFrmDetailData;

/// The page with the trade details of one code: its trades, minutes or bars as a table, buttons for the
/// period, and a window with all data.
class TDetailData : public QWidget,
                    public pages::TPageComponent,
                    public pages::INotification,
                    public pages::ICodeReset {
    Q_OBJECT
public:
    /// `chart` has the period that `Reload` shows.
    TDetailData(datacenter::TMarketServices& services, std::shared_ptr<const pages::TLastChart> chart,
                QWidget* parent);
    ~TDetailData() override;

    QList<datacenter::TQuoteCode> GetCodes() override;
    void SetCode(const datacenter::TQuoteCode& code) override;
    datacenter::TQuoteCode GetCode() override { return code_; }
    void OnRealHQ(const datacenter::TDailyHQ& change) override;
    void OnQuotesUpdated() override;
    void OnHisData(const datacenter::THisEventParam& answer) override;
    /// Shows the period of the K-line chart.
    void Reload() override;
    void SetStyle(const QString& style) override;
    QString GetStyleFile() override { return style_; }

    qintptr Notify(QObject* sender, int code, quintptr data, quintptr param) override;
    QString GetCaption() override;
    void CodeReset(const datacenter::TQuoteCode& code) override;

    void ShowPeriod(datacenter::EPeriodKind kind, int multiplier);
    TDetailView& View() const;
    void ShowAllData();

protected:
    void mousePressEvent(QMouseEvent* event) override;
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    QList<TDetailView*> Views() const { return {deals_, bars_, minutes_}; }
    void LoadView();
    void ShowTitle();
    void ApplyLook();

    datacenter::TMarketServices& services_;
    std::shared_ptr<const pages::TLastChart> chart_;
    datacenter::TQuoteCode code_;
    datacenter::EPeriodKind kind_ = datacenter::EPeriodKind::Minutes;
    int multiplier_ = 1;
    QString style_;
    TPeriodBar* bar_;
    QVBoxLayout* column_;
    QStackedWidget* views_;
    TDetailAcceptListGraph1* deals_;
    TDetailKLineData* bars_;
    TDetailDailyData* minutes_;
    QPointer<TFrmDetailData> allData_;
    pages::TLiveWatch live_;
};

}  // namespace details
