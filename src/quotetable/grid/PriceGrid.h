#pragma once

#include "controls/grid/OptionGrid.h"
#include "quotetable/files/GridSettings.h"
#include "quotetable/grid/ShownCodes.h"
#include "quotetable/model/CalcFormula.h"
#include "quotetable/model/MarketRows.h"
#include "quotetable/model/QuoteModel.h"

namespace quotetable {

/// The grid of a quote table: one row for each code of a market or sector, one column for each title of the
/// market's layout. Changed cells flash; what the user does to rows and columns goes into the market's
/// record.
///
/// Row 0 holds the titles, row r the code r - 1. What lies over or beside the grid (editors, totals row,
/// menus) listens to the signals; the grid knows nothing of it.
class TPriceGrid : public controls::TOptionGrid {
    Q_OBJECT

public:
    explicit TPriceGrid(TPriceGlobalData& model, QWidget* parent = nullptr);

    TPriceGlobalData& Model() const { return model_; }

    /// nullptr before the first market and after its deletion.
    TMarketInfo* GetMarket() const { return model_.Markets().Find(market_); }
    /// Keeps the place in the old market and goes back to the one in the new market.
    void SwitchMarket(TMarketHandle market);
    /// Takes the rows from the market's record anew; the selected code stays selected.
    void LoadMarket();
    /// Writes selected code and top row into the market's record.
    void RememberPosition();

    TGridSettings GetSettings() const;
    /// Widths that the user gave to columns stay, whatever the new fonts.
    void SetSettings(const TGridSettings& settings);
    const QString& GetTimeZone() const { return settings_.TimeZone; }
    void SetTimeZone(const QString& timeZone);
    void ZoomFont(bool bigger);

    // ---- Rows ----

    int CodeCount() const { return int(rows_.Codes.size()); }
    /// The code of a grid row, an empty one for a row without.
    TPriceCode GetPriceCode(int row) const;
    /// 0 when the code isn't shown.
    int RowOfCode(const TPriceCode& code) const { return IndexOfPriceCode(code, rows_.Codes) + 1; }
    const TPriceCodes& GetAllCodes() const { return rows_.Codes; }
    /// The code of the row that was selected last.
    const datacenter::TQuoteCode& GetSelectedCode() const { return currentCode_; }
    /// Rows on screen, the one that shows in part too; `Last` is below `First` when there is none.
    struct TRowRange {
        int First = 1;
        int Last = 0;
    };
    TRowRange GetVisibleRange() const;
    /// Codes whose quotes the grid needs: of the rows on screen, and those that their notes and the price
    /// units refer to.
    const std::vector<datacenter::TQuoteCode>& GetNeededCodes() const { return neededCodes_; }

    /// The code that charts show. Its row is the marked one; without such a row none is.
    const datacenter::TQuoteCode& GetChosenCode() const { return chosenCode_; }
    /// Somebody else chose it.
    void ShowChosenCode(const datacenter::TQuoteCode& code);
    /// The user did, by what he made of the rows.
    void ChooseRow(int row);
    /// In front of a row; selects the code, new or not. True when it was new.
    bool InsertCode(const TPriceCode& code, int beforeRow);
    /// As one block, the last code first.
    bool InsertCodes(const TPriceCodes& codes, int beforeRow);
    /// Whether the user may take codes out: only of sectors that are his own.
    bool CanDeleteRows() const;
    /// A sector that is shown as a tree opens the window of its categories instead.
    void DeleteRow(int row) override;
    void ClearRows();
    void MoveRowUp() { SwapWithNeighbour(-1); }
    void MoveRowDown() { SwapWithNeighbour(1); }
    /// The sector takes the order of the rows.
    void StoreSectorOrder();

    // ---- Columns ----

    /// Column id at a place, -1 for none, and back.
    int ColumnIdAt(int position) const;
    int PositionOfColumn(int column) const { return column < 0 ? -1 : layout_[size_t(column)].Position; }
    const QString& GetTitleMode() const { return titleMode_; }
    /// Shows the columns of a mode of the market and makes it the market's mode.
    void LoadTitleLayout(const QString& mode);
    void DeleteColumn(int position) override;
    /// Another column takes the place; with `keepWidth` also the width.
    void SetColumnAt(int position, int column, bool keepWidth);
    /// Descending first, ascending when asked again. The order comes from fresh prices, so it may take a
    /// moment.
    void SortByColumn(int position);
    /// Left below 0, right above.
    void ScrollColumns(int step);
    /// The next cell of the selected row where the user can type: to the right for 1, to the left for -1.
    void EditBeside(int position, int step);
    /// Files of layout and look (*.TM), chosen by the user.
    void SaveTitleStyle();
    void LoadTitleStyle();

    /// Of a calculated column, as a cell shows it for editing; empty when it has none.
    const QString& GetCalcText(int column) const { return layout_[size_t(column)].Formula; }
    void SetCalcText(int column, const QString& text);
    /// nullptr for a column without.
    const TCalcFormula* GetCalcFormula(int column) const;

    // ---- For export and copy ----

    /// As painted; of a title with the arrow of the sorting.
    datacenter::TFieldText GetCellText(int position, int row) const;
    struct TCellColors {
        QColor Back;
        QColor Text;
    };
    TCellColors GetCellColors(int position, int row) const;
    /// Date, time and market.
    QString GetExportCaption() const;

    // ---- Market data ----

    /// Called for every change of every code.
    void ApplyRealHQ(const datacenter::TDailyHQ& change) {
        if (isVisible() && shown_.Change(change.Code, change.Field)) ChangesArrived();
    }
    /// New quotes arrived in bulk.
    void QuotesUpdated();

    /// Whether every price on screen is current.
    bool IsAllLive() const;
    /// Halfway to the ground, for what may be out of date.
    QColor Faint(const QColor& color) const;

Q_SIGNALS:
    /// Values, rows, columns or the part on screen are others; once for any number of changes.
    void ContentsChanged();
    /// The user wants to type in a cell: after a click on the row that was selected already, or with F2.
    void EditWanted(controls::TGridCell cell);
    /// Editors store what was typed and close.
    void EditEndWanted();
    /// The right button on a cell, whose row is selected by now.
    void MenuWanted(controls::TGridCell cell, QPoint globalPosition);
    /// By a click, a key or the wheel, also where the row was selected already; and the row that a newly
    /// chosen market begins with, or that stands where a code was taken out.
    void CodeChosen(const datacenter::TQuoteCode& code);
    /// The user wants to see more of a code.
    void CodeOpened(const datacenter::TQuoteCode& code);
    /// The user changed the market's codes or layout here; the record has it already.
    void MarketEdited(quotetable::EPriceNotice notice);
    /// The market is no longer shown as a tree.
    void DisplayModeChanged();

protected:
    void FillCellInfo(controls::TCellInfo& info) override;
    QColor PaintedTitleLineColor() const override;
    int FixedColumnWidth(int column) const override;
    void StretchColumns() override;
    void ResetColumnWidths(bool fixedColumns) override;
    void LayoutDone() override;
    void ContentsRefreshed() override { Q_EMIT ContentsChanged(); }
    void BuildVisibleCodes() override;
    void RowChanged(int oldRow, int newRow) override;
    void MoveColumn(int from, int to) override;
    void ColumnWidthChanged(int column) override;
    void TopLeftChanged(bool topRowUnchanged, bool leftColUnchanged) override;

    void DrawFocusRow(controls::TXGraphic& graphic, const QRect& row) override;

    bool AcceptGridKey(const QKeyEvent& event) override;
    void Click() override { TellChoice(Row()); }
    void DblClick(const QPoint& point) override;
    void mousePressEvent(QMouseEvent* event) override;
    void contextMenuEvent(QContextMenuEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void timerEvent(QTimerEvent* event) override;
    bool viewportEvent(QEvent* event) override;

private:
    /// Where the record keeps place and layout of what is shown: the tree's part or the list's.
    TGridStore* GetStore() const;
    void RestoreSelection();
    /// What keys do to a row is done to the marked one. In a table alone that is any selected row.
    bool HasMarkedRow() const { return chosenCode_.IsEmpty() || GetPriceCode(Row()).Code == chosenCode_; }
    void TellChoice(int row);
    int RowsPerPage() const;
    void RowsChanged();
    void SwapWithNeighbour(int step);
    bool IsEditable(int position) const;
    const TTreeNode* NodeAt(int row) const;
    void ToggleNode(const TTreeNode& node);
    /// The market is shown as a list again.
    void LeaveTree(TMarketInfo& market);

    void ApplyTitleLayout();
    template <typename TEdit>
    bool EditLayout(const TEdit& edit);
    /// -1: automatic.
    void SetGivenWidth(int position, int width);
    void SortRows(int column, ESortDirection direction);

    QString TitleText(int column) const;
    int NoteOf(int column, const TPriceCode& code) const;
    datacenter::TFieldText CellText(int column, const TPriceCode& code, bool marked) const;
    QColor ValueColor(const TPriceCode& code, int column, const QColor& color) const;
    QString TimeText(const datacenter::TQuoteCode& code) const;
    /// What a calculated column has to say about a cell beyond its text.
    QString CalcHint(controls::TGridCell cell) const;

    void ChangesArrived();
    void ShowChanges();

    TPriceGlobalData& model_;
    TGridSettings settings_;  // without the display options, which the base holds
    TMarketHandle market_ = TMarketHandle::None;
    bool isTree_ = false;
    TMarketRows rows_;
    int tablesGeneration_ = -1;  // of the code tables that the rows come from
    datacenter::TQuoteCode currentCode_;
    datacenter::TQuoteCode chosenCode_;
    int restoring_ = 0;          // row changes on their way that the user didn't make
    bool isStandIn_ = true;      // the first row is selected because the right one isn't shown
    bool restoreAgain_ = false;  // the page's height wasn't known yet
    bool keepWidths_ = false;

    QString titleMode_;
    TTitleLayout layout_;
    std::vector<int> columns_;  // ids by position
    TColumnDependencies dependencies_;
    std::array<std::unique_ptr<TCalcFormula>, CalcColumnIds.size()> formulas_;
    int sortColumn_ = -1;  // id
    ESortDirection sortDirection_ = ESortDirection::Descending;
    int sortRequest_ = 0;     // only the last one counts
    int waitingColumn_ = -1;  // to be sorted when fresh prices are there

    TShownCodes shown_;
    std::vector<datacenter::TQuoteCode> neededCodes_;
    QBasicTimer changesTimer_;
};

}  // namespace quotetable
