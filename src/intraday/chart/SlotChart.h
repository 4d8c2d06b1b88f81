#pragma once

#include "controls/chart/SlotAxis.h"
#include "controls/chart/Surface.h"
#include "intraday/chart/ChartLook.h"
#include "intraday/chart/SubGraphic.h"

namespace intraday {

/// A mark that a file puts at a minute.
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

/// A moment on the time axis.
struct TTimeMark {
    int Slot = 0;
    QString Text;            // empty: a line alone
    bool IsEnd = false;      // its label goes before those around it
    bool IsNewDay = false;   // a thick line; the text is a date and stands above the panes
    bool EndsThere = false;  // the text, instead of beginning
};

/// Reports to the page; each may be left empty.
struct TChartEvents {
    using TPlain = std::function<void()>;
    std::function<void(bool shown)> OnCrosshairChange;
    /// The crosshair stands on a slot, or its values may have changed.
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

/// A chart that grows to the right, without its window: one slot for each minute or trade, a price pane and
/// one below it. What the slots are is the strategy of the charts derived from it; painters read it and
/// `TSlotInput` changes it.
class TSlotChart : public controls::TChartSurface {
public:
    virtual ~TSlotChart() = default;
    TSlotChart() = default;
    TSlotChart(const TSlotChart&) = delete;
    TSlotChart& operator=(const TSlotChart&) = delete;

    /// What belongs to one of the two codes.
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
    int TimeShift = 0;  // seconds from the market's clock to the shown one
    bool ShowCaption = true;
    QString Hint;             // small, before the title, where there is room
    QString Note;             // behind the title, in another colour: the minutes are still to come
    bool IsLost = false;      // the server is away: prices stand still
    bool PriceFollow = true;  // a tag with the newest price
    bool ShowValueTexts = true;
    bool ShowLadder = false;
    bool Compact = false;
    bool CompareShown = false;      // the compared code has the scales and lies in front
    bool OffersIndicators = false;  // for the lower pane
    bool OwnCode = false;
    bool IsMaximized = false;
    std::vector<TMarker> Markers;
    std::vector<TLadderLine> Ladder;

    // The cursor.
    bool CrosshairShown = false;
    QPointF Cursor{-1, -1};
    bool FollowMouse = true;  // else the keyboard placed it on a slot

    double BoardRoom = 0;  // for the page's value window, left of the scale

    // Results of the layout.
    controls::TSlotAxis Slots;
    QRectF Frame;  // around all plots
    int TitleHeight = 10;
    int TimeAxisHeight = 20;

    // The strategy.
    /// There is no code yet.
    virtual bool IsEmpty() const = 0;
    struct TWindow {
        int First = 0;  // at the left edge
        int Last = 0;   // at the right edge, with or without data
    };
    virtual TWindow Window() const = 0;
    /// From the left to the right.
    virtual std::vector<TTimeMark> TimeMarks() const = 0;
    /// "09:31"; empty where no slot is.
    QString SlotTime(int slot) const;
    /// Slots at which lines begin anew.
    virtual std::vector<int> LineStarts() const { return {0}; }
    /// Between the placing of the panes and the fitting of their scales.
    virtual void PrepareScales() {}

    /// Slots at which a break of the day's trading lies.
    virtual std::vector<int> Breaks() const { return {}; }

    void Layout(const QSizeF& size);
    /// The lines of another code are still to come: no scale of the one before stays.
    void ResetScales();

    TDailySubGraphic* PricePane() const { return Panes.empty() ? nullptr : Panes.front(); }
    TDailySubGraphic* LowerPane() const;
    TDailySubGraphic* Find(const QString& caption) const;
    /// Of the code that has the scales.
    TDailySubGraphic& TopPane(TDailySubGraphic& pane) const {
        return CompareShown && pane.Overlay ? *pane.Overlay : pane;
    }
    const TCode& TopCode() const { return CompareShown ? Compared : Main; }
    TDailySubGraphic* PaneAt(const QPointF& point) const;
    /// Before the first minute the prices alone have one, around what they are compared with.
    bool HasScale(const TDailySubGraphic& pane) const {
        return ValueCount() > 0 || (pane.RefPrice && Note.isEmpty());
    }
    /// Slots that hold data.
    int ValueCount() const { return Main.Minutes.GetRecordCount(); }
    QFont TimeFont() const;

    /// The slot under the crosshair, -1 without one.
    int CursorSlot() const { return CrosshairShown ? SlotUnderMouse() : -1; }
    /// The nearest one with data; -1 outside the plots.
    int SlotUnderMouse() const;
    void SetCrosshairShown(bool shown);
    void TellCursor();
    /// Moves the crosshair to the next slot with data, on its price.
    void StepCursor(int direction);
    void ToggleCompare();
    /// The border below the price pane was dragged there.
    void MoveSplitter(double y);

protected:
    QString ClockText(int minuteOfDay) const;

private:
    void PlacePane(TDailySubGraphic& pane);
    void FitScales(TDailySubGraphic& pane);
};

}  // namespace intraday
