#pragma once

#include "datacenter/Frames.h"
#include "datacenter/HistoryCache.h"

namespace datacenter {

/// Takes pushed field changes into the quote records and the live history, group by group: a page that gets a
/// notice finds the record as it was after that group.
class TPushFeed {
public:
    TPushFeed(const TCodeHandler& codes, TQuotePrices& prices, THistoryCache& history)
        : codes_(codes), prices_(prices), history_(history) {}

    /// Calls `notify` with one TDailyHQ per field in the order sent. False when the groups end in the middle.
    template <typename TNotify>
    bool Apply(EServerKind server, QByteArrayView groups, TNotify&& notify) {
        TByteReader reader(groups);
        while (reader.Left() > 0) {
            const std::optional<TGroup> group = ReadGroup(reader);
            if (!group) return false;
            TDailyHQ notice;
            if (!Store(server, *group, notice)) continue;
            for (qsizetype at = 0; at < group->Fields.size(); at += FieldSize) {
                notice.Field = static_cast<quint8>(group->Fields[at]);
                notice.Value = FieldValue(group->Fields, at);
                notify(std::as_const(notice));
            }
        }
        return true;
    }

private:
    static constexpr qsizetype FieldSize = 5;
    struct TGroup {
        quint16 LocalIndex = 0;
        foundation::TSec1900 Time = 0;  // market time
        QByteArrayView Fields;          // number and value of each
    };

    static std::optional<TGroup> ReadGroup(TByteReader& reader);
    static qint32 FieldValue(QByteArrayView fields, qsizetype at);
    /// False for an index that the server's table doesn't hold. Fills code and time of the notices.
    bool Store(EServerKind server, const TGroup& group, TDailyHQ& notice);

    const TCodeHandler& codes_;
    TQuotePrices& prices_;
    THistoryCache& history_;
};

}  // namespace datacenter
