#pragma once

#include <QTreeWidget>

#include "tradeprog/order/AnswerTables.h"

namespace tradeprog {

/// A list of the trade client: fixed columns, rows in colours, sorted by a click on a title. The object's
/// name stands in the file of column widths.
class TClientList : public QTreeWidget {
    Q_OBJECT
public:
    /// The colour of a row; an invalid one means the usual.
    using TRowColor = std::function<QColor(const QStringList& row)>;

    TClientList(const QString& name, const QStringList& titles, TRowColor color = {});

    /// Keeps the selected row, known by its first column named in `key`, and the place.
    void ShowTable(const TClientTable& table, const QString& key = {});

    QStringList RowOf(const QTreeWidgetItem* item) const;
    /// Empty without one.
    QStringList SelectedRow() const { return RowOf(currentItem()); }
    QString Cell(const QStringList& row, const QString& title) const {
        return row.value(titles_.indexOf(title));
    }

    /// From the next table on.
    void ForgetSorting() { sortColumn_ = -1; }

    QString WidthsText() const;
    void ApplyWidths(const QString& text);
    /// The list as text, for a file.
    QString ToText() const;

Q_SIGNALS:
    void Opened(const QStringList& row);
    void DeletePressed();
    /// A letter or digit: the user begins to enter an order.
    void Typed(const QString& text);

protected:
    void keyPressEvent(QKeyEvent* event) override;

private:
    void SortBy(int column);

    QStringList titles_;
    TRowColor color_;
    int sortColumn_ = -1;
    bool ascending_ = false;
};

/// Red for a purchase, green for a sale, by the cell of that title.
TClientList::TRowColor SideColor(const QStringList& titles, const QString& title);

}  // namespace tradeprog
