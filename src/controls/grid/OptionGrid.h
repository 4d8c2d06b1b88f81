#pragma once

#include "controls/grid/CellFlashes.h"
#include "controls/grid/CustomGrid.h"
#include "controls/grid/GridDisplayOptions.h"

namespace controls {

/// A grid of values that change all the time. The options select its cell painter, changed cells flash, and
/// columns are as wide as their contents.
///
/// Everything that takes time is delayed: functions only mark what is out of date, and one call from the
/// event loop then measures the columns and repaints the grid, however many marks there were. While the grid
/// is hidden, this waits.
class TOptionGrid : public TCustomGrid {
    Q_OBJECT

public:
    explicit TOptionGrid(QWidget* parent = nullptr);
    ~TOptionGrid() override;

    TGridDisplayOptions DisplayOptions() const;
    /// Applies the options that have changed, with a single refresh.
    void SetDisplayOptions(const TGridDisplayOptions& options);
    /// Changes single options: grid.ChangeOptions([](auto& o) { o.FlashStyle = 5; });
    template <typename TChange>
    void ChangeOptions(const TChange& change) {
        TGridDisplayOptions options = DisplayOptions();
        change(options);
        SetDisplayOptions(options);
    }

    enum TStale : quint8 {
        StaleContents = 1,      ///< all cells have to be repainted
        StaleLayout = 2,        ///< columns have to be measured
        StaleFonts = 4,         ///< row heights have to be measured, together with columns
        StaleVisibleCodes = 8,  ///< other rows are on the screen
    };
    /// Marks what is out of date, and schedules the refresh.
    void MarkStale(int what);
    void RequestRefresh(bool codesChanged, bool resetFlashes);

    /// Repaints a cell whose value has changed, and lets it flash. Nothing happens if the cell is off screen.
    void FlashCell(int column, int row);
    /// Sets for how many ticks of 200 ms a changed cell is bold if there is no flash style. The default is 1,
    /// and is shortened in a burst of changes; larger values apply to every cell.
    void SetBoldTicks(int ticks) { boldTicks_ = ticks; }
    /// Ticks that the cell still flashes, for `TCellInfo::FlashCount`.
    int FlashCount(int column, int row) const { return flashes_.Count({column, row}); }
    /// The text colour of a flashing cell whose value has this up/down flag.
    QColor FlashTextColor(int flag, int flashCount) const;
    virtual void ResetFlashes();

    /// Text colours by up/down flag.
    const TNewPriceColors& StateColors() const { return stateColors_; }
    void SetStateColors(const TNewPriceColors& colors);

    /// Whether the grid itself is setting column widths, so that they aren't taken for the user's choice.
    bool IsApplyingLayout() const { return applyingLayout_; }

Q_SIGNALS:
    /// Widths, heights or scroll bars have changed, so that widgets around the grid can follow.
    void LayoutChanged();

protected:
    /// The width that the user gave a column; -1 if the column follows its contents.
    virtual int FixedColumnWidth(int column) const;
    /// Distributes the room that the measured columns have left.
    virtual void StretchColumns() {}
    /// Called after columns and rows were measured.
    virtual void LayoutDone() {}
    /// Called before all cells are repainted.
    virtual void ContentsRefreshed() {}
    virtual void BuildVisibleCodes() {}

    std::unique_ptr<TPriceGridDraw> MakeCellPainter(TXGraphic& graphic) override;
    int RepaintCountdown() const override { return repaintCountdown_; }
    bool TellsCutText(const TCellInfo& info) const override;
    void TextWasCut() override;
    void GridFontChanged() override;
    void timerEvent(QTimerEvent* event) override;
    void showEvent(QShowEvent* event) override;

private:
    void ApplyFlashStyle(int steps);
    void Refresh();
    void UpdateLayout();
    void AutoSizeColumns();
    void TimerTick();
    int FlashInterval() const;
    void RunTimer();

    TGridDisplayOptions display_;
    TCellFlashes flashes_;
    TNewPriceColors stateColors_{Qt::black, Qt::black, Qt::black, Qt::black};
    TFadeColorTables fadeColors_;
    QBasicTimer flashTimer_;
    int boldTicks_ = 1;
    int repaintCountdown_ = 0;
    std::vector<int> titleLengths_;  // length of each column's title
    int stale_ = 0;
    bool refreshQueued_ = false;
    bool applyingLayout_ = false;
};

}  // namespace controls
