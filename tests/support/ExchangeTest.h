#pragma once

#include "datacenter/MarketFixture.h"
#include "standin/StandInExchange.h"

#include <functional>

/// A terminal without windows, logged in at a stand-in exchange whose clock stands still. Tests set the
/// functions below to follow the market data.
class TExchangeTest : public datacenter::TProgramFolderTest, public datacenter::TRecordingListener {
protected:
    void Connect(foundation::TSec1900 now) {
        SetClock(now);
        Exchange.setNow(now);
        ASSERT_TRUE(Exchange.start());
        Market.SetTimings(datacenter::QuickTimings());
        Market.SetListener(this);
        datacenter::TLoginServer server;
        server.Host = QStringLiteral("127.0.0.1");
        server.Port = Exchange.ports().Login;
        Market.Login(server, QStringLiteral("demo"), QStringLiteral("demo"),
                     [this](const auto&) { Market.Start(); });
        ASSERT_TRUE(WaitFor([this] { return Market.IsConnected(); }));
        Market.Services().Center.Subscribe({Code, OtherCode});
        Settle();
    }
    ~TExchangeTest() override { Market.SetListener(nullptr); }

    /// Lets time pass in steps of one trade, so that each trade arrives by itself.
    void Trade(int seconds) {
        for (; seconds > 0; seconds -= 10) {
            Exchange.advance(std::min(seconds, 10));
            SetClock(Exchange.now());
            Settle();
        }
    }
    /// Waits until the terminal has received all trades.
    void Settle() {
        const quint32 volume = Exchange.book().Find(Code)->Quote(Exchange.now()).Volume;
        ASSERT_TRUE(WaitFor([&] {
            const datacenter::TQuoteRecord* quote = Market.Services().Prices.GetQuoteRecord(Code);
            return quote && quote->Volume == volume;
        }));
    }

    void OnRealHQ(const datacenter::TDailyHQ& change) override {
        if (OnQuote) OnQuote(change);
    }
    void OnQuotesUpdated() override {
        if (OnSnapshot) OnSnapshot();
    }
    void OnHisData(const datacenter::THisEventParam& answer) override {
        if (OnHistory) OnHistory(answer);
    }
    void CodeReset(const datacenter::TQuoteCode& code) override {
        if (OnReset) OnReset(code);
    }

    const datacenter::TQuoteCode Code{1, QStringLiteral("cu03")};
    const datacenter::TQuoteCode OtherCode{82, QStringLiteral("0102")};
    standin::StandInExchange Exchange;
    datacenter::TMarketData Market;
    std::function<void(const datacenter::TDailyHQ&)> OnQuote;
    std::function<void()> OnSnapshot;
    std::function<void(const datacenter::THisEventParam&)> OnHistory;
    std::function<void(const datacenter::TQuoteCode&)> OnReset;
};
