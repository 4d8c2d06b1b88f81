#pragma once

#include "controls/chart/SurfaceCanvas.h"
#include "intraday/chart/SlotInput.h"

namespace intraday {

/// The control of a chart of minutes or trades.
class TSlotGraphic : public controls::TSurfaceCanvas {
public:
    /// `chart` may be a member of the derived class, and so not be constructed yet.
    TSlotGraphic(TSlotChart& chart, QWidget* parent) : TSurfaceCanvas(parent), chart_(chart), input_(chart) {}

protected:
    controls::TSurfaceInput& Input() override { return input_; }
    bool IsLoading() const override { return !chart_.Note.isEmpty(); }
    void PaintBuffer(controls::TXGraphic& graphic) override;
    void PaintScreen(controls::TXGraphic& graphic) override;
    QRegion LayoutScreen() override;
    std::optional<controls::TCrosshair> LayoutCrosshair() override;

private:
    TSlotChart& chart_;
    TSlotInput input_;
};

/// A chart control together with its chart. The page fills `Chart` and handles its events.
template <typename TChart>
class TGraphicOf : public TSlotGraphic {
public:
    explicit TGraphicOf(QWidget* parent = nullptr) : TSlotGraphic(Chart, parent) {}
    TChart Chart;
};

}  // namespace intraday
