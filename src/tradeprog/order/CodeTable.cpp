#include "tradeprog/order/CodeTable.h"

#include <QRegularExpression>

#include <algorithm>

namespace tradeprog {

TCodeTable::TCodeTable(const QString& answer) {
    static const QRegularExpression rowEnd(QStringLiteral("[|\\s]+"));
    const QStringList rows = answer.section(u'|', 2).split(rowEnd, Qt::SkipEmptyParts);
    for (const QString& row : rows) {
        const QStringList fields = row.split(u';');
        TClientCode code;
        code.Code = fields.value(1);
        if (code.Code.isEmpty()) continue;
        code.Name = fields.value(2).isEmpty() ? code.Code : fields[2];
        code.LimitUpText = fields.value(3);
        code.LimitDownText = fields.value(4);
        code.LimitUp = code.LimitUpText.toDouble();
        code.LimitDown = code.LimitDownText.toDouble();
        bool isNumber = false;
        const int group = fields.value(5).toInt(&isNumber);
        code.Group = isNumber ? group : -1;
        code.GroupName = fields.value(6);
        codes_.push_back(code);
    }
}

const TClientCode* TCodeTable::Find(const QString& code) const {
    const auto at = std::find_if(codes_.begin(), codes_.end(), [&](const TClientCode& one) {
        return one.Code.compare(code, Qt::CaseInsensitive) == 0;
    });
    return at == codes_.end() ? nullptr : &*at;
}

QStringList TCodeTable::Listed() const {
    const QStringList first{QStringLiteral("RB"), QStringLiteral("LW"), QStringLiteral("GX")};
    const auto rank = [&first](const QString& code) {
        const auto at = std::find_if(first.begin(), first.end(),
                                     [&](const QString& part) { return code.contains(part); });
        return at - first.begin();
    };
    QStringList codes;
    for (const TClientCode& code : codes_)
        codes.append(code.Code);
    std::stable_sort(codes.begin(), codes.end(),
                     [&rank](const QString& a, const QString& b) { return rank(a) < rank(b); });
    return codes;
}

}  // namespace tradeprog
