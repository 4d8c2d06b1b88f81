#include "ScriptFolder.h"

#include <QDir>
#include <QElapsedTimer>
#include <QPushButton>
#include <QThread>

#include "support/WaitFor.h"
#include "tradescripts/ManageForm.h"

using namespace tradescripts;

namespace {

const QString Trade =
    QStringLiteral("SafeScriptTrade(Script_record, Script_HQ.TradeCode, 1, 5, 0, '1', '1', '0');");

class ScriptEngineTest : public TScriptFolder {
protected:
    /// Loads the list of scripts and switches them on.
    void Start(const QStringList& tradeCodes = {QStringLiteral("GP01")}) {
        Engine = std::make_unique<TScriptEngine>(
            [this](const TScriptOrder& order, const TAnswered& answered) {
                Orders += order.Code;
                CountsOnDisk += Done();
                if (IsSilent)
                    Waiting.push_back(answered);
                else
                    answered(IsReachable);
            },
            [this](const QString& code) {
                return IsLive ? std::optional(TScriptHQ{.TradeCode = code}) : std::nullopt;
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
            const double now = ScriptNow();
            while (ScriptNow() <= now)  // waits until the time has changed since the last run
                QCoreApplication::processEvents();
            Engine->RunForQuote(hq);
        }
    }

    std::unique_ptr<TScriptEngine> Engine;
    QStringList Orders, Told;
    QList<int> CountsOnDisk;  // the stored count when each order was sent
    bool IsSilent = false, IsReachable = true, IsLive = true;
    std::vector<TAnswered> Waiting;
};

}  // namespace

TEST_F(ScriptEngineTest, NoMoreOrdersThanTheLimitHoweverRunsLie) {
    AddScript(QStringLiteral("a"), Trade + Trade + Trade, 7);
    Start();
    Quote(QStringLiteral("GP01"), 60);
    ASSERT_TRUE(WaitFor([this] { return Quote(), Orders.size() == 7; }));
    Quote(QStringLiteral("GP01"), 20);
    // When the limit is raised by one, only one more order is sent, and not those that were held back.
    ++Engine->Scripts()[0]->Entry->Max;
    Quote();
    ASSERT_TRUE(WaitFor([this] { return Orders.size() > 7; }));
    EXPECT_EQ(Orders.size(), 8);
    // The count is saved before its order is sent.
    for (int i = 0; i < CountsOnDisk.size(); ++i)
        EXPECT_GT(CountsOnDisk[i], i);
    EXPECT_EQ(Done(), 8);
    EXPECT_EQ(Told.filter(QStringLiteral("希望运行次数 7")).size(), 1);
}

TEST_F(ScriptEngineTest, SettingsRunOrdersNothing) {
    AddScript(QStringLiteral("a"), QString(), 5,
              QStringLiteral("GP01'; Script_record.iMax := 9; ") + Trade +
                  QStringLiteral(" Script_record.sNote := '"));
    Start();
    EXPECT_EQ(Orders, QStringList());
    EXPECT_EQ(Engine->GetCodes(), QStringList{QStringLiteral("GP01")});
}

TEST_F(ScriptEngineTest, WhoRunsOnAQuote) {
    AddScript(QStringLiteral("other"), Trade, 9, QStringLiteral("GP011，GP0"));
    AddScript(QStringLiteral("broken"), Trade, 9,
              QStringLiteral("GP01'; i := 1 div i; Script_record.sNote := '"),
              QStringLiteral("var i: Integer;"));
    AddScript(QStringLiteral("wide"), Trade, 9, QStringLiteral("AU， GP01"));
    AddScript(QStringLiteral("never"), Trade, 0);
    List(QStringLiteral("gone.pcu"), 9);
    Start();
    Quote(QStringLiteral("AU"));  // no account trades this code
    for (int i = 1; i <= 3; ++i) {
        Quote();
        ASSERT_TRUE(WaitFor([&] { return Orders.size() >= i; }));
    }
    EXPECT_EQ(Orders.size(), 3);
    EXPECT_EQ(Done(2), 3);
    // A missing file stays in the list.
    ASSERT_EQ(Engine->Scripts().size(), 5u);
    EXPECT_EQ(Engine->Scripts()[4]->Loaded.Problem, QStringLiteral("文件不存在"));
    EXPECT_EQ(platform::TIniFile(Path(QStringLiteral("ScriptConfig.ini"))).ReadSections().size(), 5);
}

TEST_F(ScriptEngineTest, OffEndsRunsAndTheirOrders) {
    AddScript(QStringLiteral("a"), QStringLiteral("while True do ") + Trade, 1000000);
    AddScript(QStringLiteral("b"), Trade, 9, QStringLiteral("AU"));
    Start({QStringLiteral("GP01"), QStringLiteral("AU")});
    Quote();
    ASSERT_TRUE(WaitFor([this] { return Orders.size() > 3; }));
    Engine->SetOn(false);
    EXPECT_FALSE(Engine->IsAnyReady());
    Orders.clear();
    Engine->SetOn(true);
    Quote(QStringLiteral("AU"));
    ASSERT_TRUE(WaitFor([this] { return !Orders.isEmpty(); }));
    EXPECT_EQ(Orders, QStringList{QStringLiteral("AU")});
}

TEST_F(ScriptEngineTest, WhatAScriptHasNotedStaysWhenTheListChanges) {
    AddScript(QStringLiteral("a"),
              QStringLiteral("if Script_record.sNote <> 'held' then begin ") + Trade +
                  QStringLiteral(" Script_record.sNote := 'held'; end;"),
              5);
    Start();
    Quote();
    ASSERT_TRUE(WaitFor([this] { return Engine->Scripts()[0]->Entry->Note() == QStringLiteral("held"); }));
    Engine->SetList({Engine->Scripts()[0]->Entry});
    ASSERT_TRUE(WaitFor([this] { return Engine->Scripts()[0]->Loaded.Program != nullptr; }));
    Engine->SetOn(true);
    Quote(QStringLiteral("GP01"), 3);
    EXPECT_EQ(Orders.size(), 1);
}

TEST_F(ScriptEngineTest, AScriptThatSwitchesItselfOffStaysOffAfterARestart) {
    AddScript(QStringLiteral("a"), Trade + QStringLiteral(" Script_record.bYesNo := False;"), 5);
    Start();
    Quote();
    ASSERT_TRUE(WaitFor([this] { return !Orders.isEmpty() && !Engine->Scripts()[0]->Entry->YesNo; }));
    ASSERT_TRUE(WaitFor([this] { return !TScriptList().Read()[0]->YesNo; }));
    Start();
    Quote();
    EXPECT_EQ(Orders.size(), 1);
}

TEST_F(ScriptEngineTest, NothingMoreGoesOutBeforeTheCounterHasAnswered) {
    IsSilent = true;
    AddScript(QStringLiteral("a"),
              Trade + QStringLiteral(" Script_record.sNote := IntToStr(Script_record.iDone);"
                                     " Script_record.bYesNo := Script_record.iDone < 2;"),
              100);
    Start();
    Quote(QStringLiteral("GP01"), 20);
    ASSERT_TRUE(WaitFor([this] { return !Waiting.empty(); }));
    Quote(QStringLiteral("GP01"), 20);
    EXPECT_EQ(Waiting.size(), 1u);
    Waiting[0](true);
    // The quotes that came meanwhile count as one.
    ASSERT_TRUE(WaitFor([this] { return Waiting.size() == 2; }));
    // The script switches itself off, even if the user ends the run before the answer, and stays off when he
    // changes another setting in the manager.
    TForm_manage manager(*Engine, nullptr);
    Engine->SetOn(false);
    ASSERT_TRUE(WaitFor([this] { return !Engine->Scripts()[0]->Entry->YesNo; }));
    manager.findChild<controls::TReportList*>()->Select(0);
    for (auto* button : manager.findChildren<QPushButton*>())
        if (button->text() == QStringLiteral("设置间隔时间")) button->click();
    manager.reject();
    EXPECT_FALSE(Engine->Scripts()[0]->Entry->YesNo);
    ASSERT_TRUE(WaitFor([this] { return Engine->Scripts()[0]->Loaded.Program != nullptr; }));
    Engine->SetOn(true);
    Quote(QStringLiteral("GP01"), 3);
    EXPECT_EQ(Waiting.size(), 2u);
    IsSilent = false;
    // The program can end without waiting for an answer.
    Engine.reset();
}

TEST_F(ScriptEngineTest, AScriptNotesNoOrderThatItsEndHeldBack) {
    AddScript(QStringLiteral("a"), Trade + QStringLiteral(" Script_record.sNote := 'held';"), 5);
    Start();
    Quote();
    // The order waits for this thread when the user switches the scripts off.
    const auto& entry = *Engine->Scripts()[0]->Entry;
    while (entry.Done == 0)
        QThread::msleep(1);
    QThread::msleep(50);
    Engine->SetOn(false);
    EXPECT_TRUE(WaitFor([&] { return entry.Done == 0; }));
    EXPECT_FALSE(WaitFor([&] { return entry.Note() == QStringLiteral("held"); }, 300));
    EXPECT_EQ(Orders, QStringList());
}

// A quote that came during a run may be old when the run ends.
TEST_F(ScriptEngineTest, AfterARunEachCodeStartsTheScriptWithItsPresentQuote) {
    IsSilent = true;
    AddScript(QStringLiteral("a"), Trade, 100, QStringLiteral("GP01,AU"));
    Start({QStringLiteral("GP01"), QStringLiteral("AU")});
    Quote();
    ASSERT_TRUE(WaitFor([this] { return Waiting.size() == 1; }));
    Quote(QStringLiteral("AU"));
    Quote();
    Waiting[0](true);
    ASSERT_TRUE(WaitFor([this] { return Waiting.size() == 2; }));
    IsLive = false;
    Waiting[1](true);
    EXPECT_FALSE(WaitFor([this] { return Waiting.size() == 3; }, 300));
    EXPECT_EQ(Orders, (QStringList{QStringLiteral("GP01"), QStringLiteral("AU")}));
}

TEST_F(ScriptEngineTest, ErrorsAreToldOnceAndHurtNobodyElse) {
    AddScript(QStringLiteral("bad"), QStringLiteral("i := i div (i - i);"), 9, QStringLiteral("GP01"),
              QStringLiteral("var i: Integer;"));
    AddScript(QStringLiteral("deep"), QStringLiteral("f(1)"), 9, QStringLiteral("GP01"),
              QStringLiteral("function f(i: Integer): Integer; begin result := f(i + 1) + 1 end;"));
    AddScript(QStringLiteral("good"), Trade, 9);
    Start();
    for (int i = 1; i <= 5; ++i) {
        Quote();
        ASSERT_TRUE(WaitFor([&] { return Orders.size() == i; }));
    }
    ASSERT_TRUE(WaitFor([this] { return Told.size() >= 2; }));
    ASSERT_EQ(Told.size(), 2) << Told.join(u'\n').toStdString();
    EXPECT_EQ(Told.filter(QStringLiteral("脚本“bad”第 2 行出错")).size(), 1);
    EXPECT_EQ(Told.filter(QStringLiteral("脚本“deep”第 1 行出错")).size(), 1);
}

TEST_F(ScriptEngineTest, ACountThatCannotBeSavedSendsNothing) {
    AddScript(QStringLiteral("a"), Trade, 9);
    Start();
    // A folder in place of the file.
    QFile::remove(Path(QStringLiteral("ScriptConfig.ini")));
    QDir().mkpath(Path(QStringLiteral("ScriptConfig.ini/x")));
    Quote();
    ASSERT_TRUE(WaitFor([this] { return !Told.isEmpty(); }));
    EXPECT_TRUE(Told[0].contains(QStringLiteral("没有发出委托"))) << Told[0].toStdString();
    EXPECT_EQ(Orders, QStringList());
    EXPECT_EQ(Engine->Scripts()[0]->Entry->Done, 0);
}

TEST_F(ScriptEngineTest, AnOrderThatWasNotSentLeavesTheLimitAlone) {
    IsReachable = false;
    AddScript(QStringLiteral("a"), Trade + Trade, 1);
    Start();
    Quote();
    ASSERT_TRUE(WaitFor([this] { return Orders.size() == 1; }));
    QElapsedTimer pause;
    pause.start();
    IsReachable = true;
    ASSERT_TRUE(WaitFor([this] { return Orders.size() == 2; }));
    EXPECT_GT(pause.elapsed(), 900);
    EXPECT_EQ(CountsOnDisk, (QList<int>{1, 1}));
    EXPECT_EQ(Told.size(), 1);  // says that the second order has reached the limit
    // The same if the answer comes after the scripts have ended.
    IsSilent = true;
    ++Engine->Scripts()[0]->Entry->Max;
    Quote();
    ASSERT_TRUE(WaitFor([this] { return !Waiting.empty(); }));
    EXPECT_EQ(Done(), 2);
    Engine->SetOn(false);
    Waiting[0](false);
    EXPECT_TRUE(WaitFor([this] { return Done() == 1; }));
}

TEST_F(ScriptEngineTest, SectionsOfOneNameAreTwoScriptsThatKnowTheirPaths) {
    const QString trade =
        QStringLiteral("SafeScriptTrade(Script_record, Script_record.sName, 1, 5, 0, '1', '1', '0');");
    AddScript(QStringLiteral("a"), trade, 1);
    AddScript(QStringLiteral("b"), trade, 1);
    const QString config = Path(QStringLiteral("ScriptConfig.ini"));
    ASSERT_TRUE(platform::WriteFileSafely(config, platform::ReadWholeFile(config).replace("[1]", "[0]")));
    Start();
    Quote();
    ASSERT_TRUE(WaitFor([this] { return Orders.size() == 2; }));
    Orders.sort();
    EXPECT_EQ(Orders,
              (QStringList{Path(QStringLiteral("script/a.pcu")), Path(QStringLiteral("script/b.pcu"))}));
}
