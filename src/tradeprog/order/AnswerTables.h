#pragma once

#include <QList>
#include <QStringList>

#include <utility>
#include <vector>

/// Tables in answers, as the lists show them.
namespace tradeprog {

/// Each row as long as the titles, "-" where the server sent nothing.
struct TClientTable {
    QStringList Titles;
    std::vector<QStringList> Rows;
    bool IsNothing = false;  // the server has found none, and says no more than that it went well

    bool IsTable() const { return !Titles.isEmpty() || IsNothing; }
};
TClientTable ReadClientTable(const QString& answer);

/// The rows as a list with titles of its own shows them, "-" for what the server doesn't send. A title that
/// it words otherwise is known by its neighbours.
std::vector<QStringList> RowsUnder(const QStringList& titles, const TClientTable& table);

/// Names and values of the funds; a name without a value is left out.
QList<std::pair<QString, QString>> ReadFunds(const QString& answer);

/// Rows in which every one of these columns is "0" say nothing.
void DropEmptyPositions(TClientTable& table, const QStringList& columns);

}  // namespace tradeprog
