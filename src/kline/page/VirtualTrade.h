#pragma once

#include <QPointer>

#include "dialogs/FormVSkin.h"
#include "kline/BaseGraphic.h"

class QLineEdit;
class QPushButton;
class QTableWidget;

namespace kline {

/// The window for practice trading: buys and sells at the chart's newest visible bar, and lists the deals. No
/// order is sent. All charts share it; its buttons are disabled without a chart.
class TVirtualTrade : public dialogs::TFormVSkin {
    Q_OBJECT
public:
    explicit TVirtualTrade(QWidget* parent);

    /// nullptr: there is no chart.
    void SetChart(TXBaseGaphic* chart);
    /// Enables or disables the buttons. To be called after a change of the chart.
    void ShowState();
    /// Adds a deal at the price typed in the window, or else at the bar's close.
    void AddTrade(bool isSell);

Q_SIGNALS:
    /// The user has closed the window. This doesn't end practice trading.
    void Closed();
    /// F9, as on the chart.
    void EndWanted();

protected:
    void closeEvent(QCloseEvent* event) override;

private:
    void GiveKeysBack();
    void ShowDetails(bool shown);
    void FillList();
    /// Adds a row with the totals of each code.
    void FillTotals(int row);
    void SetRow(int row, const QStringList& cells, const QColor& ground = {});
    void ShowDeal(int row);
    void Clear();

    std::shared_ptr<TChartCommons> commons_ = std::make_shared<TChartCommons>();  // of the chart set last
    QPointer<TXBaseGaphic> chart_;
    QPushButton *btn1, *btn2, *btn3, *BitBtn1;
    QLineEdit* edt1;
    QTableWidget* AdvStringGrid1;
};

}  // namespace kline
