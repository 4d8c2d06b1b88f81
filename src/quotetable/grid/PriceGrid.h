#pragma once

#include "controls/grid/OptionGrid.h"
#include "quotetable/files/GridSettings.h"
#include "quotetable/grid/ShownCodes.h"
#include "quotetable/model/CalcFormula.h"
#include "quotetable/model/MarketRows.h"
#include "quotetable/model/QuoteModel.h"

namespace quotetable {

/// The grid of a quote table, with a row for each code of a market or sector, and a column for each title of
/// its layout. Changed cells flash. What the user changes in rows and columns is stored in the market's
/// record.
///
/// Row 0 has the titles, and row r has code r - 1. Editors, totals row and menus are connected to the
/// signals; the grid doesn't depend on them.
class TPriceGrid : public controls::TOptionGrid {
    Q_OBJECT

public:
    explicit TPriceGrid(TPriceGlobalData& model, QWidget* parent = nullptr);

    TPriceGlobalData& Model() const { return model_; }

    /// nullptr before the first market and after its deletion.
    TMarketInfo* GetMarket() const { return model_.Markets().Find(market_); }
    /// Shows another market. Stores the selection and scroll position of the old one, and restores those of
    /// the new one.
    void SwitchMarket(TMarketHandle market);
    /// Makes the rows again from the market's record. The selected code stays selected.
    void LoadMarket();
    /// Writes selected code and top row into the market's record.
    void RememberPosition();

    TGridSettings GetSettings() const;
    /// Changes the display settings. Columns whose width the user has set keep it, also with new fonts.
    void SetSettings(const TGridSettings& settings);
    const QString& GetTimeZone() const { return settings_.TimeZone; }
    void SetTimeZone(const QString& timeZone);
    void ZoomFont(bool bigger);

    // ---- Rows ----

    int CodeCount() const { return int(rows_.Codes.size()); }
    /// The code in a grid row; empty if there is none.
    TPriceCode GetPriceCode(int row) const;
    /// Row of a code; 0 if it isn't shown.
    int RowOfCode(const TPriceCode& code) const { return IndexOfPriceCode(code, rows_.Codes) + 1; }
    const TPriceCodes& GetAllCodes() const { return rows_.Codes; }
    /// The code of the row that was selected last.
    const datacenter::TQuoteCode& GetSelectedCode() const { return currentCode_; }
    /// The visible rows, including a partly visible one. If there are none, `Last` is less than `First`.
    struct TRowRange {
        int First = 1;
        int Last = 0;
    };
    TRowRange GetVisibleRange() const;
    /// The visible rows without a partly visible one, for totals and exports.
    TRowRange GetWholeRows() const;
    /// The codes whose quotes the grid needs: those of the visible rows, and those for their notes and for
    /// exchange rates.
    const std::vector<datacenter::TQuoteCode>& GetNeededCodes() const { return neededCodes_; }

    /// The code that charts show. Only its row is marked; if the grid doesn't show the code, no row is.
    const datacenter::TQuoteCode& GetChosenCode() const { return chosenCode_; }
    /// Marks the row of a code that was chosen elsewhere.
    void ShowChosenCode(const datacenter::TQuoteCode& code);
    /// Whether the selected row is the marked one. Keys and menu entries such as 从板块中删除 act only on
    /// that. If no code was chosen yet, any selected row will do.
    bool HasMarkedRow() const { return chosenCode_.IsEmpty() || GetPriceCode(Row()).Code == chosenCode_; }
    /// Selects a row and chooses its code, after an action of the user that leads to this row.
    void ChooseRow(int row);
    /// Inserts a code before a row and selects it. Returns false if it was there already.
    bool InsertCode(const TPriceCode& code, int beforeRow);
    /// Inserts several codes as one block, in reverse order.
    bool InsertCodes(const TPriceCodes& codes, int beforeRow);
    /// Whether the user may delete codes. He can do so only in his own sectors.
    bool CanDeleteRows() const;
    /// Deletes a code. If the sector is shown as a tree, opens the window of its categories instead.
    void DeleteRow(int row) override;
    void ClearRows();
    /// Whether a column has sorted the rows. Then they can't be moved, as neighbours on the screen aren't
    /// neighbours in the sector.
    bool IsSorted() const { return sortColumn_ >= 0; }
    void MoveRowUp() { SwapWithNeighbour(-1); }
    void MoveRowDown() { SwapWithNeighbour(1); }
    /// Saves the order of the rows in the sector.
    void StoreSectorOrder();

    // ---- Columns ----

    /// Column id at a position, and position of a column; -1 if there is none.
    int ColumnIdAt(int position) const;
    int PositionOfColumn(int column) const { return column < 0 ? -1 : layout_[size_t(column)].Position; }
    const QString& GetTitleMode() const { return titleMode_; }
    /// Shows the market's layout with this name, and makes it the market's layout in use.
    void LoadTitleLayout(const QString& mode);
    void DeleteColumn(int position) override;
    /// Replaces the column at this position. With `keepWidth`, the new one has the same width.
    void SetColumnAt(int position, int column, bool keepWidth);
    /// Sorts in descending order, or in ascending order if called again. This may take a moment, as current
    /// prices are requested first.
    void SortByColumn(int position);
    /// Scrolls to the left if `step` is negative, else to the right.
    void ScrollColumns(int step);
    /// Opens the editor in the next editable cell of the selected row: to the right of `position` if `step`
    /// is 1, to the left if it is -1.
    void EditBeside(int position, int step);
    /// Save and load layout and display settings in a file that the user chooses (*.TM).
    void SaveTitleStyle();
    void LoadTitleStyle();

    /// Formula of a calculated column with its frame "=[" "]". Empty if it has none.
    const QString& GetCalcText(int column) const { return layout_[size_t(column)].Formula; }
    void SetCalcText(int column, const QString& text);
    /// nullptr if the column has no formula.
    const TCalcFormula* GetCalcFormula(int column) const;

    /// The number that a calculated column or a note shows for a code; nullopt if there is none.
    std::optional<double> GetOwnValue(int column, const TPriceCode& code) const;

    // ---- For export and copy ----

    /// The text that the cell shows. A title includes the sorting arrow.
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
    /// To be called when many quotes have arrived at once.
    void QuotesUpdated();

    /// Loads the newest quotes of all rows and their notes, as those outside the screen may be old. Then
    /// calls `done`, if the grid still exists.
    void RefreshAllQuotes(const std::function<void()>& done);
    /// Whether every price on screen is current.
    bool IsAllLive() const;
    /// Mixes a colour with the background, for values that may be out of date.
    QColor Faint(const QColor& color) const;

Q_SIGNALS:
    /// Values, rows, columns or the visible part have changed. Emitted once for many changes.
    void ContentsChanged();
    /// The user wants to edit a cell: he has clicked it, or pressed F2 or Tab.
    void EditWanted(controls::TGridCell cell);
    /// Editors have to store their text and close.
    void EditEndWanted();
    /// The user has right-clicked a cell, whose row is selected already.
    void MenuWanted(controls::TGridCell cell, QPoint globalPosition);
    /// The user has chosen a code by mouse or keyboard, even if its row was selected before. Also emitted for
    /// the selected row of a market that he has chosen, and for the row that follows a deleted one.
    void CodeChosen(const datacenter::TQuoteCode& code);
    /// The user wants to see a code in a chart: he has double-clicked it or pressed Enter.
    void CodeOpened(const datacenter::TQuoteCode& code);
    /// The user has changed codes or layout in this grid. The market's record is up to date.
    void MarketEdited(quotetable::EPriceNotice notice);
    /// The market is no longer shown as a tree.
    void DisplayModeChanged();

protected:
    void FillCellInfo(controls::TCellInfo& info) override;
    QColor PaintedTitleLineColor() const override;
    int FixedColumnWidth(int column) const override;
    void StretchColumns() override;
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
    /// The market's display settings: those of the tree or of the list.
    TGridStore* GetStore() const;
    void RestoreSelection();
    void TellChoice(int row);
    int RowsPerPage() const;
    void RowsChanged();
    void SwapWithNeighbour(int step);
    bool IsEditable(int position) const;
    const TTreeNode* NodeAt(int row) const;
    void ToggleNode(const TTreeNode& node);
    /// Opens the closed categories of these codes.
    void OpenCategories(const TPriceCodes& codes);
    /// Shows the market as a list again.
    void LeaveTree(TMarketInfo& market);

    void ApplyTitleLayout();
    template <typename TEdit>
    bool EditLayout(const TEdit& edit);
    /// Stores a column's width; -1: automatic.
    void SetGivenWidth(int position, int width);
    void SortRows(int column, ESortDirection direction);
    void SortCodes(TPriceCodes& codes, int column, ESortDirection direction) const;
    /// Hides the sorting arrow when the values on the screen are no longer in its order.
    void CheckSortOrder();

    QString TitleText(int column) const;
    int NoteOf(int column, const TPriceCode& code) const;
    datacenter::TFieldText CellText(int column, const TPriceCode& code, bool marked) const;
    QColor ValueColor(const TPriceCode& code, int column, const QColor& color) const;
    QString TimeText(const datacenter::TQuoteCode& code) const;
    /// The tool tip for a cell of a calculated column, for example why it has no value.
    QString CalcHint(controls::TGridCell cell) const;

    /// Chooses the decimals of each calculated column: half of its values on the screen show at least three
    /// digits. All have the same decimals, so that they can be compared. Without `mayShrink`, a column never
    /// gets fewer than it has. Returns whether any has changed.
    bool FitCalcDecimals(bool mayShrink);

    void ChangesArrived();
    void ShowChanges();

    TPriceGlobalData& model_;
    TGridSettings settings_;  // without the display options, which the base class has
    TMarketHandle market_ = TMarketHandle::None;
    bool isTree_ = false;
    TMarketRows rows_;
    int tablesGeneration_ = -1;  // generation of the code tables that the rows come from
    datacenter::TQuoteCode currentCode_;
    datacenter::TQuoteCode chosenCode_;
    int restoring_ = 0;          // above 0 while the program selects a row, not the user
    bool isStandIn_ = true;      // the first row is selected only because the stored code isn't shown
    bool restoreAgain_ = false;  // restore the selection again once the height of the page is known

    QString titleMode_;
    TTitleLayout layout_;
    std::vector<int> columns_;  // ids by position
    TColumnDependencies dependencies_;
    std::array<std::unique_ptr<TCalcFormula>, CalcColumnIds.size()> formulas_;
    std::array<int, CalcColumnIds.size()> calcDecimals_{2, 2, 2};
    int sortColumn_ = -1;  // id
    ESortDirection sortDirection_ = ESortDirection::Descending;
    bool isSortOutdated_ = false;  // values have changed since
    int sortRequest_ = 0;          // number of the latest request to sort; older ones are ignored
    int waitingColumn_ = -1;       // to be sorted when current prices have arrived

    TShownCodes shown_;
    std::vector<datacenter::TQuoteCode> neededCodes_;
    QBasicTimer changesTimer_;
};

}  // namespace quotetable
