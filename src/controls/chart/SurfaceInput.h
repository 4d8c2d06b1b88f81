#pragma once

#include "controls/chart/Surface.h"

namespace controls {

/// Mouse, wheel and keys of a chart, without a window. It knows tools, hot areas, splitters, drags and
/// clicks; a chart adds its own rules by overriding what it needs.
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
    /// Ends a drag as if it had never begun; false: there was none.
    bool CancelDrag();
    /// False: not for the chart.
    bool Wheel(int notches);
    virtual bool KeyDown(int /*key*/, Qt::KeyboardModifiers) { return false; }

    const TChartDrag* Drag() const { return drag_.get(); }
    const QCursor& Cursor() const { return cursor_; }
    /// Under the resting mouse.
    const THotArea* HoveredArea() const;
    /// That a release would click.
    const THotArea* PressedArea() const;

protected:
    /// Before anything else that a press does.
    virtual void Pressed(const TPointer&) {}
    /// What a press begins where neither tool, hot area nor splitter takes it; nullptr: nothing but a click.
    virtual std::unique_ptr<TChartDrag> StartDrag(const TPointer&) { return nullptr; }
    /// With no button down.
    virtual void Hover(const TPointer&) {}
    /// The mouse left the window.
    virtual void Left() {}
    /// Before every click with either button, also one on a hot area.
    virtual void Clicking(const TPointer&) {}
    /// With the left button, outside the hot areas.
    virtual void Click(const TPointer&) {}
    /// At the release that ends it; its first half was a click.
    virtual void DoubleClick(const TPointer&) {}
    virtual void RightClick(const TPointer&) {}
    /// One notch.
    virtual void WheelStep(bool /*up*/) {}

private:
    std::unique_ptr<TChartDrag> NewDrag(const TPointer& pointer);
    const TSplitter* SplitterAt(const QPointF& point) const;
    /// Whether a release would be one.
    bool IsClick() const;
    void PassClick(const TPointer& pointer);

    TChartSurface& surface_;
    std::shared_ptr<TChartDrag> drag_;  // shared, so that it outlives what it calls
    bool pressed_ = false;
    bool dragging_ = false;  // far enough for `drag_`
    QPointF from_;
    QCursor cursor_{Qt::ArrowCursor};
};

}  // namespace controls
