#pragma once

#include <QTabWidget>

#include "tradedesk/ListPage.h"

class QComboBox;
class QDateEdit;
class QPushButton;
class QSpinBox;

namespace tradewin {

class TOrderPage;

/// Lists of today's orders and deals, positions, past deals and funds of all accounts. Their columns are
/// those of the counter's first answer.
class TCounterPages : public QTabWidget, public tradedesk::ITradePages {
    Q_OBJECT
public:
    explicit TCounterPages(tradedesk::ITradeDesk& desk, QWidget* parent = nullptr);

    /// Refreshes the list on screen, but not the past deals, which have a button for that.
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

    /// A list of the counter's answers for every account; `query` makes the query for each refresh.
    /// `sideCell` finds the counter's cell that says buy or sell, if rows are to be coloured by that.
    /// `mostRows` is the number of rows that the query asks for, if it is limited.
    TListPage* MakeList(std::function<TQuery()> query, std::function<int()> sideCell = {},
                        std::function<int()> mostRows = {});
    void AddList(TListPage* list, const QString& title);
    void MakeHistoryPage();
    void FillCodes();
    void ShowMenu(TListPage& list, const QPoint& position);
    void PickPosition();
    /// Refreshes the list on screen: every 5 s if it depends on prices or reports may be missing, else once a
    /// minute, as no report tells of a new day.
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
