#pragma once

#include <QHash>

#include <deque>

#include "datacenter/DataCenter.h"

namespace datacenter {

/// The last answers to history requests, by code and kind. Ticks and minutes of the current day grow with the
/// quotes, so that a page which reads them again later finds what it has seen itself.
class THistoryCache {
public:
    /// `liveDay`: the market day whose trades belong to the answer; 0 when it is complete.
    void Store(const TDataID& id, const THisRequest& request, qint32 start, THisData data,
               foundation::TSec1900 liveDay = 0);
    /// The answer to an equal request, else the newest one; nullptr when nothing is cached.
    const THisData* Find(const TDataID& id, const THisRequest& request) const;

    /// Takes a trade into the code's live answers; no more than a look-up when the volume didn't rise.
    void Grow(const TQuoteCode& code, const TQuoteRecord& quote);

    bool Holds(const TQuoteCode& code) const { return codes_.contains(code); }
    void Forget(const TQuoteCode& code) { codes_.remove(code); }

private:
    struct TAnswer {
        THisRequest Request;
        qint32 Start = -1;
        foundation::TSec1900 LiveDay = 0;
        THisData Data;
    };
    struct TCodeAnswers {
        // Newest first, a few of each kind.
        std::deque<std::pair<EPeriodKind, TAnswer>> Answers;
        mutable quint64 LastUse = 0;
    };

    void DropOldest();

    QHash<TQuoteCode, TCodeAnswers> codes_;
    mutable quint64 uses_ = 0;
};

}  // namespace datacenter
