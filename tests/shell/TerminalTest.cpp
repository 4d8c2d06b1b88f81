#include "shell/Terminal.h"

#include <QApplication>
#include <QCheckBox>
#include <QComboBox>
#include <QDir>
#include <QKeyEvent>
#include <QLineEdit>
#include <QScreen>
#include <QSplitter>
#include <QTest>
#include <QTimer>

#include "datacenter/MarketFixture.h"
#include "dialogs/Application.h"
#include "dialogs/ReadingTime.h"
#include "dialogs/WindowDialogs.h"
#include "FakePage.h"
#include "foundation/ValueFile.h"
#include "pages/TestPanel.h"
#include "platform/Gbk.h"
#include "shell/MainMenu.h"
#include "shell/OptionWindows.h"
#include "shell/PanelEdit.h"
#include "shell/Program.h"
#include "standin/StandInExchange.h"
#include "support/NotingDialogs.h"

using namespace shell;
using datacenter::TQuoteCode;

namespace {

const QString Desk = QStringLiteral("LName_Main_DeskDefault");
const QString Table = QStringLiteral("行情");
const QString Chart = QStringLiteral("K线");
const TQuoteCode Cu03{1, QStringLiteral("cu03")}, Cu04{1, QStringLiteral("cu04")};

/// A program folder with two pages of fake components, and an exchange for the login.
class TTerminalTest : public datacenter::TProgramFolderTest {
protected:
    TTerminalTest() {
        registry_.Add(QStringLiteral("TFake"), FakePageClass<TFakePage>(QStringLiteral("Fake.xml")));
        registry_.Add(QStringLiteral("TFakeTable"), FakePageClass<TFakeTable>(QStringLiteral("Fake.xml")));
        exchange_.setNow(datacenter::TestMorning);
        EXPECT_TRUE(exchange_.start());
        pages::RegisterTestPanel(registry_);
        Write(QStringLiteral("ServerListPre.xml"),
              QStringLiteral("<Servers><Server Name='test' Host='127.0.0.1' Port='%1' DemoUser='demo' "
                             "DemoPassword='demo'/></Servers>")
                  .arg(exchange_.ports().Login));
        Write(QStringLiteral("NewPages_Control/default/Fake.xml"),
              QStringLiteral("<a setting='delivered'/>"));
        Write(QStringLiteral("newpages/%1/DesktopConfig.xml").arg(Desk),
              QStringLiteral("<Desktop Active='行情' Code='1|cu03'><Page File='行情.xml'/><Page "
                             "File='K线.xml'/><Page File='F10信息.xml'/></Desktop>"));
        Write(QStringLiteral("newpages/%1/pages/行情.xml").arg(Desk),
              QStringLiteral("<Page><Panel Split='H'><Panel Size='50'><Class CalssName='TFakeTable'/></Panel>"
                             "<Panel Size='50'><Class CalssName='TFake' UseSelfCode='TRUE' Code='82|0101'/>"
                             "<Class CalssName='TNotYet'/></Panel></Panel></Page>"));
        for (const QString& page : {Chart, QStringLiteral("F10信息")})
            Write(QStringLiteral("newpages/%1/pages/%2.xml").arg(Desk, page),
                  QStringLiteral("<Page><Panel><Class CalssName='TFake'/></Panel></Page>"));
        foundation::ReloadConfig();
        Begin();
    }
    ~TTerminalTest() override {
        terminal_.reset();
        foundation::ReloadConfig();
    }

    void Write(const QString& name, const QString& text) { WriteFile(name, platform::ToGbk(text)); }
    void Begin() {
        terminal_.reset();
        *registry_.LastChart = {};
        terminal_ = std::make_unique<TTerminal>(registry_, parts_);
        terminal_->GetMarket().SetTimings(datacenter::QuickTimings());
        terminal_->Start();
    }
    void Login() {
        terminal_->GetLoginForm()->Login();
        ASSERT_TRUE(WaitFor([&] { return Main().isVisible(); }))
            << terminal_->GetLoginForm()->GetStateText().toStdString();
    }
    void EndAndBeginAgain() {
        terminal_->End();
        foundation::ReloadConfig();
        Begin();
        Login();
    }
    void Press(int key, const QString& text = {}) {
        QWidget* focus = QApplication::focusWidget() ? QApplication::focusWidget() : &Main();
        QKeyEvent press(QEvent::KeyPress, key, Qt::NoModifier, text);
        QApplication::sendEvent(focus, &press);
    }
    TfrmMarketMain& Main() { return terminal_->GetMainForm(); }
    TDesktop& Desktop() { return *Main().GetWorkspace().GetActive(); }
    TFakePage& Fake(const QString& page, int slot = 0) {
        return static_cast<TFakePage&>(*Desktop().FindPage(page)->GetSlots().at(slot)->Widget);
    }

    TNotingDialogs dialogs_;
    pages::TPageRegistry registry_;
    pages::TPartRegistry parts_;
    standin::StandInExchange exchange_;
    std::unique_ptr<TTerminal> terminal_;
};

TEST_F(TTerminalTest, LoginLeadsToLivePages) {
    Login();
    EXPECT_EQ(Main().GetLoginUser(), QStringLiteral("demo"));
    EXPECT_TRUE(Main().HasRight(QStringLiteral("trade")));
    EXPECT_TRUE(dialogs_.Shown.isEmpty()) << dialogs_.Shown.join(u'\n').toStdString();

    TFakePage& table = Fake(Table);
    EXPECT_EQ(table.Code, Cu03);
    EXPECT_EQ(Fake(Table, 1).Code, (TQuoteCode{82, QStringLiteral("0101")}));
    EXPECT_EQ(Main().GetComponentList().size(), 2) << "the missing class is a grey cell";
    EXPECT_FALSE(Desktop().FindPage(Chart)->IsOpen());
    EXPECT_TRUE(Main().screen()->availableGeometry().contains(Main().normalGeometry()));

    // Pushes only count after the snapshot that follows the subscription.
    table.Calls.clear();
    ASSERT_TRUE(WaitFor([&] { return table.Calls.contains(QStringLiteral("OnQuotesUpdated")); }));
    exchange_.advance(60);
    const auto has = [&](const TQuoteCode& code) {
        return std::any_of(table.Changes.begin(), table.Changes.end(),
                           [&](const datacenter::TDailyHQ& change) { return change.Code == code; });
    };
    EXPECT_TRUE(WaitFor([&] { return has(Cu03) && has({82, QStringLiteral("0101")}); }));
    EXPECT_FALSE(has(Cu04)) << "not on screen";
}

TEST_F(TTerminalTest, EveryFailedLoginIsToldAndCanBeRepeated) {
    TfrmLogin& login = *terminal_->GetLoginForm();
    const auto password = [&] {
        for (QLineEdit* edit : login.findChildren<QLineEdit*>())
            if (edit->echoMode() == QLineEdit::Password) return edit;
        return static_cast<QLineEdit*>(nullptr);
    }();
    const auto fail = [&] {
        login.Login();
        const QString asking = login.GetStateText();
        EXPECT_TRUE(WaitFor([&] { return login.GetStateText() != asking; }));
        return login.GetStateText();
    };
    password->setText(QStringLiteral("wrong"));
    const QString refused = fail();
    exchange_.stop();
    const QString unreachable = fail();
    EXPECT_FALSE(refused.isEmpty());
    EXPECT_FALSE(unreachable.isEmpty());
    EXPECT_NE(refused, unreachable);

    ASSERT_TRUE(exchange_.start(exchange_.ports()));
    password->setText(QStringLiteral("demo"));
    login.findChild<QCheckBox*>()->setChecked(true);
    Login();
    const QByteArray saved = platform::ReadWholeFile(platform::AppPath(QStringLiteral("config.xml")));
    EXPECT_TRUE(saved.contains("LastPassword value=\"{AES}")) << "never in the clear";
}

TEST_F(TTerminalTest, AMessageOverTheLoginIsReadBeforeTheMainWindowOpens) {
    dialogs::TWindowDialogs windows;
    foundation::SetDialogs(&windows);
    TfrmLogin& login = *terminal_->GetLoginForm();
    login.activateWindow();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&login));
    bool isConnected = false, isOpen = true;
    QObject::connect(&terminal_->GetMarket(), &datacenter::TMarketData::Connected, &login,
                     [&isConnected] { isConnected = true; });
    QTimer::singleShot(0, &login, [&] {
        QWidget& box = *QApplication::activeModalWidget();
        login.Login();
        EXPECT_TRUE(
            WaitFor([&] { return isConnected && box.findChild<dialogs::TReadingTime*>()->IsOver(); }));
        isOpen = Main().isVisible();
        QTest::keyClick(&box, Qt::Key_Return);
    });
    windows.ShowMessage(QStringLiteral("设置没有全部保存"), QString());
    EXPECT_FALSE(isOpen);
    EXPECT_TRUE(WaitFor([this] { return Main().isVisible(); }));
    foundation::SetDialogs(&dialogs_);
}

TEST_F(TTerminalTest, TypedCodesAndPagesReachTheDesk) {
    Login();
    auto& table = static_cast<TFakeTable&>(Fake(Table));
    table.Rows = {Cu03, Cu04};
    for (const char key : {'c', 'u', '0', '4'})
        Press(QChar::fromLatin1(key).toUpper().unicode(), QString(QChar::fromLatin1(key)));
    Press(Qt::Key_Return);
    EXPECT_EQ(table.Code, Cu04);
    EXPECT_EQ(Desktop().GetCode(), Cu04);
    EXPECT_TRUE(table.Notifications.contains(pages::NC_KEY));

    // A double click in the table opens the page with the chart. There the user can step through the rows of
    // the table.
    table.Calls.clear();
    Main().OpenCodeInView(&table, Cu04);
    EXPECT_EQ(Desktop().GetActivePage()->GetName(), Chart);
    EXPECT_EQ(Fake(Chart).Code, Cu04);
    EXPECT_EQ(registry_.LastChart->Period.Multiplier, 120);
    EXPECT_EQ(table.Calls.value(0), QStringLiteral("out"));
    // The same if the page has a code of its own, and no longer follows the desktop's.
    for (const bool own : {false, true}) {
        Fake(Chart).SetUseSelfCode(own);
        Main().StepCode(nullptr, 1);
        EXPECT_EQ(Fake(Chart).Code, Cu03) << own;
        Main().StepCode(nullptr, 2);
        EXPECT_EQ(Fake(Chart).Code, Cu04) << own;
    }
    Fake(Chart).SetUseSelfCode(false);

    Press('H', QStringLiteral("h"));
    Press('Q', QStringLiteral("q"));
    Press(Qt::Key_Return);
    EXPECT_EQ(Desktop().GetActivePage()->GetName(), Table);
    EXPECT_EQ(table.Calls.last(), QStringLiteral("Reload"));

    QString error;
    Main().ChooseCode(&table, Cu03);
    EXPECT_TRUE(Desktop().OpenF10(&error)) << error.toStdString();
    EXPECT_EQ(Desktop().GetActivePage()->GetName(), QStringLiteral("F10信息"));
    EXPECT_EQ(Fake(QStringLiteral("F10信息")).Code, Cu03);
    Desktop().ActivatePage(Desktop().FindPage(Chart));
    Desktop().TypeCode(Cu04);
    EXPECT_TRUE(Desktop().OpenF10(&error));
    EXPECT_EQ(Fake(QStringLiteral("F10信息")).Code, Cu04);
    Desktop().ActivatePage(Desktop().FindPage(Table));

    // The chart shows the row that the user has chosen, and not one that is only selected when he opens the
    // page.
    auto& titles = *Desktop().findChild<controls::TTabControlExHead*>();
    for (const bool isChosen : {false, true}) {
        table.Code = Cu03;
        if (isChosen) Main().ChooseCode(&table, Cu03);
        QTest::mouseClick(&titles, Qt::LeftButton, {},
                          titles.GetPageRect(Desktop().FindPage(Chart))->center());
        EXPECT_EQ(Fake(Chart).Code, isChosen ? Cu03 : Cu04);
        Desktop().ActivatePage(Desktop().FindPage(Table));
    }
    Desktop().ActivatePage(Desktop().FindPage(Table));

    Main().MaximizeComponent(&table, true);
    EXPECT_EQ(table.width(), Desktop().GetActivePage()->width());
    Main().MaximizeComponent(&table, false);
    QCoreApplication::processEvents();
    EXPECT_LT(table.width(), Desktop().GetActivePage()->width() * 2 / 3);
}

TEST_F(TTerminalTest, AListOfCodesKeepsItsKeys) {
    Login();
    QComboBox codes(&Main());
    codes.addItems({QStringLiteral("CU03"), QStringLiteral("CU04")});
    codes.setInputMethodHints(Qt::ImhLatinOnly);
    codes.show();
    codes.setFocus();
    for (const char key : {'c', 'u', '0', '4'})
        Press(key, QString(QChar::fromLatin1(key)));
    EXPECT_EQ(codes.currentText(), QStringLiteral("CU04"));
}

TEST_F(TTerminalTest, EverythingIsAsItWasLeft) {
    Login();
    Fake(Table).Setting = QStringLiteral("first");
    Fake(Table, 1).Setting = QStringLiteral("second");
    Fake(Table, 1).Code = Cu04;
    Desktop().SetStyle(QStringLiteral("经典风格"));
    Desktop().SetCode(Cu04);
    QString error;
    ASSERT_TRUE(Main().GetWorkspace().Create(QStringLiteral("我的桌面"), &error)) << error.toStdString();
    for (const QString& taken : {QStringLiteral("我的桌面"), QStringLiteral("Default")})
        EXPECT_FALSE(Main().GetWorkspace().Create(taken, &error));
    auto* splitter = Desktop().findChild<QSplitter*>();
    splitter->setSizes({300, 100});
    Q_EMIT splitter->splitterMoved(300, 1);
    Desktop().ActivatePage(Desktop().FindPage(Chart));

    EndAndBeginAgain();
    EXPECT_EQ(Desktop().GetName(), QStringLiteral("我的桌面"));
    EXPECT_EQ(Desktop().GetActivePage()->GetName(), Chart);
    EXPECT_EQ(Fake(Chart).Style, QStringLiteral("经典风格"));
    EXPECT_EQ(Fake(Chart).Code, Cu04);
    EXPECT_EQ(Fake(Chart).Setting, QStringLiteral("delivered"));
    Desktop().ActivatePage(Desktop().FindPage(Table));
    EXPECT_EQ(Fake(Table).Setting, QStringLiteral("first"));
    EXPECT_EQ(Fake(Table, 1).Setting, QStringLiteral("second"));
    EXPECT_EQ(Fake(Table, 1).Code, Cu04);
    const QList<int> sizes = Desktop().findChild<QSplitter*>()->sizes();
    EXPECT_NEAR(double(sizes[0]) / (sizes[0] + sizes[1]), 0.75, 0.01);

    // A closed desktop keeps its files.
    Main().GetWorkspace().Close(&Desktop());
    EXPECT_EQ(Desktop().GetName(), Desk);
    EXPECT_EQ(Main().GetWorkspace().GetClosed(), QStringList(QStringLiteral("我的桌面")));
    Main().GetWorkspace().OpenClosed(QStringLiteral("我的桌面"));
    EXPECT_EQ(Desktop().GetActivePage()->GetName(), Table);
}

TEST_F(TTerminalTest, WhatTheUserDoesIsSavedSoonAfter) {
    Login();
    Fake(Table).Setting = QStringLiteral("changed");
    ASSERT_TRUE(Main().GetWorkspace().Create(QStringLiteral("新"), nullptr));
    Fake(Table).Setting = QStringLiteral("changed again");
    TFakePage& own = Fake(Table, 1);
    ASSERT_TRUE(own.GetUseSelfCode());
    own.Calls.clear();
    QTest::mouseClick(&Fake(Table), Qt::LeftButton);
    const auto holds = [](const QString& file, const QString& text) {
        return platform::FromGbk(platform::ReadWholeFile(platform::AppPath(file))).contains(text);
    };
    EXPECT_TRUE(WaitFor([&] {
        return holds(QStringLiteral("NewPages_Control/新/行情/Fake.xml"), QStringLiteral("again")) &&
               holds(QStringLiteral("config.xml"), QStringLiteral("CurrentDesktop value=\"新\""));
    }));
    EXPECT_FALSE(own.Calls.contains(QStringLiteral("SetCode 0101"))) << "it would load anew after each act";
}

TEST_F(TTerminalTest, TheToolsOfTheActiveComponentShow) {
    Login();
    Desktop().ActivatePage(Desktop().FindPage(Chart));
    Desktop().ActivatePage(Desktop().FindPage(Table));
    TFakePage* const components[] = {&Fake(Table, 0), &Fake(Table, 1)};
    for (TFakePage* component : components)
        component->Tool = new QWidget;
    Desktop().SetInUse(true);
    for (TFakePage* active : components) {
        Main().SetActiveComponent(active);
        for (const TFakePage* component : components)
            EXPECT_EQ(component->Tool->isVisible(), component == active);
    }
}

TEST_F(TTerminalTest, OnlyTheComponentUsedLastIsActive) {
    Login();
    Desktop().ActivatePage(Desktop().FindPage(Chart));
    Desktop().ActivatePage(Desktop().FindPage(Table));
    const auto changes = [this] {
        QString all;
        for (const int place : {0, 1})
            for (const QString& call : std::exchange(Fake(Table, place).Calls, {}))
                if (call == QStringLiteral("in") || call == QStringLiteral("out"))
                    all += QStringLiteral("%1 %2;").arg(place).arg(call);
        return all;
    };
    changes();
    Main().SetActiveComponent(&Fake(Table, 1));
    EXPECT_EQ(changes(), u"0 out;1 in;");
    Main().SetActiveComponent(&Fake(Table, 1));
    EXPECT_EQ(changes(), u"");
    Desktop().ActivatePage(Desktop().FindPage(Chart));
    EXPECT_EQ(changes(), u"1 out;");
    Desktop().ActivatePage(Desktop().FindPage(Table));
    EXPECT_EQ(changes(), u"1 in;");
}

/// A part of the program that records its creation and deletion.
class TFakePart : public pages::IProgramPart {
public:
    TFakePart(pages::IPartHost& host, const QString& name, QStringList& log) : name_(name), log_(log) {
        log_.append(name_ + QStringLiteral(" begins"));
        host.AddListener(&listener_);
        panel_.setObjectName(QStringLiteral("panel"));
        host.AddBottomPanel(&panel_);
        host.AddCaptionButton(&command_);
        host.AddMenuCommand(&command_);
    }
    ~TFakePart() override { log_.append(name_ + QStringLiteral(" ends")); }
    QString GetReasonToStay() override { return Reason; }

    QString GetEndWarning() override { return Warning; }

    inline static QString Reason, Warning;

private:
    QString name_;
    QStringList& log_;
    TFakePage listener_;
    QWidget panel_;
    QAction command_;
};

TEST_F(TTerminalTest, PartsOfTheProgramComeAndGoInOrder) {
    QStringList log;
    for (const QString& name : {QStringLiteral("a"), QStringLiteral("b")})
        parts_.Add(
            [&log, name](pages::IPartHost& host) { return std::make_unique<TFakePart>(host, name, log); });
    Login();
    EXPECT_EQ(Main().GetComponentList().size(), 4) << "two pages, two parts";
    // A page that gets a key may take the focus. A button of the panel would then not be pressed.
    QWidget& panel = *Main().findChild<QWidget*>(QStringLiteral("panel"));
    for (QWidget* focus : {static_cast<QWidget*>(&Fake(Table)), &panel}) {
        focus->setFocusPolicy(Qt::StrongFocus);
        focus->setFocus();
        Fake(Table).Notifications.clear();
        Press(Qt::Key_Space, QStringLiteral(" "));
        EXPECT_EQ(Fake(Table).Notifications.contains(pages::NC_KEY), focus != &panel);
    }
    // A key press in the panel has opened a window, which has or had the focus. The event still goes to the
    // parent widgets, and must not reach the page.
    QWidget message;
    message.show();
    message.activateWindow();
    ASSERT_TRUE(WaitFor([&] { return message.isActiveWindow(); }));
    Press(Qt::Key_Return);
    EXPECT_FALSE(Fake(Table).Notifications.contains(pages::NC_KEY));
    message.close();

    int ends = 0;
    QObject::connect(&Main(), &TfrmMarketMain::EndWanted, &Main(), [&] { ++ends; });
    TFakePart::Reason = QStringLiteral("请先关闭交易程序！");
    Main().close();
    EXPECT_EQ(ends, 0);
    EXPECT_EQ(dialogs_.Shown, QStringList(TFakePart::Reason));
    TFakePart::Reason.clear();
    Main().close();
    EXPECT_EQ(ends, 1);
    // If new warnings appear while the question is open, it has to be asked again with them.
    dialogs_.WhileAsking = [] { TFakePart::Warning = QStringLiteral("3 lots"); };
    Main().close();
    EXPECT_EQ(ends, 1);
    EXPECT_TRUE(dialogs_.Shown.last().contains(QStringLiteral("3 lots")));
    Main().close();
    EXPECT_EQ(ends, 2);
    dialogs_.WhileAsking = [] { TFakePart::Warning.clear(); };
    Main().close();
    EXPECT_EQ(ends, 3);

    terminal_->End();
    EXPECT_EQ(log.join(u' '), QStringLiteral("a begins b begins b ends a ends"));
    EXPECT_EQ(Main().GetComponentList().size(), 2);
}

TEST_F(TTerminalTest, DamagedAndLockedFilesAreTold) {
    const QString own = QStringLiteral("NewPages_Control/%1/Fake.xml").arg(Desk);
    Write(own, QStringLiteral("<a setting="));
    Login();
    EXPECT_EQ(dialogs_.Shown, QStringList(2, QStringLiteral("Fake配置异常")));
    EXPECT_EQ(Fake(Table).Setting, QStringLiteral("delivered"));

    // A folder in place of the file prevents writing.
    dialogs_.Shown.clear();
    const QString config = platform::AppPath(QStringLiteral("newpages/%1/DesktopConfig.xml").arg(Desk));
    ASSERT_TRUE(QFile::remove(config) && QDir().mkpath(config));
    terminal_->End();
    foundation::TellUnsaved();
    ASSERT_EQ(dialogs_.Shown.size(), 1);
    EXPECT_TRUE(dialogs_.Shown[0].contains(config)) << dialogs_.Shown[0].toStdString();
}

TEST_F(TTerminalTest, TheActiveDesktopsTitleIsInView) {
    Login();
    QString error;
    for (int i = 0; i < 12; ++i)
        ASSERT_TRUE(Main().GetWorkspace().Create(QString::number(i), &error)) << error.toStdString();
    QCoreApplication::processEvents();
    const auto& titles = *Main().findChild<controls::TTabControlExHead*>();
    EXPECT_GT(titles.GetFirstTab(), 0);
    EXPECT_LE((13 - titles.GetFirstTab()) * titles.GetLook().PageTitleWidth, titles.width());
}

TEST_F(TTerminalTest, AWindowOfTheMenuOpensOnce) {
    Login();
    for (QAction* action : Main().findChild<TMainMenu*>()->actions())
        if (action->text() == QStringLiteral("网络日志")) {
            action->trigger();
            action->trigger();
        }
    EXPECT_EQ(Main().findChildren<TfrmNetLog*>().size(), 1);
}

TEST_F(TTerminalTest, AnotherStyleReplacesTheUsersColoursOnlyIfHeAgrees) {
    const QString styles[] = {QStringLiteral("a"), QStringLiteral("b")};
    for (const QString& style : styles)
        Write(QStringLiteral("NewPages_Css/%1/x.xml").arg(style), {});
    Login();
    const auto choose = [this](const QString& style) {
        for (QMenu* menu : Main().findChild<TMainMenu*>()->findChildren<QMenu*>()) {
            Q_EMIT menu->aboutToShow();
            for (QAction* action : menu->actions())
                if (action->text() == style) action->trigger();
        }
        return Fake(Table).Style;
    };
    EXPECT_EQ(choose(styles[0]), styles[0]);
    for (const bool answer : {false, true}) {
        dialogs_.Answer = answer;
        EXPECT_EQ(choose(styles[1]), styles[answer]);
    }
}

TEST_F(TTerminalTest, ANewDivisionKeepsWhatThePagesHold) {
    Login();
    Fake(Table).Setting = QStringLiteral("first");
    Fake(Table, 1).Setting = QStringLiteral("second");
    TPanelLayout layout = Desktop().FindPage(Table)->GetLayout(Desk);
    SetCellClass(layout, SplitCell(layout, {0}, ESplit::Stacked), QStringLiteral("TTestPanel"));
    SetCellClass(layout, SplitCell(layout, {0, 0}, ESplit::Stacked), QStringLiteral("TFake"));
    ASSERT_TRUE(Desktop().SetPageLayout(Table, layout, nullptr));
    EXPECT_EQ(Fake(Table).Setting, QStringLiteral("first"));
    EXPECT_EQ(Fake(Table, 3).Setting, QStringLiteral("second")) << "behind the new component";

    const auto testPanel = [&] {
        const auto found = Desktop().FindPage(Table)->GetSlots();
        const auto at = std::find_if(found.begin(), found.end(), [](auto* slot) {
            return slot->Placed.Name == QStringLiteral("TTestPanel");
        });
        return static_cast<pages::TTestPanel*>((*at)->Widget.data());
    };
    QStringList before, after;
    testPanel()->AddProperties(before);
    EndAndBeginAgain();
    testPanel()->AddProperties(after);
    EXPECT_EQ(after, before) << "the colour is drawn at random once";
}

TEST(TUnhandledErrorsTest, OnlyTheFirstIsShown) {
    TNotingDialogs dialogs;
    dialogs::TUnhandledErrors errors;
    EXPECT_TRUE(errors.Run([] { return true; }));
    EXPECT_FALSE(errors.HappenedOnce());
    for (const char* text : {"first", "second"})
        EXPECT_FALSE(errors.Run([&]() -> bool { throw std::runtime_error(text); }));
    EXPECT_TRUE(errors.HappenedOnce());
    ASSERT_EQ(dialogs.Shown.size(), 1);
    EXPECT_TRUE(dialogs.Shown[0].endsWith(QStringLiteral("[first]")));
}

}  // namespace
