#pragma once

#include "tradedesk/ListPage.h"
#include "tradesets/SetAccount.h"

class QMenu;
class QPushButton;

namespace tradesets {

/// A list of one page set's server. It is asked for when it comes on the screen, once a minute while it is
/// there, after whatever the user has sent, and by 刷新.
class TSetList : public tradedesk::TListPage {
    Q_OBJECT
public:
    /// `ask` is made for each refresh, from the fields as they stand. Rows with fewer cells than titles are
    /// left out.
    TSetList(TSetAccount& account, const QStringList& titles, std::function<TSetAccount::TRequest()> ask);

    /// Rows are coloured by the word in that cell.
    void SetSideCell(int cell);
    /// For a button: says why when it can't be asked for.
    void RefreshForUser();
    /// From now on it is asked for by this button only.
    void AskBy(QPushButton& button);
    /// Further commands for the row under the menu, which is empty without one.
    using TFillMenu = std::function<void(QMenu& menu, const QStringList& row)>;
    void SetMenu(TFillMenu fill) { fillMenu_ = std::move(fill); }

protected:
    bool Take(const QString& account, const trading::TTradeAnswer& answer, qint64 askedAt) override;
    void ShowRows() override { ShowCells(rows_); }
    void ShowCells(const std::vector<QStringList>& cells);
    /// While the account isn't logged in: why.
    QString GetNotice() const override { return account_.GetNotice().simplified(); }
    void showEvent(QShowEvent* event) override;
    /// At each time-out of the watch.
    virtual void AskNowAndThen();

    TSetAccount& account_;
    std::vector<QStringList> rows_;
    QTimer watch_;

private:
    void ShowMenu(const QPoint& position);

    bool isAskedByButton_ = false;
    TFillMenu fillMenu_;
};

}  // namespace tradesets
