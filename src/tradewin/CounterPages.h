#pragma once

#include <QTabWidget>
#include <QTimer>

#include "tradedesk/TradeDesk.h"

class QComboBox;
class QDateEdit;
class QPushButton;
class QSpinBox;

namespace controls {
class TReportList;
}

namespace tradewin {

/// Today's orders and deals, positions, history and funds of all accounts. Columns are those of the counter's
/// first answer.
class TCounterPages : public QTabWidget, public tradedesk::ITradePages {
    Q_OBJECT
public:
    explicit TCounterPages(tradedesk::ITradeDesk& desk, QWidget* parent = nullptr);

    /// The list on screen; the history has a button of its own.
    void Refresh() override;
    void ApplyReport(const trading::TCounterEvent& event) override;
    void AddPlacedOrder(const trading::TPlacedOrder& order);

Q_SIGNALS:
    /// The user wants to close a position.
    void CloseWanted(int account, const QString& code, int side, const QString& amount);

private:
    using TQuery = std::function<trading::TTradeAnswer(trading::TCommon&)>;

    controls::TReportList* AddList(const QString& title);
    QWidget* MakeHistoryPage();

    void RefreshEntrusts();
    /// Fills a list with what every account answers. `sideCell` holds the word that colours a row; -1: none.
    void FillList(controls::TReportList& list, const TQuery& query, int sideCell);
    void QueryHistoryDeals();
    void FillCodes();
    void ShowOrders();
    void ShowMenu(controls::TReportList& list, const QPoint& position);
    void CancelEntrust();
    void PickPosition();

    tradedesk::ITradeDesk& desk_;
    trading::TOrderList orders_;
    QTimer askAgain_;

    controls::TReportList* lvUTEntrust;
    controls::TReportList* lvUTAccept;
    controls::TReportList* lvUTHold;
    controls::TReportList* lvUTHisAccept;
    controls::TReportList* lvUTFund;
    QComboBox* cbbCode;
    QDateEdit* dtpHisAccBe;
    QDateEdit* dtpHisAccEnd;
    QSpinBox* edtSearchNum;
    QPushButton* btnQueryHisAccept;
};

}  // namespace tradewin
