#pragma once

#include <QPointer>
#include <QTabWidget>

#include "tradedesk/OrderForm.h"
#include "tradesets/PageSetList.h"

class QComboBox;
class QLabel;
class QScrollArea;

namespace tradesets {

class TStopPanel;

/// The pages for one server: trading, money transfers, passwords and bills.
class TPageSetView : public QWidget {
    Q_OBJECT
public:
    using TMakeForm = std::function<tradedesk::TOrderForm*()>;

    TPageSetView(std::unique_ptr<TPageSetAccount> account, TMakeForm makeForm);
    ~TPageSetView() override;

    TPageSetAccount& Account() { return account_; }

    void AddPage(const QString& caption, QWidget* page);
    /// Adds a list of past deals, with fields for contract and days. An empty code means all contracts.
    void AddHistory(const QStringList& titles, int sideCell,
                    std::function<TPageSetAccount::TRequest(const QString& code, const QString& beginDate,
                                                            const QString& endDate)>
                        ask);

    /// The columns of a position list that are needed to close a position.
    struct TPositionCells {
        int Code, Side, Price, Amount;
    };
    /// Lets a click on a position fill the stop panel.
    static void FillByClick(TStopPanel& stop, controls::TReportList& positions, const TPositionCells& cells);
    /// The same, and a double click opens the order window.
    void OfferToClose(TPageSetList& positions, const TPositionCells& cells, TStopPanel& stop);
    /// Opens the order window for closing the selected position, if there is one.
    void OpenToClose(TPageSetList& positions, const TPositionCells& cells);

private:
    /// The button for typing the password, shown when the server has refused the known one.
    QPushButton* MakePasswordButton();
    QWidget* MakePasswordPage();
    QWidget* MakeBillPage();

    const std::unique_ptr<TPageSetAccount> ownAccount_;
    TPageSetAccount& account_;
    const TMakeForm makeForm_;
    QPointer<tradedesk::TOrderForm> form_;  // the window for new orders
    QTabWidget* trade_;
};

/// A label that names the account on which a page acts.
QLabel* MakeAccountLabel(TPageSetAccount& account);
/// A box for pages and windows that let the user choose an account: this is the only one.
QComboBox* MakeAccountBox(TPageSetAccount& account);
/// Makes a page scroll in a low window, which would have to grow for its fields otherwise.
QScrollArea* MakeScrolling(QWidget* page);
/// Lets Enter move the focus from each field to the next one.
void FollowByEnter(const QList<QWidget*>& fields);
/// An editable box with the trading codes. It is empty at first, and accepts any text.
QComboBox* MakeCodeBox(const TPageSetAccount& account);

}  // namespace tradesets
