#pragma once

#include <atomic>

#include "standin/HttpServer.h"
#include "standin/MarketFormula.h"

namespace standin {

/// All web servers for news and for information about codes, on one port: titles and items of the exchange's
/// news, the list service, keyword queries, and the pages about codes below "/f10". The titles are the same
/// as on the news channel of the quote servers.
class TNewsServer {
public:
    explicit TNewsServer(TSec1900 now);

    void SetNow(TSec1900 now) { *now_ = now; }

    /// For its port, faults and requests.
    TFaultyServer& Server() { return server_; }

private:
    std::shared_ptr<std::atomic<TSec1900>> now_;
    TFaultyServer server_;
};

}  // namespace standin
