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

/// What is kept for each kind of code and source.
struct TOXScale {
    static constexpr int MostColumns = 5000, MostReversal = 1000;

    int Point = 2;         // boxes against the column that begin another one
    double PriceCell = 0;  // in prices; 0: found from the first data
    int VisCount = 80;
    std::optional<std::pair<double, double>> Range;  // lowest and highest price, when the user has set them

    bool operator==(const TOXScale&) const = default;
};

/// ox.xml of the default style. Values that can't be drawn are left out.
TOXScale LoadScale(const datacenter::TCodeHandler& codes, const datacenter::TQuoteCode& code,
                   EOXSource source);
void SaveScale(const datacenter::TCodeHandler& codes, const datacenter::TQuoteCode& code, EOXSource source,
               const TOXScale& scale);

}  // namespace views
