#include "trading/PreOrderSender.h"

#include "foundation/Times.h"
#include "trading/OrderTexts.h"

#include <QTemporaryDir>

using namespace trading;

namespace {

/// Three prepared orders, and a server that sends an order only when it is told to.
class PreOrderSenderTest : public testing::Test {
protected:
    PreOrderSenderTest() { Open({}); }
    void Open(const QString& path) {
        Orders = std::make_shared<TPreOrderList>(QStringLiteral("待提交"), path);
        const auto place = [this](const TPlacedOrder& order, const std::function<bool()>& begin,
                                  const TPreOrderSender::TDone& done) {
            begin_ = [this, price = order.Price, begin] {
                const bool isSent = begin();
                if (isSent) Sent += price;
                return isSent;
            };
            Answer = done;
        };
        Sender = std::make_unique<TPreOrderSender>(
            Orders,
            TPreOrderSender::TUse{[] { return QStringLiteral("demo"); }, place,
                                  [](const TPlacedOrder& order) { return order.Price; }, OpenCloseText});
        QObject::connect(Sender.get(), &TPreOrderSender::Failed,
                         [this](const QString& text) { Told += text; });
        for (const QString& price : {QStringLiteral("1"), QStringLiteral("2"), QStringLiteral("3")})
            Orders->Add(TOrderLine{{{},
                                    QStringLiteral("demo"),
                                    QStringLiteral("CU04"),
                                    EBuySell::Buy,
                                    EOpenClose::Open,
                                    price,
                                    1}}
                            .ToFields()
                            .join(u'|'));
    }
    /// Whether the server was given an order, and may send it.
    bool Proceed() { return begin_ && std::exchange(begin_, nullptr)(); }
    /// The states of the orders: waiting, sent or deleted.
    QString States() const {
        QString states;
        for (const QStringList& row : Sender->GetRows(false)) {
            const QString& state = row[TPreOrderSender::State];
            states.prepend(state == TPreOrderList::Submitted   ? u's'
                           : state == QStringLiteral("已删除") ? u'd'
                                                               : u'w');
        }
        return states;
    }
    bool DeleteAll(const std::function<bool()>& ask) {
        return Sender->Delete(Sender->GetRows(true), [&](const QString&) { return ask(); });
    }

    const TTradeAnswer Accepted{true, QStringLiteral("委托成功")}, Refused{false, QStringLiteral("资金不足")},
        Unknown{false, QStringLiteral("没有答复"), EFate::Unknown},
        NotSent{false, QStringLiteral("没有连接"), EFate::NotSent};
    std::shared_ptr<TPreOrderList> Orders;
    std::unique_ptr<TPreOrderSender> Sender;
    TPreOrderSender::TDone Answer;
    QString Sent;  // the prices of the orders
    QStringList Told;

private:
    std::function<bool()> begin_;
};

}  // namespace

TEST_F(PreOrderSenderTest, OrdersGoOutInTurnUntilOneHasNoAnswer) {
    const struct {
        std::vector<TTradeAnswer> Answers;
        const char *Sent, *States;
        int Failures;
    } tests[] = {
        {{Accepted, Accepted, Accepted}, "123", "sss", 0},
        {{Refused, Accepted, Refused}, "123", "sss", 2},
        {{Accepted, Unknown}, "12", "ssw", 2},
        {{NotSent}, "1", "www", 3},
        {{{false, QStringLiteral("错误：密码错误")}}, "1", "www", 3},  // another try might lock the account
    };
    for (const auto& test : tests) {
        Open({});
        Sent.clear();
        Told.clear();
        Sender->Send(Sender->GetWaiting());
        for (const TTradeAnswer& answer : test.Answers) {
            EXPECT_TRUE(Sender->IsSending());
            ASSERT_TRUE(Proceed());
            Answer(answer);
        }
        EXPECT_FALSE(Proceed() || Sender->IsSending());
        EXPECT_EQ(Sent, QString::fromLatin1(test.Sent));
        EXPECT_EQ(States(), QString::fromLatin1(test.States));
        // All failures are named in one message.
        EXPECT_EQ(Told.size(), test.Failures > 0);
        EXPECT_EQ(Told.join(u' ').count(QStringLiteral("预备单 ")), test.Failures) << test.States;
    }
}

TEST_F(PreOrderSenderTest, NoOrderGoesOutWhileItsDeletionIsAsked) {
    const auto ask = [this](bool isYes) {
        DeleteAll([&] {
            EXPECT_FALSE(Proceed());
            return isYes;
        });
    };
    Sender->Send(Sender->GetWaiting());
    ask(false);  // the server hasn't come to the first order yet
    ASSERT_TRUE(Proceed());
    Answer(Accepted);
    ask(true);
    EXPECT_FALSE(Proceed() || Sender->IsSending());
    EXPECT_EQ(Sent, QStringLiteral("1"));
    EXPECT_EQ(States(), QStringLiteral("sdd"));
}

TEST_F(PreOrderSenderTest, OnlyTheOrdersInTheQuestionAreDeleted) {
    Sender->Send(Sender->GetWaiting());
    ASSERT_TRUE(Proceed());
    DeleteAll([this] {
        Answer(NotSent);  // the first order is waiting again
        EXPECT_EQ(Told.size(), 1);
        return true;
    });
    EXPECT_EQ(States(), QStringLiteral("wdd"));
    EXPECT_FALSE(Proceed() || Sender->IsSending());
}

TEST_F(PreOrderSenderTest, AFileThatCantBeWrittenSendsNothingTwiceNorWhatWasDeleted) {
    const QTemporaryDir folder;
    const QString path = folder.filePath(QStringLiteral("orders"));
    Open(path);
    QFile::remove(path);
    QDir().mkdir(path);
    Sender->Send(Sender->GetWaiting());
    ASSERT_TRUE(Proceed());
    DeleteAll([] { return true; });
    Answer(Accepted);
    EXPECT_FALSE(Proceed());
    EXPECT_EQ(States(), QStringLiteral("sww"));
    ASSERT_EQ(Told.size(), 1);
    EXPECT_TRUE(Told[0].contains(QStringLiteral("不要再发")));
    EXPECT_EQ(Sender->GetWaiting(), QList({1, 2}));
    QDir().rmdir(path);
    EXPECT_EQ(Sender->WriteSent(), QString());
    EXPECT_EQ(TPreOrderList(QStringLiteral("待提交"), path).Get(0)->Result, Accepted.Text);
}

TEST_F(PreOrderSenderTest, RefusedOrdersStayOpenOverARestartUntilTheyAreDeleted) {
    const QTemporaryDir folder;
    const QString path = folder.filePath(QStringLiteral("orders"));
    Open(path);
    Sender->Send(Sender->GetWaiting());
    for (const TTradeAnswer& answer : {Accepted, Refused, Accepted}) {
        ASSERT_TRUE(Proceed());
        Answer(answer);
    }
    EXPECT_TRUE(TPreOrderList::HasOpen(path));
    Open(path);  // with three new orders
    EXPECT_EQ(Sender->GetRows(true).size(), 4);
    EXPECT_TRUE(DeleteAll([] { return true; }));
    EXPECT_EQ(States(), QStringLiteral("sdsddd"));
    EXPECT_FALSE(TPreOrderList::HasOpen(path));
}

TEST_F(PreOrderSenderTest, AClosedPageSendsNothingMoreAndLosesNoAnswer) {
    Sender->Send(Sender->GetWaiting());
    ASSERT_TRUE(Proceed());
    DeleteAll([this] {
        Sender.reset();
        return true;
    });
    Answer(NotSent);
    EXPECT_FALSE(Proceed());
    for (const int number : {0, 1, 2})
        EXPECT_TRUE(Orders->IsWaiting(number));

    Open({});
    Sender->Send(Sender->GetWaiting());
    Sender.reset();
    EXPECT_FALSE(Proceed());
}

TEST_F(PreOrderSenderTest, OrdersOfTheSameNightAreNotOld) {
    const struct {
        int Since;  // hours after 23:50, when they were prepared
        int Old;
    } cases[] = {{0, 0}, {1, 0}, {10, 3}};
    const foundation::TSec1900 made = foundation::ToSec1900(QDateTime({2026, 1, 5}, {23, 50}, Qt::UTC));
    const auto setHour = [made](int since) {
        foundation::SetPcClock([=] { return made + since * 3600 + foundation::GetPcUtcOffset() - 8 * 3600; });
    };
    setHour(0);
    Open({});
    for (const auto& [since, old] : cases) {
        setHour(since);
        EXPECT_EQ(Sender->CountOld(Sender->GetWaiting()), old) << since;
    }
    foundation::SetPcClock({});
}
