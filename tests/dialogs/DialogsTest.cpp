#include <gtest/gtest.h>

#include <QAbstractButton>
#include <QApplication>
#include <QBoxLayout>
#include <QComboBox>
#include <QDialogButtonBox>
#include <QElapsedTimer>
#include <QEventLoop>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QMenu>
#include <QMessageBox>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QScreen>
#include <QScrollBar>
#include <QShortcut>
#include <QSignalSpy>
#include <QTemporaryDir>
#include <QTemporaryFile>
#include <QTest>
#include <QTimer>
#include <QTreeView>
#include <QWheelEvent>
#include <QWindow>

#include <csignal>

#include "controls/skin/Theme.h"
#include "dialogs/Application.h"
#include "dialogs/ColorBox.h"
#include "dialogs/HintAtControl.h"
#include "dialogs/MessageBox.h"
#include "dialogs/Note.h"
#include "dialogs/OkCancelForm.h"
#include "dialogs/ProductName.h"
#include "dialogs/ProxyOption.h"
#include "dialogs/ReadingTime.h"
#include "dialogs/SystemEnd.h"
#include "dialogs/WindowDialogs.h"
#include "platform/Paths.h"
#include "support/ModalWindow.h"

using namespace dialogs;

namespace {

/// Runs the action on the window that the next event loop shows.
template <typename TAction>
void WhenShown(TAction action) {
    QTimer::singleShot(0, qApp, [action] {
        QWidget* window = QApplication::activeModalWidget();
        ASSERT_TRUE(window);
        action(*window);
    });
}

/// The same for a message box, after its reading time, which is shortened to 1 ms.
template <typename TAction>
void WhenRead(TAction action) {
    TReadingTime::Usual = 1;
    WhenShown([action](QWidget& box) {
        ASSERT_TRUE(QTest::qWaitFor([&box] { return box.findChild<TReadingTime*>()->IsOver(); }));
        TReadingTime::Usual = 500;
        action(box);
    });
}

QPushButton* Button(const QWidget& window, const QString& text) {
    for (auto* button : window.findChildren<QPushButton*>())
        if (button->text() == text) return button;
    return nullptr;
}

/// Adds a second monitor to the right of the first, if the test runs on the offscreen platform.
const bool HasTwoScreens = [] {
    static QTemporaryFile settings;
    const QByteArray chosen = qgetenv("QT_QPA_PLATFORM");
    if ((!chosen.isEmpty() && chosen != "offscreen") || !settings.open()) return false;
    settings.write(R"({"screens": [{"name": "left", "x": 0, "y": 0, "width": 800, "height": 800},
                                   {"name": "right", "x": 800, "y": 0, "width": 800, "height": 800}]})");
    settings.close();
    return qputenv("QT_QPA_PLATFORM", "offscreen:configfile=" + settings.fileName().toUtf8());
}();

class TForm : public TFormVSkin {
public:
    TForm() {
        setWindowTitle(QStringLiteral("财经新闻"));
        setGeometry(100, 100, 400, 300);
        show();
    }
    using TFormVSkin::btnClose, TFormVSkin::btnNormal, TFormVSkin::LabelCaption, TFormVSkin::pnlCaptionCenter;

    void Drag(QWidget* from, const QPoint& start, const QPoint& way) {
        QTest::mousePress(from, Qt::LeftButton, {}, start);
        QTest::mouseMove(from, start + way);
        QTest::mouseRelease(from, Qt::LeftButton, {}, start + way);
    }
};

}  // namespace

TEST(FormVSkin, CaptionMovesTheWindowUnlessMaximised) {
    TForm form;
    EXPECT_EQ(form.LabelCaption->text(), u"财经新闻");
    form.Drag(form.pnlCaptionCenter, {50, 10}, {30, 20});
    EXPECT_EQ(form.pos(), QPoint(130, 120));

    form.btnNormal->click();
    ASSERT_TRUE(form.isMaximized());
    const QPoint before = form.pos();
    form.Drag(form.pnlCaptionCenter, {50, 10}, {30, 20});
    EXPECT_EQ(form.pos(), before);
    form.btnNormal->click();
    EXPECT_FALSE(form.isMaximized());
}

TEST(FormVSkin, EdgesSizeTheWindow) {
    TForm form;
    form.Drag(form.childAt(398, 150), {2, 100}, {50, 0});
    EXPECT_EQ(form.size(), QSize(450, 300));
    form.Drag(form.childAt(1, 150), {2, 100}, {20, 0});
    EXPECT_EQ(form.geometry(), QRect(120, 100, 430, 300));
}

TEST(FormVSkin, StaysWhereItWasPut) {
    TForm form;
    form.showMaximized();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&form));
    form.showNormal();
    form.move(200, 150);
    QWidget other;
    other.show();
    for (QWidget* window : std::initializer_list<QWidget*>{&other, &form}) {
        window->activateWindow();
        ASSERT_TRUE(QTest::qWaitForWindowActive(window));
    }
    EXPECT_EQ(form.pos(), QPoint(200, 150));
}

TEST(FormVSkin, OpensNoLargerThanTheScreen) {
    const QSize room = QGuiApplication::primaryScreen()->availableSize();
    struct TForm : TOkCancelForm {
        explicit TForm(int rows) : TOkCancelForm(QStringLiteral("设置"), nullptr) {
            for (int row = 0; row < rows; ++row)
                Contents->addWidget(new QLineEdit);
            Last.addItems({QStringLiteral("黑色"), QStringLiteral("白色")});
            Contents->addWidget(&Last);
            Last.setFocus();
            resize(3000, 3000);
            show();
        }
        QPushButton* Ok() { return ButtonOk; }
        QComboBox Last;
    } shortForm(1), longForm(100);
    for (TForm* form : {&shortForm, &longForm}) {
        EXPECT_EQ(form->size(), room);
        EXPECT_TRUE(form->rect().contains(QRect(form->Ok()->mapTo(form, QPoint()), form->Ok()->size())));
    }
    longForm.activateWindow();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&longForm));
    EXPECT_EQ(longForm.focusWidget(), &longForm.Last);
    EXPECT_FALSE(longForm.Last.visibleRegion().isEmpty());
    const QPoint middle = longForm.Last.rect().center();
    QWheelEvent wheel(middle, longForm.Last.mapToGlobal(middle), {}, {0, -120}, {}, {}, Qt::NoScrollPhase,
                      false);
    QApplication::sendEvent(&longForm.Last, &wheel);
    EXPECT_EQ(longForm.Last.currentIndex(), 0);  // the wheel scrolls the window, not the box
}

TEST(FormVSkin, KeepsTheSizeThatItWasGivenOverTwoScreens) {
    if (!HasTwoScreens) GTEST_SKIP() << "on a platform with screens of its own";
    TForm form;
    const QRect wide(50, 50, 1400, 600);
    form.setGeometry(wide);
    form.showMinimized();
    form.showNormal();
    EXPECT_EQ(form.geometry(), wide);
    form.hide();  // as when it is replaced by another window for a while
    form.show();
    EXPECT_EQ(form.geometry(), wide);
}

TEST(FormVSkin, ComesAlongWhenItsScreenHasShrunk) {
    TForm form;
    const QRect room = form.screen()->availableGeometry();
    const QPoint corner(room.right() + 1 - form.width(), room.bottom() + 1 - form.height());
    const std::pair<QPoint, QPoint> cases[] = {
        {{150, 170}, {150, 170}}, {{150, 5000}, {150, corner.y()}}, {{-5000, -9}, {0, 0}}};
    for (const auto& [before, after] : cases) {
        form.move(before);
        Q_EMIT form.screen()->availableGeometryChanged(room);
        EXPECT_EQ(form.pos(), after);
    }
    const QSize usual = form.size();
    form.resize(room.size() * 2);  // on a larger screen that has gone
    Q_EMIT form.screen()->availableGeometryChanged(room);
    EXPECT_EQ(form.geometry(), room);
    form.resize(usual);

    // A window that is hidden or maximised meanwhile follows later. Else it stays where the user has put it.
    const std::pair<void (QWidget::*)(), void (QWidget::*)()> ways[] = {
        {&QWidget::hide, &QWidget::show}, {&QWidget::showMaximized, &QWidget::showNormal}};
    for (const auto& [leave, comeBack] : ways)
        for (const bool hasShrunk : {false, true}) {
            form.move(-50, 170);
            (form.*leave)();
            if (hasShrunk) Q_EMIT form.screen()->availableGeometryChanged(room);
            (form.*comeBack)();
            QTest::qWait(150);
            EXPECT_EQ(form.x(), hasShrunk ? 0 : -50);
        }
}

TEST(FormVSkin, StaysOnTopButForTheMessagesThatBlockIt) {
    TForm note;
    note.setWindowFlag(Qt::WindowStaysOnTopHint);
    note.show();
    const auto isOnTop = [&note] { return note.windowHandle()->flags().testFlag(Qt::WindowStaysOnTopHint); };
    WhenRead([&](QWidget& box) {
        EXPECT_FALSE(isOnTop());
        QTest::keyClick(&box, Qt::Key_Return);
    });
    TWindowDialogs().ShowMessage(QStringLiteral("已成交"), QStringLiteral("提示"));
    EXPECT_TRUE(isOnTop());
}

TEST(FormVSkin, EscapeEndsQuestionsOnly) {
    TForm form;
    QTest::keyClick(&form, Qt::Key_Escape);
    EXPECT_TRUE(form.isVisible());
    form.btnClose->click();
    EXPECT_FALSE(form.isVisible());
}

TEST(MessageBox, AnswersByButtonAndKey) {
    TWindowDialogs dialogs;
    const auto ask = [&](auto action) {
        WhenRead(action);
        return dialogs.AskYesNo(QStringLiteral("是否退出?"), QStringLiteral("提示"), QStringLiteral("退出"),
                                QStringLiteral("留下"));
    };
    EXPECT_TRUE(ask([](QWidget& box) { Button(box, QStringLiteral("退出"))->click(); }));
    EXPECT_FALSE(ask([](QWidget& box) { Button(box, QStringLiteral("留下"))->click(); }));
    EXPECT_TRUE(ask([](QWidget& box) { QTest::keyClick(&box, Qt::Key_Return); }));
    EXPECT_FALSE(ask([](QWidget& box) { QTest::keyClick(&box, Qt::Key_Escape); }));
    WhenRead([](QWidget& box) { QTest::keyClick(&box, Qt::Key_Return); });
    EXPECT_FALSE(dialogs.AskBeforeDestroying(QStringLiteral("确定清空吗？")));
    // The arrows don't go round, whichever answer is preset.
    for (const auto& [arrow, isYes] : {std::pair(Qt::Key_Right, false), std::pair(Qt::Key_Down, false),
                                       std::pair(Qt::Key_Left, true), std::pair(Qt::Key_Up, true)}) {
        const auto choose = [key = arrow](QWidget& box) {
            QTest::keyClick(box.focusWidget(), key);
            QTest::keyClick(box.focusWidget(), Qt::Key_Return);
        };
        EXPECT_EQ(ask(choose), isYes);
        WhenRead(choose);
        EXPECT_EQ(dialogs.AskBeforeDestroying(QStringLiteral("确定清空吗？")), isYes);
    }
}

TEST(MessageBox, WhereAnotherProgramIsAtWorkItStandsInTheCornerOrOverItsWindow) {
    TWindowDialogs dialogs;
    dialogs.TakesFocus = false;
    const auto ask = [&dialogs] {
        QRect place;
        WhenRead([&place](QWidget& box) {
            place = box.geometry();
            QTest::keyClick(&box, Qt::Key_Return);
        });
        EXPECT_FALSE(dialogs.AskBeforeDestroying(QStringLiteral("是否现在进行更新?")));
        return place;
    };
    const QRect screen = QGuiApplication::primaryScreen()->availableGeometry();
    TForm terminal;
    terminal.setGeometry(screen);
    TNote note(QStringLiteral("自动交易提醒"), terminal);
    note.Add(QStringLiteral("到达止损价"));
    const QRect corner = ask();
    EXPECT_TRUE(screen.contains(corner));
    EXPECT_FALSE(corner.intersects(note.geometry()));
    // Leaves the title bar of a maximised window free.
    EXPECT_GE(corner.top(), screen.top() + controls::theme::CaptionHeight);
    TForm updater;
    TFormVSkin::SetMainForm(&updater);
    EXPECT_TRUE(ask().intersects(updater.geometry()));
}

TEST(MessageBox, StandsOverWhoAskedBeforeHeIsActiveAgain) {
    TForm order;
    order.activateWindow();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&order));
    TWindowDialogs dialogs;
    for (int box = 0; box < 2; ++box) {
        WhenRead([&](QWidget& shown) {
            EXPECT_EQ(shown.parentWidget(), &order);
            QTest::keyClick(&shown, Qt::Key_Return);
        });
        dialogs.ShowMessage(QStringLiteral("已成交"), QStringLiteral("提示"));
    }
}

TEST(MessageBox, AWindowThatClosesItselfWaitsForTheMessagesOverIt) {
    const QPointer<TForm> order = new TForm;
    order->setAttribute(Qt::WA_DeleteOnClose);
    order->activateWindow();
    ASSERT_TRUE(QTest::qWaitForWindowActive(order));
    TWindowDialogs dialogs;
    const auto confirm = [](QWidget& box) { QTest::keyClick(&box, Qt::Key_Return); };
    WhenRead([&](QWidget&) {
        WhenRead(confirm);
        dialogs.ShowMessage(QStringLiteral("已成交"), QStringLiteral("提示"));
        order->close();
        WhenRead(confirm);
    });
    const auto yes = QStringLiteral("是"), no = QStringLiteral("否");
    EXPECT_TRUE(dialogs.AskYesNo(QStringLiteral("撤单?"), QStringLiteral("提示"), yes, no));
    EXPECT_TRUE(order);  // the caller can still use it
    EXPECT_TRUE(QTest::qWaitFor([&] { return !order; }));

    TForm closing;   // like an order window that closes when its order is answered
    closing.hide();  // `exec` below shows it again, as a modal window
    bool wasThere = false;
    WhenShown([&](QWidget& window) {
        ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
        WhenRead([&](QWidget& message) {
            closing.accept();
            wasThere = closing.isVisible();
            confirm(message);
        });
        dialogs.ShowMessage(QStringLiteral("已撤单"), QStringLiteral("提示"));
    });
    EXPECT_EQ(closing.exec(), int(QDialog::Accepted));
    EXPECT_TRUE(wasThere);
}

class TNoteTest : public testing::Test {
protected:
    TNoteTest() {
        owner_.setGeometry(0, 0, 800, 800);
        owner_.activateWindow();
        field_.show();
        field_.setFocus();
        EXPECT_TRUE(QTest::qWaitForWindowActive(&owner_));
        TNote::UnreadFor = 20;
        TNote::PassingFor = 100;
    }
    ~TNoteTest() override {
        TNote::UnreadFor = 1500;
        TNote::PassingFor = 6000;
    }

    /// Clicks through the window system, since a modal question may block the click.
    void ClickClose() {
        auto* const button = Button(note_, QStringLiteral("知道了"));
        QTest::mouseClick(note_.windowHandle(), Qt::LeftButton, {},
                          button->mapTo(&note_, button->rect().center()));
    }
    bool Covers(const QWidget& form) const { return note_.geometry().intersects(form.geometry()); }

    TForm owner_;
    QLineEdit field_{&owner_};
    TNote note_{QStringLiteral("提示"), owner_};
};

TEST_F(TNoteTest, LeavesTheKeyboardAndGathersUntilItIsClosed) {
    note_.Add(QStringLiteral("委托失败"));
    ASSERT_TRUE(QTest::qWaitForWindowExposed(&note_));
    QTest::qWait(50);
    EXPECT_EQ(QApplication::focusWidget(), &field_);
    note_.Add(QStringLiteral("已成交"), foundation::EMessageKind::Passing);
    const QString text = note_.findChild<QPlainTextEdit*>()->toPlainText();
    EXPECT_LT(text.indexOf(QStringLiteral("已成交")), text.indexOf(QStringLiteral("委托失败")));
    note_.Add(QStringLiteral("行情已经恢复，所有委托重新监控。"));
    const QScrollBar* const hidden = note_.findChild<QPlainTextEdit*>()->verticalScrollBar();
    EXPECT_TRUE(QTest::qWaitFor([hidden] { return hidden->maximum() == 0; }, 1000));
    const auto& entries = *note_.findChild<QPlainTextEdit*>();
    EXPECT_TRUE(QTest::qWaitFor([&] { return !entries.toPlainText().contains(QStringLiteral("已成交")); }));
    EXPECT_TRUE(entries.toPlainText().contains(QStringLiteral("委托失败")));
    EXPECT_TRUE(note_.isVisible());
    note_.Add(QStringLiteral("通知"));
    ClickClose();  // the note has been open long enough, though the message is new
    EXPECT_FALSE(note_.isVisible());
    EXPECT_EQ(QApplication::focusWidget(), &field_);

    note_.Add(QStringLiteral("已成交"), foundation::EMessageKind::Passing);
    EXPECT_FALSE(note_.findChild<QPlainTextEdit*>()->toPlainText().contains(QStringLiteral("委托失败")));
    EXPECT_TRUE(QTest::qWaitFor([this] { return !note_.isVisible(); }));
}

TEST_F(TNoteTest, OwnsNoQuestion) {
    note_.Add(QStringLiteral("委托失败"));
    const auto answer = [this](QWidget& question) {
        EXPECT_EQ(question.parentWidget(), &owner_);
        QTest::qWait(200);  // the note follows the question
        static_cast<QDialog&>(question).reject();
    };
    for (const bool isFile : {false, true}) {
        note_.activateWindow();
        ASSERT_TRUE(QTest::qWaitForWindowActive(&note_));
        WhenShown(answer);
        if (isFile)
            TWindowDialogs().AskOpenFile(QStringLiteral("载入"), {}, {});
        else
            TWindowDialogs().AskYesNo(QStringLiteral("撤单?"), {}, QStringLiteral("是"),
                                      QStringLiteral("否"));
    }
}

TEST_F(TNoteTest, WhatIsUrgentStaysOnTopUntilItIsClosed) {
    using foundation::EMessageKind;
    TNote::PassingFor = 6000;
    auto& text = *note_.findChild<QPlainTextEdit*>();
    const auto order = [&text] {
        QString letters;
        for (const QChar letter : text.toPlainText())
            if (letter.isLetter()) letters += letter;
        return letters;
    };
    const auto placeOf = [&text](QChar letter) { return text.cursorRect(text.document()->find(letter)); };
    const auto isSeen = [&](QChar letter) { return text.viewport()->rect().contains(placeOf(letter)); };
    const QString lines = QStringLiteral("\n.").repeated(2);
    for (const auto& [name, news] :
         {std::pair('a', EMessageKind::UntilClosed), std::pair('B', EMessageKind::Urgent),
          std::pair('c', EMessageKind::Passing), std::pair('d', EMessageKind::UntilClosed),
          std::pair('E', EMessageKind::Urgent), std::pair('f', EMessageKind::UntilClosed)}) {
        note_.Add(QLatin1Char(name) + lines, news);
        QCoreApplication::processEvents();
        EXPECT_TRUE(isSeen(QLatin1Char(name)));
    }
    EXPECT_EQ(order(), QStringLiteral("EcBfda"));
    EXPECT_TRUE(isSeen(u'E') && isSeen(u'B'));
    note_.hide();
    for (const auto& [name, news] :
         {std::pair('G', EMessageKind::Urgent), std::pair('h', EMessageKind::UntilClosed)})
        note_.Add(QLatin1Char(name) + lines, news);
    EXPECT_EQ(order(), QStringLiteral("Gh"));

    // The user's scroll position stays while nothing urgent is added.
    for (int more = 0; more < 9; ++more)
        note_.Add(lines);
    note_.setAttribute(Qt::WA_UnderMouse);
    text.verticalScrollBar()->setValue(text.verticalScrollBar()->maximum());
    const QRect read = placeOf(u'h');
    note_.Add(lines);
    EXPECT_EQ(placeOf(u'h'), read);
    note_.Add(lines, EMessageKind::Urgent);
    EXPECT_EQ(text.verticalScrollBar()->value(), 0);
}

TEST_F(TNoteTest, OrdersOneAfterAnotherDontHideWhatIsUrgent) {
    note_.Add(QStringLiteral("平仓委托没有发出"), foundation::EMessageKind::Urgent);
    const auto& text = *note_.findChild<QPlainTextEdit*>();
    for (int order = 0; order < 20; ++order) {
        note_.Add(QStringLiteral("委托成功\n\n委托号为%1").arg(order), foundation::EMessageKind::Passing);
        QTest::qWait(TNote::PassingFor / 2);
    }
    EXPECT_TRUE(
        text.viewport()->rect().contains(text.cursorRect(text.document()->find(QStringLiteral("没有发出")))));
    EXPECT_LT(note_.height(), owner_.screen()->availableSize().height() / 3);
}

TEST_F(TNoteTest, DoesNotGrowWhenAMessageEnds) {
    for (int order = 0; order < 10; ++order) {
        note_.Add(QStringLiteral("cj05 买入\n\n委托成功\n\n委托号为%1").arg(order),
                  foundation::EMessageKind::Passing);
        QTest::qWait(TNote::PassingFor / 20);
    }
    for (int before = note_.height(); note_.isVisible(); before = note_.height()) {
        QTest::qWait(1);
        ASSERT_LE(note_.height(), before);
    }
}

TEST_F(TNoteTest, MakesRoomForOrdersAndQuestions) {
    const auto makesRoom = [this](const QWidget& form) {
        return QTest::qWaitFor([&] { return !Covers(form); }, 1000);
    };
    note_.Add(QStringLiteral("委托失败"));
    QWidget order;
    KeepFreeOfNotes(order);
    order.setGeometry(note_.geometry());
    EXPECT_TRUE(Covers(order));
    order.show();
    EXPECT_TRUE(makesRoom(order));
    owner_.hide();  // only the small order window is visible
    note_.hide();
    note_.Add(QStringLiteral("委托失败"));
    EXPECT_TRUE(note_.isVisible());
    EXPECT_FALSE(Covers(order));
    order.resize(100, 100);  // leaves a free corner for the note when the question takes another one
    WhenRead([&](QWidget& question) {
        question.setGeometry(note_.geometry());
        EXPECT_TRUE(makesRoom(question));
        EXPECT_TRUE(QTest::qWaitFor(
            [this] {
                ClickClose();
                return !note_.isVisible();
            },
            1000));
        QTest::keyClick(&question, Qt::Key_Return);
    });
    TWindowDialogs().AskBeforeDestroying(QStringLiteral("撤单?"));
}

TEST_F(TNoteTest, IsLowerWhereItWouldTakeClicksMeantForAForm) {
    QWidget tabs;
    KeepFreeOfNotes(tabs);
    tabs.setGeometry(0, 300, 800, 500);
    const auto tell = [this] { note_.Add(QStringLiteral("委托没有成功"), foundation::EMessageKind::Urgent); };
    for (int order = 0; order < 9; ++order)
        tell();
    const int high = note_.height();
    ASSERT_TRUE(Covers(tabs));
    tabs.show();
    EXPECT_TRUE(QTest::qWaitFor([&] { return !Covers(tabs); }, 1000));
    tell();
    EXPECT_FALSE(Covers(tabs));
    tabs.hide();
    EXPECT_TRUE(QTest::qWaitFor([&] { return note_.height() >= high; }, 1000));
}

TEST_F(TNoteTest, LeavesListsFreeUnlessThatHidesWhatIsUrgent) {
    QWidget lists;
    PreferFreeOfNotes(lists);
    lists.setGeometry(0, 400, 800, 400);
    lists.show();
    for (int mistake = 0; mistake < 5; ++mistake)
        note_.Add(QStringLiteral("价格超出涨跌停板"));
    EXPECT_FALSE(Covers(lists));
    note_.Add(QStringLiteral("委托没有成功"), foundation::EMessageKind::Urgent);
    EXPECT_FALSE(Covers(lists));
    for (int order = 0; order < 9; ++order)  // above the urgent message, until they vanish
        note_.Add(QStringLiteral("委托成功"), foundation::EMessageKind::Passing);
    EXPECT_TRUE(Covers(lists));
}

TEST_F(TNoteTest, IsBesideQuestionsWhichAlwaysOpenInTheSamePlace) {
    owner_.setGeometry(0, 0, 800, 300);
    TWindowDialogs dialogs;
    dialogs.TellBeside(owner_);
    const QWidget& note = *owner_.findChildren<TNote*>().last();
    const auto ask = [&] {
        QRect place;
        WhenRead([&](QWidget& question) {
            QTest::qWait(200);  // the note follows the question
            place = question.geometry();
            QTest::keyClick(&question, Qt::Key_Return);
        });
        dialogs.ShowMessage(QStringLiteral("委托吗?"), QStringLiteral("提示"));
        return place;
    };
    const QRect before = ask();
    dialogs.Tell(QStringLiteral("委托失败"), foundation::EMessageKind::Urgent);
    const QRect place = note.geometry();
    EXPECT_EQ(ask(), before);
    EXPECT_EQ(note.geometry(), place);
    EXPECT_FALSE(before.intersects(place));
}

TEST(ProductName, IsTheTextWithoutBlanks) {
    const auto answer = [](const QString& text, Qt::Key key) {
        WhenModal([=](QWidget& window) {
            QTest::keyClicks(QApplication::focusWidget(), text);
            QTest::keyClick(&window, key);
        });
        return AskNewProductName(nullptr);
    };
    EXPECT_EQ(answer(QStringLiteral(" Cu "), Qt::Key_Return), u"Cu");
    EXPECT_EQ(answer(QStringLiteral("Cu"), Qt::Key_Escape), u"");
}

TEST(FileDialogs, EnterKeepsAFileThatIsThere) {
    const QTemporaryDir folder;
    ASSERT_TRUE(platform::WriteFileSafely(folder.filePath(QStringLiteral("a.txt")), "x"));
    for (const char* name : {"a.txt", "A.txt"}) {  // the letter case makes no difference
        WhenShown([](QWidget& files) {
            WhenRead([](QWidget& question) {
                WhenShown([](QWidget& again) { static_cast<QDialog&>(again).reject(); });
                QTest::keyClick(&question, Qt::Key_Return);
            });
            files.findChild<QDialogButtonBox*>()->button(QDialogButtonBox::Save)->click();
        });
        EXPECT_EQ(TWindowDialogs().AskSaveFile(QStringLiteral("保存"), folder.filePath(QLatin1String(name)),
                                               QStringLiteral("文本 (*.txt)")),
                  QString());
    }
}

TEST(FileDialogs, DeleteNothingWhenAFileIsOpened) {
    const QTemporaryDir folder;
    const QString script = folder.filePath(QStringLiteral("script/a.pas"));
    ASSERT_TRUE(platform::WriteFileSafely(script, "x"));
    const auto pressDelete = [](QWidget& files) {
        auto& list = *files.findChild<QTreeView*>();
        ASSERT_TRUE(QTest::qWaitFor([&] { return list.model()->rowCount(list.rootIndex()) > 0; }));
        list.setCurrentIndex(list.model()->index(0, 0, list.rootIndex()));
        QTimer::singleShot(0, &files, [] {
            if (auto* const question = qobject_cast<QMessageBox*>(QApplication::activeModalWidget()))
                question->button(QMessageBox::Yes)->click();
        });
        QTest::keyClick(&list, Qt::Key_Delete);
        QCoreApplication::processEvents();
        static_cast<QDialog&>(files).reject();
    };
    WhenShown(pressDelete);
    TWindowDialogs().AskOpenFile({}, folder.path(), {});
    EXPECT_TRUE(QFile::exists(script));
    WhenShown(pressDelete);
    TWindowDialogs().AskSaveFile({}, folder.path(), {});
    EXPECT_FALSE(QFile::exists(script));
}

/// Milliseconds until the question accepts an answer; 0 if it accepted one too early.
qint64 TimeToRead(TfrmMessageBox& question, bool byMouseToo = true) {
    QElapsedTimer since;
    since.start();
    while (!question.findChild<TReadingTime*>()->IsOver() && since.elapsed() < 5000) {
        if (byMouseToo) QTest::mouseClick(Button(question, QStringLiteral("是")), Qt::LeftButton);
        for (const Qt::Key key : {Qt::Key_Return, Qt::Key_Enter, Qt::Key_Space})
            QTest::keyClick(question.focusWidget(), key);
        if (!question.isVisible()) return 0;
        QTest::qWait(20);
    }
    return since.elapsed();
}

TEST(MessageBox, TakesNothingBeforeItCouldBeRead) {
    TfrmMessageBox question(QStringLiteral("买入 10 手?"), QStringLiteral("提示"));
    question.show();
    QTest::qSleep(700);  // a stall of the program, in which the user presses keys
    EXPECT_GE(TimeToRead(question), 400);
    // The user types the next order without looking, on a keypad with NumLock off. The Enter at its end must
    // not answer the question, even after a pause.
    QTest::keyClick(question.focusWidget(), Qt::Key_Down, Qt::KeypadModifier);
    EXPECT_GE(TimeToRead(question, false), 1800);
    EXPECT_EQ(question.windowTitle(), QStringLiteral("刚才输入的内容没有起作用"));
    QTest::keyClick(question.focusWidget(), Qt::Key_1);
    // A click needs a look at the screen, so it counts at once.
    QTest::mouseClick(Button(question, QStringLiteral("是")), Qt::LeftButton);
    EXPECT_EQ(question.result(), int(QDialog::Accepted));
}

TEST(MessageBox, ANoCountsAtOnceWhereItLosesNothing) {
    const QString yes = QStringLiteral("是"), no = QStringLiteral("否");
    const auto isHeard = [&](const QString& second, bool isLoss) {
        TfrmMessageBox box(QStringLiteral("买入 10 手?"), QStringLiteral("提示"), yes, second);
        if (isLoss) box.PresetNo();
        box.setModal(true);
        box.show();
        QTest::keyClick(&box, Qt::Key_Escape);
        return !box.isVisible();
    };
    EXPECT_TRUE(isHeard(no, false));
    // A hasty Enter would give the same answer, so Escape isn't needed at once.
    EXPECT_FALSE(isHeard(no, true));
    EXPECT_FALSE(isHeard({}, false));  // a message with a single button
}

TEST(MessageBox, ADoubledEnterAnswersNothingUnderAMessage) {
    TfrmMessageBox question(QStringLiteral("买入 10 手?"), QStringLiteral("提示"));
    question.show();
    ASSERT_GT(TimeToRead(question), 0);
    TfrmMessageBox message(QStringLiteral("已成交"), QStringLiteral("提示"), QStringLiteral("确定"), {});
    message.setModal(true);
    message.show();
    ASSERT_TRUE(QTest::qWaitFor([&] { return message.findChild<TReadingTime*>()->IsOver(); }));
    QTest::keyClick(&message, Qt::Key_Return);
    ASSERT_FALSE(message.isVisible());
    EXPECT_GE(TimeToRead(question), 400);
}

TEST(MessageBox, HoldsTextsOfEveryLength) {
    const TfrmMessageBox small(QStringLiteral("更新完成."), QStringLiteral("提示"));
    EXPECT_EQ(small.size(), QSize(337, 168));
    const QSize screen = small.screen()->availableSize();
    for (const QString& text : {QString(400, u'字'), QStringLiteral("行\n").repeated(500)}) {
        TfrmMessageBox box(text, QStringLiteral("提示"));
        box.show();
        EXPECT_LT(box.width(), screen.width());
        EXPECT_LT(box.height(), screen.height());
        const auto* yes = Button(box, QStringLiteral("是"));
        EXPECT_TRUE(box.rect().contains(QRect(yes->mapTo(&box, QPoint()), yes->size())));
    }
}

/// Sends keys as a remote display does: with times, and with repeats that aren't marked as such.
class TKeyboard {
public:
    explicit TKeyboard(Qt::Key key, const QString& text = {}, Qt::KeyboardModifiers modifiers = {})
        : key_(key), text_(text), modifiers_(modifiers) {}

    void Press(int after) { Send(QEvent::KeyPress, after); }
    void Release(int after) { Send(QEvent::KeyRelease, after); }
    void Hold() {
        Press(500);
        for (int repeat = 0; repeat < 10; ++repeat) {
            Release(repeat == 0 ? 500 : 30);
            Press(repeat * 2);
        }
        Release(30);
    }

private:
    void Send(QEvent::Type type, int after) {
        now_ += quint64(after);
        QWidget* const focus = QApplication::focusWidget();
        if (!focus ||
            (type == QEvent::KeyPress && qt_sendShortcutOverrideEvent(focus, now_, key_, modifiers_, text_)))
            return;
        QKeyEvent event(type, key_, modifiers_, text_);
        event.setTimestamp(now_);
        QApplication::sendEvent(focus, &event);
    }

    inline static quint64 now_ = 1000;
    const Qt::Key key_;
    const QString text_;
    const Qt::KeyboardModifiers modifiers_;
};

TEST(HeldKeys, MoveAndTypeButPressAnswerAndDeleteOnce) {
    QDialog window;
    auto* const line = new QLineEdit;
    auto* const lines = new QPlainTextEdit;
    auto* const order = new QPushButton(QStringLiteral("买入"));
    auto* const list = new QListWidget;
    list->addItems(QString(20, u'x').split(QString(), Qt::SkipEmptyParts));
    auto* const layout = new QVBoxLayout(&window);
    for (QWidget* widget : std::initializer_list<QWidget*>{line, lines, order, list})
        layout->addWidget(widget);
    int acts = 0;
    for (const QKeyCombination hotKey : {QKeyCombination(Qt::Key_F9), Qt::CTRL | Qt::Key_PageDown})
        QObject::connect(new QShortcut(hotKey, &window), &QShortcut::activated, [&] { ++acts; });
    QObject::connect(line, &QLineEdit::returnPressed, [&] { ++acts; });
    QObject::connect(order, &QPushButton::clicked, [&] { ++acts; });
    QObject::connect(list, &QListWidget::itemActivated, [&] { ++acts; });
    window.show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
    const auto hold = [&](QWidget* focus, Qt::Key key, const QString& text = {},
                          Qt::KeyboardModifiers modifiers = {}) {
        focus->setFocus();
        list->setCurrentRow(1);
        acts = 0;
        TKeyboard(key, text, modifiers).Hold();
        return acts;
    };
    order->setDefault(true);  // reacts to Enter in the line and the list
    EXPECT_EQ(hold(line, Qt::Key_Return, QStringLiteral("\r")), 2);
    EXPECT_EQ(hold(list, Qt::Key_Return), 2);
    for (const Qt::Key key : {Qt::Key_Return, Qt::Key_Enter, Qt::Key_Space})
        EXPECT_EQ(hold(order, key), 1);
    EXPECT_EQ(hold(list, Qt::Key_F9), 1);
    EXPECT_EQ(hold(list, Qt::Key_PageDown, {}, Qt::ControlModifier), 11);  // turns pages

    hold(line, Qt::Key_A, QStringLiteral("a"));
    hold(line, Qt::Key_Space, QStringLiteral(" "));
    EXPECT_EQ(line->text(), QString(11, u'a') + QString(11, u' '));
    hold(line, Qt::Key_Backspace);
    EXPECT_EQ(line->text(), QString(11, u'a'));
    hold(lines, Qt::Key_Return, QStringLiteral("\r"));
    EXPECT_EQ(lines->blockCount(), 12);
    hold(list, Qt::Key_Down);
    EXPECT_EQ(list->currentRow(), 12);

    // A second press by the user counts, and so do key events without a time.
    order->setFocus();
    acts = 0;
    TKeyboard enter(Qt::Key_Return), other(Qt::Key_Enter);
    enter.Press(500);
    enter.Release(40);
    enter.Press(50);
    enter.Release(10);
    other.Press(5);
    EXPECT_EQ(acts, 3);
    for (int click = 0; click < 2; ++click)
        QTest::keyClick(order, Qt::Key_Return);
    EXPECT_EQ(acts, 5);

    // Keys that are held a little longer, other keys in between, and key presses that a slow line delivers
    // together also count.
    TKeyboard sign(Qt::Key_3, QStringLiteral("3"));
    enter.Press(500);
    enter.Release(270);
    for (const int pause : {60, 60, 0, 1}) {
        enter.Press(pause);
        enter.Release(pause / 3);
    }
    sign.Press(10);
    sign.Release(10);
    enter.Press(10);
    EXPECT_EQ(acts, 11);
}

TEST(NumberClicks, WhatIsTypedTakesThePlaceOfTheNumber) {
    QWidget window;
    QLineEdit other(&window), field(QStringLiteral("20.58"), &window);
    field.setGeometry(0, 40, 100, 24);
    window.show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
    const QPoint at(8, field.height() / 2);
    const auto click = [&](const char* typed) {
        QTest::mouseClick(&field, Qt::LeftButton, {}, at);
        QTest::keyClicks(&field, QLatin1String(typed));
        return field.text();
    };
    const auto doubleClick = [&] {
        QTest::mouseDClick(&field, Qt::LeftButton, {}, at);
        QTest::mouseRelease(&field, Qt::LeftButton, {}, at);
        return field.selectedText().trimmed();
    };
    EXPECT_EQ(click("30"), QStringLiteral("30"));
    EXPECT_EQ(click("1"), QStringLiteral("310"));  // correcting what was just typed
    other.setFocus();
    EXPECT_EQ(click("1"), QStringLiteral("1"));
    other.setFocus();
    field.setText(QStringLiteral("1,500.00"));
    EXPECT_EQ(click("200"), QStringLiteral("200"));
    field.setText(QStringLiteral("0"));
    EXPECT_EQ(click("500"), QStringLiteral("500"));
    field.setText(QStringLiteral("20.58"));
    EXPECT_EQ(click("1"), QStringLiteral("210.58"));  // the field had the focus already
    field.setText(QStringLiteral("49300"));
    field.selectAll();  // as after `FocusAndSelect`
    EXPECT_EQ(click("5"), QStringLiteral("5"));
    field.setText(QStringLiteral("49300"));
    field.selectAll();
    click("");
    EXPECT_EQ(click("5"), QStringLiteral("459300"));
    field.setText(QStringLiteral("1"));
    for (const int clicks : {1, 2, 1}) {
        // A click elsewhere in the window leaves the focus in the field.
        QTest::mouseClick(&window, Qt::LeftButton, {}, {50, 80});
        for (int i = 0; i < clicks; ++i)
            click("");
    }
    QTest::mouseClick(&window, Qt::LeftButton, {}, {50, 80});
    EXPECT_EQ(click("5"), QStringLiteral("5"));
    QTest::keyClick(&window, Qt::Key_Down);  // a key press elsewhere in between
    EXPECT_EQ(click("7"), QStringLiteral("7"));
    QWidget program;
    // The user has switched to another program. Some window managers report the click before the activation.
    program.show();
    program.activateWindow();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&program));
    EXPECT_EQ(click("9"), QStringLiteral("9"));
    field.setText(QStringLiteral("210.58"));
    EXPECT_EQ(doubleClick(), QStringLiteral("210.58"));
    for (int x = 2; x < 30; ++x) {  // the mouse moves a little during the double click
        other.setFocus();
        const QPoint from(x, at.y()), to(x + 3, at.y() + 1);
        QTest::mousePress(&field, Qt::LeftButton, {}, from);
        QMouseEvent move(QEvent::MouseMove, to, field.mapToGlobal(to), Qt::NoButton, Qt::LeftButton, {});
        QApplication::sendEvent(&field, &move);
        QTest::mouseRelease(&field, Qt::LeftButton, {}, to);
        EXPECT_EQ(field.selectedText(), field.text()) << x;
    }
    field.setText(QStringLiteral("two words"));
    EXPECT_EQ(doubleClick(), QStringLiteral("two"));
}

TEST(NumberClicks, NoOtherFieldTakesWhatWasMeantForADisabledOne) {
    QWidget window;
    QHBoxLayout row(&window);
    QLineEdit amount, offset(QStringLiteral("0"));
    QComboBox account;
    QLabel caption(QStringLiteral("偏移：")), unit(QStringLiteral("手"));
    for (QWidget* field : std::initializer_list<QWidget*>{&amount, &caption, &offset, &account, &unit})
        row.addWidget(field);
    window.show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
    for (QWidget* field : std::initializer_list<QWidget*>{&offset, &account}) {
        amount.setFocus();
        amount.setText(QStringLiteral("2"));
        field->setEnabled(false);
        QTest::mouseClick(field, Qt::LeftButton);
        QTest::keyClicks(window.focusWidget(), QStringLiteral("5"));
        EXPECT_EQ(amount.text(), QStringLiteral("2")) << field->metaObject()->className();
    }
    EXPECT_FALSE(offset.hasSelectedText());
    // The caption of a field stands for the field, and other texts for nothing.
    offset.setEnabled(true);
    amount.setFocus();
    QTest::mouseClick(&unit, Qt::LeftButton);
    EXPECT_TRUE(amount.hasFocus());
    QTest::mouseClick(&caption, Qt::LeftButton);
    QTest::keyClicks(window.focusWidget(), QStringLiteral("28"));
    EXPECT_EQ(amount.text() + u'/' + offset.text(), QStringLiteral("2/28"));
}

TEST(ProxyOption, KeepsConfirmedAndCompleteChangesOnly) {
    TWindowDialogs windows;
    foundation::SetDialogs(&windows);
    TProxyOption option{true, QStringLiteral("10.0.0.1"), 8080};
    const auto edit = [&option](const QString& host, const QString& button) {
        WhenShown([=](QWidget& form) {
            form.findChild<QLineEdit*>()->setText(host);
            // Closes the message that follows.
            WhenRead([](QWidget& message) { QTest::keyClick(&message, Qt::Key_Return); });
            Button(form, button)->click();
            if (form.isVisible()) static_cast<QDialog&>(form).reject();
        });
        return EditProxyOption(option);
    };
    EXPECT_FALSE(edit(QString(), QStringLiteral("确定")));
    EXPECT_EQ(option.Host, u"10.0.0.1");
    EXPECT_TRUE(edit(QStringLiteral(" proxy "), QStringLiteral("确定")));
    EXPECT_EQ(option, (TProxyOption{true, QStringLiteral("proxy"), 8080}));
    foundation::SetDialogs(nullptr);
}

TEST(FontDialog, EnterAndEscapeEndItFromEachOfItsFields) {
    const auto answer = [](const auto& findField, Qt::Key key) {
        bool hasEnded = false;
        WhenShown([&](QWidget& window) {
            QTest::keyClick(findField(window), key);
            hasEnded = !window.isVisible();
            window.close();
        });
        controls::TColorFont font;
        const bool isChosen = AskColorFont(font, nullptr);
        EXPECT_TRUE(hasEnded);
        return isChosen;
    };
    const auto list = [](QWidget& window) { return window.findChild<QListView*>(); };
    const auto edit = [](QWidget& window) { return window.findChildren<QLineEdit*>().last(); };
    EXPECT_TRUE(answer(list, Qt::Key_Return));
    EXPECT_TRUE(answer(edit, Qt::Key_Return));
    EXPECT_FALSE(answer(list, Qt::Key_Escape));
    EXPECT_FALSE(answer(edit, Qt::Key_Escape));
}

TEST(OkCancelForm, BeginsInTheFirstFieldAndTabFollowsTheLayout) {
    struct TForm : TOkCancelForm {
        TForm() : TOkCancelForm(QStringLiteral("密码"), nullptr) {
            auto* second = new QLineEdit;  // created before `first`
            auto* first = new QLineEdit;
            auto* row = new QHBoxLayout;
            row->addWidget(first);
            row->addWidget(second);
            Contents->addLayout(row);
            Fields = {first, second};
        }
        QList<QLineEdit*> Fields;
    } form;
    form.show();
    EXPECT_EQ(form.focusWidget(), form.Fields[0]);
    QTest::keyClick(form.focusWidget(), Qt::Key_Tab);
    EXPECT_EQ(form.focusWidget(), form.Fields[1]);
    QTest::keyClick(form.focusWidget(), Qt::Key_Tab);
    EXPECT_EQ(form.focusWidget(), Button(form, QStringLiteral("确定")));
}

#ifdef Q_OS_UNIX
TEST(SystemEnd, ClosesBoxesFirstAndWaitsForWhoeverOpenedThem) {
    TWindowDialogs windows;
    foundation::SetDialogs(&windows);
    TSystemEnd end;
    QStringList steps;
    QEventLoop program;
    QObject::connect(&end, &TSystemEnd::EndWanted, &program, [&] {
        steps += QStringLiteral("end");
        program.quit();
    });
    QTimer::singleShot(0, &program, [&] {
        WhenShown([](QWidget&) { raise(SIGTERM); });
        const bool answer = foundation::GetDialogs().AskYesNo(QStringLiteral("卖出?"));
        steps += answer ? QStringLiteral("yes") : QStringLiteral("no");
        QMenu menu;
        menu.addAction(QStringLiteral("刷新"));
        menu.exec();
        steps += QStringLiteral("menu closed");
        // A dialog that asks before it closes gets the answer no, and has to close nevertheless.
        struct : QDialog {
            void reject() override {
                if (foundation::GetDialogs().AskYesNo(QStringLiteral("放弃修改?"))) QDialog::reject();
            }
        } editor;
        editor.exec();
        steps += QStringLiteral("editor closed");
    });
    QTimer::singleShot(5000, &program, &QEventLoop::quit);
    program.exec();
    EXPECT_EQ(steps.join(u','), u"no,menu closed,editor closed,end");
    foundation::SetDialogs(nullptr);
}

TEST(SystemEnd, TakesTheEndOfTheDesktopSessionLikeASignal) {
    TSystemEnd end;
    const QSignalSpy ends(&end, &TSystemEnd::EndWanted);
    QEvent quit(QEvent::Quit);
    QCoreApplication::sendEvent(qApp, &quit);
    EXPECT_EQ(ends.size(), 1);
}
#endif

TEST(HintAtControl, GivesTheStateOfItsCheckBox) {
    QWidget window;
    window.setGeometry(200, 200, 100, 30);
    EXPECT_FALSE(ShowHintAtControl(&window, QStringLiteral("提示"), true));
    window.show();
    for (const bool checked : {true, false}) {
        QTimer::singleShot(0, &window, [&window, checked] {
            auto* box = window.findChild<QAbstractButton*>();
            ASSERT_TRUE(box);
            if (checked) QTest::mouseClick(box, Qt::LeftButton);
            EXPECT_TRUE(box->isVisible());
            QTest::mouseClick(&window, Qt::LeftButton);
        });
        EXPECT_EQ(ShowHintAtControl(&window, QStringLiteral("要执行选中脚本请勾选此处!"), true), checked);
    }
    // The control may be deleted while the hint is shown.
    auto* other = new QWidget;
    other->show();
    QTimer::singleShot(0, other, [other] { delete other; });
    EXPECT_FALSE(ShowHintAtControl(other, QStringLiteral("提示"), false));
}
