#include "quotetable/grid/PriceGrid.h"

#include <QResizeEvent>
#include <QTimerEvent>
#include <QToolTip>

#include <algorithm>
#include <cmath>

#include "foundation/Texts.h"
#include "quotetable/model/PriceTexts.h"

namespace quotetable {

using controls::TCellAlignment;
using controls::TCellInfo;
using controls::TCellKind;
using controls::TGridCell;
using datacenter::TFieldText;
using datacenter::TQuoteCode;

namespace {

/// Changes are collected for so many milliseconds and shown together, so that the window isn't always busy.
constexpr int ChangesInterval = 20;

TCellAlignment ColumnAlignment(int column) {
    if (column == datacenter::FieldName || column == datacenter::FieldTradingCode)
        return TCellAlignment::Left;
    if (column == datacenter::FieldNumericCode || column == datacenter::FieldTime ||
        MemoColumnSlot(column) >= 0)
        return TCellAlignment::Centre;
    return TCellAlignment::Right;
}

}  // namespace

TPriceGrid::TPriceGrid(TPriceGlobalData& model, QWidget* parent) : TOptionGrid(parent), model_(model) {
    setFrameShape(QFrame::NoFrame);
    SetScrollBars(Qt::Vertical);
    NormalizeTitleLayout(layout_);
    ApplyTitleLayout();
    SetRowCount(2);
}

// ---- Markets ----

TGridStore* TPriceGrid::GetStore() const {
    TMarketInfo* market = GetMarket();
    if (!market) return nullptr;
    return isTree_ ? static_cast<TGridStore*>(&market->Types) : market;
}

void TPriceGrid::SwitchMarket(TMarketHandle market) {
    Q_EMIT EditEndWanted();
    RememberPosition();
    market_ = market;
    ++sortRequest_;
    waitingColumn_ = -1;
    LoadMarket();
}

void TPriceGrid::LoadMarket() {
    TMarketInfo* market = GetMarket();
    if (market) model_.Markets().RecheckMarketCodes(*market);
    rows_ = market ? BuildMarketRows(*market, model_.Data()) : TMarketRows();
    isTree_ = market && market->Types.Grouped;
    tablesGeneration_ = model_.Data().Codes().GetTables().GetGeneration();
    sortColumn_ = -1;
    RowsChanged();
    RestoreSelection();
    restoreAgain_ = !isVisible();
}

void TPriceGrid::RowsChanged() {
    shown_.Clear();  // its row numbers may be wrong now
    SetRowCount(std::max(CodeCount(), 1) + 1);
    MarkStale(StaleLayout);
    RequestRefresh(true, true);
}

void TPriceGrid::RememberPosition() {
    TGridStore* store = GetStore();
    const TPriceCode code = GetPriceCode(Row());
    if (!store || code.IsEmpty() || isStandIn_) return;
    store->SelectedCode = code;
    store->TopRow = TopRow();
}

int TPriceGrid::RowsPerPage() const {
    const controls::TAxisGeometry rows = ComputeGeometry().Rows;
    return (rows.GridExtent - rows.FixedBoundary + rows.LineWidth) / (DefaultRowHeight() + rows.LineWidth);
}

void TPriceGrid::RestoreSelection() {
    // The program selects this row, not the user. `RowChanged` is called for it later, from the event loop.
    ++restoring_;
    const TGridStore* store = GetStore();
    const int found = store ? RowOfCode(store->SelectedCode) : 0;
    const int row = std::max(found, 1);
    isStandIn_ = found == 0;
    const int page = RowsPerPage();
    int top = 1;
    if (store && page < row + 1) {
        top = store->TopRow;
        if (row < top) top = row;
        if (page < row - top + 1) top = row - page / 2;
    }
    MoveCurrentCell({Col(), row}, true, false);
    SetTopRow(std::clamp(top, 1, std::max(MaxTopRow(), 1)));
    currentCode_ = GetPriceCode(row).Code;
    QMetaObject::invokeMethod(
        this, [this] { --restoring_; }, Qt::QueuedConnection);
}

void TPriceGrid::RowChanged(int, int) {
    const TPriceCode code = GetPriceCode(Row());
    if (code.IsEmpty()) return;
    currentCode_ = code.Code;
    if (restoring_ > 0) return;
    isStandIn_ = false;
    RememberPosition();
}

// ---- Looks ----

TGridSettings TPriceGrid::GetSettings() const {
    TGridSettings settings = settings_;
    settings.Display = DisplayOptions();
    return settings;
}

void TPriceGrid::SetSettings(const TGridSettings& settings) {
    // Two lines of text in the name cells need higher rows.
    const bool rowsGrow = settings.IsMarNameModelTow != settings_.IsMarNameModelTow;
    settings_ = settings;
    SetDisplayOptions(settings.Display);
    MarkStale(rowsGrow ? StaleContents | StaleLayout | StaleFonts : StaleContents);
}

void TPriceGrid::SetTimeZone(const QString& timeZone) {
    settings_.TimeZone = timeZone;
    InvalidateGrid();
}

void TPriceGrid::ZoomFont(bool bigger) {
    const auto zoom = [bigger](QFont& font) {
        constexpr double smallest = 3;
        const double size = font.pointSizeF();
        if (bigger || size > smallest) font.setPointSizeF(std::max(size + (bigger ? 1 : -1), smallest));
    };
    settings_.isDefaultFont = false;
    ChangeOptions([&](controls::TGridDisplayOptions& options) {
        zoom(options.FixedFont.Font);
        zoom(options.PriceFont.Font);
    });
}

// ---- Cells ----

TPriceCode TPriceGrid::GetPriceCode(int row) const {
    return row >= 1 && row <= CodeCount() ? rows_.Codes[size_t(row) - 1] : TPriceCode();
}

int TPriceGrid::ColumnIdAt(int position) const {
    return position >= 0 && size_t(position) < columns_.size() ? columns_[size_t(position)] : -1;
}

void TPriceGrid::FillCellInfo(TCellInfo& info) {
    const int column = ColumnIdAt(info.Col);
    const bool isFixed = IsFixedCell(info.Col, info.Row);
    info.Kind = isFixed ? TCellKind::Fixed : TCellKind::Data;
    info.Alignment = ColumnAlignment(column);
    info.Text.clear();
    info.SubText.clear();
    info.BackColor = isFixed ? FixedColor() : Color();
    info.TextColor = GridFont().Color;
    info.FlashCount = isFixed ? 0 : FlashCount(info.Col, info.Row);
    info.ReportTruncation = false;
    if (info.Row == 0) {
        info.Text = TitleText(column);
        return;
    }
    if (info.Row > CodeCount()) return;

    // The code tables were loaded again, so codes may be gone. The rows are updated after painting.
    const int generation = model_.Data().Codes().GetTables().GetGeneration();
    if (std::exchange(tablesGeneration_, generation) != generation)
        QMetaObject::invokeMethod(this, &TPriceGrid::LoadMarket, Qt::QueuedConnection);

    const TPriceCode& code = rows_.Codes[size_t(info.Row) - 1];
    const bool isFlashing = info.FlashCount > 0;
    const TFieldText text = CellText(column, code, !isFlashing);
    info.Text = text.Text;
    if (column == NameColumn) {
        if (settings_.IsMarNameModelTow)
            info.SubText = model_.Data().Prices().GetFieldText(code.Code, datacenter::FieldTradingCode).Text;
        if (const TTreeNode* node = NodeAt(info.Row)) info.Text.prepend(node->Expanded ? u"(-)" : u"(+)");
    }
    if (isFixed) return;
    info.ReportTruncation = !isFlashing && FixedColumnWidth(info.Col) < 0;
    info.TextColor = isFlashing ? FlashTextColor(text.Flag, info.FlashCount)
                                : ValueColor(code, column, StateColors()[size_t(text.Flag)]);
    const int note = isFlashing ? -1 : NoteOf(column, code);
    if (note < 0) return;
    const TPriceCode& linked = model_.CodeMemos.GetNotes()[size_t(note)].LinkedCode;
    if (!model_.Data().IsValidCode(linked)) return;
    info.Kind = TCellKind::Marked;
    info.SecondColor = ValueColor(
        linked, datacenter::FieldLast,
        StateColors()[size_t(model_.Data().Prices().GetFieldText(linked.Code, datacenter::FieldLast).Flag)]);
}

QString TPriceGrid::TitleText(int column) const {
    QString caption = model_.GetColumnCaption(column, GetMarket());
    if (column == sortColumn_ && !isSortOutdated_)
        caption += sortDirection_ == ESortDirection::Descending ? u" ↓" : u" ↑";
    if (column == waitingColumn_) caption += u" …";
    return caption;
}

QColor TPriceGrid::ValueColor(const TPriceCode& code, int column, const QColor& color) const {
    return !IsNumericColumn(column) || model_.Data().Center().IsLive(code.Code) ? color : Faint(color);
}

QColor TPriceGrid::Faint(const QColor& color) const {
    const auto mix = [](int a, int b) { return (a + b) / 2; };
    return {mix(color.red(), Color().red()), mix(color.green(), Color().green()),
            mix(color.blue(), Color().blue())};
}

bool TPriceGrid::IsAllLive() const {
    const TRowRange range = GetVisibleRange();
    for (int row = range.First; row <= range.Last; ++row)
        if (!model_.Data().Center().IsLive(GetPriceCode(row).Code)) return false;
    return true;
}

QColor TPriceGrid::PaintedTitleLineColor() const {
    return TitleLineColor() == FixedColor() ? TOptionGrid::PaintedTitleLineColor() : TitleLineColor();
}

void TPriceGrid::DrawFocusRow(controls::TXGraphic& graphic, const QRect& row) {
    if (HasMarkedRow()) TOptionGrid::DrawFocusRow(graphic, row);
}

int TPriceGrid::NoteOf(int column, const TPriceCode& code) const {
    return MemoColumnSlot(column) < 0 ? -1 : model_.CodeMemos.FindNote(code, column);
}

std::optional<double> TPriceGrid::GetOwnValue(int column, const TPriceCode& code) const {
    if (const TCalcFormula* formula = GetCalcFormula(column))
        return formula->Evaluate(code.Code, model_.Data().Prices()).Value;
    return NoteCellValue(model_.CodeMemos, NoteOf(column, code), model_.PriceUnits, model_.Data());
}

TFieldText TPriceGrid::CellText(int column, const TPriceCode& code, bool marked) const {
    if (column == datacenter::FieldTime) return {TimeText(code.Code), 0};
    if (MemoColumnSlot(column) >= 0)
        return {
            NoteCellText(model_.CodeMemos, NoteOf(column, code), model_.PriceUnits, model_.Data(), marked),
            0};
    if (const TCalcFormula* formula = GetCalcFormula(column)) {
        const std::optional<double> value = formula->Evaluate(code.Code, model_.Data().Prices()).Value;
        const int decimals = calcDecimals_[size_t(CalcColumnSlot(column))];
        return {value ? foundation::FixedText(*value, decimals) : QStringLiteral("--"), 0};
    }
    return model_.Data().Prices().GetFieldText(code.Code, column);
}

QString TPriceGrid::TimeText(const TQuoteCode& code) const {
    const datacenter::TQuoteRecord* quote = model_.Data().Prices().GetQuoteRecord(code);
    if (!quote || quote->Time == 0) return QStringLiteral("--:--:--");
    const bool inBeijing = settings_.TimeZone == PriceText(cTimeZoneBJ);
    const foundation::TSec1900 time =
        foundation::DateTimeToSec1900(model_.Data().Center().GetQuoteTime(code, inBeijing));
    return QString::asprintf("%02u:%02u:%02u", time / 3600 % 24, time / 60 % 60, time % 60);
}

TFieldText TPriceGrid::GetCellText(int position, int row) const {
    if (row == 0) return {TitleText(ColumnIdAt(position)), 0};
    const TPriceCode code = GetPriceCode(row);
    return code.IsEmpty() ? TFieldText{QString(), 3} : CellText(ColumnIdAt(position), code, false);
}

TPriceGrid::TCellColors TPriceGrid::GetCellColors(int position, int row) const {
    if (IsFixedCell(position, row)) return {FixedColor(), GridFont().Color};
    return {Color(), StateColors()[size_t(GetCellText(position, row).Flag)]};
}

QString TPriceGrid::GetExportCaption() const {
    const TMarketInfo* market = GetMarket();
    if (!market) return {};
    return foundation::BeijingTime().toString(QStringLiteral("yyyy-MM-dd HH:mm:ss ")) +
           model_.Markets().GetMarketDisplayName(*market);
}

// ---- What is on screen ----

TPriceGrid::TRowRange TPriceGrid::GetVisibleRange() const {
    return {std::max(TopRow(), 1), std::min(TopRow() + VisibleRowCount(), CodeCount())};
}

TPriceGrid::TRowRange TPriceGrid::GetWholeRows() const {
    return {std::max(TopRow(), 1), std::min(TopRow() + VisibleRowCount() - 1, CodeCount())};
}

void TPriceGrid::BuildVisibleCodes() {
    shown_.Clear();
    neededCodes_.clear();
    if (model_.PriceUnits.Enabled && !model_.PriceUnits.UseFixedRates) {
        for (const TCurrency& currency : model_.PriceUnits.GetCurrencies())
            if (!currency.RateCode.IsEmpty()) neededCodes_.push_back(currency.RateCode.Code);
    }
    const TRowRange range = GetVisibleRange();
    for (int row = range.First; row <= range.Last; ++row) {
        const TPriceCode& code = rows_.Codes[size_t(row) - 1];
        shown_.AddRow(code.Code, row);
        neededCodes_.push_back(code.Code);
        for (const int column : MemoColumnIds) {
            const int note = PositionOfColumn(column) < 0 ? -1 : NoteOf(column, code);
            if (note < 0) continue;
            const TPriceCode& linked = model_.CodeMemos.GetNotes()[size_t(note)].LinkedCode;
            if (linked.IsEmpty()) continue;
            shown_.AddNote(linked.Code, {row, column});
            neededCodes_.push_back(linked.Code);
        }
    }
}

void TPriceGrid::TopLeftChanged(bool topRowUnchanged, bool) {
    if (topRowUnchanged) {
        Q_EMIT LayoutChanged();
        MarkStale(StaleContents);
    } else {
        MarkStale(StaleLayout | StaleVisibleCodes);
    }
}

void TPriceGrid::resizeEvent(QResizeEvent* event) {
    TOptionGrid::resizeEvent(event);
    MarkStale(StaleLayout | StaleVisibleCodes);
    // A selected row that was on screen stays there when the window gets lower.
    const controls::TAxisGeometry rows = ComputeGeometry().Rows;
    const int end = rows.FixedBoundary + (Row() - TopRow() + 1) * (DefaultRowHeight() + rows.LineWidth);
    if (Row() >= TopRow() && end <= event->oldSize().height()) ScrollIntoView({LeftCol(), Row()});
}

bool TPriceGrid::FitCalcDecimals(bool mayShrink) {
    const std::array before = calcDecimals_;
    for (size_t slot = 0; slot < formulas_.size(); ++slot) {
        if (!formulas_[slot] || PositionOfColumn(CalcColumnIds[slot]) < 0) continue;
        constexpr int fewest = 2;  // whole prices may give a ratio with decimals
        int decimals = mayShrink ? fewest : calcDecimals_[slot];
        std::vector<double> sizes;
        const TRowRange range = GetVisibleRange();
        for (int row = range.First; row <= range.Last; ++row) {
            const TQuoteCode code = GetPriceCode(row).Code;
            decimals = std::max(decimals, model_.Data().Codes().GetPriceDecimals(code));
            const double value = formulas_[slot]->Evaluate(code, model_.Data().Prices()).Value.value_or(0);
            if (value != 0) sizes.push_back(std::abs(value));
        }
        if (!sizes.empty()) {
            const auto middle = sizes.begin() + std::ssize(sizes) / 2;
            std::ranges::nth_element(sizes, middle);
            decimals = DecimalsFor(*middle, decimals);
        }
        calcDecimals_[slot] = decimals;
    }
    return calcDecimals_ != before;
}

void TPriceGrid::LayoutDone() {
    CheckSortOrder();
    // Queued, because the present refresh clears all marks at its end.
    if (FitCalcDecimals(true))
        QMetaObject::invokeMethod(
            this, [this] { MarkStale(StaleLayout); }, Qt::QueuedConnection);
    if (!std::exchange(restoreAgain_, false)) return;
    RestoreSelection();
    ShowChosenCode(chosenCode_);
    QMetaObject::invokeMethod(
        this, [this] { MarkStale(StaleLayout | StaleVisibleCodes); }, Qt::QueuedConnection);
}

// ---- Market data ----

void TPriceGrid::ChangesArrived() {
    if (!changesTimer_.isActive()) changesTimer_.start(ChangesInterval, this);
}

void TPriceGrid::timerEvent(QTimerEvent* event) {
    if (event->timerId() != changesTimer_.timerId()) return TOptionGrid::timerEvent(event);
    changesTimer_.stop();
    ShowChanges();
}

bool TPriceGrid::viewportEvent(QEvent* event) {
    if (event->type() != QEvent::ToolTip) return TOptionGrid::viewportEvent(event);
    const auto* help = static_cast<const QHelpEvent*>(event);
    const TGridCell cell = CellFromPoint(help->pos());
    QToolTip::showText(help->globalPos(), CalcHint(cell), viewport(), CellBounds(cell.Col, cell.Row));
    return true;
}

void TPriceGrid::ShowChanges() {
    bool isCalculated = false;
    shown_.TakeChanges([&](const TShownCodes::TCode& code) {
        std::bitset<ColumnCount> columns;
        for (int field = 0; code.Row > 0 && field < ColumnCount; ++field) {
            if (!code.ChangedFields.test(size_t(field))) continue;
            columns.set(size_t(field));
            for (const int column : dependencies_[size_t(field)])
                columns.set(size_t(column));
        }
        for (const int column : columns_) {
            if (!columns.test(size_t(column))) continue;
            const TCalcFormula* formula = GetCalcFormula(column);
            if (CalcColumnSlot(column) >= 0 && !(formula && formula->ChangesWith(code.ChangedFields)))
                continue;
            isCalculated |= formula != nullptr;
            const int position = PositionOfColumn(column);
            if (column == datacenter::FieldTime)
                InvalidateCell(position, code.Row);
            else if (position > 0)
                FlashCell(position, code.Row);
        }
        if (!code.ChangedFields.test(datacenter::FieldLast)) return;
        for (const TShownCodes::TNoteCell& note : code.Notes)
            FlashCell(PositionOfColumn(note.Column), note.Row);
    });
    // The first values of a day may need more decimals than the empty column before. Fewer would make the
    // column jump with every price.
    if (isCalculated && FitCalcDecimals(false)) MarkStale(StaleLayout);
    CheckSortOrder();
    Q_EMIT ContentsChanged();
}

void TPriceGrid::RefreshAllQuotes(const std::function<void()>& done) {
    std::vector<TQuoteCode> codes;
    for (const TPriceCode& code : rows_.Codes) {
        codes.push_back(code.Code);
        for (const int column : MemoColumnIds)
            if (const int note = NoteOf(column, code); note >= 0)
                codes.push_back(model_.CodeMemos.GetNotes()[size_t(note)].LinkedCode.Code);
    }
    model_.Data().Center().RefreshQuotes(codes, this, done);
}

void TPriceGrid::QuotesUpdated() {
    MarkStale(StaleLayout);
    RequestRefresh(false, true);
}

}  // namespace quotetable
