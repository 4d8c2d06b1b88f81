#pragma once

#include <QColor>
#include <QHash>
#include <QSet>
#include <QStringList>
#include <QTreeView>

#include <functional>
#include <utility>
#include <vector>

namespace controls {

struct TReportRow {
    QStringList Cells;
    QColor Color = {};  // of the whole row; invalid: what SetRowColor says

    bool operator==(const TReportRow&) const = default;
};

/// A list of texts under titles, for what a server sent: orders, deals, positions. Rows come as they were
/// sent until the user clicks a title; numbers stand at the right and are sorted by value. The menu key opens
/// the menu.
///
/// Rows move, so a row is always known by its cells, never by its place. What the user means is the selected
/// row: it is the one that he pressed, wherever it has gone since. So lists are followed by the signals here,
/// not by those of the view, which lose a click when the rows are replaced before the button is released.
class TReportList : public QTreeView {
    Q_OBJECT
public:
    using TRowColor = std::function<QColor(const QStringList& cells)>;

    explicit TReportList(QWidget* parent = nullptr);
    ~TReportList() override;

    void SetTitles(const QStringList& titles);
    const QStringList& Titles() const;
    bool HasTitles() const { return !Titles().isEmpty(); }
    void SetRowColor(TRowColor color);

    /// Selected rows stay selected wherever they have moved to, by the cells that name them; those that are
    /// gone leave the selection. `keyCells` are the places of those cells; without them the selection goes.
    ///
    /// New rows come at the beginning or the end: a list that shows its beginning, or was scrolled to its
    /// end, goes on showing it. In between, what the user reads stays where it stands on the screen: the
    /// selected row, or without one in sight most of the others.
    void SetRows(std::vector<TReportRow> rows, const QList<int>& keyCells = {});
    /// The key of rows that only all they say tells apart.
    QList<int> AllCells() const;
    /// In the order on the screen.
    const std::vector<TReportRow>& Rows() const;

    /// Several only after setSelectionMode(ExtendedSelection).
    QList<QStringList> SelectedRows() const;
    /// The first of them; empty without one.
    QStringList SelectedRow() const { return SelectedRows().value(0); }
    QString Cell(const QStringList& row, const QString& title) const {
        return row.value(Titles().indexOf(title));
    }
    /// By its place on the screen. It is the newest one: until others come it stays in sight wherever the
    /// list puts it.
    void Select(int row);

    void SortBy(int column, Qt::SortOrder order);
    /// The next rows stand as they are sent.
    void ForgetSorting();

    /// Of all columns, for a file that keeps them.
    QString WidthsText() const;
    void ApplyWidths(const QString& text);
    /// The list as text, for a file.
    QString ToText() const;

    /// A row reaches to the edge: what is clicked beside its columns is meant for it, not for the one chosen.
    QModelIndex indexAt(const QPoint& place) const override;

Q_SIGNALS:
    /// By each click, also by the second half of a double click.
    void RowPressed();
    /// Not when the first click met a row that had just come under the mouse by itself.
    void RowDoubleClicked();
    /// Not for orders, stops and positions: who types an order may press Enter once too often.
    void EnterPressed();
    void DeletePressed();
    /// A letter or digit: the user begins to enter something elsewhere.
    void Typed(const QString& text);

protected:
    void keyPressEvent(QKeyEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    bool viewportEvent(QEvent* event) override;

private:
    class TModel;
    class THeader;

    using TKeyOf = std::function<QStringList(const QStringList& cells)>;
    using TPlaces =
        std::vector<std::pair<QRect, QStringList>>;  // on the screen, and the key of the row there

    TPlaces GetPlaces(const TKeyOf& keyOf) const;
    void NoteMoved(const TPlaces& before, const TKeyOf& keyOf) const;
    /// So that no number is cut. A column that the user has sized keeps its width.
    void WidenColumns();

    bool IsInSight(int row) const;
    /// The rows that stay where they stand on the screen; none: the list shows its beginning.
    QList<int> FindRead() const;
    /// How far most of the rows have moved from these places; an order that is dealt may leave the others.
    int FindWay(const QHash<QStringList, int>& before, const TKeyOf& keyOf) const;

    TModel* model_;
    THeader* header_;
    QSet<int> usersWidths_;
    bool widening_ = false;
    bool isAimed_ = false;   // the latest press was for the row that it met
    bool isNewest_ = false;  // the selected row
    int sortColumn_ = -1;
    Qt::SortOrder sortOrder_ = Qt::AscendingOrder;
};

}  // namespace controls
