#pragma once

#include <QString>

#include <optional>
#include <vector>

namespace formula {

/// How an output line looks, as formulas say it.
struct TLineLook {
    int Color = -1;  // red in the low byte; -1: the chart chooses one
    int Type = 1;    // ELineType
    int Width = 1;

    bool operator==(const TLineLook&) const = default;
};

/// The colours that lines without one get, one after the other; red in the low byte.
int AutomaticColor(size_t line);

/// Where a formula says how one of its lines looks.
struct TLookPlaces {
    struct TPlace {
        qsizetype From;   // with the comma in front
        qsizetype Begin;  // of the word
        qsizetype End;
    };

    QString Line;
    qsizetype End = 0;  // where further attributes go
    std::vector<TPlace> Types;
    std::optional<TPlace> SecondScale, Width, Color;
    bool IsCall = false;  // drawline or drawkline: the places are arguments
};

struct TLookChange {
    QString Line;
    TLineLook Before, After;
};
/// The formula with other looks of its lines. Only what differs is written, at its place; every other
/// character stays.
QString ChangeLooks(const QString& formula, const std::vector<TLookPlaces>& places,
                    const std::vector<TLookChange>& changes);

}  // namespace formula
