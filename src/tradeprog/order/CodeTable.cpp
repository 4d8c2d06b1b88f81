#include "tradeprog/order/CodeTable.h"

#include <QRegularExpression>

#include <algorithm>

#include "trading/OrderTexts.h"

namespace tradeprog {

TCodeTable::TCodeTable(const QString& answer) : arrivedAt_(foundation::BeijingNow()) {
    static const QRegularExpression rowEnd(QStringLiteral("[|\\s]+"));
    const QStringList rows = answer.section(u'|', 2).split(rowEnd, Qt::SkipEmptyParts);
    for (const QString& row : rows) {
        const QStringList fields = row.split(u';');
        TClientCode code;
        code.Code = fields.value(1);
        if (code.Code.isEmpty()) continue;
        code.Name = fields.value(2).isEmpty() ? code.Code : fields[2];
        code.Limits = {trading::ReadPrice(fields.value(3)), trading::ReadPrice(fields.value(4)),
                       fields.value(3), fields.value(4)};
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

TPriceLimits TCodeTable::GetLimits(const TClientCode& code, const TClientQuotes& quotes) const {
    using Q = TClientQuote;
    const Q* quote = quotes.Find(code.Code);
    if (quote == nullptr || quote->ArrivedAt() < arrivedAt_) return code.Limits;
    const double up = quote->Number(Q::LimitUp), down = quote->Number(Q::LimitDown);
    if (!(up > 0) && !(down > 0)) return code.Limits;
    return {up, down, quote->Price(Q::LimitUp), quote->Price(Q::LimitDown)};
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
