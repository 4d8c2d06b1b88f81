#pragma once

#include "controls/chart/Surface.h"

namespace controls {

/// Mouse, wheel and keys of a chart, without a window. This class handles tools, hot areas, splitters, drags
/// and clicks; a chart overrides what it needs for rules of its own.
class TSurfaceInput {
public:
    explicit TSurfaceInput(TChartSurface& surface) : surface_(surface) {}
    virtual ~TSurfaceInput() = default;
    TSurfaceInput(const TSurfaceInput&) = delete;
    TSurfaceInput& operator=(const TSurfaceInput&) = delete;

    TChartSurface& Surface() { return surface_; }
    void MouseDown(const TPointer& pointer);
    void MouseMove(const TPointer& pointer);
    void MouseUp(const TPointer& pointer);
    void MouseLeave();
    /// Ends a drag and undoes what it has done. False if there was none.
    bool CancelDrag();
    /// Calls `WheelStep` for each notch. False if the surface isn't active.
    bool Wheel(int notches);
    virtual bool KeyDown(int /*key*/, Qt::KeyboardModifiers) { return false; }

    const TChartDrag* Drag() const { return drag_.get(); }
    const QCursor& Cursor() const { return cursor_; }
    /// The hot area under the mouse; nullptr while a button is pressed.
    const THotArea* HoveredArea() const;
    /// The hot area that a release would click now.
    const THotArea* PressedArea() const;

protected:
    /// Called at every press, before anything else.
    virtual void Pressed(const TPointer&) {}
    /// Creates the drag for a press that neither a tool, a hot area nor a splitter gets; nullptr if it can
    /// only be a click.
    virtual std::unique_ptr<TChartDrag> StartDrag(const TPointer&) { return nullptr; }
    /// The mouse moved without a pressed button.
    virtual void Hover(const TPointer&) {}
    /// The mouse has left the window.
    virtual void Left() {}
    /// Called before every click with the left or right button, also for hot areas.
    virtual void Clicking(const TPointer&) {}
    /// A click with the left button outside the hot areas.
    virtual void Click(const TPointer&) {}
    /// The end of a double click, whose first half was reported by `Click`.
    virtual void DoubleClick(const TPointer&) {}
    virtual void RightClick(const TPointer&) {}
    /// Called for each notch of the wheel.
    virtual void WheelStep(bool /*up*/) {}

private:
    std::unique_ptr<TChartDrag> NewDrag(const TPointer& pointer);
    const TSplitter* SplitterAt(const QPointF& point) const;
    /// Whether a release would be a click now.
    bool IsClick() const;
    void PassClick(const TPointer& pointer);

    TChartSurface& surface_;
    std::shared_ptr<TChartDrag> drag_;  // shared, so that it isn't deleted while one of its functions runs
    bool pressed_ = false;
    bool dragging_ = false;  // whether `drag_` has begun
    QPointF from_;
    QCursor cursor_{Qt::ArrowCursor};
};

}  // namespace controls
