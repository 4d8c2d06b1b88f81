#pragma once

#include "controls/grid/GridCell.h"

#include <QColor>
#include <QHash>

#include <array>
#include <deque>
#include <vector>

namespace controls {

/// Which cells of a grid flash, and for how many more ticks.
class TCellFlashes {
public:
    bool IsEmpty() const { return queue_.empty(); }
    /// 0 for a cell that does not flash.
    int Count(const TGridCell& cell) const { return counts_.value(Key(cell)); }
    /// A cell that flashes already goes on for longer, up to 255 ticks.
    void Add(const TGridCell& cell, int ticks);
    /// One tick passed; answers the cells that look different now. Short flashes (of one tick) end one by
    /// one, and at most 5 stay however many began, so that a burst of changes is never repainted for long.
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

/// For each state the colours on the way from its own colour (entry 0) to the flash colour (the last entry).
TFadeColorTables BuildFadeColorTables(const QColor& flashColor, const TNewPriceColors& stateColors,
                                      int steps);

}  // namespace controls
