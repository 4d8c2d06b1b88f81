#pragma once

#include "tradeprog/order/OrderDesk.h"
#include "tradeprog/windows/ClientList.h"

class QComboBox;
class QDateEdit;
class QListWidget;
class QPushButton;

/// The pages of the main window: each asks the server anew whenever it is shown or refreshed.
namespace tradeprog {

class TQueryPage : public QWidget {
    Q_OBJECT
public:
    explicit TQueryPage(TOrderDesk& desk) : desk_(desk) {}

    virtual void Query() = 0;
    /// With the order panel beside it.
    virtual bool TakesOrders() const { return false; }
    /// What the user exports: the list that was used last.
    TClientList* ExportList() const { return export_; }
    /// The rows stand as the server sends them, until the user sorts again.
    void ForgetSorting();

Q_SIGNALS:
    /// Prepares an order that closes the position.
    void CloseWanted(const tradeprog::TOrderDraft& order);
    /// Closes exactly this position.
    void PositionChosen(const tradeprog::TOrderDraft& position);
    void Typed(const QString& text);
    void ExportWanted();
    /// The server refused; its words.
    void Failed(const QString& text);

protected:
    TClientList* AddList(const QString& name, const QStringList& titles, TClientList::TRowColor color = {});
    /// The list shows orders: Delete, a double click and its menu cancel the selected one.
    void AllowCancel(TClientList& list);
    /// Fills the list unless the answer holds an error. False then, and the list keeps its rows.
    /// Rows that hold "0" in all of the `amounts` are left out.
    bool Show(const TServerAnswer& answer, TClientList& list, const QStringList& amounts = {});

    TOrderDesk& desk_;
    TClientList* export_ = nullptr;

private:
    void CancelSelected(const TClientList& list, bool tellWhy);
};

/// Today's orders, moved by the server's reports.
class TOrdersPage : public TQueryPage {
    Q_OBJECT
public:
    explicit TOrdersPage(TOrderDesk& desk);
    void Query() override { desk_.QueryOrders(); }
    bool TakesOrders() const override { return true; }

private:
    void CancelAll();
    void CancelNext(QStringList orders);

    TClientList* list_;
    QListWidget* reports_;
};

class TFillsPage : public TQueryPage {
public:
    explicit TFillsPage(TOrderDesk& desk);
    void Query() override;
    bool TakesOrders() const override { return true; }

private:
    TClientList *sums_, *details_;
};

class TPositionsPage : public TQueryPage {
    Q_OBJECT
public:
    explicit TPositionsPage(TOrderDesk& desk);
    void Query() override;
    bool TakesOrders() const override { return true; }

private:
    TOrderDraft Closing(const TClientList& list, const QStringList& row) const;

    QComboBox* codes_;
    TClientList *sums_, *details_;
};

class TFundsPage : public TQueryPage {
public:
    explicit TFundsPage(TOrderDesk& desk);
    void Query() override;

private:
    TClientList *left_, *right_;
};

class THistoryPage : public TQueryPage {
    Q_OBJECT
public:
    explicit THistoryPage(TOrderDesk& desk);
    /// Only when the user asks.
    void Query() override;

private:
    QComboBox* codes_;
    QDateEdit* date_;
    QPushButton* query_;
    TClientList* list_;
};

/// One list with the answer to one request.
class TListPage : public TQueryPage {
public:
    TListPage(TOrderDesk& desk, const QString& name, const QStringList& titles, TClientList::TRowColor color,
              int operation, const QStringList& values, bool takesOrders = false);
    void Query() override;
    bool TakesOrders() const override { return takesOrders_; }

private:
    TClientList* list_;
    const int operation_;
    const QStringList values_;
    const bool takesOrders_;
};

TClientList::TRowColor OrderColor(const QStringList& titles);

}  // namespace tradeprog
