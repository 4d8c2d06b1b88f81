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

/// Splits an answer at its bars and semicolons. Blanks become "_". Empty parts between bars are skipped, but
/// empty cells are kept.
TAnswerTable ParseAnswerTable(const QString& answer);

}  // namespace trading
