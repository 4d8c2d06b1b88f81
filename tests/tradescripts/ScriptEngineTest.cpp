#include "ScriptFolder.h"

#include <QDir>
#include <QTest>

#include "support/WaitFor.h"
#include "tradescripts/ScriptEngine.h"

using namespace tradescripts;

namespace {

const QString Trade =
    QStringLiteral("SafeScriptTrade(Script_record, Script_HQ.TradeCode, 1, 5, 0, '1', '1', '0');");

class ScriptEngineTest : public TScriptFolder {
protected:
    /// Loads the list and switches it on.
    void Start(const QStringList& tradeCodes = {QStringLiteral("GP01")}) {
        Engine = std::make_unique<TScriptEngine>(
            [this](const TScriptOrder& order, std::function<void()> answered) {
                Orders += order.Code;
                CountsOnDisk += Done();
                if (IsSilent)
                    Waiting.push_back(answered);
                else
                    answered();
            });
        QObject::connect(Engine.get(), &TScriptEngine::Told, [this](const QString& text) { Told += text; });
        ASSERT_TRUE(WaitFor([this] {
            return std::ranges::all_of(Engine->Scripts(), [](const auto& script) {
                return script->Loaded.Program || !script->Loaded.Problem.isEmpty();
            });
        }));
        Engine->SetTradeCodes(tradeCodes);
        Engine->SetOn(true);
    }
    void Quote(const QString& code = QStringLiteral("GP01"), int times = 1) {
        TScriptHQ hq;
        hq.TradeCode = code;
        for (int i = 0; i < times; ++i) {
            QTest::qWait(2);  // later than the run before
            Engine->RunForQuote(hq);
        }
    }

    std::unique_ptr<TScriptEngine> Engine;
    QStringList Orders, Told;
    QList<int> CountsOnDisk;  // when each order left
    bool IsSilent = false;
    std::vector<std::function<void()>> Waiting;
};

}  // namespace

TEST_F(ScriptEngineTest, NoMoreOrdersThanTheLimitHoweverRunsLie) {
    AddScript(QStringLiteral("a"), Trade + Trade + Trade, 7);
    Start();
    Quote(QStringLiteral("GP01"), 60);
    ASSERT_TRUE(WaitFor([this] { return Orders.size() == 7; }));
    Quote(QStringLiteral("GP01"), 20);
    QTest::qWait(50);
    EXPECT_EQ(Orders.size(), 7);
    // The count is on the disk before its order leaves.
    for (int i = 0; i < CountsOnDisk.size(); ++i)
        EXPECT_GT(CountsOnDisk[i], i);
    EXPECT_EQ(Done(), 7);
    EXPECT_EQ(Told.filter(QStringLiteral("希望运行次数 7")).size(), 1);
}

TEST_F(ScriptEngineTest, SettingsRunOrdersNothing) {
    AddScript(QStringLiteral("a"), QString(), 5,
              QStringLiteral("GP01'; Script_record.iMax := 9; ") + Trade +
                  QStringLiteral(" Script_record.sNote := '"));
    Start();
    QTest::qWait(50);
    EXPECT_EQ(Orders, QStringList());
    EXPECT_EQ(Engine->GetCodes(), QStringList{QStringLiteral("GP01")});
}

TEST_F(ScriptEngineTest, WhoRunsOnAQuote) {
    AddScript(QStringLiteral("other"), Trade, 9, QStringLiteral("GP011，GP0"));
    AddScript(QStringLiteral("wide"), Trade, 9, QStringLiteral("AU， GP01"));
    AddScript(QStringLiteral("never"), Trade, 0);
    List(QStringLiteral("gone.pcu"), 9);
    Start();
    Quote(QStringLiteral("AU"));  // no account trades it
    Quote();
    ASSERT_TRUE(WaitFor([this] { return !Orders.isEmpty(); }));
    QTest::qWait(50);
    EXPECT_EQ(Orders, QStringList{QStringLiteral("GP01")});
    EXPECT_EQ(Done(1), 1);
    // A missing file keeps its place in the list.
    ASSERT_EQ(Engine->Scripts().size(), 4u);
    EXPECT_EQ(Engine->Scripts()[3]->Loaded.Problem, QStringLiteral("文件不存在"));
    EXPECT_EQ(platform::TIniFile(Path(QStringLiteral("ScriptConfig.ini"))).ReadSections().size(), 4);
}

TEST_F(ScriptEngineTest, OffEndsRunsAndTheirOrders) {
    AddScript(QStringLiteral("a"), QStringLiteral("while True do ") + Trade, 1000000);
    Start();
    Quote();
    ASSERT_TRUE(WaitFor([this] { return Orders.size() > 3; }));
    Engine->SetOn(false);
    const qsizetype orders = Orders.size();
    QTest::qWait(100);
    EXPECT_EQ(Orders.size(), orders);
    EXPECT_FALSE(Engine->IsAnyReady());
}

TEST_F(ScriptEngineTest, SilentCounterHoldsFourRunsAndNoMore) {
    IsSilent = true;
    AddScript(QStringLiteral("a"), Trade, 100);
    Start();
    Quote(QStringLiteral("GP01"), 20);
    ASSERT_TRUE(WaitFor([this] { return Waiting.size() == 4; }));
    QTest::qWait(50);
    EXPECT_EQ(Waiting.size(), 4u);
    EXPECT_EQ(Done(), 4);
    Waiting[0]();
    QTest::qWait(100);
    Quote();
    EXPECT_TRUE(WaitFor([this] { return Waiting.size() == 5; }));
    // The end of the program doesn't wait for the others.
    Engine.reset();
}

TEST_F(ScriptEngineTest, ErrorsAreToldOnceAndHurtNobodyElse) {
    AddScript(QStringLiteral("bad"), QStringLiteral("i := i div (i - i);"), 9, QStringLiteral("GP01"),
              QStringLiteral("var i: Integer;"));
    AddScript(QStringLiteral("deep"), QStringLiteral("f(1)"), 9, QStringLiteral("GP01"),
              QStringLiteral("function f(i: Integer): Integer; begin result := f(i + 1) + 1 end;"));
    AddScript(QStringLiteral("good"), Trade, 9);
    Start();
    Quote(QStringLiteral("GP01"), 5);
    ASSERT_TRUE(WaitFor([this] { return !Orders.isEmpty() && Told.size() >= 2; }));
    QTest::qWait(50);
    ASSERT_EQ(Told.size(), 2) << Told.join(u'\n').toStdString();
    EXPECT_EQ(Told.filter(QStringLiteral("脚本“bad”第 2 行出错")).size(), 1);
    EXPECT_EQ(Told.filter(QStringLiteral("脚本“deep”第 1 行出错")).size(), 1);
}

TEST_F(ScriptEngineTest, ACountThatCannotBeSavedSendsNothing) {
    AddScript(QStringLiteral("a"), Trade, 9);
    Start();
    // A folder in the file's place.
    QFile::remove(Path(QStringLiteral("ScriptConfig.ini")));
    QDir().mkpath(Path(QStringLiteral("ScriptConfig.ini/x")));
    Quote();
    ASSERT_TRUE(WaitFor([this] { return !Told.isEmpty(); }));
    EXPECT_TRUE(Told[0].contains(QStringLiteral("没有发出委托"))) << Told[0].toStdString();
    EXPECT_EQ(Orders, QStringList());
    EXPECT_EQ(Engine->Scripts()[0]->Entry->Done, 0);
}
