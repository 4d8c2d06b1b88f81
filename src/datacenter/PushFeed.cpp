#include "datacenter/PushFeed.h"

#include <QScopeGuard>
#include <QtEndian>

#include <algorithm>

namespace datacenter {

bool TPushFeed::Apply(EServerKind server, QByteArrayView groups) {
    TFrameWork frame{server, TByteReader(groups), current_};
    current_ = &frame;
    const auto leave = qScopeGuard([&] { current_ = frame.Outer; });
    Work(frame);
    return frame.Ok;
}

void TPushFeed::Finish() {
    if (current_) Work(*current_);
}

void TPushFeed::Work(TFrameWork& frame) {
    if (frame.Outer) Work(*frame.Outer);
    while (frame.Ok) {
        if (!frame.Fields.isEmpty()) {
            // The field is removed before the call, as the listener may cause `Work` to be called again.
            frame.Notice.Field = static_cast<quint8>(frame.Fields[0]);
            frame.Notice.Value = FieldValue(frame.Fields, 0);
            frame.Fields = frame.Fields.sliced(FieldSize);
            notify_(TDailyHQ(frame.Notice));
            continue;
        }
        if (frame.Reader.Left() == 0) return;
        const std::optional<TGroup> group = ReadGroup(frame.Reader);
        frame.Ok = group.has_value();
        if (group && Store(frame.Server, *group, frame.Notice)) frame.Fields = group->Fields;
    }
}

std::optional<TPushFeed::TGroup> TPushFeed::ReadGroup(TByteReader& reader) {
    TGroup group;
    group.LocalIndex = reader.U16();
    group.Time = reader.U32();
    const quint8 count = reader.U8();
    group.Fields = reader.Bytes(count * FieldSize);
    return reader.Ok() ? std::optional(group) : std::nullopt;
}

qint32 TPushFeed::FieldValue(QByteArrayView fields, qsizetype at) {
    return qFromLittleEndian<qint32>(fields.data() + at + 1);
}

bool TPushFeed::Store(EServerKind server, const TGroup& group, TDailyHQ& notice) {
    const TCodeItem* item = codes_.GetTables().FindServerCode(server, group.LocalIndex);
    if (!item) return false;
    TQuoteRecord& quote = *prices_.GetRecordByIndex(item->GlobalIndex);
    const bool isNewDay =
        foundation::Sec1900ToDayNumber(quote.Time) != foundation::Sec1900ToDayNumber(group.Time);
    const quint32 volumeBefore = quote.Volume;
    const quint32 interestBefore = quote.OpenInterest;
    bool hasVolume = false, hasLastVolume = false;
    for (qsizetype at = 0; at < group.Fields.size(); at += FieldSize) {
        const auto field = static_cast<quint8>(group.Fields[at]);
        TQuotePrices::StoreField(quote, field, FieldValue(group.Fields, at));
        hasVolume = hasVolume || field == FieldVolume;
        hasLastVolume = hasLastVolume || field == FieldLastVolume;
    }
    quote.Time = group.Time;

    // If the volume is smaller than before, this is either the first trade of a new day, or an old push that
    // the last snapshot already includes and that is no trade.
    const quint32 traded = quote.Volume > volumeBefore ? quote.Volume - volumeBefore
                           : isNewDay                  ? quote.Volume
                                                       : 0;
    if (hasVolume && traded > 0) {
        if (!hasLastVolume) quote.LastVolume = static_cast<quint16>(std::min<quint32>(traded, 0xFFFF));
        const qint64 change = qint64(quote.OpenInterest) - interestBefore;
        quote.OpenInterestChange = static_cast<qint16>(std::clamp<qint64>(change, -0x8000, 0x7FFF));
        history_.Grow(item->Code, quote);
    }

    const quint32 second = codes_.ToPcTime(item->Code, group.Time) % foundation::SecondsPerDay;
    notice.Code = item->Code;
    notice.Hour = static_cast<quint8>(second / 3600);
    notice.Minute = static_cast<quint8>(second / 60 % 60);
    notice.Second = static_cast<quint8>(second % 60);
    return true;
}

}  // namespace datacenter
