#pragma once

#include "datacenter/Records.h"

namespace datacenter {

/// A requester of history that may lose interest in its requests. Requests that it no longer wants aren't
/// sent, so a user who steps quickly through many codes sees the last one at once. Requests of objects
/// without this interface, such as the news ticker, come after all others.
class IHistoryRequester {
public:
    virtual ~IHistoryRequester() = default;
    virtual bool Wants(const TDataID& id, const THisRequest& request) const = 0;

    /// Number of the latest request. It changes if the user leaves a code and comes back: the answer on its
    /// way lacks the trades of the time in between, so it is ignored.
    quint32 Question = 0;
    /// Priority of its requests: the number of the user's latest action that concerned it. Set by the data
    /// centre.
    quint64 Turn = 0;
};

}  // namespace datacenter
