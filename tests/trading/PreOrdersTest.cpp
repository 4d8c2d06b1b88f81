#include "trading/PreOrders.h"

#include "platform/Gbk.h"
#include "platform/Paths.h"

#include <QTemporaryDir>

using namespace trading;

TEST(PreOrdersTest, AnOrderIsSentAtMostOnceAlsoAfterACrash) {
    const QTemporaryDir folder;
    const QString path = folder.filePath(QStringLiteral("demo.20260102.PreOrder.Dat")),
                  waiting = QStringLiteral("未发出"), sent = QStringLiteral("已提交");
    TPreOrderList list(waiting, path);
    EXPECT_TRUE(QFile::exists(path));
    const QString text = QStringLiteral("1|rb05|5|3500|1|1||demo||0|");
    for (int i = 0; i < 3; ++i)
        EXPECT_EQ(list.Add(text), i);
    EXPECT_TRUE(list.Lines()[0].startsWith(text + QStringLiteral(";0|")));
    EXPECT_TRUE(list.Lines()[0].endsWith(QStringLiteral("|--|--|未发出")));

    EXPECT_TRUE(list.MarkSubmitted(0));
    EXPECT_FALSE(list.MarkSubmitted(0));
    // As if the program had ended before the answer.
    EXPECT_EQ(TPreOrderList(waiting, path).Get(0)->State, sent);
    list.SetAnswer(0, QStringLiteral("下单成功;委托号为7|"));
    EXPECT_EQ(list.Get(0)->Result, QStringLiteral("下单成功┇委托号为7┇"));
    EXPECT_TRUE(list.Lines()[0].endsWith(QStringLiteral("|已提交|")));

    EXPECT_TRUE(list.MarkSubmitted(1));
    list.SetNotSent(1);
    EXPECT_TRUE(list.MarkDeleted(1));
    EXPECT_FALSE(list.MarkSubmitted(1));
    EXPECT_FALSE(list.MarkSubmitted(7));
    EXPECT_EQ(TPreOrderList(waiting, path).Lines(), list.Lines());

    // An order that can't be marked as sent must not be sent.
    QFile::remove(path);
    ASSERT_TRUE(QDir().mkpath(path + QStringLiteral("/in the way")));
    EXPECT_FALSE(list.MarkSubmitted(2));
    EXPECT_EQ(list.Get(2)->State, waiting);
    EXPECT_EQ(list.Add(text), -1);
}
