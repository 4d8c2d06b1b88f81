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

private:
    void AddTrade(bool isSell);
    void ShowDetails(bool shown);
    void FillList();
    void UpdateSummary();
    void ShowDeal(int row);
    void Clear();

    QPointer<TXBaseGaphic> chart_;
    QPushButton *btn1, *btn2, *btn3, *BitBtn1;
    QLineEdit* edt1;
    QTableWidget* AdvStringGrid1;
};

}  // namespace kline
