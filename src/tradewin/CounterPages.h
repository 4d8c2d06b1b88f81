#pragma once

#include <QTabWidget>

#include "tradedesk/ListPage.h"

class QComboBox;
class QDateEdit;
class QPushButton;
class QSpinBox;

namespace tradewin {

class TOrderPage;

/// Today's orders and deals, positions, history and funds of all accounts. Columns are those of the counter's
/// first answer.
class TCounterPages : public QTabWidget, public tradedesk::ITradePages {
    Q_OBJECT
public:
    explicit TCounterPages(tradedesk::ITradeDesk& desk, QWidget* parent = nullptr);

    /// The list on screen; the history has a button of its own.
    void Refresh() override;
    void ApplyReport(const trading::TCounterEvent& event) override;
    TOrderPage& Orders() { return *lvUTEntrust; }

Q_SIGNALS:
    /// The user wants to close a position.
    void CloseWanted(const QString& account, const QString& code, trading::EBuySell side,
                     const QString& amount);

private:
    using TListPage = tradedesk::TListPage;
    using TQuery = std::function<trading::TTradeAnswer(const trading::TCommon&)>;

    /// A list of what every account answers; `query` is made anew for each refresh. `sideCell` tells which of
    /// the counter's cells holds the word that colours a row; nothing: none.
    TListPage* MakeList(std::function<TQuery()> query, std::function<int()> sideCell = {});
    void AddList(TListPage* list, const QString& title);
    void MakeHistoryPage();
    void FillCodes();
    void ShowMenu(TListPage& list, const QPoint& position);
    void PickPosition();
    /// Often while no report can come.
    void AskNowAndThen();

    tradedesk::ITradeDesk& desk_;
    QTimer watch_;
    int hearingTimes_ = 0;

    TOrderPage* lvUTEntrust;
    TListPage* lvUTAccept;
    TListPage* lvUTHold;
    TListPage* lvUTHisAccept;
    TListPage* lvUTFund;
    QComboBox* cbbCode;
    QDateEdit* dtpHisAccBe;
    QDateEdit* dtpHisAccEnd;
    QSpinBox* edtSearchNum;
    QPushButton* btnQueryHisAccept;
};

}  // namespace tradewin
