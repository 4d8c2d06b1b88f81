#include "TillbrookFixture.h"

#include <QTabBar>

#include <random>

namespace tradeprog {
namespace {

/// A user in a hurry, and a bad connection: each order must be sent exactly once, and at the end the client
/// must show the same as the server.
TEST_F(TillbrookTest, EndsUpWithWhatTheServerHas) {
    Open();
    Desk().Settings().NeedUserConfirmBeforeSendEntrust = false;
    Desk().Settings().QueryStatus = QStringLiteral("123456789ABC");
    std::mt19937 random(1);  // should pass with any seed
    const auto pick = [&random](int count) { return int(random() % unsigned(count)); };
    const QByteArray operations[] = {"1|", "2|", "11|", "12|", "13|", "14|", "17|", "200|"};
    const standin::TFault faults[] = {{EFault::None, 0},   {EFault::Close, 0},    {EFault::Cut, 5},
                                      {EFault::Delay, 80}, {EFault::OneByOne, 1}, {EFault::None, 0}};
    int submitted = 0;
    for (int step = 0; step < 150; ++step) {
        const int order = 1001 + pick(submitted + 1);
        switch (pick(9)) {
            case 0:
            case 1:
                if (!Desk().Submit(Order(1 + pick(5)), {})) ++submitted;
                break;
            case 2:
                Desk().Cancel(QString::number(order));
                break;
            case 3:
                server_.Deal(order, 1 + pick(3), 101);
                break;
            case 4:
                main_->findChild<QTabBar*>()->setCurrentIndex(pick(8));
                break;
            case 5:
                Fail(faults[pick(6)], operations[pick(8)]);
                break;
            case 6:
                if (pick(4) == 0) server_.PushServer().DropConnections();
                break;
            case 7:
                server_.TradeServer().Refuse(pick(5) == 0);
                break;
            default:
                Desk().QueryOrders();
        }
        QTest::qWait(pick(12));
    }
    server_.TradeServer().Refuse(false);
    server_.TradeServer().ClearFaults();
    ASSERT_TRUE(
        WaitFor([this] { return !Desk().IsSubmitting() && server_.PushServer().GetConnectionCount() == 1; }));
    const auto shown = [](const TClientTable& table) {
        QStringList rows;
        for (const QStringList& row : table.Rows)
            rows.append(row[1] + row[0] + row[7] + u'/' + row[8]);
        rows.sort();
        return rows.join(u' ');
    };
    TTradeServer other;
    trading::TServerParam entry;
    entry.Host = QStringLiteral("127.0.0.1");
    entry.TradePort = server_.GetTradePort();
    other.Configure(entry, {});
    QString there;
    other.Request(&other, QStringLiteral("11|demo|demo||123456789ABC|||1000"),
                  [&](const TServerAnswer& answer) { there = shown(ReadClientTable(answer.Text)); });
    ASSERT_TRUE(WaitFor([&] { return !there.isEmpty(); }));
    EXPECT_TRUE(WaitFor([&] { return shown(Desk().Orders().Table()) == there; }))
        << shown(Desk().Orders().Table()).toStdString() << "\n"
        << there.toStdString();
    EXPECT_LE(there.count(u' ') + 1, submitted);
    EXPECT_LE(SentOrders(), submitted);
}

}  // namespace
}  // namespace tradeprog
