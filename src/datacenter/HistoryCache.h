#pragma once

#include <QHash>

#include <deque>

#include "datacenter/DataCenter.h"

namespace datacenter {

/// Keeps the latest answers to history requests, by code and kind. Ticks and minutes of the present day are
/// extended with each quote, so that a page that reads them later gets the trades since then as well.
class THistoryCache {
public:
    /// `liveDay`: the market day whose new trades are added to the answer; 0: none are.
    void Store(const TDataID& id, const THisRequest& request, qint32 start, THisData data,
               foundation::TSec1900 liveDay = 0);
    /// The answer to an equal request, otherwise the newest one; nullptr if nothing is cached.
    const THisData* Find(const TDataID& id, const THisRequest& request) const;

    /// Adds a trade to the code's answers for the present day. Does nothing if the volume hasn't risen.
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
