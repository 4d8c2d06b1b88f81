#pragma once

#include "datacenter/MarketFixture.h"
#include "pages/PageInterfaces.h"
#include "standin/StandInExchange.h"

/// Pages with live data from a stand-in exchange whose clock the test moves. Like the main window, this class
/// passes changes and answers to the pages, and subscribes the codes that they show.
class TLivePages : private datacenter::IMarketDataListener {
public:
    standin::StandInExchange Exchange;
    datacenter::TMarketData Market;

    ~TLivePages() override {
        Market.SetListener(nullptr);
        foundation::SetPcClock([now = Exchange.now()] { return now; });
    }

    bool Connect(foundation::TSec1900 now) {
        Exchange.setNow(now);
        foundation::SetPcClock([this] { return Exchange.now(); });
        if (!Exchange.start()) return false;
        Market.SetTimings(datacenter::QuickTimings());
        Market.SetListener(this);
        datacenter::TLoginServer server;
        server.Host = QStringLiteral("127.0.0.1");
        server.Port = Exchange.ports().Login;
        bool isLoggedIn = false;
        Market.Login(server, QStringLiteral("demo"), QStringLiteral("demo"), [&](const auto&) {
            isLoggedIn = true;
            Market.Start();
        });
        return WaitFor([&] { return isLoggedIn && Market.IsConnected(); });
    }
    void Add(pages::IPageComponent& page) { pages_.push_back(&page); }
    /// Subscribes all shown codes and waits for their quotes.
    bool Subscribe() {
        std::vector<datacenter::TQuoteCode> codes;
        bool hasNew = false;
        for (pages::IPageComponent* page : pages_) {
            for (const datacenter::TQuoteCode& code : page->GetCodes()) {
                codes.push_back(code);
                hasNew =
                    hasNew || std::find(subscribed_.begin(), subscribed_.end(), code) == subscribed_.end();
            }
        }
        subscribed_ = codes;
        const int before = updates_;
        Market.Services().Center.Subscribe(codes);
        return !hasNew || WaitFor([&] { return updates_ > before; });
    }

private:
    void OnRealHQ(const datacenter::TDailyHQ& change) override {
        for (pages::IPageComponent* page : pages_)
            page->OnRealHQ(change);
    }
    void OnQuotesUpdated() override {
        ++updates_;
        for (pages::IPageComponent* page : pages_)
            page->OnQuotesUpdated();
    }
    void OnHisData(const datacenter::THisEventParam& answer) override {
        for (pages::IPageComponent* page : pages_)
            page->OnHisData(answer);
    }
    void CodeReset(const datacenter::TQuoteCode& code) override {
        for (pages::IPageComponent* page : pages_) {
            if (auto* reset = dynamic_cast<pages::ICodeReset*>(page)) reset->CodeReset(code);
        }
    }
    void CodeTablesReloaded() override {
        for (pages::IPageComponent* page : pages_) {
            if (auto* prices = dynamic_cast<pages::IPriceManagerPage*>(page)) prices->ReloadMarkets();
        }
    }

    std::vector<pages::IPageComponent*> pages_;
    std::vector<datacenter::TQuoteCode> subscribed_;
    int updates_ = 0;
};
