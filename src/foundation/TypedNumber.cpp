#include "foundation/TypedNumber.h"

#include <QRegularExpression>

namespace foundation {

QString PlainSigns(QString text) {
    constexpr char16_t FirstFullWidth = 0xFF01, LastFullWidth = 0xFF5E, Distance = 0xFEE0;
    for (QChar& sign : text) {
        const char16_t code = sign.unicode();
        if (code >= FirstFullWidth && code <= LastFullWidth)
            sign = QChar(code - Distance);
        else if (code == u'。' || code == u'｡')
            sign = u'.';
        else if (code == u'　')
            sign = u' ';
        else if (code == u'−')
            sign = u'-';
        else if (code == u'￥')
            sign = u'¥';
    }
    return text;
}

QString PlainNumber(const QString& text) {
    // Units that change the value, such as 万 and %, are not accepted.
    static const QRegularExpression form(QRegularExpression::anchoredPattern(
        QStringLiteral("¥?\\s*([+-]?)(\\d{1,3}(?:,\\d{3})+|\\d*)(\\.\\d*)?"
                       "\\s*(?:元|手|批|张|点|吨|公斤|斤)?(?:/\\s*(?:手|批|吨|公斤|斤))?")));
    const QRegularExpressionMatch match = form.match(PlainSigns(text).trimmed());
    const QString whole = match.captured(2).remove(u','), decimals = match.captured(3);
    if (whole.isEmpty() && decimals.size() < 2) return {};
    return (match.captured(1) == u'-' ? QStringLiteral("-") : QString()) + whole + decimals;
}

}  // namespace foundation
