#include "views/prices/DayStats.h"

namespace views {

using pages::TDeal;

namespace {

constexpr int PageSize = 2000;

}  // namespace

TDayStats::TDayStats(const datacenter::TMarketServices& services, QObject* parent)
    : QObject(parent), feed_(services, PageSize) {
    connect(&feed_, &feeds::TDealFeed::Loaded, this, [this] {
        rows_.clear();
        total_ = 0;
        counted_ = 0;
        Count();
    });
    connect(&feed_, &feeds::TDealFeed::Traded, this, &TDayStats::Count);
}

void TDayStats::Load(const datacenter::TQuoteCode& code) {
    if (code != feed_.Code()) Clear();
    feed_.LoadAll(code);
}

void TDayStats::Clear() {
    feed_.Clear();
    rows_.clear();
    total_ = 0;
    counted_ = 0;
}

void TDayStats::Count() {
    const std::vector<TDeal>& deals = feed_.Deals();
    for (; counted_ < deals.size(); ++counted_) {
        const TDeal& deal = deals[counted_];
        datacenter::AddPriceStat(rows_, deal.Price, deal.Volume, deal.InterestChange, pages::SideOf(deal));
        total_ += deal.Volume;
    }
    Q_EMIT Changed();
}

}  // namespace views
