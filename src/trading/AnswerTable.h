#pragma once

#include <QStringList>

#include <vector>

namespace trading {

/// A query's answer: "status|title;title|cell;cell|cell;cell".
struct TAnswerTable {
    QString Status;
    QStringList Titles;  // empty when the answer has none
    std::vector<QStringList> Rows;
};

/// Splits an answer at its bars and semicolons. Empty parts between bars are skipped, but empty cells are
/// kept. A single title is a sentence, as in "没有权限|请联系客服|", or the number of rows.
TAnswerTable ParseAnswerTable(const QString& answer);

/// Whether the answer to a query is a list, which may be empty, or says that there are no records. Any other
/// text, such as 系统忙 or 没有权限, says nothing about the records.
bool IsList(const QString& answer);

}  // namespace trading
