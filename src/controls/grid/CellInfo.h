#pragma once

#include <QColor>
#include <QString>

namespace controls {

enum class TCellKind : quint8 {
    Data,
    Fixed,   ///< title row and fixed columns
    Marked,  ///< data whose text holds a part between two characters 1, drawn in the second colour
};

enum class TCellAlignment : quint8 { Left, Centre, Right };

/// What a grid tells about one cell just before the cell is painted or measured.
struct TCellInfo {
    int Col = 0;
    int Row = 0;
    TCellKind Kind = TCellKind::Data;
    TCellAlignment Alignment = TCellAlignment::Left;
    QString Text;
    QString SubText;  ///< small second line of a fixed cell
    QColor BackColor;
    QColor TextColor;
    QColor SecondColor;
    int FlashCount = 0;             ///< ticks that the cell still flashes; above 0 its text is bold
    bool ReportTruncation = false;  ///< a text that does not fit makes the grid measure its columns again
    bool StopPaint = false;         ///< set by the grid: nothing more is filled and the pass ends at once
};

}  // namespace controls
