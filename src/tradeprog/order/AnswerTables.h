#pragma once

#include <QList>
#include <QStringList>

#include <utility>
#include <vector>

/// Reads the tables in the server's answers, for the lists.
namespace tradeprog {

/// A table whose rows all have as many cells as there are titles, with "-" where the server sent nothing.
struct TClientTable {
    QStringList Titles;
    std::vector<QStringList> Rows;
    bool IsNothing = false;  // the server found no rows, and sent only a success message

    bool IsTable() const { return !Titles.isEmpty() || IsNothing; }
};
TClientTable ReadClientTable(const QString& answer);

/// The rows arranged under a list's own titles, with "-" in columns that the server doesn't send. A column
/// that the server names differently is recognised by its neighbours.
std::vector<QStringList> RowsUnder(const QStringList& titles, const TClientTable& table);

/// Names and values of the funds; a name without a value is left out.
QList<std::pair<QString, QString>> ReadFunds(const QString& answer);

/// Removes the positions that have "0" in all of these columns.
void DropEmptyPositions(TClientTable& table, const QStringList& columns);

}  // namespace tradeprog
