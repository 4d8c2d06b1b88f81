#include "controls/grid/CellFlashes.h"

#include <algorithm>

namespace controls {

namespace {

constexpr int MaxTicks = 255;
constexpr size_t ShortFlashesKept = 5;

int Blend(int from, int to, int step, int steps) {
    return from + (to - from) * step / std::max(1, steps);
}

}  // namespace

void TCellFlashes::Add(const TGridCell& cell, int ticks) {
    int& count = counts_[Key(cell)];
    if (count == 0) queue_.push_back(cell);
    count = std::min(count + ticks, MaxTicks);
}

std::vector<TGridCell> TCellFlashes::Tick(bool shortFlashes) {
    std::vector<TGridCell> changed;
    const auto age = [this](const TGridCell& cell) {
        const auto count = counts_.find(Key(cell));
        if (--*count > 0) return false;
        counts_.erase(count);
        return true;
    };
    if (!shortFlashes) {
        changed.assign(queue_.begin(), queue_.end());
        std::erase_if(queue_, age);
        return changed;
    }
    for (bool first = true; !queue_.empty() && (first || queue_.size() > ShortFlashesKept); first = false) {
        if (!age(queue_.front())) continue;
        changed.push_back(queue_.front());
        queue_.pop_front();
    }
    return changed;
}

void TCellFlashes::Clear() {
    counts_.clear();
    queue_.clear();
}

TFadeColorTables BuildFadeColorTables(const QColor& flashColor, const TNewPriceColors& stateColors,
                                      int steps) {
    TFadeColorTables tables;
    for (size_t i = 0; i < tables.size(); ++i) {
        const QColor& own = stateColors[i];
        for (int step = 0; step < steps; ++step) {
            tables[i].emplace_back(Blend(own.red(), flashColor.red(), step, steps - 1),
                                   Blend(own.green(), flashColor.green(), step, steps - 1),
                                   Blend(own.blue(), flashColor.blue(), step, steps - 1));
        }
    }
    return tables;
}

}  // namespace controls
