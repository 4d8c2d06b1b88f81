#pragma once

#include <functional>

#include "datacenter/Frames.h"
#include "datacenter/HistoryCache.h"

namespace datacenter {

/// Takes pushed field changes into the quote records and the live history, group by group: a page that gets a
/// notice finds the record as it was after that group.
///
/// A page may open a dialog inside a notice, and its event loop brings newer frames. Whatever is still left
/// of the older ones is then stored and told first, so that an older price never replaces a newer one.
class TPushFeed {
public:
    using TNotify = std::function<void(const TDailyHQ&)>;

    TPushFeed(const TCodeHandler& codes, TQuotePrices& prices, THistoryCache& history, TNotify notify)
        : codes_(codes), prices_(prices), history_(history), notify_(std::move(notify)) {}

    /// One notice per field in the order sent. False when the groups end in the middle.
    bool Apply(EServerKind server, QByteArrayView groups);
    /// Stores what is left of the frames under way; before anything else writes quotes.
    void Finish();

private:
    static constexpr qsizetype FieldSize = 5;
    struct TGroup {
        quint16 LocalIndex = 0;
        foundation::TSec1900 Time = 0;  // market time
        QByteArrayView Fields;          // number and value of each
    };
    /// A frame with the notices of its current group that are still to come.
    struct TFrameWork {
        EServerKind Server;
        TByteReader Reader;
        TFrameWork* Outer = nullptr;
        QByteArrayView Fields = {};
        TDailyHQ Notice = {};
        bool Ok = true;
    };

    static std::optional<TGroup> ReadGroup(TByteReader& reader);
    static qint32 FieldValue(QByteArrayView fields, qsizetype at);
    void Work(TFrameWork& frame);
    /// False for an index that the server's table doesn't hold. Fills code and time of the notices.
    bool Store(EServerKind server, const TGroup& group, TDailyHQ& notice);

    const TCodeHandler& codes_;
    TQuotePrices& prices_;
    THistoryCache& history_;
    const TNotify notify_;
    TFrameWork* current_ = nullptr;
};

}  // namespace datacenter
