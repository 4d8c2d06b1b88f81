#pragma once

#include <QList>

#include "datacenter/QuoteCode.h"

namespace datacenter {

/// A requester of history whose interest can move on. What it asked about other codes than these is not sent
/// any more, so a user who steps quickly through many codes sees the last one at once.
class IHistoryRequester {
public:
    virtual ~IHistoryRequester() = default;
    virtual QList<TQuoteCode> GetCodes() = 0;
};

}  // namespace datacenter
