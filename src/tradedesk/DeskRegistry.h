#pragma once

#include <functional>
#include <vector>

namespace tradedesk {

class ITradeDesk;

/// Functions of other libraries that add pages, tools and services to the trading window when it is built.
class TDeskRegistry {
public:
    using TBuild = std::function<void(ITradeDesk&)>;

    void Add(TBuild build) { builders_.push_back(std::move(build)); }
    const std::vector<TBuild>& GetAll() const { return builders_; }

private:
    std::vector<TBuild> builders_;
};

}  // namespace tradedesk
