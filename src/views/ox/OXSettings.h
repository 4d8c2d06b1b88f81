#pragma once

#include <QColor>
#include <QDomElement>

#include <optional>

#include "datacenter/DataCenter.h"
#include "views/ox/PointFeed.h"

namespace views {

/// How the point-and-figure chart looks, with the names that settings files have.
struct TOXLook {
    QColor BackColor{Qt::black}, GridColor{Qt::red}, upColor{Qt::red}, downColor{Qt::green},
        TitleColor{Qt::yellow}, ValueColor{Qt::white}, MouseColor{192, 192, 192};
    int GridTag = 2;  // 0 no lines, 1 all, 2 dotted ones at the labels
    bool UpIsO = true;
    bool NewStyle = false;  // gradient ground

    /// Attributes that are missing change nothing.
    void Read(const QDomElement& node);
    void Write(QDomElement node) const;
};

/// How prices become boxes, and which of them are shown.
struct TOXScale {
    static constexpr int MostColumns = 5000, MostReversal = 1000;

    int Point = 2;         // boxes against the column that begin another one
    double PriceCell = 0;  // in prices; 0: found from the first data of a code
    int VisCount = 80;
    std::optional<std::pair<double, double>> Range;  // lowest and highest price, when the user has set them

    bool operator==(const TOXScale&) const = default;
    /// Values that can't be drawn are left out.
    void Read(const QDomElement& node);
    void Write(QDomElement node) const;
    static std::optional<std::pair<double, double>> MakeRange(std::optional<double> lowest,
                                                              std::optional<double> highest);
};

/// ox.xml of the default style keeps a scale for each kind of code and source. Size of the boxes and zoom
/// count for the code that they were chosen for, reversal and range for all of the kind. A kind without
/// settings keeps the reversal of `before`.
TOXScale LoadScale(const datacenter::TCodeHandler& codes, const datacenter::TQuoteCode& code,
                   EOXSource source, const TOXScale& before = {});
void SaveScale(const datacenter::TCodeHandler& codes, const datacenter::TQuoteCode& code, EOXSource source,
               TOXScale scale, bool withRange);

}  // namespace views
