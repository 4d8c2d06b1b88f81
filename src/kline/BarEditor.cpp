#include "kline/BarEditor.h"

#include "controls/XGraphic.h"
#include "foundation/Texts.h"
#include "foundation/Times.h"
#include "pages/ChartPeriods.h"

namespace kline {

bool TBarEditor::IsOn() const {
    return chart_.Practice.EditingBar;
}

bool TBarEditor::KeyDown(int key) {
    switch (key) {
        case Qt::Key_Left:
            SelectHandle((chart_.SelectedHandle + 3) % 4);
            return true;
        case Qt::Key_Right:
            SelectHandle((chart_.SelectedHandle + 1) % 4);
            return true;
        case Qt::Key_Up:
        case Qt::Key_Equal:
        case Qt::Key_Plus:
            NudgeHandle(1);
            return true;
        case Qt::Key_Down:
        case Qt::Key_Minus:
            NudgeHandle(-1);
            return true;
        case Qt::Key_Space:
        case Qt::Key_Delete:
            End(key == Qt::Key_Space);
            return true;
        default:
            return false;
    }
}

void TBarEditor::Press(const QPointF& point) {
    if (!IsOn()) return;
    const auto isAt = [&](int handle) {
        const QRectF& place = chart_.SimHandleRects[size_t(handle)];
        return !place.isEmpty() && controls::PointInRect(point, place);
    };
    // A new bar has all its handles at one price: then the press is for the selected one.
    if (isAt(chart_.SelectedHandle)) return;
    for (int i = 0; i < 4; ++i)
        if (isAt(i)) return SelectHandle(i);
}

std::unique_ptr<controls::TChartDrag> TBarEditor::StartDrag() {
    class THandleDrag : public controls::TChartDrag {
    public:
        explicit THandleDrag(TBarEditor& editor) : editor_(editor) {}
        void Move(const controls::TPointer&) override { editor_.chart_.SetCrosshairOn(false); }
        void Release(const controls::TPointer& pointer) override {
            const TChart& chart = editor_.chart_;
            if (!editor_.IsOn() || chart.Panes.empty()) return;
            const double value = chart.Panes.front()->Left.YToValue(pointer.At.y());
            editor_.SetHandlePrice(value * foundation::PowerOf10(chart.Bars().Decimals));
        }

    private:
        TBarEditor& editor_;
    };
    return std::make_unique<THandleDrag>(*this);
}

void TBarEditor::SelectHandle(int handle) {
    chart_.SelectedHandle = handle;
    chart_.MarkForRepaint(ERepaint::Everything);
}

void TBarEditor::Start() {
    TPractice& practice = chart_.Practice;
    const datacenter::TKLineBar* bar = chart_.Bars().Bar(chart_.FirstBar);
    if (!practice.IsOn || practice.EditingBar || !bar) return;
    const int length = pages::PeriodSeconds(chart_.PeriodKind, chart_.PeriodMultiplier);
    practice.Bar = *bar;
    practice.Bar.Time +=
        length > 0 ? quint32(length) : foundation::SecondsPerDay;  // a month has no fixed length
    practice.Bar.Open = practice.Bar.High = practice.Bar.Low = bar->Close;
    practice.Position = chart_.FirstBar;
    practice.EditingBar = true;
    chart_.SelectedHandle = 3;
    chart_.MarkForRepaint(ERepaint::Everything);
    if (chart_.Host) chart_.Host->ProjectedBarChanged();
}

void TBarEditor::End(bool keepBar) {
    chart_.Practice.EditingBar = false;
    if (!keepBar) chart_.Practice.Bar.Time = 0;
    chart_.MarkForRepaint(ERepaint::Everything);
    if (chart_.Host) chart_.Host->ProjectedBarChanged();
}

void TBarEditor::SetHandlePrice(double scaledPrice) {
    datacenter::TKLineBar& bar = chart_.Practice.Bar;
    qint32* const prices[] = {&bar.Open, &bar.High, &bar.Low, &bar.Close};
    *prices[chart_.SelectedHandle] = qint32(std::lrint(std::clamp(scaledPrice, -2e9, 2e9)));
    bar.Low = std::min({bar.Low, bar.Open, bar.Close});
    bar.High = std::max({bar.High, bar.Open, bar.Close});
    chart_.MarkForRepaint(ERepaint::Everything);
    if (chart_.Host) chart_.Host->ProjectedBarChanged();
}

void TBarEditor::NudgeHandle(int direction) {
    if (chart_.FirstBar != chart_.Practice.Position) {
        End(true);
        return;
    }
    const datacenter::TKLineBar& bar = chart_.Practice.Bar;
    const qint32 prices[] = {bar.Open, bar.High, bar.Low, bar.Close};
    const double perPixel =
        foundation::PowerOf10(chart_.Bars().Decimals) / std::abs(chart_.Panes.front()->Left.Scale());
    SetHandlePrice(prices[chart_.SelectedHandle] + direction * std::ceil(perPixel));
}

}  // namespace kline
