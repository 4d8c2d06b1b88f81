#pragma once

#include <functional>

#include "datacenter/Frames.h"
#include "datacenter/HistoryCache.h"

namespace datacenter {

/// Stores pushed field changes in the quote records and the live history. Works group by group: when a page
/// is notified, the record is in the state after that group.
///
/// A page may open a modal dialog while it is notified, and newer frames arrive in the dialog's event loop.
/// The rest of the older frames is then handled first, so that an old price never replaces a newer one.
class TPushFeed {
public:
    using TNotify = std::function<void(const TDailyHQ&)>;

    TPushFeed(const TCodeHandler& codes, TQuotePrices& prices, THistoryCache& history, TNotify notify)
        : codes_(codes), prices_(prices), history_(history), notify_(std::move(notify)) {}

    /// Stores the changes and calls `notify` for each field, in the order sent. Returns false if the data is
    /// incomplete.
    bool Apply(EServerKind server, QByteArrayView groups);
    /// Handles the rest of unfinished frames. To be called before anything else writes quotes.
    void Finish();

private:
    static constexpr qsizetype FieldSize = 5;
    struct TGroup {
        quint16 LocalIndex = 0;
        foundation::TSec1900 Time = 0;  // market time
        QByteArrayView Fields;          // number and value of each
    };
    /// A frame that is being handled. `Fields` are those of the present group that pages haven't been
    /// notified of.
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
    /// Stores a group, and sets code and time of the notices. Returns false if the index isn't in the
    /// server's table.
    bool Store(EServerKind server, const TGroup& group, TDailyHQ& notice);

    const TCodeHandler& codes_;
    TQuotePrices& prices_;
    THistoryCache& history_;
    const TNotify notify_;
    TFrameWork* current_ = nullptr;
};

}  // namespace datacenter
