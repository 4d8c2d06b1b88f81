#pragma once

#include <QHash>
#include <QString>

#include <functional>

namespace datacenter {

constexpr quint16 NoMarket = 0xFFFF;
constexpr int ArbitrageMarket = 88;  // codes of the user's spreads

/// Identifies one instrument: market number, and `NumericCode` from the code table, such as 0101 or cu03.
struct TQuoteCode {
    quint16 Market = NoMarket;
    QString Code;

    bool IsEmpty() const { return Market == NoMarket || Code.isEmpty(); }
    friend bool operator==(const TQuoteCode&, const TQuoteCode&) = default;
};

inline size_t qHash(const TQuoteCode& code, size_t seed = 0) {
    return ::qHash(code.Code, seed ^ code.Market);
}

/// Kind of data in a history request or cache entry.
enum class EPeriodKind : quint8 {
    Ticks = 0,
    Minutes = 1,
    MinuteBars = 2,      // multiplier in minutes
    FiveMinuteBars = 3,  // multiplier in units of five minutes
    Day = 4,
    Week = 5,
    Month = 6,  // multiplier 3: quarter
    Year = 7,
    News = 10,
    Nothing = 11,
};

struct TDataID {
    TQuoteCode Code;
    EPeriodKind Kind = EPeriodKind::Nothing;
    qint32 Multiplier = 1;

    friend bool operator==(const TDataID&, const TDataID&) = default;
};

/// Market as four upper-case hex digits, followed by the code.
QString QuoteCodeToKey(const TQuoteCode& code);

/// "82|0101", as in settings files; empty without a code.
QString MakeCodeKey(const TQuoteCode& code, QChar separator = u'|');
/// Converts the text of `MakeCodeKey` back; any other text gives an empty code.
TQuoteCode ParseCodeKey(const QString& key, QChar separator = u'|');

}  // namespace datacenter

template <>
struct std::hash<datacenter::TQuoteCode> {
    size_t operator()(const datacenter::TQuoteCode& code) const noexcept { return qHash(code); }
};
