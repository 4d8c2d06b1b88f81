#pragma once

#include <QColor>
#include <QString>

namespace controls {

enum class TCellKind : quint8 {
    Data,
    Fixed,   ///< title row and fixed columns
    Marked,  ///< data; a part of the text between two characters 1 has the second colour
};

enum class TCellAlignment : quint8 { Left, Centre, Right };

/// What a grid says about a cell just before that is painted or measured.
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
    bool StopPaint = false;         ///< set by the grid to end the pass at once, without another cell
};

}  // namespace controls
