#include "datacenter/Records.h"

#include <QtEndian>

#include <cstring>

#include "datacenter/PriceLimit.h"
#include "platform/Gbk.h"

namespace datacenter {

namespace {

// The reader and the writer go through the fields of a packed record in the same order, so that one `Walk...`
// function describes the layout for both.
class TFieldReader {
public:
    explicit TFieldReader(const char* bytes) : at_(bytes) {}

    template <typename... T>
    void operator()(T&... values) {
        (Take(values), ...);
    }
    template <typename... T>
    void Prices(T&... values) {
        (*this)(values...);
        ((values = LimitPrice(values)), ...);
    }
    void Text(QString& value, int size) {
        value = platform::FromGbkField(QByteArrayView(at_, size));
        at_ += size;
    }
    void CountedText(QString& value, int size) {
        const int length = std::min<int>(static_cast<quint8>(*at_), size);
        value = platform::FromGbk(QByteArrayView(at_ + 1, length));
        at_ += 1 + size;
    }
    void Skip(int size) { at_ += size; }

private:
    template <typename T>
    void Take(T& value) {
        value = qFromLittleEndian<T>(at_);
        at_ += sizeof(T);
    }
    void Take(bool& value) { value = *at_++ != 0; }

    const char* at_;
};

class TFieldWriter {
public:
    explicit TFieldWriter(char* bytes) : at_(bytes) {}

    template <typename... T>
    void operator()(const T&... values) {
        (Put(values), ...);
    }
    template <typename... T>
    void Prices(const T&... values) {
        (*this)(values...);
    }
    void Text(const QString& value, int size) {
        // The last byte is always zero, because readers search for it.
        const QByteArray bytes = platform::ToGbkField(value, size - 1);
        std::memcpy(at_, bytes.constData(), size - 1);
        at_[size - 1] = '\0';
        at_ += size;
    }
    void CountedText(const QString& value, int size) {
        const QByteArray bytes = platform::ToGbk(platform::CutToGbkBytes(value, size));
        *at_ = static_cast<char>(bytes.size());
        std::memset(at_ + 1, 0, size);
        std::memcpy(at_ + 1, bytes.constData(), bytes.size());
        at_ += 1 + size;
    }
    void Skip(int size) {
        std::memset(at_, 0, size);
        at_ += size;
    }

private:
    template <typename T>
    void Put(const T& value) {
        qToLittleEndian<T>(value, at_);
        at_ += sizeof(T);
    }
    void Put(const bool& value) { *at_++ = value ? 1 : 0; }

    char* at_;
};

template <typename TLevels, typename TAccess>
void WalkLevels(TLevels& levels, size_t first, size_t last, TAccess& fields) {
    for (size_t level = first; level <= last; ++level) {
        fields.Prices(levels[level - 1].Price);
        fields(levels[level - 1].Volume);
    }
}

template <typename TRecord, typename TAccess>
void WalkQuote(TRecord& r, TAccess& fields) {
    fields(r.Time, r.LocalIndex, r.State);
    fields.Prices(r.Open, r.High, r.Low, r.PrevClose, r.Last);
    fields(r.Volume, r.Amount, r.OpenInterest);
    fields.Prices(r.Average, r.PrevSettlement);
    WalkLevels(r.Bid, 1, 3, fields);
    WalkLevels(r.Ask, 1, 3, fields);
    fields(r.OuterVolume, r.InnerVolume, r.LastVolume, r.OpenInterestChange, r.PrevOpenInterest);
    WalkLevels(r.Bid, 4, 5, fields);
    WalkLevels(r.Ask, 4, 5, fields);
    WalkLevels(r.Bid, 6, 10, fields);
    WalkLevels(r.Ask, 6, 10, fields);
    fields.Prices(r.LimitUp, r.LimitDown);
    fields(r.TurnoverBase1, r.TurnoverBase2);
}

template <typename TRecord, typename TAccess>
void WalkTick(TRecord& r, TAccess& fields) {
    fields(r.Time, r.Volume, r.OpenInterest);
    fields.Prices(r.Last);
    fields(r.AverageOffset, r.BidOffset, r.AskOffset, r.BidVolume, r.AskVolume);
}

template <typename TRecord, typename TAccess>
void WalkMinute(TRecord& r, TAccess& fields) {
    fields(r.Time, r.Volume, r.OpenInterest);
    fields.Prices(r.Last);
    fields(r.AverageOffset, r.BidOffset, r.AskOffset, r.SignedVolume);
}

template <typename TRecord, typename TAccess>
void WalkBar(TRecord& r, TAccess& fields) {
    fields(r.Time);
    fields.Prices(r.Open, r.High, r.Low, r.Close);
    fields(r.OpenInterest, r.Volume, r.Amount);
    fields.Prices(r.Average, r.Settlement);
}

template <typename TRecord, typename TAccess>
void WalkTradeTime(TRecord& r, TAccess& fields) {
    fields(r.WeekendTrade);
    for (auto& day : r.TradeDays)
        fields(day);
    fields(r.TradeJoint, r.Timezone, r.CloseTime, r.ClearTime, r.IsClearTime, r.AcceptDot);
    for (auto& session : r.Sessions)
        fields(session.Start, session.Stop);
}

template <typename TRecord, typename TAccess>
void WalkNews(TRecord& r, TAccess& fields) {
    fields.Skip(4);
    fields(r.Time);
    fields.Text(r.Title, 121);
    fields.Text(r.Key, 151);
}

template <typename TRecord, typename TAccess>
void WalkCode(TRecord& r, TAccess& fields) {
    fields(r.LocalIndex, r.Market, r.Kind);
    fields.CountedText(r.Name, 50);
    fields.CountedText(r.TradingCode, 22);
    fields.CountedText(r.NumericCode, 22);
    fields(r.Decimals, r.InUse);
}

template <typename TRecord, typename TAccess>
void WalkRequest(TRecord& r, TAccess& fields) {
    fields(r.Mode, r.From, r.Count);
}

}  // namespace

#define PACKED_RECORD(TRecord, Walk)           \
    TRecord TRecord::Read(const char* bytes) { \
        TRecord record;                        \
        TFieldReader reader(bytes);            \
        Walk(record, reader);                  \
        return record;                         \
    }                                          \
    void TRecord::Write(char* bytes) const {   \
        TFieldWriter writer(bytes);            \
        Walk(*this, writer);                   \
    }

PACKED_RECORD(TQuoteRecord, WalkQuote)
PACKED_RECORD(TTickRecord, WalkTick)
PACKED_RECORD(TKLineBar, WalkBar)
PACKED_RECORD(TProductTradeTime, WalkTradeTime)
PACKED_RECORD(TNewsItem, WalkNews)
PACKED_RECORD(TCodeFileRecord, WalkCode)
PACKED_RECORD(THisRequest, WalkRequest)

#undef PACKED_RECORD

namespace {
constexpr qint32 WireNoPrice = -1;
}

TMinuteRecord TMinuteRecord::Read(const char* bytes) {
    TMinuteRecord record;
    TFieldReader reader(bytes);
    WalkMinute(record, reader);
    if (record.Last == WireNoPrice) record.Last = NoPrice;
    return record;
}

void TMinuteRecord::Write(char* bytes) const {
    TMinuteRecord record = *this;
    if (Last == NoPrice) record.Last = WireNoPrice;
    TFieldWriter writer(bytes);
    WalkMinute(record, writer);
}

}  // namespace datacenter
