#include "controls/chart/SurfaceInput.h"

#include "controls/XGraphic.h"

namespace controls {

namespace {

class TSplitterDrag : public TChartDrag {
public:
    TSplitterDrag(TChartSurface& surface, const TSplitter& splitter, double y)
        : surface_(surface), splitter_(splitter), y_(y) {}

    void Move(const TPointer& pointer) override {
        y_ = pointer.At.y();
        surface_.MarkForRepaint(ERepaint::Screen);
    }
    void Release(const TPointer& pointer) override { splitter_.Drop(pointer.At.y()); }
    bool TakesClick() const override { return true; }
    QCursor Cursor() const override { return Qt::SplitVCursor; }
    void Paint(TXGraphic& graphic) const override {
        graphic.SetGdiPlus(false);
        graphic.SetPenColor(splitter_.Color);
        graphic.DrawLine(0, y_, surface_.Size.width(), y_);
    }
    QRegion Area() const override { return QRect(0, int(y_) - 1, int(surface_.Size.width()) + 1, 3); }

private:
    TChartSurface& surface_;
    TSplitter splitter_;  // a copy, as a new picture lists its splitters again
    double y_;
};

}  // namespace

const THotArea* TChartSurface::HotAreaAt(const QPointF& point) const {
    for (const THotArea& area : HotAreas) {
        if (PointInRect(point, area.Rect)) return &area;
    }
    return nullptr;
}

const TSplitter* TSurfaceInput::SplitterAt(const QPointF& point) const {
    if (surface_.Tool || surface_.HotAreaAt(point)) return nullptr;
    for (const TSplitter& splitter : surface_.Splitters) {
        if (PointInRect(point, splitter.Reach)) return &splitter;
    }
    return nullptr;
}

const THotArea* TSurfaceInput::HoveredArea() const {
    return pressed_ ? nullptr : surface_.HotAreaAt(surface_.Mouse);
}

const THotArea* TSurfaceInput::PressedArea() const {
    const THotArea* area = IsClick() ? surface_.HotAreaAt(from_) : nullptr;
    return area && area->Click ? area : nullptr;
}

bool TSurfaceInput::IsClick() const {
    return pressed_ && !dragging_ && surface_.HotAreaAt(from_) == surface_.HotAreaAt(surface_.Mouse) &&
           QRectF(QPointF(), surface_.Size).contains(surface_.Mouse);
}

std::unique_ptr<TChartDrag> TSurfaceInput::NewDrag(const TPointer& pointer) {
    if (pointer.Button == Qt::LeftButton) {
        if (surface_.HotAreaAt(pointer.At)) return nullptr;
        if (surface_.Tool) {
            if (auto drag = surface_.Tool->Press(pointer)) return drag;
        }
        if (const TSplitter* splitter = SplitterAt(pointer.At))
            return std::make_unique<TSplitterDrag>(surface_, *splitter, pointer.At.y());
    }
    return StartDrag(pointer);
}

void TSurfaceInput::MouseDown(const TPointer& pointer) {
    CancelDrag();
    Pressed(pointer);
    pressed_ = true;
    dragging_ = false;
    from_ = surface_.Mouse = pointer.At;
    drag_ = NewDrag(pointer);
    if (drag_) cursor_ = drag_->Cursor();
    surface_.MarkForRepaint(ERepaint::Screen);
}

void TSurfaceInput::MouseMove(const TPointer& pointer) {
    const THotArea* before = HoveredArea();
    const THotArea* pressed = PressedArea();
    surface_.Mouse = pointer.At;
    if (!pressed_) {
        const THotArea* now = HoveredArea();
        if (before != now && ((before && before->Hover) || (now && now->Hover)))
            surface_.MarkForRepaint(ERepaint::Screen);
        cursor_ = SplitterAt(surface_.Mouse) ? Qt::SplitVCursor : Qt::ArrowCursor;
        Hover(pointer);
        if (surface_.Tool) {
            surface_.Tool->Hover(pointer);
            if (!now) cursor_ = surface_.Tool->Cursor(surface_.Mouse);
        }
        return;
    }
    const auto drag = drag_;
    dragging_ = dragging_ || (drag && drag->IsFarEnough(pointer.At - from_));
    if (pressed != PressedArea()) surface_.MarkForRepaint(ERepaint::Screen);
    if (!dragging_) return;
    drag->Move(pointer);
    cursor_ = drag->Cursor();
}

void TSurfaceInput::MouseUp(const TPointer& pointer) {
    if (!pressed_) return;
    surface_.Mouse = pointer.At;
    const bool isClick = IsClick();
    pressed_ = false;
    const auto drag = std::exchange(drag_, nullptr);
    cursor_ = surface_.Tool ? surface_.Tool->Cursor(surface_.Mouse) : QCursor(Qt::ArrowCursor);
    surface_.MarkForRepaint(ERepaint::Screen);
    if (drag && (dragging_ || drag->TakesClick()))
        drag->Release(pointer);
    else if (isClick)
        PassClick(pointer);
}

void TSurfaceInput::PassClick(const TPointer& pointer) {
    const bool left = pointer.Button == Qt::LeftButton;
    if (!left && pointer.Button != Qt::RightButton) return;
    if (left && pointer.IsSecond) {
        if (!surface_.HotAreaAt(pointer.At)) DoubleClick(pointer);
        return;
    }
    if (!left && surface_.Tool && surface_.Tool->RightClick(pointer)) return;
    Clicking(pointer);
    const THotArea* found = surface_.HotAreaAt(pointer.At);
    if (found && (left || found->RightClick)) {
        const THotArea area = *found;  // a copy, as the click may clear the list
        if (!left)
            area.RightClick(pointer.At);
        else if (area.Click)
            area.Click();
    } else if (left) {
        Click(pointer);
    } else {
        RightClick(pointer);
    }
}

void TSurfaceInput::MouseLeave() {
    if (const THotArea* area = HoveredArea(); area && area->Hover) surface_.MarkForRepaint(ERepaint::Screen);
    surface_.Mouse = {-1, -1};
    Left();
}

bool TSurfaceInput::CancelDrag() {
    pressed_ = false;
    const auto drag = std::exchange(drag_, nullptr);
    if (!drag) return false;
    cursor_ = Qt::ArrowCursor;
    surface_.MarkForRepaint(ERepaint::Screen);
    drag->Cancel();
    return true;
}

bool TSurfaceInput::Wheel(int notches) {
    if (!surface_.Active) return false;
    for (int turned = 0; turned < std::abs(notches); ++turned)
        WheelStep(notches > 0);
    return true;
}

}  // namespace controls
