#pragma once

#include <QStringList>

#include <vector>

namespace trading {

/// A query's answer: "status|title;title|cell;cell|cell;cell".
struct TAnswerTable {
    QString Status;
    QStringList Titles;  // empty when the answer ended before them
    std::vector<QStringList> Rows;
};

/// Blanks become "_", empty parts are passed over; titles and cells keep their places.
TAnswerTable ParseAnswerTable(const QString& answer);

}  // namespace trading
