#pragma once

#include "datacenter/Records.h"

namespace datacenter {

/// A requester whose interest can move on. What it no longer wants isn't sent any more, so a user who steps
/// quickly through many codes sees the last one at once.
class IHistoryRequester {
public:
    virtual ~IHistoryRequester() = default;
    virtual bool Wants(const TDataID& id, const THisRequest& request) const = 0;
};

}  // namespace datacenter
