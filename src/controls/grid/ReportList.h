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
    QColor Color = {};  // of the whole row, also while it is selected; invalid: the one of `SetRowColor`

    bool operator==(const TReportRow&) const = default;
};

/// A list for what a server sent: orders, deals, positions. Rows keep the server's order until the user
/// clicks a title. Numbers are right-aligned and sorted by value. The menu key opens the menu.
///
/// Rows move, so a row is always identified by its cells, never by its position. The selected row is the one
/// that the user pressed, wherever it has moved since. Use the signals of this class, not those of the view:
/// the view loses a click if the rows are replaced before the button is released.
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

    /// Replaces the rows. Selected rows stay selected if the new rows have one with the same texts in the
    /// columns `keyCells`, wherever it is; without `keyCells` the selection is lost.
    ///
    /// New rows are expected at the beginning or the end. A list that shows its beginning, or was scrolled to
    /// its end, keeps showing it. Otherwise, what the user reads stays at its place on the screen: the
    /// selected row, or most of the others if it isn't visible.
    void SetRows(std::vector<TReportRow> rows, const QList<int>& keyCells = {});
    /// All columns, as a key for rows that may be equal in any single one.
    QList<int> AllCells() const;
    /// The rows in the order on the screen.
    const std::vector<TReportRow>& Rows() const;

    /// The selected rows; several only after setSelectionMode(ExtendedSelection).
    QList<QStringList> SelectedRows() const;
    /// The first selected row; empty if there is none.
    QStringList SelectedRow() const { return SelectedRows().value(0); }
    QString Cell(const QStringList& row, const QString& title) const {
        return row.value(Titles().indexOf(title));
    }
    /// Selects a new row by its position on the screen. It stays visible, wherever the list moves it, until
    /// other rows are added.
    void Select(int row);

    void SortBy(int column, Qt::SortOrder order);
    /// Makes the next `SetRows` keep the server's order.
    void ForgetSorting();

    /// The widths of all columns, for a settings file.
    QString WidthsText() const;
    void ApplyWidths(const QString& text);
    /// The list as text, for a file.
    QString ToText() const;

    /// A click beside the columns counts for the row at that height, not for the selected one.
    QModelIndex indexAt(const QPoint& place) const override;

Q_SIGNALS:
    /// The user has clicked a row. Emitted for each click, also for the second half of a double click. A
    /// click on a row that has only just moved under the mouse selects nothing, and isn't reported.
    void RowPressed();
    void RowDoubleClicked();
    /// The user has selected another row with a key or the right mouse button.
    void RowReached();
    /// Not to be used for orders, stops and positions: a user who types orders may press Enter once too
    /// often.
    void EnterPressed();
    void DeletePressed();
    /// The user has typed a letter or digit, to begin an input elsewhere.
    void Typed(const QString& text);

protected:
    void keyPressEvent(QKeyEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    bool viewportEvent(QEvent* event) override;
    QItemSelectionModel::SelectionFlags selectionCommand(const QModelIndex& index,
                                                         const QEvent* event) const override;
    void drawRow(QPainter* painter, const QStyleOptionViewItem& option,
                 const QModelIndex& index) const override;

private:
    class TModel;
    class THeader;

    using TKeyOf = std::function<QStringList(const QStringList& cells)>;
    using TPlaces =
        std::vector<std::pair<QRect, QStringList>>;  // places on the screen, with the key of the row there

    TPlaces GetPlaces(const TKeyOf& keyOf) const;
    void NoteMoved(const TPlaces& before, const TKeyOf& keyOf) const;
    /// Widens columns so that no number is cut. A column that the user has resized keeps its width.
    void WidenColumns();

    bool IsInSight(int row) const;
    /// The rows that should stay at their place on the screen; none if the list shows its beginning.
    QList<int> FindRead() const;
    /// By how many rows most rows have moved from their old places. A single one, such as a dealt order, may
    /// have moved elsewhere.
    int FindWay(const QHash<QStringList, int>& before, const TKeyOf& keyOf) const;

    TModel* model_;
    THeader* header_;
    QSet<int> usersWidths_;
    bool widening_ = false;
    bool isAimed_ = false;   // whether the latest press was aimed at its row, see `TClicks`
    bool isNewest_ = false;  // whether the selected row comes from `Select`
    int sortColumn_ = -1;
    Qt::SortOrder sortOrder_ = Qt::AscendingOrder;
};

}  // namespace controls
