#pragma once

#include "support/ExchangeTest.h"

namespace feeds {

constexpr foundation::TSec1900 Tuesday = datacenter::TestMorning - datacenter::TestMorning % 86400;
constexpr foundation::TSec1900 Monday = Tuesday - 86400;

/// Tests of a feed with a stand-in exchange.
class TFeedTest : public TExchangeTest {
protected:
    template <typename TFeed>
    void Follow(TFeed& feed) {
        OnHistory = [&feed](const datacenter::THisEventParam& answer) { feed.TakeHistory(answer); };
        OnQuote = [&feed](const datacenter::TDailyHQ& change) { feed.TakeQuote(change); };
        OnSnapshot = [&feed] { feed.QuotesUpdated(); };
    }
    /// Makes the market trade through the night to Saturday, which belongs to the Monday.
    void JoinWeekends() {
        datacenter::TProductTradeTime times;
        times.TradeDays = {1, 1, 1, 1, 1, 1, 0};
        times.TradeJoint = true;
        times.Sessions = {{{5, 150}, {540, 690}, {810, 900}}};
        Exchange.setTradeTime(1, times);
    }
    std::vector<datacenter::TTickRecord> Ticks() const {
        const auto& formula = *Exchange.book().Find(Code);
        return formula.Ticks(formula.TradingDay(Exchange.now()), Exchange.now());
    }
    quint32 DayVolume() { return Market.Services().Prices.GetQuoteRecord(Code)->Volume; }
};

}  // namespace feeds
