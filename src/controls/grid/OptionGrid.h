#pragma once

#include "controls/grid/CellFlashes.h"
#include "controls/grid/CustomGrid.h"
#include "controls/grid/GridDisplayOptions.h"

namespace controls {

/// A grid of values that change all the time: its cells are drawn by the cell painter that the options
/// choose, changed cells flash, columns take the width of what they show.
///
/// Everything that costs time is put off: operations mark what they made stale, and one call from the event
/// loop measures the columns once and repaints once, however many marks there were. While the grid is hidden
/// the marks wait for it.
class TOptionGrid : public TCustomGrid {
    Q_OBJECT

public:
    explicit TOptionGrid(QWidget* parent = nullptr);
    ~TOptionGrid() override;

    TGridDisplayOptions DisplayOptions() const;
    /// Applies what differs from the present options, with one refresh for all of it.
    void SetDisplayOptions(const TGridDisplayOptions& options);
    /// grid.ChangeOptions([](auto& o) { o.FlashStyle = 5; });
    template <typename TChange>
    void ChangeOptions(const TChange& change) {
        TGridDisplayOptions options = DisplayOptions();
        change(options);
        SetDisplayOptions(options);
    }

    enum TStale : quint8 {
        StaleContents = 1,      ///< every cell is painted again
        StaleLayout = 2,        ///< columns are measured
        StaleFonts = 4,         ///< row heights are measured with them
        StaleVisibleCodes = 8,  ///< the rows on screen are others
    };
    /// Marks and asks for the one refresh.
    void MarkStale(int what);
    void RequestRefresh(bool codesChanged, bool resetFlashes);

    /// The cell's value changed: it is painted again and flashes. Cells off screen are left alone.
    void FlashCell(int column, int row);
    /// Without a flash style a changed cell is bold for one tick of 200 ms, and a burst of them is cut short.
    /// More ticks hold for every cell.
    void SetBoldTicks(int ticks) { boldTicks_ = ticks; }
    /// Ticks that the cell still flashes, for `TCellInfo::FlashCount`.
    int FlashCount(int column, int row) const { return flashes_.Count({column, row}); }
    /// The text colour of a flashing cell whose value has this up/down flag.
    QColor FlashTextColor(int flag, int flashCount) const;
    virtual void ResetFlashes();

    /// Text colours by up/down flag.
    const TNewPriceColors& StateColors() const { return stateColors_; }
    void SetStateColors(const TNewPriceColors& colors);

    /// True while the grid itself writes column widths; those are no choice of the user.
    bool IsApplyingLayout() const { return applyingLayout_; }

Q_SIGNALS:
    /// Widths, heights or scroll bars are new: what stands around the grid follows.
    void LayoutChanged();

protected:
    /// The width that the user gave a column, -1 for one that follows its contents.
    virtual int FixedColumnWidth(int column) const;
    /// Distributes the width that measured columns left over.
    virtual void StretchColumns() {}
    /// Fonts grew or shrank: widths given for the old size no longer hold, in the fixed or the other columns.
    virtual void ResetColumnWidths(bool fixedColumns);
    /// After the layout pass.
    virtual void LayoutDone() {}
    /// Before everything is painted again.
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
    std::vector<int> titleLengths_;  // by column
    int stale_ = 0;
    bool refreshQueued_ = false;
    bool applyingLayout_ = false;
};

}  // namespace controls
