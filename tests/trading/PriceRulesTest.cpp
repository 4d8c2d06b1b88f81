#include "trading/auto/PriceRules.h"

#include "platform/IniFile.h"
#include "trading/AutoWorld.h"

#include <QTemporaryDir>

using namespace trading;

namespace {

const QString Demo = QStringLiteral("de-mo"), Code = QStringLiteral("CU03");

struct TRuleWorld : TAutoWorld {
    TRuleWorld() : Rules(std::make_unique<TPriceRules>(*this, Folder.path() + u'/')) { Login(); }
    void Login() {
        Rules->SetAccounts({Demo, QStringLiteral("0012")}, [](const QString&) { return CU; });
    }
    void Restart() {
        Rules = std::make_unique<TPriceRules>(*this, Folder.path() + u'/');
        Login();
    }
    QString Add(ERuleKind kind, const char* price) {
        return Rules->Add({Demo}, QStringLiteral("铜"), CU, Code, kind, QString::fromLatin1(price));
    }
    void Quote(double bid, quint32 bidVolume, double ask, quint32 askVolume) {
        Rules->Check(CU, {U(bid), U(ask), U(ask), bidVolume, askVolume, 2});
    }
    void Report(const QString& no, const QString& state, int dealt) {
        Rules->Tracker().TakeReport({no, {}, state, dealt, {}, QStringLiteral("10"), true, true},
                                    TCounterHub::Now() + 1, Time);
    }
    const TPriceRule& Rule() { return Rules->Rules().at(0); }
    QString Path() { return Folder.filePath(QStringLiteral("20260105.ini")); }

    QTemporaryDir Folder;
    std::unique_ptr<TPriceRules> Rules;
};

}  // namespace

TEST(PriceRulesTest, OrdersWhatTheRuleAllows) {
    const struct {
        ERuleKind Kind;
        const char* Price;
        int Share;
        double Bid, Ask;
        quint32 Volume;
        int Quantity;
        const char* OrderPrice;
    } cases[] = {
        {ERuleKind::BuyBelow, "10.5", 50, 10.4, 10.45, 40, 20, "10.45"},
        {ERuleKind::BuyBelow, "10.5", 100, 10.4, 10.5, 40, 0, ""},
        {ERuleKind::BuyBelow, "10.5", 100, 10.4, 0, 40, 0, ""},
        {ERuleKind::SellAbove, "10.5", 100, 10.6, 10.7, 40, 40, "10.60"},
        {ERuleKind::SellAbove, "10.5", 100, 10.5, 10.7, 40, 0, ""},
        {ERuleKind::BuyBelow, "10.5", 30, 10.4, 10.45, 5, 1, "10.45"},
        {ERuleKind::BuyBelow, "10.5", 30, 10.4, 10.45, 3, 0, ""},
        {ERuleKind::BuyBelow, "10.5", 100, 10.4, 10.45, 99999, 65535, "10.45"},
    };
    for (const auto& [kind, price, share, bid, ask, volume, quantity, orderPrice] : cases) {
        TRuleWorld world;
        world.Rules->SetShare(Demo, share);
        ASSERT_EQ(world.Add(kind, price), QString());
        world.Quote(bid, volume, ask, volume);
        world.Quote(bid, volume, ask, volume);
        ASSERT_EQ(world.Sent.size(), quantity > 0 ? 1u : 0u) << price << ' ' << bid << ' ' << ask;
        EXPECT_EQ(world.Rule().State, quantity > 0 ? ERuleState::Working : ERuleState::Armed);
        if (quantity == 0) continue;
        EXPECT_EQ(world.Sent[0].Order.Quantity, quantity);
        EXPECT_EQ(world.Sent[0].Order.Price, QString::fromLatin1(orderPrice));
        EXPECT_EQ(world.Sent[0].Order.Account, Demo);
    }
    TRuleWorld world;
    for (const char* price : {"", "abc", "0", "-1"})
        EXPECT_NE(world.Add(ERuleKind::BuyBelow, price), QString()) << price;
    EXPECT_NE(world.Add(ERuleKind::None, "10"), QString());
    EXPECT_TRUE(world.Rules->Rules().empty());
}

TEST(PriceRulesTest, IsArmedAgainWhenItsOrderIsDone) {
    TRuleWorld world;
    world.Time = QDateTime(QDate(2026, 1, 5), QTime(23, 59, 50), Qt::UTC);
    world.Add(ERuleKind::BuyBelow, "10.5");
    world.Quote(9, 5, 10, 5);
    const QString no = world.Answer();
    EXPECT_EQ(world.Rule().EntrustSerial, no);
    world.Report(no, QStringLiteral("已成"), 2);
    EXPECT_EQ(world.Rule().State, ERuleState::Working);  // three still wait
    EXPECT_EQ(world.Rules->Orders().Rows()[0].Cell(TOrderList::State), QStringLiteral("部成"));
    world.Report(no, QStringLiteral("已成"), 3);
    EXPECT_EQ(world.Rule().State, ERuleState::Armed);
    world.Time = world.Time.addSecs(19);
    world.Quote(9, 5, 10, 5);
    EXPECT_EQ(world.Sent.size(), 1u);
    world.Time = world.Time.addSecs(1);  // after midnight
    world.Quote(9, 5, 10, 5);
    ASSERT_EQ(world.Sent.size(), 2u);

    // Disabled meanwhile: it stays so, and enabling waits for the order that works.
    const QString second = world.Answer(), key = world.Rule().Key();
    world.Rules->Disable(key);
    world.Rules->Enable(key);
    EXPECT_EQ(world.Rule().State, ERuleState::Working);
    world.Rules->Disable(key);
    world.Report(second, QStringLiteral("已成"), 5);
    EXPECT_EQ(world.Rule().State, ERuleState::Disabled);
    world.Rules->Delete(key);
    EXPECT_TRUE(platform::TIniFile(world.Path()).ReadSections().isEmpty());
}

TEST(PriceRulesTest, AnOrderWithoutAnAnswerIsNotRepeated) {
    const struct {
        QString Text;
        EFate Fate;
        ERuleState State;
    } cases[] = {{QStringLiteral("网络连接失败"), EFate::NotSent, ERuleState::Armed},
                 {QStringLiteral("资金不足"), EFate::Answered, ERuleState::Armed},
                 {QStringLiteral("数据读取失败"), EFate::Unknown, ERuleState::Working}};
    for (const auto& [text, fate, state] : cases) {
        TRuleWorld world;
        world.Add(ERuleKind::BuyBelow, "10.5");
        world.Quote(9, 5, 10, 5);
        world.Answer(text, fate);
        EXPECT_EQ(world.Rule().State, state);
        EXPECT_EQ(world.Warnings.size(), state == ERuleState::Working ? 1 : 0);
    }
}

TEST(PriceRulesTest, AnOrderThatTheCounterDoesNotListFreesItsRule) {
    TRuleWorld world;
    world.Add(ERuleKind::BuyBelow, "10.5");
    world.Quote(9, 5, 10, 5);
    world.Answer();
    const QString key = world.Rule().Key();
    const qint64 later = TCounterHub::Now() + 10000;
    world.Rules->Tracker().TakeList(ECounterType::Two, Demo, {QStringLiteral("成功"), {}, {}}, later, later,
                                    world.Time, [](const QString&, qint64) { return false; });
    EXPECT_EQ(world.Warnings.size(), 1);
    world.Time = world.Time.addSecs(60);
    world.Quote(9, 5, 10, 5);
    EXPECT_EQ(world.Sent.size(), 1u);  // not before the user has looked

    // The next run can't know of the order either, and says so when the account logs in.
    world.Warnings.clear();
    world.Restart();
    EXPECT_EQ(world.Warnings.size(), 1);
    world.Rules->Disable(key);
    world.Rules->Enable(key);
    world.Quote(9, 5, 10, 5);
    EXPECT_EQ(world.Sent.size(), 2u);
}

TEST(PriceRulesTest, TheFileOutlivesTheProgramAndTakesOthersChanges) {
    TRuleWorld world;
    world.Add(ERuleKind::BuyBelow, "10.5");
    world.Quote(9, 5, 10, 5);
    const QString no = world.Answer();
    world.Restart();
    ASSERT_EQ(world.Rules->Rules().size(), 1u);
    EXPECT_EQ(world.Rule().Account, Demo);
    EXPECT_EQ(world.Rule().State, ERuleState::Working);
    const QStringList row{QStringLiteral("已成"),
                          no,
                          Demo,
                          Code,
                          QStringLiteral("开仓"),
                          QStringLiteral("买入"),
                          QStringLiteral("10"),
                          QStringLiteral("5"),
                          QStringLiteral("5")};
    const qint64 now = TCounterHub::Now();
    world.Rules->Tracker().TakeList(ECounterType::Two, Demo, {QStringLiteral("成功"), {}, {row}}, now, now,
                                    world.Time, [](const QString&, qint64) { return false; });
    EXPECT_EQ(world.Rule().State, ERuleState::Armed);

    platform::TIniFile file(world.Path());
    file.WriteString(world.Rule().Key(), QStringLiteral("Price"), QStringLiteral("9.5"));
    file.WriteString(QStringLiteral("de-mo-1"), QStringLiteral("BankerType"), QStringLiteral("3"));
    file.WriteString(QStringLiteral("de-mo-1"), QStringLiteral("Price"), QStringLiteral("1"));
    file.Save();
    EXPECT_TRUE(world.Rules->Tick());
    EXPECT_FALSE(world.Rules->Tick());
    world.Time = world.Time.addSecs(60);
    world.Quote(9, 5, 10, 5);  // above the new price; and nobody knows what a rule of kind 3 wants
    EXPECT_EQ(world.Sent.size(), 1u);
}
