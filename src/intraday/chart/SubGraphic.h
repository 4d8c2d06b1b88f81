#pragma once

#include <optional>

#include "controls/chart/Pane.h"
#include "intraday/minutes/PaneLines.h"

namespace intraday {

/// A pane of the intraday chart: the price, an indicator below it, or lines behind the price.
class TDailySubGraphic : public controls::TChartPane {
public:
    enum class EType { Price = 1, Lower = 2, Tendency = 3, Averages = 4 };

    QString Caption;  // tells which kind of pane it is
    QString Title;    // at the top of its scale; empty: none
    EType Type = EType::Lower;
    int ZBIndex = 0;  // number of the indicator in the settings
    bool Visible = true;
    std::optional<double> RefPrice;  // the scale is symmetric around it
    bool CountsZero = false;         // 0 is a price, as for spreads, not a missing one
    TPaneLines Lines;

    /// The pane of the compared code, drawn in the same place; null without one.
    std::unique_ptr<TDailySubGraphic> Overlay;

    /// Whether the pane is drawn in the place of the price pane, behind the price.
    bool IsBehindPrice() const { return Type == EType::Tendency || Type == EType::Averages; }
    /// Sets type, indicator number and visibility according to the caption.
    void ClassifyByCaption();
    /// Colour of the compared code's price and name.
    static constexpr QColor ComparedColor{0, 220, 230};
    /// Makes a pane with the same lines, still empty, for another code.
    std::unique_ptr<TDailySubGraphic> CloneEmpty() const;
    TDailySeries* Find(const QString& name) const;
    /// Fits both scales to the visible lines in these slots; without any value they stay as they are.
    void CalcRange(int first, int last);
    /// Number of slots with data.
    int ValueCount() const;

private:
    void Fit(controls::TValueAxis& axis, controls::TValueRange range, std::optional<double> reference) const;
};

}  // namespace intraday
