#pragma once

#include "datacenter/Records.h"

namespace datacenter {

/// A requester whose interest can move on. What it no longer wants isn't sent any more, so a user who steps
/// quickly through many codes sees the last one at once. A requester that is none, like the news ticker, asks
/// in the background: all that the user looks at goes first.
class IHistoryRequester {
public:
    virtual ~IHistoryRequester() = default;
    virtual bool Wants(const TDataID& id, const THisRequest& request) const = 0;

    /// Counts its questions. Who comes back to what he left asks anew: the answer that is still on its way
    /// lacks the trades of the time in between.
    quint32 Question = 0;
    /// When the user last wanted an answer; the data center keeps it.
    quint64 Turn = 0;
};

}  // namespace datacenter
