#pragma once

#include "controls/grid/GridCell.h"

#include <QColor>
#include <QHash>

#include <array>
#include <deque>
#include <vector>

namespace controls {

/// Knows which cells of a grid flash, and for how many more ticks.
class TCellFlashes {
public:
    bool IsEmpty() const { return queue_.empty(); }
    /// How many ticks the cell still flashes; 0 if it doesn't.
    int Count(const TGridCell& cell) const { return counts_.value(Key(cell)); }
    /// Lets a cell flash, or go on for longer if it already does, up to 255 ticks.
    void Add(const TGridCell& cell, int ticks);
    /// Called once per tick; returns the cells that have to be repainted. Short flashes (of one tick) end one
    /// by one, and at most 5 are kept, so that a burst of changes doesn't cause repaints for long.
    std::vector<TGridCell> Tick(bool shortFlashes);
    void Clear();

private:
    static quint64 Key(const TGridCell& cell) { return quint64(quint32(cell.Row)) << 32 | quint32(cell.Col); }

    QHash<quint64, int> counts_;
    std::deque<TGridCell> queue_;  // oldest first
};

/// Four colours by the up/down flag of a value: none, up, down, unchanged.
using TNewPriceColors = std::array<QColor, 4>;
using TFadeColorTables = std::array<std::vector<QColor>, 4>;

/// Returns for each state the colours between its own (entry 0) and the flash colour (the last entry).
TFadeColorTables BuildFadeColorTables(const QColor& flashColor, const TNewPriceColors& stateColors,
                                      int steps);

}  // namespace controls
