#pragma once

#include <QByteArray>
#include <QObject>
#include <QString>

#include <algorithm>
#include <array>
#include <limits>
#include <optional>
#include <span>
#include <vector>

#include "datacenter/QuoteCode.h"

/// The records in files and network messages. In memory they are plain structs; `Read` and `Write` convert
/// them to a packed little-endian form of `WireSize` bytes. Prices are scaled integers, times are seconds
/// since 1900.
namespace datacenter {

struct TQuoteLevel {
    qint32 Price = 0;
    quint32 Volume = 0;
};

/// Amounts too large for 32 bits are stored as a negative number, in units of ten thousand.
constexpr qint64 ReadAmount(qint32 stored) {
    return stored < 0 ? -qint64(stored) * 10000 : stored;
}
constexpr qint32 StoreAmount(qint64 amount) {
    constexpr qint64 most = std::numeric_limits<qint32>::max();
    if (amount <= most) return static_cast<qint32>(std::max<qint64>(amount, 0));
    return static_cast<qint32>(-std::min(amount / 10000, most));
}

/// The present quote of one code.
struct TQuoteRecord {
    static constexpr int WireSize = 239;

    quint32 Time = 0;  // market time; 0: no quote yet
    quint16 LocalIndex = 0;
    quint8 State = 0;  // 0 not open yet, 1 trading, 2 break, 3 closed
    qint32 Open = 0, High = 0, Low = 0, PrevClose = 0, Last = 0;
    quint32 Volume = 0;
    qint32 Amount = 0;  // see ReadAmount
    quint32 OpenInterest = 0;
    qint32 Average = 0, PrevSettlement = 0;
    std::array<TQuoteLevel, 10> Bid, Ask;  // [0] is level 1
    quint32 OuterVolume = 0;               // trades at the ask
    quint32 InnerVolume = 0;               // trades at the bid
    quint16 LastVolume = 0;                // of the last trade
    qint16 OpenInterestChange = 0;
    quint32 PrevOpenInterest = 0;
    qint32 LimitUp = 0, LimitDown = 0;
    quint32 TurnoverBase1 = 0, TurnoverBase2 = 0;  // fields 63 and 64

    static TQuoteRecord Read(const char* bytes);
    void Write(char* bytes) const;
};

/// One trade, or the header record of the day, which has volume 0.
struct TTickRecord {
    static constexpr int WireSize = 30;

    quint32 Time = 0;
    quint32 Volume = 0;  // cumulative
    qint32 OpenInterest = 0;
    qint32 Last = 0;
    qint16 AverageOffset = 0;  // average - last
    qint16 BidOffset = 0;      // last - bid 1
    qint16 AskOffset = 0;      // ask 1 - last
    quint32 BidVolume = 0;
    quint32 AskVolume = 0;

    static TTickRecord Read(const char* bytes);
    void Write(char* bytes) const;
};

/// One minute of the intraday chart.
struct TMinuteRecord {
    static constexpr int WireSize = 26;
    /// `Last` if there is no price: in a placeholder, and in a header whose reference price is unknown. On
    /// the wire it is -1, which can't be used here because a spread may cost -1.
    static constexpr qint32 NoPrice = std::numeric_limits<qint32>::min();

    quint32 Time = 0;    // start of the minute; 0 in the header record
    quint32 Volume = 0;  // cumulative
    quint32 OpenInterest = 0;
    qint32 Last = 0;  // in the header: the reference price
    qint16 AverageOffset = 0;
    qint16 BidOffset = 0;
    qint16 AskOffset = 0;
    qint32 SignedVolume = 0;  // volume nearer the ask minus volume nearer the bid

    static TMinuteRecord Read(const char* bytes);
    void Write(char* bytes) const;
};

struct TKLineBar {
    static constexpr int WireSize = 40;

    quint32 Time = 0;  // start of the bar; for day bars, of the day
    qint32 Open = 0, High = 0, Low = 0, Close = 0;
    quint32 OpenInterest = 0;
    quint32 Volume = 0;
    qint32 Amount = 0;  // see ReadAmount
    qint32 Average = 0;
    qint32 Settlement = 0;  // day bars only, otherwise 0

    static TKLineBar Read(const char* bytes);
    void Write(char* bytes) const;
};

/// Trading days and sessions of a market or sub-market.
struct TProductTradeTime {
    static constexpr int WireSize = 60;
    struct TSession {
        quint16 Start = 0, Stop = 0;  // minutes of the day; if equal, there is no session

        friend bool operator==(const TSession&, const TSession&) = default;
    };

    bool WeekendTrade = false;
    std::array<qint32, 7> TradeDays{};  // Monday to Sunday; not set if the first entry <= 0
    bool TradeJoint = false;
    qint8 Timezone = 8;  // hours east of UTC
    quint16 CloseTime = 0, ClearTime = 0;
    bool IsClearTime = false;
    qint32 AcceptDot = 0;  // volume decimals
    std::array<TSession, 5> Sessions{};

    static TProductTradeTime Read(const char* bytes);
    void Write(char* bytes) const;
    friend bool operator==(const TProductTradeTime&, const TProductTradeTime&) = default;
};

struct TNewsItem {
    static constexpr int WireSize = 280;

    quint32 Time = 0;
    QString Title;
    QString Key;

    static TNewsItem Read(const char* bytes);
    void Write(char* bytes) const;
};

/// One entry of a code-table file.
struct TCodeFileRecord {
    static constexpr int WireSize = 104;

    quint16 LocalIndex = 0;
    quint16 Market = 0;
    quint8 Kind = 0;  // sub-market number
    QString Name;
    QString TradingCode;
    QString NumericCode;
    quint8 Decimals = 0;
    bool InUse = false;

    static TCodeFileRecord Read(const char* bytes);
    void Write(char* bytes) const;
    friend bool operator==(const TCodeFileRecord&, const TCodeFileRecord&) = default;
};

/// Used for the codes of the user's spreads.
using TAddCodeV3 = TCodeFileRecord;

/// Which history is requested. Mode 0: the day of `From`. Mode 2: the last `Count` records, or a range of
/// positions.
struct THisRequest {
    static constexpr int WireSize = 9;

    quint8 Mode = 0;
    qint32 From = -1;
    qint32 Count = -1;

    static THisRequest Read(const char* bytes);
    void Write(char* bytes) const;
    friend bool operator==(const THisRequest&, const THisRequest&) = default;
};
using THisRequestRange = THisRequest;

/// One changed quote field, as sent to every page. The time is that of this computer's clock.
struct TDailyHQ {
    TQuoteCode Code;
    TQuoteCode Derived;  // always empty
    quint8 Hour = 0, Minute = 0, Second = 0;
    quint8 Field = 0;
    qint32 Value = 0;
};

/// Announces that history has arrived, with the request that it answers.
struct THisEventParam {
    QObject* Requester = nullptr;  // may be deleted already: only compare it
    TDataID Id;
    quint32 Extra = 0;
    THisRequest Request;
};

/// Reads consecutive records; std::nullopt if the length is no multiple of `WireSize`.
template <typename TRecord>
std::optional<std::vector<TRecord>> ReadRecords(QByteArrayView bytes) {
    if (bytes.size() % TRecord::WireSize != 0) return std::nullopt;
    std::vector<TRecord> records;
    records.reserve(bytes.size() / TRecord::WireSize);
    for (qsizetype at = 0; at < bytes.size(); at += TRecord::WireSize)
        records.push_back(TRecord::Read(bytes.data() + at));
    return records;
}

template <typename TRecord>
QByteArray WriteRecords(std::span<const TRecord> records) {
    QByteArray bytes(static_cast<qsizetype>(records.size()) * TRecord::WireSize, '\0');
    char* at = bytes.data();
    for (const TRecord& record : records) {
        record.Write(at);
        at += TRecord::WireSize;
    }
    return bytes;
}

}  // namespace datacenter
