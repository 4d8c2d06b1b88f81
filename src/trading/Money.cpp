#include "trading/Money.h"

#include <QRegularExpression>

namespace trading {

std::optional<TFen> ReadFen(const QString& yuan) {
    static const QRegularExpression form(
        QRegularExpression::anchoredPattern(QStringLiteral("([+-]?)([0-9]*)(?:\\.([0-9]*))?")));
    const QRegularExpressionMatch match = form.match(yuan.trimmed());
    const QString whole = match.captured(2), decimals = match.captured(3);
    if (!match.hasMatch() || (whole.isEmpty() && decimals.isEmpty())) return std::nullopt;
    bool fits = false;
    const qint64 value = (match.captured(1) + whole +
                          decimals.first(std::min<qsizetype>(decimals.size(), 2)).leftJustified(2, u'0'))
                             .toLongLong(&fits);
    if (!fits) return std::nullopt;
    const QString rest = decimals.mid(2);
    return TFen{value, rest.count(u'0') == rest.size()};
}

QString MoneyToCapitalText(qint64 fen) {
    const QString digits = QStringLiteral("零壹贰叁肆伍陆柒捌玖");
    const QString units = QStringLiteral("分角元拾佰仟万拾佰仟亿拾佰仟万");
    QString number = QString::number(fen), text;
    const bool isNegative = number.startsWith(u'-');
    if (isNegative) number.remove(0, 1);
    for (qsizetype i = 0; i < number.size(); ++i) {
        text += digits[number[i].digitValue()];
        if (const qsizetype place = number.size() - 1 - i; place < units.size()) text += units[place];
    }
    // Removes the units of zeros, but keeps 亿, 万 and 元, which end a group of digits.
    for (const auto& [before, after] : {std::pair(u"零仟", u"零"),
                                        {u"零佰", u"零"},
                                        {u"零拾", u"零"},
                                        {u"零角", u"零"},
                                        {u"零分", u"整"},
                                        {u"零零", u"零"},
                                        {u"零零", u"零"},
                                        {u"零亿", u"亿"},
                                        {u"零万", u"万"},
                                        {u"零元", u"元"},
                                        {u"亿万", u"亿零"},
                                        {u"零整", u"整"}})
        text.replace(QString::fromUtf16(before), QString::fromUtf16(after));
    if (fen == 0) return QStringLiteral("零元整");
    return isNegative ? u'负' + text : text;
}

}  // namespace trading
