#include "trading/auto/PriceRules.h"

#include "platform/IniFile.h"
#include "trading/AutoWorld.h"

#include <QDir>
#include <QTemporaryDir>

using namespace trading;

namespace {

const QString Account = QStringLiteral("de-mo"), Code = QStringLiteral("CU03"),
              Here = QStringLiteral("here:1");

struct TRuleWorld : TAutoWorld {
    TRuleWorld() {
        Follow = [this](TLedgerId order) { Rules->Tracker().Follow(order); };
        Book.SetAccounts({Account});
        Restart();
    }
    void Login(const QString& counter = Here) {
        Rules->SetAccounts({Account, QStringLiteral("0012")}, counter, [](const QString&) { return CU; });
    }
    void Restart(const QString& counter = Here) {
        Rules = std::make_unique<TPriceRules>(*this, Book, Folder.path() + u'/');
        Login(counter);
    }
    QString Add(ERuleKind kind, const char* price) {
        return Rules->Add({Account}, QStringLiteral("铜"), CU, Code, kind, QString::fromLatin1(price));
    }
    void Quote(double bid, quint32 bidVolume, double ask, quint32 askVolume, quint32 dayVolume = 0) {
        Rules->Check(CU, {U(bid), U(ask), U(ask), bidVolume, askVolume, 2, dayVolume});
    }
    /// Changes the day's file like another program.
    void Edit(const std::function<void(platform::TIniFile&)>& change) {
        platform::TIniFile file(Path());
        change(file);
        file.Save();
        Rules->Tick();
    }
    /// Prevents writing to the day's file.
    void Block(bool on) {
        if (on) {
            QFile::rename(Path(), Path() + u'x');
            QDir(Folder.path()).mkdir(QStringLiteral("20260105.ini"));
        } else {
            QDir(Folder.path()).rmdir(QStringLiteral("20260105.ini"));
            QFile::rename(Path() + u'x', Path());
        }
    }
    void List(const QStringList& rows) {
        TAnswerTable table{QStringLiteral("成功"), DefaultOrderTitles(), {}};
        for (const QString& row : rows)
            table.Rows.push_back(row.split(u';'));
        Book.TakeList(Counter, Account, table, Ticks, Ticks, Time);
        Rules->Tracker().Compare(Account, Others(), Time);
    }
    /// Delivers an order list with a working order for five lots at 10.
    void ListWorking(const QString& no, const char* time) {
        Ticks += 1000;
        List({QStringLiteral("已报;%1;de-mo;CU03;开仓;买入;10;5;0;0;%2;-;-")
                  .arg(no, QString::fromLatin1(time))});
        Rules->Tick();
    }
    QDate MarketDay(const datacenter::TQuoteCode& code) const override {
        return std::max(NextDay, TAutoWorld::MarketDay(code));
    }
    const TPriceRule& Rule() { return Rules->Rules().at(0); }
    QString Path(const QString& day = QStringLiteral("20260105")) {
        return Folder.filePath(day + QStringLiteral(".ini"));
    }

    QDate NextDay;  // set while the market is closed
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
        {ERuleKind::BuyBelow, "10.5", 1, 10.4, 10.45, 200, 2, "10.45"},
        {ERuleKind::BuyBelow, "10.5", 30, 10.4, 10.45, 3, 0, ""},
        {ERuleKind::BuyBelow, "10.5", 100, 10.4, 10.45, 99999, 65535, "10.45"},
    };
    for (const auto& [kind, price, share, bid, ask, volume, quantity, orderPrice] : cases) {
        TRuleWorld world;
        world.Rules->SetShare(Account, share);
        ASSERT_EQ(world.Add(kind, price), QString());
        world.Quote(bid, volume, ask, volume);
        world.Quote(bid, volume, ask, volume);
        ASSERT_EQ(world.Sent.size(), quantity > 0 ? 1u : 0u) << price << ' ' << bid << ' ' << ask;
        EXPECT_EQ(world.Rule().State, quantity > 0 ? ERuleState::Working : ERuleState::Armed);
        if (quantity == 0) continue;
        EXPECT_EQ(world.Sent[0].Order.Quantity, quantity);
        EXPECT_EQ(world.Sent[0].Order.Price, QString::fromLatin1(orderPrice));
        EXPECT_EQ(world.Sent[0].Order.Account, Account);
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
    world.Deal(no, 2);
    EXPECT_EQ(world.Rule().State, ERuleState::Working);  // three lots are still waiting
    EXPECT_EQ(world.Rules->OrderRows()[0].value(TOrderList::State), QStringLiteral("部成"));
    world.Deal(no, 3);
    EXPECT_EQ(world.Rule().State, ERuleState::Armed);
    world.Wait(19000);
    world.Quote(9, 5, 10, 5);
    EXPECT_EQ(world.Sent.size(), 1u);
    world.Wait(1000);  // after midnight
    world.Quote(9, 5, 10, 5);
    ASSERT_EQ(world.Sent.size(), 2u);

    // A rule that is disabled while its order works stays disabled, also if that isn't accepted yet. If it is
    // enabled, it waits for that order.
    const QString key = world.Rule().Key();
    world.Rules->Disable(key);
    const QString second = world.Answer();
    EXPECT_EQ(world.Rule().State, ERuleState::Disabled);
    world.Rules->Enable(key);
    EXPECT_EQ(world.Rule().State, ERuleState::Working);
    world.Rules->Disable(key);
    world.Deal(second, 5);
    EXPECT_EQ(world.Rule().State, ERuleState::Disabled);
    world.Rules->Delete(key);
    EXPECT_TRUE(QFile::exists(world.Path()));  // the night session belongs to the day before
    EXPECT_TRUE(platform::TIniFile(world.Path()).ReadSections().isEmpty());
}

// At midnight, the rules of an earlier day are forgotten while a quote or an answer is taken.
TEST(PriceRulesTest, AfterMidnightEachRuleStillSendsItsOwnOrders) {
    TRuleWorld world;
    platform::TIniFile file(world.Path(QStringLiteral("20260102")));
    const QString old = QStringLiteral("de-mo-100000");
    file.WriteString(old, QStringLiteral("Price"), QStringLiteral("10"));
    file.WriteString(old, QStringLiteral("Counter"), Here);
    file.Save();
    world.Restart();
    world.Time = QDateTime(QDate(2026, 1, 5), QTime(23, 59, 50), Qt::UTC);
    world.Add(ERuleKind::BuyBelow, "10.5");
    world.Add(ERuleKind::SellAbove, "100");
    ASSERT_EQ(world.Rules->Rules().size(), 3u);
    world.Time = world.Time.addSecs(10);
    world.Quote(9, 5, 10, 5);
    ASSERT_EQ(world.Sent.size(), 1u);
    EXPECT_EQ(world.Sent[0].Order.BuySell, EBuySell::Buy);
}

TEST(PriceRulesTest, AnOrderMayBeRefusedAtMidnight) {
    TRuleWorld world;
    world.Time = QDateTime(QDate(2026, 1, 5), QTime(23, 59, 59), Qt::UTC);
    world.Add(ERuleKind::BuyBelow, "10.5");
    world.Quote(9, 5, 10, 5);
    world.Time = world.Time.addSecs(1);
    world.Answer(QStringLiteral("资金不足"), EFate::Answered);
    EXPECT_EQ(world.Rule().State, ERuleState::Armed);
    EXPECT_EQ(world.Warnings.size(), 1);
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
        EXPECT_EQ(world.Warnings.size(), 1);
        if (state == ERuleState::Working) continue;
        world.Time = world.Time.addSecs(60);
        world.Quote(9, 5, 10, 5);
        EXPECT_EQ(world.Sent.size(), 2u);
        world.Answer(text, fate);
        EXPECT_EQ(world.Warnings.size(), 1);  // no further message all night
    }
}

TEST(PriceRulesTest, AnOrderThatTheCounterDoesNotListFreesItsRule) {
    TRuleWorld world;
    world.Add(ERuleKind::BuyBelow, "10.5");
    world.Quote(9, 5, 10, 5);
    world.Answer();
    const QString key = world.Rule().Key();
    for (int i = 0; i < 2; ++i) {
        world.Ticks += 10000;
        EXPECT_EQ(world.Warnings.size(), 0);
        world.List({});
    }
    EXPECT_EQ(world.Warnings.size(), 1);
    world.Time = world.Time.addSecs(60);
    world.Quote(9, 5, 10, 5);
    EXPECT_EQ(world.Sent.size(), 1u);  // only after the user has checked the order

    // After a restart, the order's fate is still unknown, and the user is told when the account logs in.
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
    EXPECT_EQ(world.Rule().Account, Account);
    EXPECT_EQ(world.Rule().State, ERuleState::Working);
    world.List({QStringLiteral("已成;%1;de-mo;CU03;开仓;买入;10;5;5;0;10:00:00;-;-").arg(no)});
    EXPECT_EQ(world.Rule().State, ERuleState::Armed);

    platform::TIniFile file(world.Path());
    file.WriteString(world.Rule().Key(), QStringLiteral("Price"), QStringLiteral("9.5"));
    for (const QString& kind : {QStringLiteral("3"), QStringLiteral("2.")}) {
        const QString key = QStringLiteral("de-mo-") + kind;
        file.WriteString(key, QStringLiteral("BankerType"), kind);
        file.WriteString(key, QStringLiteral("Price"), QStringLiteral("100"));
        file.WriteString(key, QStringLiteral("Counter"), Here);
    }
    file.Save();
    world.Rules->Tick();
    EXPECT_EQ(world.Rules->Rules().size(), 3u);
    world.Time = world.Time.addSecs(60);
    world.Quote(9, 5, 10, 5);  // above the new price; and rules of an unknown kind do nothing
    EXPECT_EQ(world.Sent.size(), 1u);
}

TEST(PriceRulesTest, TradesOnlyAtItsOwnCounter) {
    TRuleWorld world;
    world.Add(ERuleKind::BuyBelow, "10.5");
    world.Restart(QStringLiteral("elsewhere:1"));
    world.Quote(9, 5, 10, 5);
    EXPECT_EQ(world.Sent.size(), 0u);
    EXPECT_EQ(world.Rules->CountArmed(), 0);
    // A file without counters comes from an older version, so the user has to decide.
    platform::TIniFile file(world.Path());
    file.WriteString(world.Rule().Key(), QStringLiteral("Counter"), {});
    file.Save();
    world.Restart();
    EXPECT_EQ(world.Rule().State, ERuleState::Disabled);
    world.Rules->Enable(world.Rule().Key());
    world.Quote(9, 5, 10, 5);
    EXPECT_EQ(world.Sent.size(), 1u);
}

TEST(PriceRulesTest, ASharedAccountNameHasAShareAtEachCounter) {
    TRuleWorld world;
    platform::TIniFile file(world.Folder.filePath(QStringLiteral("UserCfg.ini")));
    file.WriteInteger(QStringLiteral("Config"), Account, 10);  // by an older version
    file.Save();
    world.Restart(QStringLiteral("elsewhere:1"));
    EXPECT_EQ(world.Rules->GetShare(Account), 10);
    world.Rules->SetShare(Account, 100);
    EXPECT_EQ(world.Rules->GetShare(Account), 100);
    world.Restart();
    EXPECT_EQ(world.Rules->GetShare(Account), 10);
}

TEST(PriceRulesTest, NothingIsOrderedThatTheFileCouldRepeat) {
    TRuleWorld world;
    world.Add(ERuleKind::BuyBelow, "10.5");
    ASSERT_TRUE(QFile::remove(world.Path()));
    ASSERT_TRUE(QDir(world.Folder.path()).mkdir(QStringLiteral("20260105.ini")));
    world.Quote(9, 5, 10, 5);
    world.Time = world.Time.addSecs(60);
    world.Quote(9, 5, 10, 5);
    EXPECT_EQ(world.Sent.size(), 0u);
    EXPECT_EQ(world.Warnings.size(), 1);
    EXPECT_NE(world.Add(ERuleKind::BuyBelow, "10.5"), QString());
}

TEST(PriceRulesTest, TogetherRulesTakeNoMoreThanIsOffered) {
    TRuleWorld world;
    world.Rules->SetShare(Account, 80);
    for (int i = 0; i < 3; ++i)
        world.Add(ERuleKind::BuyBelow, "10.5");
    world.Quote(9, 5, 10, 10);
    ASSERT_EQ(world.Sent.size(), 2u);
    EXPECT_EQ(world.Sent[0].Order.Quantity, 8);
    EXPECT_EQ(world.Sent[1].Order.Quantity, 2);
    world.Deal(world.Answer(), 2);
    world.Quote(9, 5, 10, 10);  // the quote is from before the deal
    EXPECT_EQ(world.Sent.size(), 2u);
    world.Ticks += 5000;
    world.Quote(9, 5, 10, 10);
    ASSERT_EQ(world.Sent.size(), 3u);
    EXPECT_EQ(world.Sent[2].Order.Quantity, 2);
}

TEST(PriceRulesTest, ADealIsInTheQuoteWhenTheDaysVolumeHasGrown) {
    TRuleWorld world;
    world.Add(ERuleKind::BuyBelow, "10.5");
    world.Quote(9, 5, 10, 10, 700);
    world.Deal(world.Answer(), 10);
    world.Wait(60000);
    world.Quote(9, 5, 10, 10, 700);  // the server's quotes don't change
    EXPECT_EQ(world.Sent.size(), 1u);
    world.Quote(9, 5, 10, 10, 710);
    EXPECT_EQ(world.Sent.size(), 2u);
}

TEST(PriceRulesTest, AnOrderOfAnEarlierRunTakesItsPartOfTheOffer) {
    TRuleWorld world;
    world.Add(ERuleKind::BuyBelow, "10.5");
    world.Quote(9, 5, 10, 8);
    world.Answer();
    world.Add(ERuleKind::BuyBelow, "10.5");
    const QString no = QStringLiteral("77");  // unknown to this run of the program
    platform::TIniFile file(world.Path());
    file.WriteString(world.Rule().Key(), QStringLiteral("EntrustSerial"), no);
    file.Save();
    world.Restart();
    world.Quote(9, 5, 10, 10);  // the order's quantity isn't known yet
    EXPECT_EQ(world.Sent.size(), 1u);
    world.List({QStringLiteral("已报;%1;de-mo;CU03;开仓;买入;10;8;0;0;10:00:00;-;-").arg(no)});
    world.Quote(9, 5, 10, 10);
    ASSERT_EQ(world.Sent.size(), 2u);
    EXPECT_EQ(world.Sent[1].Order.Quantity, 2);
}

TEST(PriceRulesTest, OrderNumbersMeanNothingAtAnotherCounterOrOnItsNextDay) {
    for (const bool isElsewhere : {true, false}) {
        TRuleWorld world;
        world.Add(ERuleKind::BuyBelow, "10.5");
        world.Quote(9, 5, 10, 5);
        const QString no = world.Answer();
        world.ClosedOn = world.Time.addSecs(5 * 3600);
        if (!isElsewhere) world.Time = world.Time.addSecs(11 * 3600);  // in the night session
        world.Restart(isElsewhere ? QStringLiteral("elsewhere:1") : Here);
        const QString time = world.Time.toString(QStringLiteral("hh:mm:ss"));
        for (int i = 0; i < 2; ++i) {
            world.Ticks += 6000;
            world.List({QStringLiteral("已成;%1;de-mo;CU03;开仓;买入;10;5;5;0;%2;-;-").arg(no, time)});
        }
        EXPECT_TRUE(world.Warnings.isEmpty());
        if (isElsewhere) world.Restart();
        EXPECT_EQ(world.Rule().State, isElsewhere ? ERuleState::Working : ERuleState::Armed);
        EXPECT_EQ(world.Rule().EntrustSerial, isElsewhere ? no : QStringLiteral("0"));
    }
}

TEST(PriceRulesTest, WhatWasDisabledOrDeletedOnAFullDiskStaysSo) {
    TRuleWorld world;
    world.Add(ERuleKind::BuyBelow, "10.5");
    world.Add(ERuleKind::BuyBelow, "10.4");
    const QString first = world.Rule().Key(), second = world.Rules->Rules()[1].Key();
    world.Block(true);
    world.Rules->Disable(first);
    world.Rules->Disable(second);
    world.Rules->Delete(second);
    EXPECT_EQ(world.Warnings.size(), 2);
    world.Block(false);
    world.Ticks += 60000;
    world.Rules->Tick();
    world.Restart();
    ASSERT_EQ(world.Rules->Rules().size(), 1u);
    EXPECT_EQ(world.Rule().State, ERuleState::Disabled);
}

TEST(PriceRulesTest, TellsWhatElseStopsARule) {
    TRuleWorld world;
    world.Add(ERuleKind::BuyBelow, "10.5");
    const QString key = world.Rule().Key(), state = QStringLiteral("State");
    for (const char* text : {"-1", "7", "O", "2"}) {  // invalid values must not cause an order
        world.Edit(
            [&](platform::TIniFile& file) { file.WriteString(key, state, QString::fromLatin1(text)); });
        EXPECT_EQ(world.Rule().State, ERuleState::Disabled) << text;
        EXPECT_EQ(world.Warnings.size(), 1);
    }
    world.Edit([&](platform::TIniFile& file) { file.WriteInteger(key, state, 0); });
    EXPECT_EQ(world.Warnings.size(), 2);

    world.Quote(9, 5, 10, 5);
    const QString no = world.Answer();
    world.Wait(6000);
    world.Rules->Tick();
    world.Rules->Tick();
    EXPECT_EQ(world.Warnings.size(), 3);  // the order isn't dealt, and the rule doesn't order again meanwhile
    world.Rules->Disable(key);
    world.Rules->Tick();
    EXPECT_EQ(world.Warnings.size(), 3);
    world.ListWorking(no, "10:00:00");
    EXPECT_EQ(world.Warnings.size(), 4);  // the order is still working
    world.Deal(no, 5);

    // An editor writes back what it has read while the order was working.
    world.Edit([&](platform::TIniFile& file) {
        file.WriteInteger(key, state, 1);
        file.WriteString(key, QStringLiteral("EntrustSerial"), no);
    });
    EXPECT_EQ(world.Rule().State, ERuleState::Armed);
}

TEST(PriceRulesTest, AnOrderThatOutlivesItsRuleIsTold) {
    TRuleWorld world;
    world.Time = QDateTime(QDate(2026, 1, 6), QTime(2, 0), Qt::UTC);
    world.Restart();
    world.Add(ERuleKind::BuyBelow, "10.5");
    world.Quote(9, 5, 10, 5);
    const QString no = world.Answer();
    world.Time = world.Time.addSecs(3600);  // the counter's day ends in the afternoon
    world.Trades = false;
    world.Rules->Tick();
    world.ListWorking(no, "02:00:00");
    EXPECT_EQ(world.Warnings.size(), 1) << "while the market is closed a list may be old";
    world.Trades = true;
    world.Rules->Tick();
    world.ListWorking(no, "02:00:00");
    ASSERT_EQ(world.Warnings.size(), 2);
    EXPECT_TRUE(world.Warnings[1].contains(QStringLiteral("这笔委托还在柜台")));
    world.Deal(no, 5);
    world.Rules->Tick();
    ASSERT_EQ(world.Warnings.size(), 3);
    EXPECT_TRUE(world.Warnings[2].contains(QStringLiteral("委托已经结束，成交5手")));
}

TEST(PriceRulesTest, OneThatIsAddedAfterTheCloseWaitsForTheNextDay) {
    TRuleWorld world;
    world.Time = QDateTime(QDate(2026, 1, 10), QTime(12, 0), Qt::UTC);  // a Saturday
    world.NextDay = QDate(2026, 1, 12);
    world.Restart();
    world.Add(ERuleKind::BuyBelow, "10.5");
    world.Time = world.Time.addDays(1);
    world.Rules->Tick();
    world.Restart();
    world.Time = QDateTime(world.NextDay, QTime(9, 0), Qt::UTC);
    world.Rules->Tick();
    ASSERT_EQ(world.Rules->Rules().size(), 1u);
    world.Quote(9, 5, 10, 5);
    EXPECT_EQ(world.Sent.size(), 1u);
    EXPECT_TRUE(world.Warnings.isEmpty());
}

TEST(PriceRulesTest, ASectionThatStandsTwiceIsOneRule) {
    TRuleWorld world;
    world.Add(ERuleKind::BuyBelow, "10.5");
    QFile file(world.Path());
    ASSERT_TRUE(file.open(QFile::ReadWrite));
    const QByteArray bytes = file.readAll();
    file.write(bytes);
    file.close();
    world.Rules->Tick();
    ASSERT_EQ(world.Rules->Rules().size(), 1u);
    world.Rules->Disable(world.Rule().Key());
    world.Quote(9, 5, 10, 5);
    EXPECT_EQ(world.Sent.size(), 0u);
}

TEST(PriceRulesTest, ItsTradingDayEndsItOnce) {
    for (const bool runsOn : {true, false}) {
        TRuleWorld world;
        world.Time = QDateTime(QDate(2026, 1, 9), QTime(22, 0), Qt::UTC);  // a Friday
        world.Restart();
        world.Add(ERuleKind::BuyBelow, "10.5");
        // In the night session of that Friday.
        world.Time = QDateTime(QDate(2026, 1, 10), QTime(1, 0), Qt::UTC);
        if (!runsOn) world.Restart();
        world.Rules->Tick();
        EXPECT_EQ(world.Rule().State, ERuleState::Armed);
        world.Time = QDateTime(QDate(2026, 1, 12), QTime(9, 0), Qt::UTC);
        world.Quote(9, 5, 10, 5);
        if (runsOn)
            world.Rules->Tick();
        else
            world.Restart();
        world.Quote(9, 5, 10, 5);
        EXPECT_EQ(world.Sent.size(), 0u);
        ASSERT_EQ(world.Rules->Rules().size(), 1u);
        EXPECT_EQ(world.Rule().State, ERuleState::Ended);
        EXPECT_EQ(world.Warnings.size(), 1);
        world.Rules->Tick();
        world.Restart();
        EXPECT_EQ(world.Warnings.size(), 1);
        EXPECT_TRUE(world.Rules->Rules().empty());
    }
}
