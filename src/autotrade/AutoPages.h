#pragma once

#include <QPointer>
#include <QTabWidget>
#include <QTimer>

#include "controls/grid/ReportList.h"
#include "tradedesk/TradeDesk.h"
#include "trading/auto/DataReceive.h"

namespace autotrade {

/// The armed entries of one kind, the orders that were sent for them, their positions, and what was closed of
/// these. The lists show the rows of `TAutoTables`.
class TAutoLists : public QTabWidget {
    Q_OBJECT
public:
    TAutoLists(trading::TDataReceive& autoTrading, trading::EAutoKind kind, QWidget* parent = nullptr);

protected:
    void showEvent(QShowEvent* event) override;

private:
    void Show();
    QStringList Cells(trading::EAutoTable table, const trading::TAutoOrderRecord& row) const;

    const QPointer<trading::TDataReceive> autoTrading_;  // destroyed before the pages of the trading window
    const trading::EAutoKind kind_;
    QTimer clock_;  // refreshes the list, as no signal tells of expiries
};

/// The pages 交易师: immediate orders and triggers, chosen by buttons at the left edge.
QWidget* MakeTraderPages(trading::TDataReceive& autoTrading);

/// The pages 庄家控价: the price rules of the day and their orders.
class TBankerPages : public QTabWidget {
    Q_OBJECT
public:
    explicit TBankerPages(trading::TDataReceive& autoTrading, QWidget* parent = nullptr);

protected:
    void showEvent(QShowEvent* event) override;

private:
    void Show();
    void ShowMenu(const QPoint& position);

    const QPointer<trading::TDataReceive> autoTrading_;  // destroyed before the pages of the trading window
    controls::TReportList* lvBanker;
    controls::TReportList* lvBKEntrust;
};

}  // namespace autotrade
