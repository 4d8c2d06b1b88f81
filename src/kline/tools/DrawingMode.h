#pragma once

#include "kline/tools/Drawings.h"
#include "kline/tools/ToolKinds.h"

namespace kline {

struct TCalloutText {
    QString Text;
    int FontSize = 9;
    QColor Color;
};

/// The drawing tools of a chart. While one is active, the mouse places, selects, moves and deletes objects in
/// the plots. Every change is saved at once.
class TDrawingMode : public QObject, public controls::IChartTool {
public:
    explicit TDrawingMode(TChart& chart) : chart_(chart) {}

    /// Loads the objects of another code or period.
    void SetFile(const QString& path);
    const std::vector<TDrawItem>& Items() const { return drawings_->Items(); }
    /// Number of the object that is being moved; 0: none.
    int MovingId() const { return moving_; }

    /// Activates the tool for a kind of object (`TToolKind::Kind`), or with 0 the one that selects and moves.
    void Arm(int kind);
    /// These two activate a tool for one callout or one deletion. Then the drawing mode ends.
    void ArmCalloutOnce();
    void ArmEraser();
    void Disarm();
    bool IsOn() const { return chart_.Tool == this; }

    QColor Color{Qt::yellow};                          // of new objects
    std::array<std::optional<double>, 2> TypedValues;  // typed by the user
    std::function<void()> OnToolDone;                  // an object was placed
    std::function<void()> OnChange;                    // objects have changed, maybe in another chart
    /// Asks the user for the text of a callout; nothing: cancelled.
    std::function<std::optional<TCalloutText>(const QColor&)> AskText;

    bool HasSelected() const { return drawings_->Find(selected_); }
    void DeleteSelected();
    /// Deletes the objects in all panes that the chart has now.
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
    /// The point at the mouse, kept within the draft's plot; with Ctrl, at the nearest price of the bar.
    TDrawPoint DraftPoint(const controls::TPointer& pointer) const;
    void SetDraftPoint(int point, const controls::TPointer& pointer);
    void FinishDraft();
    void DropDraft();
    bool HasAllPoints() const;
    void Repaint() { chart_.MarkForRepaint(controls::ERepaint::Everything); }

    TChart& chart_;
    std::shared_ptr<TDrawings> drawings_ = std::make_shared<TDrawings>();
    int kind_ = 0;
    bool isEraser_ = false;
    bool endsAfterUse_ = false;
    int selected_ = 0;
    int moving_ = 0;
    std::optional<TDrawItem> draft_;  // object that is being placed or moved
    int placed_ = 0;                  // points of a new object that are placed
    QCursor pen_;                     // cursor for callouts, made when they are armed
};

}  // namespace kline
