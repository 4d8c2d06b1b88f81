// Compares full and partial paints of the price grid with a QTableView that shows the same data.

#include "gallery/controls/SampleGrid.h"

#include <QAbstractTableModel>
#include <QApplication>
#include <QElapsedTimer>
#include <QHeaderView>
#include <QPainter>
#include <QStyledItemDelegate>
#include <QTableView>

#include <algorithm>
#include <cstdio>
#include <functional>

namespace {

constexpr int Rows = 50;
constexpr int ChangedCells = 100;
constexpr int Codes = 5000;

class TModel : public QAbstractTableModel {
public:
    TModel(const TSampleQuotes& quotes, const controls::TNewPriceColors& colors)
        : quotes_(quotes), colors_(colors) {}

    int rowCount(const QModelIndex&) const override { return quotes_.Count(); }
    int columnCount(const QModelIndex&) const override { return int(TSampleQuotes::Titles().size()); }
    QVariant data(const QModelIndex&, int) const override { return {}; }
    void Changed(int row, int column) { Q_EMIT dataChanged(index(row, column), index(row, column)); }

    const TSampleQuotes& quotes_;
    const controls::TNewPriceColors& colors_;
};

/// A delegate that is as fast as possible: no variants, no style, one fill and one text for each cell.
class TDelegate : public QStyledItemDelegate {
public:
    explicit TDelegate(const TModel& model) : model_(model) {}

    void paint(QPainter* painter, const QStyleOptionViewItem& option,
               const QModelIndex& index) const override {
        const TSampleQuotes::TValue value = model_.quotes_.Value(index.column(), index.row());
        painter->fillRect(option.rect, Qt::black);
        painter->setPen(model_.colors_[size_t(value.Flag)]);
        painter->drawText(
            option.rect.adjusted(4, 0, -4, 0),
            index.column() <= 1 ? Qt::AlignLeft | Qt::AlignVCenter : Qt::AlignRight | Qt::AlignVCenter,
            value.Text);
    }

private:
    const TModel& model_;
};

class TPaintCounter : public QObject {
public:
    explicit TPaintCounter(QWidget* widget) { widget->installEventFilter(this); }

    bool eventFilter(QObject*, QEvent* event) override {
        Count += event->type() == QEvent::Paint;
        return false;
    }

    int Count = 0;
};

/// Returns the median time of many runs, in microseconds.
double Median(const std::function<void()>& run) {
    std::vector<double> times;
    for (int i = 0; i < 300; ++i) {
        QElapsedTimer timer;
        timer.start();
        run();
        times.push_back(double(timer.nsecsElapsed()) / 1000);
    }
    std::sort(times.begin(), times.end());
    return times[times.size() / 2];
}

void Print(const char* what, double ours, double theirs) {
    std::printf("%-44s %9.0f us %9.0f us   %.2f\n", what, ours, theirs, ours / theirs);
}

}  // namespace

int main(int argc, char** argv) {
    if (qEnvironmentVariableIsEmpty("QT_QPA_PLATFORM")) qputenv("QT_QPA_PLATFORM", "offscreen");
    QApplication application(argc, argv);
    QApplication::setFont(QFont(QStringLiteral("Noto Sans CJK SC"), 9));

    TSampleQuotes quotes(Codes);
    TSampleGrid grid(quotes);
    grid.SetScrollBars({});
    grid.setFrameShape(QFrame::NoFrame);
    grid.resize(2400, 1400);
    grid.show();
    QApplication::processEvents();
    int width = 0;
    for (int i = 0; i < grid.ColCount(); ++i)
        width += grid.ColWidth(i) + 1;
    grid.resize(width, grid.RowHeight(0) + 1 + Rows * (grid.DefaultRowHeight() + 1));

    TModel model(quotes, grid.StateColors());
    TDelegate delegate(model);
    QTableView table;
    table.setModel(&model);
    table.setItemDelegate(&delegate);
    table.setFont(grid.DisplayOptions().PriceFont.Font);
    table.setFrameShape(QFrame::NoFrame);
    table.setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    table.setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    table.horizontalHeader()->hide();
    table.verticalHeader()->hide();
    table.verticalHeader()->setDefaultSectionSize(grid.DefaultRowHeight() + 1);
    for (int i = 0; i < grid.ColCount(); ++i)
        table.setColumnWidth(i, grid.ColWidth(i) + 1);
    table.resize(grid.width(), grid.height() - grid.RowHeight(0) - 1);
    table.show();
    QApplication::processEvents();

    std::printf("%d x %d cells on screen, %d x %d pixels\n", Rows, grid.ColCount(), grid.width(),
                grid.height());
    std::printf("%-44s %12s %12s   %s\n", "", "grid", "QTableView", "ratio");

    const double ours = Median([&] { grid.viewport()->repaint(); });
    const double theirs = Median([&] { table.viewport()->repaint(); });
    Print("full paint", ours, theirs);

    TPaintCounter gridPaints(grid.viewport());
    TPaintCounter tablePaints(table.viewport());
    const auto changeCells = [](TPaintCounter& paints, const std::function<void(int, int)>& change) {
        const int before = paints.Count;
        for (int i = 0; i < ChangedCells; ++i)
            change(i * 7 % Rows, 2 + i * 11 % 17);
        while (paints.Count == before)
            QApplication::processEvents();
    };
    const double ourCells = Median(
        [&] { changeCells(gridPaints, [&](int row, int column) { grid.InvalidateCell(column, row + 1); }); });
    const double theirCells =
        Median([&] { changeCells(tablePaints, [&](int row, int column) { model.Changed(row, column); }); });
    Print("100 changed cells", ourCells, theirCells);

    const int passes = grid.LayoutPasses;
    const int before = gridPaints.Count;
    QElapsedTimer timer;
    timer.start();
    for (int i = 0; i < 5000; ++i) {
        grid.FlashCell(2 + i % 17, 1 + i % Rows);
        grid.MarkStale(controls::TOptionGrid::StaleLayout);
    }
    while (gridPaints.Count == before)
        QApplication::processEvents();
    const double time = double(timer.nsecsElapsed()) / 1e6;
    for (int i = 0; i < 10; ++i)
        QApplication::processEvents();
    std::printf("burst of 5000 changed cells: %d layout pass(es), %d paint(s), %.1f ms\n",
                grid.LayoutPasses - passes, gridPaints.Count - before, time);
    return 0;
}
