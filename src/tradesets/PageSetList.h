#pragma once

#include "tradedesk/ListPage.h"
#include "tradesets/PageSetAccount.h"

class QMenu;
class QPushButton;

namespace tradesets {

/// A list from the server of a page set. It is loaded when it is shown, then every five seconds while it is
/// visible, after each request of the user, and by 刷新.
class TPageSetList : public tradedesk::TListPage {
    Q_OBJECT
public:
    /// `ask` is called for each refresh, and makes the request from the present input. Rows with fewer cells
    /// than titles are left out.
    TPageSetList(TPageSetAccount& account, const QStringList& titles,
                 std::function<TPageSetAccount::TRequest()> ask);

    /// Sets the column with the words for buy and sell, by which rows are coloured.
    void SetSideCell(int cell);
    /// Loads the list for a click of the user. If the account isn't logged in, he is told why.
    void RefreshForUser();
    /// From now on, only this button loads the list. If `check` returns false, a click does nothing.
    void AskBy(QPushButton& button, std::function<bool()> check = {});
    /// Adds commands to the context menu for the selected row, which is empty if there is none.
    using TFillMenu = std::function<void(QMenu& menu, const QStringList& row)>;
    void SetMenu(TFillMenu fill) { fillMenu_ = std::move(fill); }

protected:
    bool Take(const QString& account, const trading::TTradeAnswer& answer, qint64 askedAt) override;
    void ShowRows() override { ShowCells(rows_); }
    void ShowCells(const std::vector<QStringList>& cells);
    /// Why the account isn't logged in; else empty.
    QString GetNotice() const override { return account_.GetNotice().simplified(); }
    void showEvent(QShowEvent* event) override;
    /// Called at each timeout of `watch_`.
    virtual void AskNowAndThen();

    TPageSetAccount& account_;
    std::vector<QStringList> rows_;
    QTimer watch_;

private:
    void ShowMenu(const QPoint& position);

    bool isAskedByButton_ = false;
    TFillMenu fillMenu_;
};

}  // namespace tradesets
