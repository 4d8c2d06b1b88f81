#include "trading/AnswerTable.h"

#include <QRegularExpression>

#include "trading/LineRequest.h"

namespace trading {

TAnswerTable ParseAnswerTable(const QString& answer) {
    TAnswerTable table;
    const QStringList parts = answer.split(u'|', Qt::SkipEmptyParts);
    if (parts.isEmpty()) return table;
    table.Status = parts[0];
    if (parts.size() > 1) table.Titles = parts[1].split(u';');
    while (!table.Titles.isEmpty() && table.Titles.last().isEmpty())
        table.Titles.removeLast();
    const bool hasTitles = table.Titles.size() != 1;
    if (!hasTitles) table.Titles.clear();
    for (qsizetype i = 2; i < parts.size(); ++i)
        if (hasTitles || parts[i].contains(u';')) table.Rows.push_back(parts[i].split(u';'));
    // Cells may have a fixed size. With its blanks, a number or a code would be another one.
    for (QStringList& cells : table.Rows)
        for (QString& cell : cells)
            cell = cell.trimmed();
    return table;
}

bool IsList(const QString& answer) {
    static const QRegularExpression none(
        QStringLiteral("^(?!.*(权|忙|稍|无法|无效|收到|返回|连接))"
                       "(.*(没有|无|未查到|未找到).*(记录|数据|信息|结果|成交|持仓|委托|流水|申请|单)|"
                       ".*成功|.*为空|暂?无)[。！!.]*$"));
    return !NamesFault(answer) &&
           (answer.section(u'|', 1).contains(u';') || answer.section(u'|', 1, 1) == u'0' ||
            none.match(answer.section(u'|', 0, 0).trimmed()).hasMatch());
}

}  // namespace trading
