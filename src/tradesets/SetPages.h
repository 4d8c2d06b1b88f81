#pragma once

#include <QPointer>
#include <QTabWidget>

#include "tradedesk/OrderForm.h"
#include "tradesets/SetList.h"

class QComboBox;
class QLabel;
class QScrollArea;

namespace tradesets {

class TStopPanel;

/// The pages of one server: trading, money, passwords and bills.
class TSetPages : public QWidget {
    Q_OBJECT
public:
    using TMakeForm = std::function<tradedesk::TOrderForm*()>;

    TSetPages(std::unique_ptr<TSetAccount> account, TMakeForm makeForm);
    ~TSetPages() override;

    TSetAccount& Account() { return account_; }

    void AddPage(const QString& caption, QWidget* page);
    /// A list of deals, with fields for the contract and the days. An empty code stands for all.
    void AddHistory(const QStringList& titles, int sideCell,
                    std::function<TSetAccount::TRequest(const QString& code, const QString& beginDate,
                                                        const QString& endDate)>
                        ask);

    /// Where a list of positions has what is needed to close one.
    struct TPositionCells {
        int Code, Side, Price, Amount;
    };
    /// A click fills the panel, a double click opens the order window.
    void OfferToClose(TSetList& positions, const TPositionCells& cells, TStopPanel& stop);
    /// For the position that is selected; nothing without one.
    void OpenToClose(TSetList& positions, const TPositionCells& cells);

private:
    /// For a password that the server has refused.
    QPushButton* MakePasswordButton();
    QWidget* MakePasswordPage();
    QWidget* MakeBillPage();

    const std::unique_ptr<TSetAccount> ownAccount_;
    TSetAccount& account_;
    const TMakeForm makeForm_;
    QPointer<tradedesk::TOrderForm> form_;  // the latest
    QTabWidget* trade_;
};

/// Names the account that a page acts on.
QLabel* MakeAccountLabel(TSetAccount& account);
/// The account as the only choice of a page or window.
QComboBox* MakeAccountBox(TSetAccount& account);
/// The page in a frame where its fields scroll: a low window must not have to grow for them.
QScrollArea* MakeScrolling(QWidget* page);
/// Enter goes on from each to the next one.
void FollowByEnter(const QList<QWidget*>& fields);
/// The trading codes, in an editable list: any text, or none.
QComboBox* MakeCodeBox(const TSetAccount& account);

}  // namespace tradesets
