#pragma once

#include <QString>

#include <optional>
#include <vector>

namespace formula {

/// The look of an output line, as set in its formula.
struct TLineLook {
    int Color = -1;  // red in the low byte; -1: the chart chooses one
    int Type = 1;    // ELineType
    int Width = 1;

    bool operator==(const TLineLook&) const = default;
};

/// The colour for a line without one, by its number; red in the low byte.
int AutomaticColor(size_t line);

/// The positions in a formula that set the look of one line.
struct TLookPlaces {
    struct TPlace {
        qsizetype From;   // including the comma before it
        qsizetype Begin;  // start of the word
        qsizetype End;
    };

    QString Line;
    qsizetype End = 0;  // position for further attributes
    std::vector<TPlace> Types;
    std::optional<TPlace> SecondScale, Width, Color;
    bool IsCall = false;  // a call of drawline or drawkline, with its arguments
};

struct TLookChange {
    QString Line;
    TLineLook Before, After;
};
/// Returns the formula with changed looks of its lines. Only the attributes that differ are replaced.
QString ChangeLooks(const QString& formula, const std::vector<TLookPlaces>& places,
                    const std::vector<TLookChange>& changes);

}  // namespace formula
