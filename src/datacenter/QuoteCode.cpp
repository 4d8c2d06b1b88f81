#include "datacenter/QuoteCode.h"

namespace datacenter {

QString QuoteCodeToKey(const TQuoteCode& code) {
    return QStringLiteral("%1").arg(code.Market, 4, 16, QLatin1Char('0')).toUpper() + code.Code;
}

QString MakeCodeKey(const TQuoteCode& code, QChar separator) {
    return code.IsEmpty() ? QString() : QString::number(code.Market) + separator + code.Code;
}

TQuoteCode ParseCodeKey(const QString& key, QChar separator) {
    const qsizetype at = key.indexOf(separator);
    if (at <= 0) return {};
    bool ok = false;
    const quint16 market = QStringView(key).first(at).toUShort(&ok);
    return ok ? TQuoteCode{market, key.mid(at + 1)} : TQuoteCode{};
}

}  // namespace datacenter
