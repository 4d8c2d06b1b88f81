#pragma once

#include <optional>

#include "controls/chart/Pane.h"
#include "intraday/minutes/PaneLines.h"

namespace intraday {

/// A band of the intraday chart: the price, an indicator below it, or lines over the price pane.
class TDailySubGraphic : public controls::TChartPane {
public:
    enum class EType { Price = 1, Lower = 2, Tendency = 3, Averages = 4 };

    QString Caption;  // decides what the pane is
    QString Title;    // at the top of its scale; empty: none
    EType Type = EType::Lower;
    int ZBIndex = 0;  // number of the indicator in the settings
    bool Visible = true;
    std::optional<double> RefPrice;  // the scale is symmetric around it
    bool CountsZero = false;         // of a spread 0 is a price, of any other code a missing one
    TPaneLines Lines;

    /// The same pane of the compared code, laid over this one.
    std::unique_ptr<TDailySubGraphic> Overlay;

    /// Lies over the price pane and has no room of its own.
    bool IsLaidOver() const { return Type == EType::Tendency || Type == EType::Averages; }
    /// Type, indicator and visibility go by the caption.
    void ClassifyByCaption();
    /// Of the compared code's price and name.
    static constexpr QColor ComparedColor{0, 220, 230};
    /// The same pane with empty lines, for another code.
    std::unique_ptr<TDailySubGraphic> CloneEmpty() const;
    TDailySeries* Find(const QString& name) const;
    /// Fits both scales to the visible lines in these slots; without any value they stay as they are.
    void CalcRange(int first, int last);
    /// How many slots hold data.
    int ValueCount() const;

private:
    void Fit(controls::TValueAxis& axis, controls::TValueRange range, std::optional<double> reference) const;
};

}  // namespace intraday
