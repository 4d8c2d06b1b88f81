#pragma once

#include <gtest/gtest.h>
#include <QTemporaryDir>

#include <algorithm>

#include "platform/Paths.h"
#include "standin/counter/TradeCounter.h"
#include "support/WaitFor.h"
#include "trading/TradeSession.h"

namespace trading {

/// A counter of the kind in the test's parameter, and a session that can log in to it.
class TCounterOffice : public testing::TestWithParam<int> {
protected:
    TCounterOffice() {
        EXPECT_TRUE(Counter.Listen());
        TServerParam server{QStringLiteral("柜台"), QStringLiteral("127.0.0.1")};
        server.JK = GetParam();
        server.TradePort = Counter.GetTradePort();
        server.PricePort = Counter.GetPushPort();
        Session.Servers().WriteServer(server);
        Session.Hub().SetRetryWait(20);
    }

    bool Login(const QString& user, const QString& password = QStringLiteral("demo")) {
        return Session.Login(QStringLiteral("柜台"), user, password, [](const QString&) {}).Ok;
    }
    void WaitForPush() {
        ASSERT_TRUE(WaitFor([this] { return Counter.PushServer().GetConnectionCount() == 1; }));
    }
    int Requests(const QByteArray& start) {
        return int(std::ranges::count_if(Counter.TradeServer().GetRequests(),
                                         [&](const QByteArray& line) { return line.startsWith(start); }));
    }

private:
    struct TFolder : QTemporaryDir {
        TFolder() { platform::SetAppFolder(path()); }
        ~TFolder() { platform::SetAppFolder({}); }
    };
    TFolder folder_;  // first member: the session reads its settings there

protected:
    standin::TMarketBook Market;
    standin::TTradeCounter Counter{GetParam(), Market};
    TTradeSession Session;
};

}  // namespace trading
