#pragma once

#include <atomic>

#include "standin/HttpServer.h"
#include "standin/MarketFormula.h"

namespace standin {

/// Every web server that news and information about codes come from, at one port: titles and items of the
/// exchange's news, the list service, keyword queries, and the pages about codes below "/f10". The titles are
/// those of the quote servers' news channel.
class TNewsServer {
public:
    explicit TNewsServer(TSec1900 now);

    void SetNow(TSec1900 now) { *now_ = now; }

    /// Port, faults and requests.
    TFaultyServer& Server() { return server_; }

private:
    std::shared_ptr<std::atomic<TSec1900>> now_;
    TFaultyServer server_;
};

}  // namespace standin
