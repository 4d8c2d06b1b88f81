#include "kline/tools/DrawingMode.h"

#include "controls/skin/Pictures.h"
#include "controls/XGraphic.h"

namespace kline {

using controls::PointInRect;
using controls::TPointer;

namespace {

constexpr double SnapReach = 10;

/// Takes a press that has no further effect, so that the chart doesn't handle it.
class TNoDrag : public controls::TChartDrag {
public:
    bool TakesClick() const override { return true; }
};

QCursor PenCursor() {
    const QSize size = controls::PictureSize(controls::TPicture::pen);
    QPixmap picture(size);
    picture.fill(Qt::transparent);
    QPainter painter(&picture);
    controls::DrawPicture(painter, controls::TPicture::pen, QRectF(QPointF(), size));
    painter.end();
    return QCursor(picture, 0, size.height() - 1);
}

}  // namespace

/// Places the next point of the draft.
class TDrawingMode::TPlaceDrag : public controls::TChartDrag {
public:
    TPlaceDrag(TDrawingMode& mode, int point) : mode_(mode), point_(point) {}

    void Move(const TPointer& pointer) override {
        mode_.SetDraftPoint(point_, pointer);
        mode_.chart_.MoveCursor(pointer.At);
    }
    void Release(const TPointer& pointer) override {
        if (!mode_.draft_) return;
        mode_.SetDraftPoint(point_, pointer);
        mode_.placed_ = point_ + 1;
        if (mode_.HasAllPoints()) mode_.FinishDraft();
    }
    void Cancel() override { mode_.DropDraft(); }
    bool TakesClick() const override { return true; }
    QCursor Cursor() const override { return mode_.Cursor({}); }

private:
    TDrawingMode& mode_;
    int point_;
};

/// Moves the selected object or one of its points.
class TDrawingMode::TMoveDrag : public controls::TChartDrag {
public:
    TMoveDrag(TDrawingMode& mode, const TDrawItem& item, int handle, const QPointF& from)
        : mode_(mode), before_(item), handle_(handle) {
        from_ = PointAt(mode.chart_, *mode.chart_.Pane(item.Pane), from);
    }

    void Move(const TPointer& pointer) override {
        if (!mode_.drawings_->Find(before_.Id) || !mode_.chart_.Pane(before_.Pane)) return mode_.DropDraft();
        if (!mode_.draft_) mode_.Repaint();
        mode_.moving_ = before_.Id;
        mode_.draft_ = before_;
        if (handle_ >= 0)
            mode_.draft_->Points[size_t(handle_)] = mode_.DraftPoint(pointer);
        else
            MoveAll(mode_.draft_->Points, mode_.DraftPoint(pointer));
        mode_.chart_.MoveCursor(pointer.At);
    }
    void Release(const TPointer&) override {
        if (!mode_.draft_) return;
        const TDrawItem moved = *mode_.draft_;
        mode_.DropDraft();
        if (FigureOf(mode_.chart_, moved)) mode_.drawings_->Replace(moved);  // else it keeps its shape
    }
    void Cancel() override { mode_.DropDraft(); }
    bool TakesClick() const override { return true; }
    QCursor Cursor() const override { return handle_ >= 0 ? Qt::CrossCursor : Qt::SizeAllCursor; }

private:
    /// Moves all points by the same number of bars, as far as there are any, so that the shape stays.
    void MoveAll(std::array<TDrawPoint, 3>& points, const TDrawPoint& to) const {
        const TChartBars bars = mode_.chart_.Bars();
        const TToolKind* kind = FindToolKind(before_.Kind);
        const size_t count = kind && kind->Points == 3 ? 3 : 2;
        int newest = bars.Count() - 1, oldest = 0;
        for (size_t i = 0; i < count; ++i) {
            const int bar = bars.FindBarByTime(points[i].Time);
            if (bar < 0) continue;
            newest = std::min(newest, bar);
            oldest = std::max(oldest, bar);
        }
        int shift = bars.FindBarByTime(to.Time) - bars.FindBarByTime(from_.Time);
        shift = std::max(std::min(shift, bars.Count() - 1 - oldest), -newest);
        for (size_t i = 0; i < count; ++i) {
            const int bar = bars.FindBarByTime(points[i].Time);
            if (bar >= 0) points[i].Time = bars.Bar(bar + shift)->Time;
            points[i].Value += to.Value - from_.Value;
        }
    }

    TDrawingMode& mode_;
    TDrawItem before_;
    int handle_;  // -1: the whole object
    TDrawPoint from_;
};

void TDrawingMode::SetFile(const QString& path) {
    DropDraft();
    selected_ = 0;
    drawings_->disconnect(this);
    drawings_.reset();  // so that the file is read again, unless another chart shows it
    drawings_ = TDrawings::Open(path);
    connect(drawings_.get(), &TDrawings::Changed, this, [this] {
        Repaint();
        if (OnChange) OnChange();
    });
    Repaint();
}

void TDrawingMode::Arm(int kind) {
    DropDraft();
    kind_ = kind;
    if (kind == CalloutKind) pen_ = PenCursor();
    isEraser_ = endsAfterUse_ = false;
    if (kind != 0) selected_ = 0;
    chart_.Tool = this;
    chart_.MarkForRepaint(ERepaint::Screen);
}

void TDrawingMode::ArmCalloutOnce() {
    Arm(CalloutKind);
    endsAfterUse_ = true;
}

void TDrawingMode::ArmEraser() {
    Arm(0);
    isEraser_ = endsAfterUse_ = true;
}

void TDrawingMode::Disarm() {
    DropDraft();
    kind_ = selected_ = 0;
    isEraser_ = endsAfterUse_ = false;
    if (IsOn()) chart_.Tool = nullptr;
    Repaint();
}

void TDrawingMode::DeleteSelected() {
    drawings_->Remove(std::exchange(selected_, 0));
    Repaint();
}

void TDrawingMode::DeleteAll() {
    drawings_->RemoveAll(int(chart_.Panes.size()));
    selected_ = 0;
    Repaint();
}

std::unique_ptr<controls::TChartDrag> TDrawingMode::Press(const TPointer& pointer) {
    const int index = chart_.PaneIndexAt(pointer.At);
    const TSubGraphic* pane = chart_.Pane(index);
    if (!pane || !PointInRect(pointer.At, pane->PlotRect) || chart_.Bars().Count() == 0) return nullptr;
    if (draft_) {
        SetDraftPoint(placed_, pointer);
        return std::make_unique<TPlaceDrag>(*this, placed_);
    }
    if (kind_ != 0) {
        draft_ = TDrawItem{.Pane = index, .Kind = kind_, .Color = Color, .Points = {}, .Text = {}};
        placed_ = 0;
        for (const int point : {0, 1})
            SetDraftPoint(point, pointer);
        return std::make_unique<TPlaceDrag>(*this, 1);
    }
    selected_ = HitAt(pointer.At);
    chart_.MarkForRepaint(ERepaint::Screen);
    if (isEraser_) {
        if (selected_ != 0) DeleteSelected();
        Disarm();
    } else if (const TDrawItem* item = drawings_->Find(selected_)) {
        return std::make_unique<TMoveDrag>(*this, *item, HandleAt(*item, pointer.At), pointer.At);
    }
    return std::make_unique<TNoDrag>();
}

int TDrawingMode::HitAt(const QPointF& point) const {
    const auto isHit = [&](const TDrawItem& item) {
        if (item.Pane != chart_.PaneIndexAt(point)) return false;
        const std::optional<TFigure> figure = FigureOf(chart_, item);
        return figure && IsHit(*figure, point);
    };
    // Where two objects cross, the selected one takes the mouse.
    if (const TDrawItem* item = drawings_->Find(selected_);
        item && (HandleAt(*item, point) >= 0 || isHit(*item)))
        return selected_;
    for (const TDrawItem& item : Items())
        if (isHit(item)) return item.Id;
    return 0;
}

std::vector<QRectF> TDrawingMode::Handles(const TDrawItem& item) const {
    const TToolKind* kind = FindToolKind(item.Kind);
    const std::optional<TFigure> figure = FigureOf(chart_, item);
    std::vector<QRectF> handles(3);
    if (!kind || !figure) return handles;
    for (size_t i = 0; i < 3; ++i) {
        if (!(kind->Handles >> i & 1)) continue;
        const std::optional<QPointF> pixel = PixelOf(chart_, *chart_.Pane(item.Pane), item.Points[i]);
        if (pixel) handles[i] = QRectF(*pixel - QPointF(3, 3), QSizeF(7, 7));
    }
    if (!figure->Box.isEmpty()) handles[1] = figure->Box;
    return handles;
}

int TDrawingMode::HandleAt(const TDrawItem& item, const QPointF& point) const {
    const std::vector<QRectF> handles = Handles(item);
    for (int i = 0; i < 3; ++i) {
        if (!handles[size_t(i)].isEmpty() && PointInRect(point, handles[size_t(i)])) return i;
    }
    return -1;
}

TDrawPoint TDrawingMode::DraftPoint(const TPointer& pointer) const {
    const TSubGraphic& pane = *chart_.Pane(draft_->Pane);
    const QRectF& plot = pane.PlotRect;
    const QPointF at(std::clamp(pointer.At.x(), plot.left(), plot.right()),
                     std::clamp(pointer.At.y(), plot.top(), plot.bottom()));
    TDrawPoint point = PointAt(chart_, pane, at);
    const TChartBars bars = chart_.Bars();
    const int index = bars.FindBarByTime(point.Time);
    if (!pointer.Has(Qt::ControlModifier) || !pane.KLineSeries() || index < 0) return point;
    double nearest = SnapReach;
    const datacenter::TKLineBar& bar = *bars.Bar(index);
    for (const qint32 price : {bar.Open, bar.High, bar.Low, bar.Close}) {
        const double value = bars.Value(price), distance = std::abs(pane.Left.ValueToY(value) - at.y());
        if (distance >= nearest) continue;
        nearest = distance;
        point.Value = value;
    }
    return point;
}

void TDrawingMode::SetDraftPoint(int point, const TPointer& pointer) {
    if (!draft_) return;
    if (!chart_.Pane(draft_->Pane)) return DropDraft();
    TDrawPoint& place = draft_->Points[size_t(point)];
    place = DraftPoint(pointer);
    // An object with one point is placed where the mouse is released, and only its first value can be typed.
    const TToolKind* kind = FindToolKind(draft_->Kind);
    const size_t typed = kind->Points == 1 ? 0 : size_t(point);
    if (typed < TypedValues.size() && TypedValues[typed]) place.Value = *TypedValues[typed];
    chart_.MarkForRepaint(ERepaint::Screen);
}

bool TDrawingMode::HasAllPoints() const {
    return moving_ != 0 || !draft_ || placed_ >= std::max(FindToolKind(draft_->Kind)->Points, 2);
}

void TDrawingMode::FinishDraft() {
    if (draft_->Kind == CalloutKind) {
        const std::optional<TCalloutText> text = AskText ? AskText(Color) : std::nullopt;
        if (!draft_) return;  // another code was loaded meanwhile
        if (text) {
            draft_->Text = text->Text;
            draft_->FontSize = text->FontSize;
            draft_->Color = Color = text->Color;
        }
    }
    const TDrawItem item = *draft_;
    DropDraft();
    if (FigureOf(chart_, item)) drawings_->Add(item);
    if (endsAfterUse_) return Disarm();
    kind_ = 0;
    Repaint();
    if (OnToolDone) OnToolDone();
}

void TDrawingMode::DropDraft() {
    if (std::exchange(moving_, 0) != 0) Repaint();
    draft_.reset();
    placed_ = 0;
    chart_.MarkForRepaint(ERepaint::Screen);
}

void TDrawingMode::Hover(const TPointer& pointer) {
    if (draft_) SetDraftPoint(placed_, pointer);
}

bool TDrawingMode::RightClick(const TPointer&) {
    if (endsAfterUse_) {
        Disarm();
        return true;
    }
    if (!draft_) return false;
    DropDraft();
    return true;
}

bool TDrawingMode::KeyDown(int key) {
    if (key == Qt::Key_Delete && HasSelected()) {
        DeleteSelected();
        return true;
    }
    if (key != Qt::Key_Escape) return false;
    if (endsAfterUse_)
        Disarm();
    else if (draft_)
        DropDraft();
    else if (std::exchange(selected_, 0) == 0)
        return false;
    chart_.MarkForRepaint(ERepaint::Screen);
    return true;
}

QCursor TDrawingMode::Cursor(const QPointF& point) const {
    if (kind_ == CalloutKind) return pen_;
    if (kind_ != 0 || isEraser_) return Qt::CrossCursor;
    return HitAt(point) != 0 ? Qt::SizeAllCursor : Qt::ArrowCursor;
}

void TDrawingMode::Paint(controls::TXGraphic& graphic) {
    if (draft_) {
        const bool hasAll = moving_ != 0 || placed_ >= 2 || FindToolKind(draft_->Kind)->Points < 3;
        TLabelPlaces labels;
        if (const auto figure = FigureOf(chart_, *draft_, false, hasAll))
            PaintFigure(graphic, chart_, *draft_, *figure, draft_->Color, labels);
        return;
    }
    const TDrawItem* item = drawings_->Find(selected_);
    if (!item) return;
    graphic.SetClipRect(chart_.Pane(item->Pane) ? chart_.Pane(item->Pane)->PlotRect : QRectF());
    const std::vector<QRectF> handles = Handles(*item);
    graphic.SetPenColor(chart_.Look.ValueColor);
    for (const QRectF& handle : handles) {
        if (handle.isEmpty()) continue;
        if (handle.width() > 7)
            graphic.DrawFrame(handle);
        else
            graphic.FillRect(handle, chart_.Look.ValueColor);
    }
    graphic.ResetClip();
}

}  // namespace kline
