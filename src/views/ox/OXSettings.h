#pragma once

#include <QColor>
#include <QDomElement>

#include <optional>

#include "datacenter/DataCenter.h"
#include "views/ox/PointFeed.h"

namespace views {

/// Colours and style of the point-and-figure chart, with the names that they have in settings files.
struct TOXLook {
    QColor BackColor{Qt::black}, GridColor{Qt::red}, upColor{Qt::red}, downColor{Qt::green},
        TitleColor{Qt::yellow}, ValueColor{Qt::white}, MouseColor{192, 192, 192};
    int GridTag = 2;  // grid: 0 none, 1 all lines, 2 dotted lines at the labels
    bool UpIsO = true;
    bool NewStyle = false;  // with a gradient as background

    /// Attributes that are missing change nothing.
    void Read(const QDomElement& node);
    void Write(QDomElement node) const;
};

/// How prices are turned into boxes, and which part of the chart is shown.
struct TOXScale {
    static constexpr int MostColumns = 5000, MostReversal = 1000;

    int Point = 2;         // boxes in the other direction that begin a new column
    double PriceCell = 0;  // size of a box, as a price; 0: chosen for the first data of a code
    int VisCount = 80;
    std::optional<std::pair<double, double>> Range;  // lowest and highest price, when the user has set them

    bool operator==(const TOXScale&) const = default;
    /// Ignores values that can't be drawn.
    void Read(const QDomElement& node);
    void Write(QDomElement node) const;
    static std::optional<std::pair<double, double>> MakeRange(std::optional<double> lowest,
                                                              std::optional<double> highest);
};

/// Read and write the scale in ox.xml of the default style, which has one for each kind of code and source.
/// Box size and zoom apply only to the code for which they were chosen, reversal and range to all codes of
/// the kind. Without a saved scale, the reversal of `before` is kept.
TOXScale LoadScale(const datacenter::TCodeHandler& codes, const datacenter::TQuoteCode& code,
                   EOXSource source, const TOXScale& before = {});
void SaveScale(const datacenter::TCodeHandler& codes, const datacenter::TQuoteCode& code, EOXSource source,
               TOXScale scale, bool withRange);

}  // namespace views
