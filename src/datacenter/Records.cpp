#include "datacenter/Records.h"

#include <QtEndian>

#include <cstring>

#include "platform/Gbk.h"

namespace datacenter {

namespace {

// Both cursors walk over a packed record in the order of its fields, so that reading and writing share one
// description of the layout.
class TFieldReader {
public:
    explicit TFieldReader(const char* bytes) : at_(bytes) {}

    template <typename T>
    void operator()(T& value) {
        value = qFromLittleEndian<T>(at_);
        at_ += sizeof(T);
    }
    void operator()(bool& value) { value = *at_++ != 0; }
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
    const char* at_;
};

class TFieldWriter {
public:
    explicit TFieldWriter(char* bytes) : at_(bytes) {}

    template <typename T>
    void operator()(const T& value) {
        qToLittleEndian<T>(value, at_);
        at_ += sizeof(T);
    }
    void operator()(const bool& value) { *at_++ = value ? 1 : 0; }
    void Text(const QString& value, int size) {
        // The last byte stays zero, as readers look for the end.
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
    char* at_;
};

template <typename TLevels, typename TAccess>
void WalkLevels(TLevels& levels, size_t first, size_t last, TAccess& field) {
    for (size_t level = first; level <= last; ++level) {
        field(levels[level - 1].Price);
        field(levels[level - 1].Volume);
    }
}

template <typename TRecord, typename TAccess>
void WalkQuote(TRecord& r, TAccess& field) {
    field(r.Time);
    field(r.LocalIndex);
    field(r.State);
    field(r.Open);
    field(r.High);
    field(r.Low);
    field(r.PrevClose);
    field(r.Last);
    field(r.Volume);
    field(r.Amount);
    field(r.OpenInterest);
    field(r.Average);
    field(r.PrevSettlement);
    WalkLevels(r.Bid, 1, 3, field);
    WalkLevels(r.Ask, 1, 3, field);
    field(r.OuterVolume);
    field(r.InnerVolume);
    field(r.LastVolume);
    field(r.OpenInterestChange);
    field(r.PrevOpenInterest);
    WalkLevels(r.Bid, 4, 5, field);
    WalkLevels(r.Ask, 4, 5, field);
    WalkLevels(r.Bid, 6, 10, field);
    WalkLevels(r.Ask, 6, 10, field);
    field(r.LimitUp);
    field(r.LimitDown);
    field(r.TurnoverBase1);
    field(r.TurnoverBase2);
}

template <typename TRecord, typename TAccess>
void WalkTick(TRecord& r, TAccess& field) {
    field(r.Time);
    field(r.Volume);
    field(r.OpenInterest);
    field(r.Last);
    field(r.AverageOffset);
    field(r.BidOffset);
    field(r.AskOffset);
    field(r.BidVolume);
    field(r.AskVolume);
}

template <typename TRecord, typename TAccess>
void WalkMinute(TRecord& r, TAccess& field) {
    field(r.Time);
    field(r.Volume);
    field(r.OpenInterest);
    field(r.Last);
    field(r.AverageOffset);
    field(r.BidOffset);
    field(r.AskOffset);
    field(r.SignedVolume);
}

template <typename TRecord, typename TAccess>
void WalkBar(TRecord& r, TAccess& field) {
    field(r.Time);
    field(r.Open);
    field(r.High);
    field(r.Low);
    field(r.Close);
    field(r.OpenInterest);
    field(r.Volume);
    field(r.Amount);
    field(r.Average);
    field(r.Settlement);
}

template <typename TRecord, typename TAccess>
void WalkTradeTime(TRecord& r, TAccess& field) {
    field(r.WeekendTrade);
    for (auto& day : r.TradeDays)
        field(day);
    field(r.TradeJoint);
    field(r.Timezone);
    field(r.CloseTime);
    field(r.ClearTime);
    field(r.IsClearTime);
    field(r.AcceptDot);
    for (auto& session : r.Sessions) {
        field(session.Start);
        field(session.Stop);
    }
}

template <typename TRecord, typename TAccess>
void WalkNews(TRecord& r, TAccess& field) {
    field.Skip(4);
    field(r.Time);
    field.Text(r.Title, 121);
    field.Text(r.Key, 151);
}

template <typename TRecord, typename TAccess>
void WalkCode(TRecord& r, TAccess& field) {
    field(r.LocalIndex);
    field(r.Market);
    field(r.Kind);
    field.CountedText(r.Name, 50);
    field.CountedText(r.TradingCode, 22);
    field.CountedText(r.NumericCode, 22);
    field(r.Decimals);
    field(r.InUse);
}

template <typename TRecord, typename TAccess>
void WalkRequest(TRecord& r, TAccess& field) {
    field(r.Mode);
    field(r.From);
    field(r.Count);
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
PACKED_RECORD(TMinuteRecord, WalkMinute)
PACKED_RECORD(TKLineBar, WalkBar)
PACKED_RECORD(TProductTradeTime, WalkTradeTime)
PACKED_RECORD(TNewsItem, WalkNews)
PACKED_RECORD(TCodeFileRecord, WalkCode)
PACKED_RECORD(THisRequest, WalkRequest)

#undef PACKED_RECORD

}  // namespace datacenter
