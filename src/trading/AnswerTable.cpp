#include "trading/AnswerTable.h"

namespace trading {

TAnswerTable ParseAnswerTable(const QString& answer) {
    TAnswerTable table;
    QString text = answer;
    const QStringList parts = text.replace(u' ', u'_').split(u'|', Qt::SkipEmptyParts);
    if (parts.isEmpty()) return table;
    table.Status = parts[0];
    if (parts.size() > 1) table.Titles = parts[1].split(u';');
    while (!table.Titles.isEmpty() && table.Titles.last().isEmpty())
        table.Titles.removeLast();
    for (qsizetype i = 2; i < parts.size(); ++i)
        table.Rows.push_back(parts[i].split(u';'));
    return table;
}

}  // namespace trading
