// Tests of scripts in the trading window, with a counter that may misbehave.

#include <QCheckBox>
#include <QDir>
#include <QPushButton>
#include <QTest>
#include <QToolButton>

#include <csignal>

#include "controls/grid/ReportList.h"
#include "datacenter/MarketData.h"
#include "datacenter/QuotePrices.h"
#include "dialogs/SystemEnd.h"
#include "editors/CodeEditor.h"
#include "platform/Clock.h"
#include "platform/Gbk.h"
#include "ScriptFolder.h"
#include "standin/counter/TradeCounter.h"
#include "support/LiveCenter.h"
#include "support/ModalWindow.h"
#include "support/NotingDialogs.h"
#include "support/WaitFor.h"
#include "tradescripts/ManageForm.h"
#include "tradescripts/Register.h"
#include "tradescripts/ScriptForm.h"
#include "tradewin/ClientMain.h"

namespace {

class ScriptDeskTest : public TScriptFolder {
protected:
    void Open() {
        ASSERT_TRUE(Counter.Listen());
        auto& services = market_.Services();
        services.Tables.SetTable(datacenter::EServerKind::Futures,
                                 book_.CodeTableFile(datacenter::EServerKind::Futures));
        tradedesk::TDeskRegistry registry;
        tradescripts::RegisterDesk(registry);
        Client = std::make_unique<tradewin::TfrmClient>(services_, registry);
        Client->show();
        trading::TServerParam server{QStringLiteral("柜台"), QStringLiteral("127.0.0.1")};
        server.JK = 0;
        server.TradePort = Counter.GetTradePort();
        server.PricePort = Counter.GetPushPort();
        Client->GetSession().Servers().WriteServer(server);
    }
    void Login(const char16_t* user) {
        ASSERT_TRUE(Client->GetSession()
                        .Login(QStringLiteral("柜台"), QString::fromUtf16(user), QStringLiteral("demo"),
                               [](const QString&) {})
                        .Ok);
    }
    QCheckBox& Box() { return *Client->findChild<QCheckBox*>(); }
    /// Sends a push that changes three price fields.
    void Push(int last) {
        auto& prices = market_.Services().Prices;
        const datacenter::TQuoteCode code{1, QStringLiteral("cu04")};
        prices.GetRecordByIndex(market_.Services().Codes.GetServerIndex(code))->Last = last;
        for (const int field : {datacenter::FieldLast, datacenter::FieldAverage, datacenter::FieldBid1}) {
            datacenter::TDailyHQ change;
            change.Code = code;
            change.Field = quint8(field);
            Client->OnRealHQ(change);
        }
    }
    int OrderRequests() {
        return int(std::ranges::count_if(Counter.TradeServer().GetRequests(),
                                         [](const QByteArray& line) { return line.startsWith("1|"); }));
    }
    QString Log() {
        QString text;
        for (const QString& name :
             QDir(Path(QStringLiteral("log"))).entryList({QStringLiteral("BusinessLog*")}))
            text += platform::FromGbk(platform::ReadWholeFile(Path(QStringLiteral("log/")) + name));
        return text;
    }

    TNotingDialogs Answers;
    standin::TMarketBook book_;
    standin::TTradeCounter Counter{0, book_};
    datacenter::TMarketData market_;
    TLiveCenter Center;
    datacenter::TMarketServices services_{market_.Services().Tables, market_.Services().Markets,
                                          market_.Services().Codes, market_.Services().Prices, Center};
    std::unique_ptr<tradewin::TfrmClient> Client;
};

const QString Cu = QStringLiteral("CU04");

void Press(const QWidget& window, const char16_t* caption) {
    for (auto* button : window.findChildren<QPushButton*>())
        if (button->text() == QString::fromUtf16(caption)) return button->click();
    FAIL() << "no button";
}

/// Writes a source with a time in the year 2020.
void WriteOld(const QString& path, const QString& source) {
    QString error;
    ASSERT_TRUE(tradescripts::WriteSource(path, source, error));
    QFile file(path);
    ASSERT_TRUE(file.open(QIODevice::ReadWrite));
    ASSERT_TRUE(file.setFileTime({{2020, 1, 2}, {3, 4, 5}}, QFileDevice::FileModificationTime));
}

}  // namespace

TEST_F(ScriptDeskTest, OnePushOneOrderOnEachAccount) {
    AddScript(
        QStringLiteral("a"),
        QStringLiteral("SafeScriptTrade(Script_record, 'CU04', 2, Script_HQ.Last_Price, 0, '2', '1', '0')"),
        9, Cu);
    Open();
    Login(u"demo");
    Login(u"u2");
    ASSERT_TRUE(WaitFor([this] { return Client->GetCodes().size() == 1; }));
    Push(50000);  // scripts are switched off
    QCoreApplication::processEvents();
    Box().click();
    EXPECT_TRUE(Answers.Shown.value(0).contains(QStringLiteral("demo、u2")));
    for (const int price : {50010, 50020}) {
        Push(price);
        ASSERT_TRUE(WaitFor([&] {
            const QByteArrayList requests = Counter.TradeServer().GetRequests();
            return std::ranges::count_if(requests, [&](const QByteArray& line) {
                       return line.contains(QByteArray::number(price));
                   }) == 2;
        }));
    }
    EXPECT_EQ(OrderRequests(), 4);
    EXPECT_EQ(Done(), 2);
    Login(u"0012");
    EXPECT_TRUE(Answers.Shown.last().contains(QStringLiteral("也在帐户0012上下单")));
}

TEST_F(ScriptDeskTest, WhatHasPiledUpInAHoldUpStartsNothing) {
    AddScript(QStringLiteral("a"),
              QStringLiteral("SafeScriptTrade(Script_record, 'CU04', 2, 50000, 0, '1', '1', '0')"), 9, Cu);
    Open();
    Login(u"demo");
    ASSERT_TRUE(WaitFor([this] { return Client->GetCodes().size() == 1; }));
    Box().click();
    Center.Current = false;
    Push(50000);
    QCoreApplication::processEvents();
    Push(50001);
    QCoreApplication::processEvents();
    EXPECT_EQ(Done(), 0);
    Center.Current = true;
    // Checked regularly, as a quiet market may not send another quote for a long time.
    Client->OnQuotesUpdated();
    ASSERT_TRUE(WaitFor([this] { return OrderRequests() > 0; }));
    EXPECT_EQ(Done(), 1);
}

TEST_F(ScriptDeskTest, APriceOrASideThatIsNoneIsNotSent) {
    AddScript(QStringLiteral("a"),
              QStringLiteral("SafeScriptTrade(Script_record, 'CU04', 2, 1 / 0, 0, '1', '1', '0');"
                             "SafeScriptTrade(Script_record, 'CU04', 2, 5, 0, 'B', '1', '0');"
                             "SafeScriptTrade(Script_record, 'CU04', 2, 5, 0, '1', '5', '0');"
                             "SafeScriptTrade(Script_record, 'CU03', 2, 5, 0, '1', '1', '0')"),
              3, Cu);
    AddScript(QStringLiteral("b"), QString(), 1,
              QStringLiteral("CU04'; i := 1 div i; Script_record.sNote := '"),
              QStringLiteral("var i: Integer;"));
    Open();
    Login(u"demo");
    ASSERT_TRUE(WaitFor([this] { return Client->GetCodes().size() == 1; }));
    Box().click();
    Push(50000);
    for (const char16_t* reason :
         {u"价格不正确", u"买卖方向不正确", u"开平方向不正确", u"委托(合约CU03)没有发出：已达到次数上限 3"})
        ASSERT_TRUE(WaitFor([&] { return Log().contains(QString::fromUtf16(reason)); }));
    EXPECT_EQ(OrderRequests(), 0);
    EXPECT_EQ(Done(), 3);  // otherwise the script would try for ever
    EXPECT_TRUE(WaitFor([this] { return Log().contains(QStringLiteral("脚本“b”不会运行：设置出错")); }));
}

TEST_F(ScriptDeskTest, AFaultOfTheCounterNeitherRepeatsAnOrderNorEndsTheScripts) {
    AddScript(QStringLiteral("a"),
              QStringLiteral("SafeScriptTrade(Script_record, 'CU04', 2, 50000, 0, '1', '1', '0')"), 9, Cu);
    Open();
    Login(u"demo");
    Login(u"u2");
    ASSERT_TRUE(WaitFor([this] { return Client->GetCodes().size() == 1; }));
    Box().click();
    int pushes = 0;
    for (const auto fault : {standin::TFault::EKind::Close, standin::TFault::EKind::Cut}) {
        Counter.TradeServer().SetFault({fault, 3}, "1|CU04", 1);  // for one of the two accounts
        Push(50000 + pushes++);
        ASSERT_TRUE(WaitFor([&] { return OrderRequests() == 2 * pushes; }));
        ASSERT_TRUE(WaitFor([&] { return Log().count(QStringLiteral("不知道柜台是否已经受理")) == pushes; }));
        EXPECT_EQ(Done(), pushes);
    }
    Counter.TradeServer().Refuse(true);
    Push(50010);
    ASSERT_TRUE(WaitFor([&] { return Log().count(QStringLiteral("数量2: 网络连接失败")) == 2; }));
    EXPECT_TRUE(WaitFor([&] { return Done() == pushes; }));
    Counter.TradeServer().Refuse(false);
    Push(50020);
    ASSERT_TRUE(WaitFor([&] { return OrderRequests() > 2 * pushes + 1; }));
    EXPECT_EQ(OrderRequests(), 2 * pushes + 2);
    EXPECT_EQ(Done(), pushes + 1);
}

TEST_F(ScriptDeskTest, OverNightOnlyLivePricesAndLiveLoginsCountAndNewContractsAreFound) {
    AddScript(QStringLiteral("a"),
              QStringLiteral("SafeScriptTrade(Script_record, 'CU04', 2, 50000, 0, '1', '1', '0')"), 9, Cu);
    Open();
    constexpr int CodeList = 16;
    Counter.SetAnswer(CodeList, QStringLiteral("成功|代码;名称|CU03;铜03"));
    Login(u"demo");
    Login(u"u2");
    Box().click();
    auto& tables = services_.Tables;
    tables.SetTable(datacenter::EServerKind::Futures, book_.CodeTableFile(datacenter::EServerKind::Spot));
    Q_EMIT Client->GetSession().Hub().Reconnected(trading::ECounterType::One);  // loads the codes
    ASSERT_TRUE(WaitFor([this] { return Client->GetSession().TradeCodes().contains(Cu); }));
    EXPECT_TRUE(Client->GetCodes().isEmpty());
    tables.SetTable(datacenter::EServerKind::Futures, book_.CodeTableFile(datacenter::EServerKind::Futures));
    Client->OnQuotesUpdated();
    EXPECT_EQ(Client->GetCodes().size(), 1);

    Center.Live = false;
    Push(50000);
    QCoreApplication::processEvents();
    Center.Live = true;
    Counter.SetAnswer(0, QStringLiteral("失败：密码错误"));
    Counter.SetAnswer(1, QStringLiteral("请重新登录"));
    Push(50001);
    ASSERT_TRUE(WaitFor([this] { return Log().contains(QStringLiteral("重新登录以前")); }));
    ASSERT_TRUE(WaitFor([this] { return Client->GetSession().Hub().RequestsUnderWay() == 0; }));
    EXPECT_EQ(OrderRequests(), 2);
    Push(50002);  // the other account continues
    ASSERT_TRUE(WaitFor([this] { return OrderRequests() == 3; }));
    ASSERT_TRUE(WaitFor([this] { return Client->GetSession().Hub().RequestsUnderWay() == 0; }));
    Login(u"demo");
    Login(u"u2");
    Push(50003);
    ASSERT_TRUE(WaitFor([this] { return OrderRequests() == 5; }));
    EXPECT_EQ(Done(), 3);
}

TEST_F(ScriptDeskTest, ARefusalForALostLoginLeavesTheLimitAlone) {
    AddScript(QStringLiteral("a"),
              QStringLiteral("SafeScriptTrade(Script_record, 'CU04', 2, 50000, 0, '1', '1', '0')"), 1, Cu);
    Open();
    Login(u"demo");
    ASSERT_TRUE(WaitFor([this] { return Client->GetCodes().size() == 1; }));
    Box().click();
    constexpr int OrderOperation = 1;
    Counter.SetAnswer(OrderOperation, QStringLiteral("请先登录"));
    Push(50000);
    ASSERT_TRUE(WaitFor([this] { return OrderRequests() == 1 && Done() == 0; }));
    Counter.SetAnswer(OrderOperation, {});
    ASSERT_TRUE(WaitFor([this] { return !Client->GetSession().Accounts()[0].IsLost; }));
    ASSERT_TRUE(WaitFor([&, price = 50000]() mutable {
        Push(++price);
        return OrderRequests() == 2;
    }));
    EXPECT_EQ(Done(), 1);
}

TEST_F(ScriptDeskTest, ASourceThatAnotherEditorChangedStopsItsLoadedProgram) {
    AddScript(QStringLiteral("a"),
              QStringLiteral("SafeScriptTrade(Script_record, 'CU04', 900, 50000, 0, '1', '1', '0')"), 9, Cu);
    Open();
    Login(u"demo");
    ASSERT_TRUE(WaitFor([this] { return Client->GetCodes().size() == 1; }));
    Box().click();
    QString error;
    const QString source = Path(QStringLiteral("script/a.pas"));
    ASSERT_TRUE(tradescripts::WriteSource(source, tradescripts::ScriptTemplate, error));
    Push(50000);
    EXPECT_TRUE(WaitFor([this] { return Log().contains(QStringLiteral("脚本“a”不会运行：请重新编译")); }));
    EXPECT_EQ(OrderRequests(), 0);
    EXPECT_EQ(Done(), 0);
}

TEST_F(ScriptDeskTest, ManagerKeepsCountsAndLeavesTheBoxClear) {
    AddScript(QStringLiteral("a"),
              QStringLiteral("SafeScriptTrade(Script_record, 'CU04', 2, 1, 0, '1', '1', '0')"), 3, Cu);
    List(QStringLiteral("a.pcu"), 0);
    List(QStringLiteral("gone.pcu"), 4);
    platform::TIniFile config(Path(QStringLiteral("TradeConfig.cfg")));
    config.WriteInteger(QStringLiteral("CONFIG"), QStringLiteral("ShowScriptHint"), 0);
    ASSERT_TRUE(config.Save());
    Open();
    QAbstractButton* manage = nullptr;
    for (auto* button : Client->findChildren<QToolButton*>())
        if (button->text() == QStringLiteral("程序化交易")) manage = button;
    ASSERT_TRUE(manage);
    manage->click();
    EXPECT_EQ(Answers.Shown, QStringList{QStringLiteral("尚未登录帐号!")});
    Login(u"demo");
    ASSERT_TRUE(WaitFor([this] { return Client->GetCodes().size() == 1; }));
    Box().click();
    Push(50000);
    ASSERT_TRUE(WaitFor([this] { return OrderRequests() == 1; }));

    WhenModal([](QWidget& window) {
        auto& list = *window.findChild<controls::TReportList*>();
        ASSERT_EQ(list.Rows().size(), 3u);
        EXPECT_EQ(list.Rows()[0].Cells.first(7), (QStringList{"是", "a.pcu", "CU04", "note", "3", "1", "0"}));
        EXPECT_EQ(list.Rows()[2].Cells[3], QStringLiteral("文件不存在"));
        list.Select(1);
        QTest::keyClick(&list, Qt::Key_Return);
        EXPECT_EQ(list.Rows()[0].Cells[0], QStringLiteral("是"));
        EXPECT_EQ(list.Rows()[1].Cells[0], QStringLiteral("否"));  // the same file can't be added twice
    });
    manage->click();
    EXPECT_FALSE(Box().isChecked());
    EXPECT_TRUE(Log().contains(QStringLiteral("程序化脚本已经停止")));
    const auto on = [this] {
        return platform::TIniFile(Path(QStringLiteral("ScriptConfig.ini")))
            .ReadBool(QStringLiteral("1"), QStringLiteral("YesNo"), true);
    };
    ASSERT_TRUE(WaitFor([&] { return !on(); }));
    EXPECT_EQ(Done(), 1);
}

TEST_F(ScriptDeskTest, OnlySavedTextBecomesTheProgramAndClearsTheCount) {
    AddScript(QStringLiteral("a"), QStringLiteral("Script_record.iDone := 3"), 9, Cu);
    const QString source = Path(QStringLiteral("script/a.pas"));
    QString error;
    ASSERT_TRUE(tradescripts::WriteSource(source, tradescripts::ScriptTemplate, error));
    tradescripts::TScriptEngine engine([](const auto&, const auto&) {},
                                       [](const auto&) { return std::nullopt; });
    engine.Scripts()[0]->Entry->Done = 3;
    tradescripts::TForm_manage manager(engine, nullptr);
    const auto done = [&] { return manager.findChild<controls::TReportList*>()->Rows()[0].Cells[5]; };
    manager.findChild<controls::TReportList*>()->Select(0);
    WhenModal([](QWidget&) {});
    Press(manager, u"编辑");
    EXPECT_EQ(done(), QStringLiteral("3"));
    const QString program = Path(QStringLiteral("script/a.pcu"));
    const QString changed = tradescripts::ScriptTemplate + QStringLiteral("//900");
    for (const bool isSaved : {false, true}) {
        WhenModal([&](QWidget& editor) {
            editor.findChild<editors::TCodeEditor*>()->ReplaceText(changed);
            Press(editor, u"编译成二进制文件");
            if (isSaved) return Press(editor, u"保存(源)文件");
            Answers.Answer = false;
            editor.close();
            EXPECT_TRUE(editor.isVisible());
            Answers.Answer = true;
        });
        Press(manager, u"编辑");
        EXPECT_EQ(tradescripts::LoadScript(program).Source == changed, isSaved);
        EXPECT_EQ(done(), isSaved ? QStringLiteral("0") : QStringLiteral("3"));
    }

    // The source says 1, so the program with 900 must not run.
    const auto isReady = [&] { return bool(engine.Scripts()[0]->Loaded.Program); };
    manager.reject();
    ASSERT_TRUE(WaitFor(isReady));
    WhenModal([&](QWidget& editor) {
        editor.findChild<editors::TCodeEditor*>()->ReplaceText(tradescripts::ScriptTemplate +
                                                               QStringLiteral("//1"));
        Press(editor, u"保存(源)文件");
    });
    Press(manager, u"编辑");
    manager.reject();
    ASSERT_TRUE(WaitFor([&] { return !engine.Scripts()[0]->Loaded.Problem.isEmpty(); }));
    EXPECT_FALSE(isReady());
    EXPECT_EQ(engine.Scripts()[0]->Loaded.Problem, QStringLiteral("请重新编译"));
}

TEST_F(ScriptDeskTest, UnsavedTextOutlivesAnEndThatNobodyAnnounces) {
    const QString source = Path(QStringLiteral("script/a.pas")), draft = source + u'~';
    QString error;
    ASSERT_TRUE(tradescripts::WriteSource(source, QStringLiteral("saved"), error));
    tradescripts::TScript_Form editor(source, nullptr);
    auto& text = *editor.findChild<editors::TCodeEditor*>();
    text.ReplaceText(QStringLiteral("unsaved"));
    EXPECT_TRUE(WaitFor([&] { return platform::ReadWholeFile(draft) == "unsaved"; }));
    text.Undo();
    EXPECT_TRUE(WaitFor([&] { return !QFile::exists(draft); }));

    // Undoing restored changes only shows the text before them.
    ASSERT_TRUE(tradescripts::WriteSource(draft, QStringLiteral("unsaved"), error));
    tradescripts::TScript_Form next(source, nullptr);
    next.findChild<editors::TCodeEditor*>()->Undo();
    next.done(0);  // as when the system ends the program
    EXPECT_TRUE(QFile::exists(draft));
    for (const bool answer : {false, true}) {
        Answers.Answer = answer;
        next.reject();
        EXPECT_EQ(QFile::exists(draft), !answer);
    }
}

#ifdef Q_OS_UNIX
TEST_F(ScriptDeskTest, AnEndThatTheSystemAsksForKeepsUnsavedText) {
    const QString source = Path(QStringLiteral("script/a.pas"));
    QString error;
    ASSERT_TRUE(tradescripts::WriteSource(source, QStringLiteral("saved"), error));
    for (const QString& path : {source, QString()}) {  // an existing script, and a new one
        const auto textOf = [](QWidget& editor) { return editor.findChild<editors::TCodeEditor*>(); };
        {
            dialogs::TSystemEnd end;
            tradescripts::TScript_Form editor(path, nullptr);
            textOf(editor)->ReplaceText(QStringLiteral("unsaved"));
            QTimer::singleShot(0, &editor, [] { raise(SIGTERM); });
            editor.exec();
        }
        foundation::SetDialogs(&Answers);
        tradescripts::TScript_Form next(path, nullptr);
        EXPECT_EQ(textOf(next)->GetText(), QStringLiteral("unsaved"));
        EXPECT_TRUE(textOf(next)->IsModified());
        next.reject();  // discards the text
        tradescripts::TScript_Form last(path, nullptr);
        EXPECT_EQ(textOf(last)->GetText(),
                  path.isEmpty() ? tradescripts::ScriptTemplate : QStringLiteral("saved"));
    }
}
#endif

TEST_F(ScriptDeskTest, ASourceChangedElsewhereIsNotOverwrittenUnasked) {
    const QString source = Path(QStringLiteral("script/a.pas"));
    QString text, error;
    ASSERT_TRUE(tradescripts::WriteSource(source, QStringLiteral("mine"), error));
    tradescripts::TScript_Form editor(source, nullptr);
    const auto save = [&](bool answer) {
        Answers.Answer = answer;
        Press(editor, u"保存(源)文件");
        EXPECT_TRUE(tradescripts::ReadSource(source, text, error));
        return text;
    };
    editor.findChild<editors::TCodeEditor*>()->ReplaceText(QStringLiteral("mine 2"));
    EXPECT_EQ(save(false), QStringLiteral("mine 2"));
    ASSERT_TRUE(tradescripts::WriteSource(source, QStringLiteral("theirs"), error));
    EXPECT_EQ(save(false), QStringLiteral("theirs"));
    // A text that is no longer in the file must not be compiled either.
    editor.findChild<editors::TCodeEditor*>()->SetText(tradescripts::ScriptTemplate);
    Press(editor, u"编译成二进制文件");
    EXPECT_FALSE(QFile::exists(Path(QStringLiteral("script/a.pcu"))));
    editor.findChild<editors::TCodeEditor*>()->ReplaceText(QStringLiteral("mine 2"));
    EXPECT_EQ(save(true), QStringLiteral("mine 2"));
}

TEST_F(ScriptDeskTest, ANewerSourceIsNotReplacedByUnsavedTextUnasked) {
    const QString source = Path(QStringLiteral("script/a.pas"));
    QString text, error;
    ASSERT_TRUE(tradescripts::WriteSource(source, QStringLiteral("newer"), error));
    WriteOld(source + u'~', QStringLiteral("unsaved"));
    tradescripts::TScript_Form editor(source, nullptr);
    for (const bool answer : {false, true}) {
        Answers.Answer = answer;
        Press(editor, u"保存(源)文件");
        ASSERT_TRUE(tradescripts::ReadSource(source, text, error));
        EXPECT_EQ(text, answer ? QStringLiteral("unsaved") : QStringLiteral("newer"));
    }
}

TEST_F(ScriptDeskTest, ANewerProgramIsNotReplacedUnasked) {
    const QString source = Path(QStringLiteral("script/a.pas")),
                  program = Path(QStringLiteral("script/a.pcu"));
    const QString old = tradescripts::ScriptTemplate, newer = old + QStringLiteral("//new");
    for (const bool isSavedFirst : {false, true}) {  // saving gives the source a new time
        WriteOld(source, old);
        ASSERT_TRUE(tradescripts::CompileScript(QStringLiteral("a"), newer, program).Ok);
        tradescripts::TScript_Form editor(source, nullptr);
        if (isSavedFirst) Press(editor, u"保存(源)文件");
        for (const bool answer : {false, true}) {
            Answers.Shown.clear();
            Answers.Answer = answer;
            Press(editor, u"编译成二进制文件");
            EXPECT_TRUE(Answers.Shown.value(0).contains(QStringLiteral("2020-01-02 03:04:05")));
            EXPECT_EQ(platform::ReadWholeFile(program).endsWith("//new"), !answer);
        }
        // The editor's own program is replaced without a question.
        editor.findChild<editors::TCodeEditor*>()->ReplaceText(old + QStringLiteral("//1"));
        Answers.Shown.clear();
        Press(editor, u"保存(源)文件");
        Press(editor, u"编译成二进制文件");
        EXPECT_TRUE(Answers.Shown.isEmpty());
        EXPECT_TRUE(platform::ReadWholeFile(program).endsWith("//1"));
    }
}
