#pragma once

#include "controls/grid/ReportList.h"
#include "tradeprog/order/AnswerTables.h"
#include "tradeprog/order/OrderDesk.h"

class QComboBox;
class QDateEdit;
class QPushButton;

/// The pages of the main window. Each one asks the server for its data when it is shown or refreshed.
namespace tradeprog {

struct TPanelUse;
using controls::TReportList;

class TQueryPage : public QWidget {
    Q_OBJECT
public:
    explicit TQueryPage(TOrderDesk& desk) : desk_(desk) {}

    /// Loads the data, as the user has opened or refreshed the page.
    virtual void Query() = 0;
    virtual bool QueriesWhenShown() const { return true; }
    /// The operation that loads the page's data; 0 if there is none.
    virtual int GetOperation() const { return 0; }
    /// `Query` for a user who is waiting: a request that hangs is given up, and the rows are back in the
    /// server's order.
    void Refresh();
    /// Called when orders have changed while the page is shown.
    virtual void Follow() {}
    /// Whether the order panel is shown beside the page.
    virtual bool TakesOrders() const { return false; }
    /// What the order panel does on this page; nullptr if it sends orders.
    virtual const TPanelUse* GetPanelUse() const { return nullptr; }
    /// A notice about the rows for the user; empty if there is none.
    virtual QString GetNotice() const { return {}; }
    /// The list to export, which is the one used last; nullptr if the page has none.
    TReportList* ExportList() const { return export_; }
    virtual QString GetExport() const { return export_->ToText(); }

Q_SIGNALS:
    /// The user has selected this position, which the order panel then offers to close. `isClicked`: he goes
    /// on typing there.
    void CloseWanted(const tradeprog::TOrderDraft& order, bool isClicked);
    /// The user wants to close exactly this position.
    void PositionChosen(const tradeprog::TOrderDraft& position);
    void Typed(const QString& text);
    void ExportWanted();
    /// The server has refused a request. `text` is its answer.
    void Failed(const QString& text);
    void Hinted(const QString& text);
    /// Shows the text and disables the window, until the text is empty again.
    void Working(const QString& text);
    void Refreshed();
    void NoticeChanged();

protected:
    TReportList* AddList(const QString& name, const QStringList& titles, TReportList::TRowColor color = {});
    /// Lets the user cancel the selected order of a list by Delete, a double click or the context menu, which
    /// shows `refusal` if that isn't possible.
    void AllowCancel(TReportList& list, const QString& refusal = QStringLiteral("此单不能撤"));
    bool eventFilter(QObject* watched, QEvent* event) override;
    /// Fills the list. Returns false if the answer isn't a table; the list then keeps its rows.
    /// Rows that have "0" in all columns of `amounts` are left out.
    bool Show(const TServerAnswer& answer, TReportList& list, const QStringList& amounts = {});
    /// To be called for an answer that isn't the page's data: the rows are old now.
    void Refuse(const TServerAnswer& answer);

    /// Says that the user's options leave out some open orders; empty if they don't.
    QString GetUnlistedText() const;

    TOrderDesk& desk_;
    TReportList* export_ = nullptr;

private:
    void CancelSelected(const TReportList& list, const QString& refusal);
    /// The order that has this number now, from today's orders or, if these don't include it, from the list.
    std::optional<trading::TOrderIdentity> Identify(const TReportList& list, const QString& orderNo) const;
    /// Cancels all open orders of today, from whichever list the command came.
    void CancelAll();
    void CancelNext(QStringList orders, QStringList notCancelled);
};

/// Today's orders, updated by the server's reports.
class TOrdersPage : public TQueryPage {
    Q_OBJECT
public:
    explicit TOrdersPage(TOrderDesk& desk);
    void Query() override { desk_.QueryOrders(); }
    int GetOperation() const override;
    bool TakesOrders() const override { return true; }
    QString GetNotice() const override { return GetUnlistedText(); }
};

class TFillsPage : public TQueryPage {
public:
    explicit TFillsPage(TOrderDesk& desk);
    void Query() override;
    int GetOperation() const override;
    void Follow() override { Query(); }
    bool TakesOrders() const override { return true; }

private:
    TReportList *sums_, *details_;
};

class TPositionsPage : public TQueryPage {
    Q_OBJECT
public:
    explicit TPositionsPage(TOrderDesk& desk);
    void Query() override;
    int GetOperation() const override;
    void Follow() override { Ask(); }
    bool TakesOrders() const override { return true; }

private:
    void Ask();
    TOrderDraft Closing(const TReportList& list, const QStringList& row) const;

    QComboBox* codes_;
    QString code_;  // the code that was last requested; the user may be typing another one
    TReportList *sums_, *details_;
};

class TFundsPage : public TQueryPage {
public:
    explicit TFundsPage(TOrderDesk& desk);
    void Query() override { Ask(true); }
    int GetOperation() const override;
    void Follow() override { Ask(false); }
    QString GetExport() const override { return left_->ToText() + right_->ToText(); }

private:
    void Ask(bool byUser);

    TReportList *left_, *right_;
};

class THistoryPage : public TQueryPage {
    Q_OBJECT
public:
    explicit THistoryPage(TOrderDesk& desk);
    /// Only runs when the user presses the button.
    void Query() override;
    int GetOperation() const override;
    bool QueriesWhenShown() const override { return false; }

private:
    QComboBox* codes_;
    QDateEdit* date_;
    QPushButton* query_;
    TReportList* list_;
};

/// A page with one list, which shows the answer to one request.
class TListPage : public TQueryPage {
public:
    TListPage(TOrderDesk& desk, const QString& name, const QStringList& titles, TReportList::TRowColor color,
              int operation, const QStringList& values, bool takesOrders = false);
    void Query() override;
    int GetOperation() const override { return operation_; }
    void Follow() override { Query(); }
    bool TakesOrders() const override { return takesOrders_; }

private:
    TReportList* list_;
    const int operation_;
    const QStringList values_;
    const bool takesOrders_;
};

TReportList::TRowColor OrderColor(const QStringList& titles);
/// Colours a row by the side in the column with this title.
TReportList::TRowColor SideColor(const QStringList& titles, const QString& title);

}  // namespace tradeprog
