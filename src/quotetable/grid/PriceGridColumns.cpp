// Columns of a quote table: layout, widths, sorting.

#include <algorithm>

#include "foundation/Dialogs.h"
#include "quotetable/dialogs/FileFilter.h"
#include "quotetable/grid/PriceGrid.h"
#include "quotetable/model/PriceTexts.h"
#include "quotetable/model/SortRows.h"

namespace quotetable {

void TPriceGrid::LoadTitleLayout(const QString& mode) {
    Q_EMIT EditEndWanted();
    TGridStore* store = GetStore();
    const int index = store ? FindTitleMode(mode, store->TitleModes) : -1;
    if (index < 0) return;
    titleMode_ = mode;
    if (std::exchange(store->TitleModeName, mode) != mode) store->Modified = true;
    if (model_.Reminders.MemoColumnLast) MoveMemoColumnLast(store->TitleModes[size_t(index)].Layout);
    layout_ = store->TitleModes[size_t(index)].Layout;
    ApplyTitleLayout();
}

void TPriceGrid::ApplyTitleLayout() {
    columns_ = GetTitleColumnOrder(layout_);
    dependencies_ = BuildColumnDependencies(layout_);
    for (size_t slot = 0; slot < formulas_.size(); ++slot) {
        const QString& text = GetCalcText(CalcColumnIds[slot]);
        formulas_[slot] = text.isEmpty() ? nullptr : std::make_unique<TCalcFormula>(text);
    }
    SetColCount(int(columns_.size()));
    if (ColCount() > 1 && FixedCols() != 1) {
        SetFixedCols(1);  // also selects the first cell
        RestoreSelection();
    }
    MarkStale(StaleLayout);
    RequestRefresh(true, true);
}

/// Changes the layout in the market's record and here. `edit` returns whether it has changed anything.
template <typename TEdit>
bool TPriceGrid::EditLayout(const TEdit& edit) {
    TGridStore* store = GetStore();
    const int mode = store ? FindTitleMode(titleMode_, store->TitleModes) : -1;
    if (mode < 0 || !edit(store->TitleModes[size_t(mode)].Layout)) return false;
    if (model_.Reminders.MemoColumnLast) MoveMemoColumnLast(store->TitleModes[size_t(mode)].Layout);
    store->Modified = true;
    layout_ = store->TitleModes[size_t(mode)].Layout;
    return true;
}

void TPriceGrid::MoveColumn(int from, int to) {
    if (!EditLayout([&](TTitleLayout& layout) { return MoveTitleColumn(layout, from, to); })) return;
    ApplyTitleLayout();
    Q_EMIT MarketEdited(EPriceNotice::TitleModes);
}

void TPriceGrid::DeleteColumn(int position) {
    Q_EMIT EditEndWanted();
    if (!EditLayout([&](TTitleLayout& layout) { return HideTitleColumn(layout, position); })) return;
    ApplyTitleLayout();
    Q_EMIT MarketEdited(EPriceNotice::TitleModes);
}

void TPriceGrid::SetColumnAt(int position, int column, bool keepWidth) {
    Q_EMIT EditEndWanted();
    const auto replace = [&](TTitleLayout& layout) {
        return ReplaceTitleColumn(layout, position, column, keepWidth);
    };
    if (!EditLayout(replace)) return;
    ApplyTitleLayout();
    Q_EMIT MarketEdited(EPriceNotice::TitleModes);
}

// ---- Calculated columns ----

void TPriceGrid::SetCalcText(int column, const QString& text) {
    const auto set = [&](TTitleLayout& layout) {
        layout[size_t(column)].Formula = text;
        return true;
    };
    if (!EditLayout(set)) return;
    ApplyTitleLayout();
    Q_EMIT MarketEdited(EPriceNotice::TitleModes);
}

const TCalcFormula* TPriceGrid::GetCalcFormula(int column) const {
    const int slot = CalcColumnSlot(column);
    return slot < 0 ? nullptr : formulas_[size_t(slot)].get();
}

QString TPriceGrid::CalcHint(controls::TGridCell cell) const {
    const int column = ColumnIdAt(cell.Col);
    if (CalcColumnSlot(column) < 0) return {};
    const TCalcFormula* formula = GetCalcFormula(column);
    if (!formula) return QStringLiteral("还没有公式：按 F2 输入，按 = 打开公式编辑");
    const TPriceCode code = GetPriceCode(cell.Row);
    return code.IsEmpty() ? TCalcFormula::Bare(GetCalcText(column))
                          : formula->Evaluate(code.Code, model_.Data().Prices()).Problem;
}

// ---- Widths ----

int TPriceGrid::FixedColumnWidth(int position) const {
    const int column = ColumnIdAt(position);
    // The mouse can't widen the name column, so a width from another market's file would cut names for good.
    const int width = column <= NameColumn ? -1 : layout_[size_t(column)].Width;
    return width > 0 ? width : -1;
}

void TPriceGrid::ColumnWidthChanged(int position) {
    TOptionGrid::ColumnWidthChanged(position);
    if (IsApplyingLayout()) return;
    SetGivenWidth(position, ColWidth(position));
    Q_EMIT LayoutChanged();
    MarkStale(StaleContents);
}

void TPriceGrid::SetGivenWidth(int position, int width) {
    const auto set = [&](TTitleLayout& layout) {
        const int column = ColumnIdAt(position);
        if (column < 0) return false;
        layout[size_t(column)].Width = width;
        return true;
    };
    if (EditLayout(set)) Q_EMIT MarketEdited(EPriceNotice::TitleModes);
}

void TPriceGrid::StretchColumns() {
    const controls::TAxisGeometry geometry = ComputeGeometry().Columns;
    const int line = geometry.LineWidth;
    const int client = geometry.GridExtent;
    const int last = ColCount() - 1;
    int total = line;
    int automatic = 0;
    for (int i = 0; i <= last; ++i) {
        total += ColWidth(i) + line;
        automatic += i > 0 && FixedColumnWidth(i) < 0;
    }
    if (automatic == 0 || total >= client) return;
    if (total < client * 3 / 4) {
        const int extra = (client * 4 / 5 - total) / automatic;
        for (int i = 1; i <= last; ++i) {
            if (FixedColumnWidth(i) >= 0) continue;
            const int width = ColWidth(i);
            SetColWidth(i, width < extra ? 2 * width : width + extra);
        }
    }
    // If the last column is for notes, it gets the remaining width, as notes may be long.
    if (MemoColumnSlot(ColumnIdAt(last)) < 0 || FixedColumnWidth(last) >= 0) return;
    int before = 2 * line;
    for (int i = 0; i < last; ++i)
        before += ColWidth(i) + line;
    SetColWidth(last, std::max(ColWidth(last), client - before));
}

// ---- Sorting ----

void TPriceGrid::SortByColumn(int position) {
    const int column = ColumnIdAt(position);
    if (!GetMarket() || column < 0 || CodeCount() == 0) return;
    if (isTree_) {
        const QString question = QStringLiteral("是否关闭树形模式结构，进行排序？");
        if (!foundation::GetDialogs().AskYesNo(question, QStringLiteral("信息"))) return;
        if (TMarketInfo* market = GetMarket()) LeaveTree(*market);
    }
    const bool isSameAgain = column == sortColumn_ && sortDirection_ == ESortDirection::Descending;
    const ESortDirection direction = isSameAgain ? ESortDirection::Ascending : ESortDirection::Descending;
    const int request = ++sortRequest_;
    const bool hasPrices = IsNumericColumn(column) || MemoColumnSlot(column) >= 0;
    if (!hasPrices || VisibleRowCount() >= CodeCount()) return SortRows(column, direction);
    waitingColumn_ = column;
    InvalidateRow(0);
    RefreshAllQuotes([this, request, column, direction] {
        if (request == sortRequest_) SortRows(column, direction);
    });
}

void TPriceGrid::SortRows(int column, ESortDirection direction) {
    Q_EMIT EditEndWanted();
    waitingColumn_ = -1;
    const TPriceCode chosen = GetPriceCode(Row());
    SortCodes(rows_.Codes, column, direction);
    RowsChanged();
    sortColumn_ = column;
    sortDirection_ = direction;
    isSortOutdated_ = false;
    MoveCurrentCell({Col(), std::max(RowOfCode(chosen), 1)}, true, false);
}

void TPriceGrid::SortCodes(TPriceCodes& codes, int column, ESortDirection direction) const {
    const auto cellOf = [&](const TPriceCode& code) {
        return TOwnCell{GetOwnValue(column, code), CellText(column, code, false).Text};
    };
    const bool isOwn = CalcColumnSlot(column) >= 0 || MemoColumnSlot(column) >= 0;
    SortRowsByColumn(codes, column, direction, model_.Data(),
                     isOwn ? std::function<TOwnCell(const TPriceCode&)>(cellOf) : nullptr);
}

void TPriceGrid::CheckSortOrder() {
    const TRowRange range = GetVisibleRange();
    if (!IsSorted() || isSortOutdated_ || range.Last < range.First) return;
    const TPriceCodes shown(rows_.Codes.begin() + range.First - 1, rows_.Codes.begin() + range.Last);
    TPriceCodes sorted = shown;
    SortCodes(sorted, sortColumn_, sortDirection_);
    if (sorted == shown) return;
    isSortOutdated_ = true;
    InvalidateRow(0);
}

// ---- Title styles ----

void TPriceGrid::SaveTitleStyle() {
    const TMarketInfo* market = GetMarket();
    if (!market) return;
    const QString name = model_.Markets().GetMarketDisplayName(*market) +
                         (isTree_ ? QStringLiteral("(Type).TM") : QStringLiteral(".TM"));
    const QString file =
        foundation::GetDialogs().AskSaveFile(QString(), name, FileFilter(cTitleModeFileExtFilter));
    if (file.isEmpty()) return;
    TTitleLayout layout = layout_;
    for (int i = 0; i < ColCount(); ++i)
        layout[size_t(ColumnIdAt(i))].Width = ColWidth(i);
    QString error;
    if (!SaveTitleStyleFile(file, layout, GetSettings(), &error)) foundation::GetDialogs().ShowMessage(error);
}

void TPriceGrid::LoadTitleStyle() {
    const QString file =
        foundation::GetDialogs().AskOpenFile(QString(), QString(), FileFilter(cTitleModeFileExtFilter));
    if (file.isEmpty()) return;
    TGridSettings settings = GetSettings();
    QString error;
    const std::optional<TTitleLayout> loaded =
        LoadTitleStyleFile(file, model_.Titles.GetTitleListNames(), settings, &error);
    if (!loaded) {
        foundation::GetDialogs().ShowMessage(error);
        return;
    }
    if (!foundation::GetDialogs().AskBeforeDestroying(
            QStringLiteral("导入的样式会替换抬头[%1]的各列，以及报价表的颜色和字体，确定要导入么？")
                .arg(titleMode_)))
        return;
    SetSettings(settings);
    const auto replace = [&](TTitleLayout& layout) {
        layout = *loaded;
        return true;
    };
    if (!EditLayout(replace)) return;
    ApplyTitleLayout();
    Q_EMIT MarketEdited(EPriceNotice::TitleModes);
}

}  // namespace quotetable
