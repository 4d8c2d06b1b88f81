#pragma once

#include "kline/tools/Drawings.h"
#include "kline/tools/ToolKinds.h"

namespace kline {

struct TCalloutText {
    QString Text;
    int FontSize = 9;
    QColor Color;
};

/// The drawing tools of a chart. While one is armed the mouse places, selects, moves and deletes objects in
/// the plots; everything that is done is written at once.
class TDrawingMode : public controls::IChartTool {
public:
    explicit TDrawingMode(TChart& chart) : chart_(chart) {}

    /// The objects of another code or period.
    void SetFile(const QString& path);
    const std::vector<TDrawItem>& Items() const { return drawings_.Items(); }
    /// Of the object that is being moved at the moment; 0: none.
    int MovingId() const { return moving_; }

    /// A kind of the table; 0 selects and moves what is there.
    void Arm(int kind);
    /// One callout or one deletion; then the drawing mode ends.
    void ArmCalloutOnce();
    void ArmEraser();
    void Disarm();
    bool IsOn() const { return chart_.Tool == this; }

    QColor Color{Qt::yellow};                          // of new objects
    std::array<std::optional<double>, 2> TypedValues;  // in place of the mouse's height
    std::function<void()> OnToolDone;                  // an object was placed
    /// Asks the user for the text of a callout; nothing: cancelled.
    std::function<std::optional<TCalloutText>(const QColor&)> AskText;

    bool HasSelected() const { return drawings_.Find(selected_); }
    void DeleteSelected();
    /// In all panes of the chart.
    void DeleteAll();

    std::unique_ptr<controls::TChartDrag> Press(const controls::TPointer& pointer) override;
    void Hover(const controls::TPointer& pointer) override;
    bool RightClick(const controls::TPointer& pointer) override;
    bool KeyDown(int key) override;
    QCursor Cursor(const QPointF& point) const override;
    void Paint(controls::TXGraphic& graphic) override;

private:
    class TPlaceDrag;
    class TMoveDrag;

    int HitAt(const QPointF& point) const;
    int HandleAt(const TDrawItem& item, const QPointF& point) const;
    std::vector<QRectF> Handles(const TDrawItem& item) const;
    /// Of the draft, held within its plot; with Ctrl at the nearest price of the bar.
    TDrawPoint DraftPoint(const controls::TPointer& pointer) const;
    void SetDraftPoint(int point, const controls::TPointer& pointer);
    void FinishDraft();
    void DropDraft();
    bool HasAllPoints() const;
    void Repaint() { chart_.Ask(controls::ERepaint::Everything); }

    TChart& chart_;
    TDrawings drawings_;
    int kind_ = 0;
    bool isEraser_ = false;
    bool endsAfterUse_ = false;
    int selected_ = 0;
    int moving_ = 0;
    std::optional<TDrawItem> draft_;  // being placed or moved
    int placed_ = 0;                  // points of a new one that stand
    QCursor pen_;                     // for callouts, made when they are armed
};

}  // namespace kline
