#pragma once

#include "controls/grid/OptionGrid.h"

#include <gtest/gtest.h>

#include <QApplication>
#include <QPaintEvent>
#include <QTest>

#include <map>

/// A price grid that counts its layouts, paints and clicks. Its cells show "column.row", or the texts that a
/// test sets.
class TTestGrid : public controls::TOptionGrid {
public:
    using controls::TCustomGrid::HitTestLines;

    TTestGrid(int columns, int rows, const QSize& size) {
        setFrameShape(QFrame::NoFrame);
        SetScrollBars({});
        ResizeGrid(columns, rows);
        SetFixedCols(1);
        SetFixedRows(1);
        resize(size);
        show();
        Settle();
        Forget();
    }

    /// Runs the event loop until no delayed work is left.
    static void Settle() {
        for (int i = 0; i < 10; ++i)
            QApplication::processEvents();
    }
    void Forget() {
        RowChanges.clear();
        Moves.clear();
        Paints = Layouts = Clicks = 0;
    }
    /// The centre of a cell.
    QPoint At(int column, int row) const { return CellBounds(column, row).center(); }

    std::map<std::pair<int, int>, controls::TCellInfo> Cells;
    std::vector<std::pair<int, int>> RowChanges;
    std::vector<std::pair<int, int>> Moves;
    int Paints = 0;
    int Layouts = 0;
    int Clicks = 0;
    int GivenWidth = -1;

protected:
    void FillCellInfo(controls::TCellInfo& info) override {
        const int column = info.Col, row = info.Row;
        const auto given = Cells.find({column, row});
        info = given != Cells.end() ? given->second : controls::TCellInfo();
        info.Col = column;
        info.Row = row;
        if (given == Cells.end()) info.Text = QStringLiteral("%1.%2").arg(column).arg(row);
        if (IsFixedCell(column, row)) info.Kind = controls::TCellKind::Fixed;
        info.BackColor = info.Kind == controls::TCellKind::Fixed ? FixedColor() : Color();
        info.FlashCount = FlashCount(column, row);
        info.TextColor = info.FlashCount > 0 ? FlashTextColor(1, info.FlashCount) : QColor(Qt::black);
        info.ReportTruncation = true;
    }
    void MoveColumn(int from, int to) override { Moves.emplace_back(from, to); }
    void RowChanged(int from, int to) override { RowChanges.emplace_back(from, to); }
    int FixedColumnWidth(int) const override { return GivenWidth; }
    void LayoutDone() override { ++Layouts; }
    void Click() override { ++Clicks; }
    void paintEvent(QPaintEvent* event) override {
        ++Paints;
        TOptionGrid::paintEvent(event);
    }
};
