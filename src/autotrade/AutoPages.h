#pragma once

#include <QPointer>
#include <QTabWidget>
#include <QTimer>

#include "controls/grid/ReportList.h"
#include "tradedesk/TradeDesk.h"
#include "trading/auto/DataReceive.h"

namespace autotrade {

/// What was armed of one kind, the orders that came out of it, their positions and what was closed of them.
/// The lists show the machine's tables row for row.
class TAutoLists : public QTabWidget {
    Q_OBJECT
public:
    TAutoLists(trading::TDataReceive& machine, trading::EAutoKind kind, QWidget* parent = nullptr);

protected:
    void showEvent(QShowEvent* event) override;

private:
    void Show();
    QStringList Cells(trading::EAutoTable table, const trading::TAutoOrderRecord& row) const;

    const QPointer<trading::TDataReceive> machine_;  // ends before the trading window's pages
    const trading::EAutoKind kind_;
    QTimer clock_;  // what expires is told by no event
};

/// 交易师: immediate orders and waiting ones, chosen at the left edge.
QWidget* MakeTraderPages(trading::TDataReceive& machine);

/// 庄家控价: the rules of the day and their orders.
class TBankerPages : public QTabWidget {
    Q_OBJECT
public:
    explicit TBankerPages(trading::TDataReceive& machine, QWidget* parent = nullptr);

protected:
    void showEvent(QShowEvent* event) override;

private:
    void Show();
    void ShowMenu(const QPoint& position);

    const QPointer<trading::TDataReceive> machine_;  // ends before the trading window's pages
    controls::TReportList* lvBanker;
    controls::TReportList* lvBKEntrust;
};

}  // namespace autotrade
