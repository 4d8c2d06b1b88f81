#include "gallery/controls/SampleGrid.h"

#include <algorithm>
#include <numeric>

using namespace controls;

TSampleGrid::TSampleGrid(TSampleQuotes& quotes, QWidget* parent)
    : TOptionGrid(parent),
      quotes_(quotes),
      titles_(size_t(TSampleQuotes::Titles().size())),
      widths_(titles_.size(), -1) {
    std::iota(titles_.begin(), titles_.end(), 0);
    SetStateColors({Qt::yellow, QColor(255, 80, 80), QColor(80, 230, 80), Qt::white});
    ResizeGrid(int(titles_.size()), quotes.Count() + 1);
    SetFixedCols(1);
    SetFixedRows(1);
    ChangeOptions([](TGridDisplayOptions& o) {
        o.BackGroundColor = Qt::black;
        o.FixedColor = QColor(24, 24, 24);
        o.GridLineColor = QColor(70, 0, 0);
        o.NewPriceColor = Qt::white;
        o.SelectedColor = QColor(0, 90, 255);
        o.FixedFont = {QFont(QStringLiteral("Noto Sans CJK SC"), 10), QColor(255, 255, 193)};
        o.PriceFont = {QFont(QStringLiteral("Noto Sans CJK SC"), 11), Qt::white};
        o.CellMargin = {4, 2, 4, 2, 2, 3};
    });
}

void TSampleGrid::FillCellInfo(TCellInfo& info) {
    const int title = titles_[size_t(info.Col)];
    info.Alignment = title <= 1    ? TCellAlignment::Left
                     : title >= 18 ? TCellAlignment::Centre
                                   : TCellAlignment::Right;
    info.FlashCount = 0;
    info.ReportTruncation = false;
    if (info.Row == 0 || info.Col == 0) {
        info.Kind = TCellKind::Fixed;
        info.Text = info.Row == 0 ? TSampleQuotes::Titles()[title] : quotes_.Value(title, info.Row - 1).Text;
        info.BackColor = FixedColor();
        info.TextColor = GridFont().Color;
        return;
    }
    const TSampleQuotes::TValue value = quotes_.Value(title, info.Row - 1);
    info.Text = value.Text;
    info.FlashCount = FlashCount(info.Col, info.Row);
    info.Kind = title == TSampleQuotes::NoteColumn ? TCellKind::Marked : TCellKind::Data;
    info.BackColor = Color();
    info.SecondColor = StateColors()[1];
    info.TextColor =
        info.FlashCount > 0 ? FlashTextColor(value.Flag, info.FlashCount) : StateColors()[size_t(value.Flag)];
    info.ReportTruncation = info.FlashCount == 0 && widths_[size_t(info.Col)] < 0;
}

void TSampleGrid::MoveCode(int code) {
    quotes_.Move(code);
    for (const int title : TSampleQuotes::MovingColumns()) {
        FlashCell(int(std::find(titles_.begin(), titles_.end(), title) - titles_.begin()), code + 1);
    }
}

void TSampleGrid::MoveColumn(int from, int to) {
    const int title = titles_[size_t(from)];
    titles_.erase(titles_.begin() + from);
    titles_.insert(titles_.begin() + to, title);
    MarkStale(StaleLayout);
}

void TSampleGrid::ColumnWidthChanged(int column) {
    TOptionGrid::ColumnWidthChanged(column);
    if (!IsApplyingLayout()) widths_[size_t(column)] = ColWidth(column);
}
