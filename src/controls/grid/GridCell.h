#pragma once

namespace controls {

struct TGridCell {
    int Col = 0;
    int Row = 0;

    bool operator==(const TGridCell&) const = default;
};

}  // namespace controls
