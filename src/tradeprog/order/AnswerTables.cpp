#include "tradeprog/order/AnswerTables.h"

#include <algorithm>

#include "foundation/Texts.h"
#include "trading/AnswerTable.h"
#include "trading/LineRequest.h"

namespace tradeprog {
namespace {

const QString NoCell = QStringLiteral("-");

}  // namespace

TClientTable ReadClientTable(const QString& answer) {
    const trading::TAnswerTable table = trading::ParseAnswerTable(answer);
    TClientTable result{table.Titles, {}};
    if (table.Titles.isEmpty()) {  // rows can't be interpreted without titles
        result.IsNothing = table.Rows.empty() && trading::SaysSuccess(table.Status);
        return result;
    }
    for (QStringList row : table.Rows) {
        while (!row.isEmpty() && row.last().isEmpty())
            row.removeLast();
        if (row.isEmpty()) continue;
        while (row.size() < table.Titles.size())
            row.append(NoCell);
        result.Rows.push_back(row.first(table.Titles.size()));
    }
    return result;
}

std::vector<QStringList> RowsUnder(const QStringList& titles, const TClientTable& table) {
    QList<qsizetype> places;
    qsizetype next = 0;
    for (qsizetype at = 0; at < titles.size(); ++at) {
        qsizetype place = table.Titles.indexOf(titles[at], next);  // deal summaries repeat some titles
        if (place < 0) place = table.Titles.indexOf(titles[at]);
        const QString behind = titles.value(at + 1);
        const bool fits = table.Titles.value(next + 1) == behind || !table.Titles.contains(behind);
        if (place < 0 && fits && !titles.contains(table.Titles.value(next))) place = next;
        if (places.contains(place)) place = -1;
        places.append(place);
        if (place >= 0) next = place + 1;
    }
    std::vector<QStringList> rows;
    for (const QStringList& cells : table.Rows) {
        QStringList& row = rows.emplace_back();
        for (const qsizetype place : std::as_const(places))
            row.append(cells.value(place, NoCell));
    }
    return rows;
}

QList<std::pair<QString, QString>> ReadFunds(const QString& answer) {
    const QStringList names = answer.section(u'|', 1, 1).split(u';'),
                      values = answer.section(u'|', 2, 2).split(u';');
    QList<std::pair<QString, QString>> funds;
    for (qsizetype at = 0; at < std::min(names.size(), values.size()); ++at)
        if (!names[at].trimmed().isEmpty() && !values[at].trimmed().isEmpty())
            funds.append({names[at].trimmed(), values[at].trimmed()});
    return funds;
}

void DropEmptyPositions(TClientTable& table, const QStringList& columns) {
    QList<qsizetype> places;
    for (const QString& column : columns)
        places.append(table.Titles.indexOf(column));
    if (places.contains(-1)) return;
    std::erase_if(table.Rows, [&places](const QStringList& row) {
        return std::ranges::all_of(
            places, [&row](qsizetype place) { return foundation::ReadNumber(row.value(place)) == 0; });
    });
}

}  // namespace tradeprog
