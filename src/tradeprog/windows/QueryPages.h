#pragma once

#include "controls/grid/ReportList.h"
#include "tradeprog/order/AnswerTables.h"
#include "tradeprog/order/OrderDesk.h"

class QComboBox;
class QDateEdit;
class QPushButton;

/// The pages of the main window: each asks the server anew whenever it is shown or refreshed.
namespace tradeprog {

struct TPanelUse;
using controls::TReportList;

class TQueryPage : public QWidget {
    Q_OBJECT
public:
    explicit TQueryPage(TOrderDesk& desk) : desk_(desk) {}

    /// The user came to the page, or wants it fresh.
    virtual void Query() = 0;
    virtual bool QueriesWhenShown() const { return true; }
    /// What the page asks the server; 0 for one that asks nothing.
    virtual int GetOperation() const { return 0; }
    /// Query for a user who waits for it: gives up a question that hangs. The rows stand as the server sends
    /// them, until the user sorts again.
    void Refresh();
    /// Orders have changed while the page is on screen.
    virtual void Follow() {}
    /// With the order panel beside it.
    virtual bool TakesOrders() const { return false; }
    /// What the panel does on this page; nullptr: it sends orders.
    virtual const TPanelUse* GetPanelUse() const { return nullptr; }
    /// What the user must know about the rows; empty when there is nothing.
    virtual QString GetNotice() const { return {}; }
    /// What the user exports: the list that was used last; nullptr without one.
    TReportList* ExportList() const { return export_; }

Q_SIGNALS:
    /// Prepares an order that closes the position.
    void CloseWanted(const tradeprog::TOrderDraft& order);
    /// Closes exactly this position.
    void PositionChosen(const tradeprog::TOrderDraft& position);
    void Typed(const QString& text);
    void ExportWanted();
    /// The server refused; its words.
    void Failed(const QString& text);
    void Hinted(const QString& text);
    /// The window takes nothing else until the text is empty again.
    void Working(const QString& text);
    void Refreshed();
    void NoticeChanged();

protected:
    TReportList* AddList(const QString& name, const QStringList& titles, TReportList::TRowColor color = {});
    /// The list shows orders: Delete, a double click and its menu cancel the selected one.
    void AllowCancel(TReportList& list);
    bool eventFilter(QObject* watched, QEvent* event) override;
    /// Fills the list unless the answer is no table. False then, and the list keeps its rows.
    /// Rows that hold "0" in all of the `amounts` are left out.
    bool Show(const TServerAnswer& answer, TReportList& list, const QStringList& amounts = {});

    TOrderDesk& desk_;
    TReportList* export_ = nullptr;

private:
    void CancelSelected(const TReportList& list, bool tellWhy);
    /// The order that has the number now: of today's orders, or of the list when those leave it out.
    std::optional<trading::TOrderIdentity> Identify(const TReportList& list, const QString& orderNo) const;
    /// Of today's orders, whatever list the command came from.
    void CancelAll();
    void CancelNext(QStringList orders, QStringList notCancelled);
};

/// Today's orders, moved by the server's reports.
class TOrdersPage : public TQueryPage {
    Q_OBJECT
public:
    explicit TOrdersPage(TOrderDesk& desk);
    void Query() override { desk_.QueryOrders(); }
    int GetOperation() const override;
    bool TakesOrders() const override { return true; }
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
    QString code_;  // that was asked for; the user may be typing another
    TReportList *sums_, *details_;
};

class TFundsPage : public TQueryPage {
public:
    explicit TFundsPage(TOrderDesk& desk);
    void Query() override { Ask(true); }
    int GetOperation() const override;
    void Follow() override { Ask(false); }

private:
    void Ask(bool byUser);

    TReportList *left_, *right_;
};

class THistoryPage : public TQueryPage {
    Q_OBJECT
public:
    explicit THistoryPage(TOrderDesk& desk);
    /// Only when the user asks.
    void Query() override;
    int GetOperation() const override;
    bool QueriesWhenShown() const override { return false; }

private:
    QComboBox* codes_;
    QDateEdit* date_;
    QPushButton* query_;
    TReportList* list_;
};

/// One list with the answer to one request.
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
/// By the cell of that title.
TReportList::TRowColor SideColor(const QStringList& titles, const QString& title);

}  // namespace tradeprog
