#pragma once

#include "controls/chart/SlotAxis.h"
#include "controls/chart/Surface.h"
#include "intraday/chart/ChartLook.h"
#include "intraday/chart/SubGraphic.h"

namespace intraday {

/// A mark at a minute, read from a file.
struct TMarker {
    int Kind = 0;  // 0 at the bottom, 1 and 2 at the top
    int Slot = -1;
    QString Text;
};

/// One price of the order book, drawn as a line as long as its volume.
struct TLadderLine {
    qint32 Price = 0;
    quint32 Volume = 0;
    bool IsBid = false;
};

/// A mark on the time axis.
struct TTimeMark {
    int Slot = 0;
    QString Text;            // empty: only a line
    bool IsEnd = false;      // its label comes before others that would overlap
    bool IsNewDay = false;   // a thick line; the text is a date, above the panes
    bool EndsThere = false;  // the text ends at the line instead of beginning there
};

/// Callbacks from a chart to its page. Each may be empty.
struct TChartEvents {
    using TPlain = std::function<void()>;
    std::function<void(bool shown)> OnCrosshairChange;
    /// The crosshair is on another slot, or the values of its slot may have changed.
    std::function<void(bool compared, int slot)> OnCursorSlot;
    std::function<void(bool compared)> OnTitleClick;
    std::function<void(TDailySubGraphic&, TDailySeries&)> OnSeriesRightClick;
    std::function<bool(TDailySubGraphic&)> OnPaneRightClick;  // true: no menu
    std::function<void(const QPointF& at)> OnMenu;
    std::function<void(int gesture)> OnGesture;
    std::function<void(double price)> OnBasePrice;  // double click on a scale of the price pane
    std::function<void(bool up)> OnUpDownKey, OnWheel;
    TPlain OnPressed, OnCornerClick, OnOwnCodeClick, OnChangeIndicatorClick;
};

/// A chart that grows to the right, without its widget: one slot for each minute or trade, a price pane, and
/// one pane below it. Derived charts define what the slots are. Painters read it, `TSlotInput` changes it.
class TSlotChart : public controls::TChartSurface {
public:
    virtual ~TSlotChart() = default;
    TSlotChart() = default;
    TSlotChart(const TSlotChart&) = delete;
    TSlotChart& operator=(const TSlotChart&) = delete;

    /// The data of one of the two codes.
    struct TCode {
        QString Title;
        int PriceDecimals = 0, VolumeDecimals = 0;
        TDailyCA Minutes;
    };
    TCode Main, Compared;

    TChartEvents Events;
    TDailyLook Look;

    // What is shown. The panes belong to the page; the first one is the price pane.
    std::vector<TDailySubGraphic*> Panes;
    int TimeShift = 0;  // seconds to add to the market's time for the one that is shown
    bool ShowCaption = true;
    QString Hint;             // small, before the title, where there is room
    QString Note;             // after the title, in another colour, while data is loaded
    bool IsLost = false;      // the quote server is disconnected: prices don't change
    bool PriceFollow = true;  // a tag with the newest price
    bool ShowValueTexts = true;
    bool ShowLadder = false;
    bool Compact = false;           // the small page: a narrow scale, only on the left
    bool CompareShown = false;      // the compared code is in front, and has the scales
    bool OffersIndicators = false;  // the user can choose one for the lower pane
    bool OwnCode = false;           // the page keeps its code when another one is chosen elsewhere
    bool IsMaximized = false;
    std::vector<TMarker> Markers;
    std::vector<TLadderLine> Ladder;

    // The cursor.
    bool CrosshairShown = false;
    QPointF Cursor{-1, -1};
    bool FollowMouse = true;  // else the keyboard has moved it to a slot

    double BoardRoom = 0;  // for the page's value window, left of the scale

    // Results of the layout.
    controls::TSlotAxis Slots;
    QRectF Frame;  // around all plots
    int TitleHeight = 10;
    int TimeAxisHeight = 20;

    // What derived charts define.
    /// Whether there is no code yet.
    virtual bool IsEmpty() const = 0;
    struct TWindow {
        int First = 0;  // at the left edge
        int Last = 0;   // at the right edge, with or without data
    };
    virtual TWindow Window() const = 0;
    /// The marks of the time axis, from left to right.
    virtual std::vector<TTimeMark> TimeMarks() const = 0;
    /// The time of a slot, such as "09:31"; empty for a slot without data.
    QString SlotTime(int slot) const;
    /// Slots at which lines are interrupted: the first ones of the days.
    virtual std::vector<int> LineStarts() const { return {0}; }
    /// Called after the panes are placed, before their scales are fitted.
    virtual void PrepareScales() {}

    /// The last slots before breaks in trading.
    virtual std::vector<int> Breaks() const { return {}; }

    void Layout(const QSizeF& size);
    /// Resets the scales, so that those of the previous code don't stay while another one is loaded.
    void ResetScales();

    TDailySubGraphic* PricePane() const { return Panes.empty() ? nullptr : Panes.front(); }
    TDailySubGraphic* LowerPane() const;
    TDailySubGraphic* Find(const QString& caption) const;
    /// The pane itself, or its overlay if the compared code is in front.
    TDailySubGraphic& TopPane(TDailySubGraphic& pane) const {
        return CompareShown && pane.Overlay ? *pane.Overlay : pane;
    }
    const TCode& TopCode() const { return CompareShown ? Compared : Main; }
    TDailySubGraphic* PaneAt(const QPointF& point) const;
    /// Whether the pane has a scale. Before the first minute, only the price pane has one.
    bool HasScale(const TDailySubGraphic& pane) const {
        return ValueCount() > 0 || (pane.RefPrice && Note.isEmpty());
    }
    /// Number of slots with data.
    int ValueCount() const { return Main.Minutes.GetRecordCount(); }
    QFont TimeFont() const;

    /// The slot under the crosshair; -1 without one.
    int CursorSlot() const { return CrosshairShown ? SlotUnderMouse() : -1; }
    /// The slot with data that is nearest to the mouse; -1 outside the plots.
    int SlotUnderMouse() const;
    void SetCrosshairShown(bool shown);
    void TellCursor();
    /// Moves the crosshair to the next slot with data, on its price.
    void StepCursor(int direction);
    void ToggleCompare();
    /// Moves the border below the price pane to `y`.
    void MoveSplitter(double y);

protected:
    QString ClockText(int minuteOfDay) const;

private:
    void PlacePane(TDailySubGraphic& pane);
    void FitScales(TDailySubGraphic& pane);
};

}  // namespace intraday
