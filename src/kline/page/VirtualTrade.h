#pragma once

#include <QPointer>

#include "dialogs/FormVSkin.h"
#include "kline/BaseGraphic.h"

class QLineEdit;
class QPushButton;
class QTableWidget;

namespace kline {

/// The window of the practice trading: buys and sells at the chart's newest visible bar, and lists the deals.
/// Nothing leaves the program. One for all charts; without one its buttons are grey.
class TVirtualTrade : public dialogs::TFormVSkin {
    Q_OBJECT
public:
    explicit TVirtualTrade(QWidget* parent);

    /// nullptr: no chart any more.
    void SetChart(TXBaseGaphic* chart);
    /// After a change of the chart.
    void ShowState();
    /// At the price in the window, else at the bar's close.
    void AddTrade(bool isSell);

private:
    void GiveKeysBack();
    void ShowDetails(bool shown);
    void FillList();
    /// One row for each code.
    void FillTotals(int row);
    void SetRow(int row, const QStringList& cells, const QColor& ground = {});
    void ShowDeal(int row);
    void Clear();

    std::shared_ptr<TChartCommons> commons_ = std::make_shared<TChartCommons>();  // of the last chart
    QPointer<TXBaseGaphic> chart_;
    QPushButton *btn1, *btn2, *btn3, *BitBtn1;
    QLineEdit* edt1;
    QTableWidget* AdvStringGrid1;
};

}  // namespace kline
