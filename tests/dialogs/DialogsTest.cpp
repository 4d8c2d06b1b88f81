#include <gtest/gtest.h>

#include <QAbstractButton>
#include <QApplication>
#include <QBoxLayout>
#include <QDialogButtonBox>
#include <QElapsedTimer>
#include <QEventLoop>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QMenu>
#include <QPushButton>
#include <QScreen>
#include <QTemporaryDir>
#include <QTest>
#include <QTimer>

#include <csignal>

#include "dialogs/Application.h"
#include "dialogs/HintAtControl.h"
#include "dialogs/MessageBox.h"
#include "dialogs/OkCancelForm.h"
#include "dialogs/ProxyOption.h"
#include "dialogs/ReadingTime.h"
#include "dialogs/SystemEnd.h"
#include "dialogs/WindowDialogs.h"
#include "platform/Paths.h"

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

/// The same on a message box, when there was time to read it; here that is a moment.
template <typename TAction>
void WhenRead(TAction action) {
    TReadingTime::Usual = 1;
    WhenShown([action](QWidget& box) {
        TReadingTime::Usual = 500;
        ASSERT_TRUE(QTest::qWaitFor([&box] { return box.findChild<TReadingTime*>()->IsOver(); }));
        action(box);
    });
}

QPushButton* Button(const QWidget& window, const QString& text) {
    for (auto* button : window.findChildren<QPushButton*>())
        if (button->text() == text) return button;
    return nullptr;
}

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
    // A key still held from before is no answer.
    EXPECT_FALSE(ask([](QWidget& box) {
        QKeyEvent held(QEvent::KeyPress, Qt::Key_Return, {}, QString(), true);
        QApplication::sendEvent(Button(box, QStringLiteral("退出")), &held);
        EXPECT_TRUE(box.isVisible());
        QTest::keyClick(&box, Qt::Key_Escape);
    }));
    WhenRead([](QWidget& box) { QTest::keyClick(&box, Qt::Key_Return); });
    EXPECT_FALSE(dialogs.AskBeforeLoss(QStringLiteral("确定清空吗？")));
}

TEST(MessageBox, StandsInTheCornerWhereAnotherProgramIsAtWork) {
    TWindowDialogs dialogs;
    dialogs.TakesFocus = false;
    WhenRead([](QWidget& box) {
        EXPECT_EQ(box.geometry().topRight(), box.screen()->availableGeometry().topRight());
        QTest::keyClick(&box, Qt::Key_Return);
    });
    EXPECT_FALSE(dialogs.AskBeforeLoss(QStringLiteral("是否现在进行更新?")));
}

TEST(FileDialogs, EnterKeepsAFileThatIsThere) {
    const QTemporaryDir folder;
    const QString path = folder.filePath(QStringLiteral("a.txt"));
    ASSERT_TRUE(platform::WriteFileSafely(path, "x"));
    WhenShown([](QWidget& files) {
        WhenRead([](QWidget& question) {
            WhenShown([](QWidget& again) { static_cast<QDialog&>(again).reject(); });
            QTest::keyClick(&question, Qt::Key_Return);
        });
        files.findChild<QDialogButtonBox*>()->button(QDialogButtonBox::Save)->click();
    });
    EXPECT_EQ(TWindowDialogs().AskSaveFile(QStringLiteral("保存"), path, QStringLiteral("文本 (*.txt)")),
              QString());
}

TEST(MessageBox, TakesNothingBeforeItCouldBeRead) {
    TfrmMessageBox box(QStringLiteral("买入 10 手?"), QStringLiteral("提示"));
    QElapsedTimer shown;
    shown.start();
    box.show();
    auto* yes = Button(box, QStringLiteral("是"));
    while (!yes->isEnabled() && shown.elapsed() < 5000) {
        QTest::mouseClick(yes, Qt::LeftButton);
        for (const Qt::Key key : {Qt::Key_Return, Qt::Key_Enter, Qt::Key_Space, Qt::Key_Escape})
            QTest::keyClick(&box, key);
        ASSERT_TRUE(box.isVisible());
        QTest::qWait(20);
    }
    EXPECT_GE(shown.elapsed(), 500);
    QTest::keyClick(yes, Qt::Key_Return);
    EXPECT_EQ(box.result(), int(QDialog::Accepted));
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

TEST(HeldKeys, APressAtTheTimeOfTheReleaseIsARepeat) {
    THeldKeys keys;
    const auto send = [&keys](QEvent::Type type, quint64 time) {
        QKeyEvent event(type, Qt::Key_Return, Qt::NoModifier);
        event.setTimestamp(time);
        return keys.IsUnmarkedRepeat(event);
    };
    EXPECT_FALSE(send(QEvent::KeyPress, 100));
    EXPECT_FALSE(send(QEvent::KeyRelease, 700));
    EXPECT_TRUE(send(QEvent::KeyPress, 700));
    EXPECT_FALSE(send(QEvent::KeyRelease, 740));
    EXPECT_FALSE(send(QEvent::KeyPress, 790));

    const QKeyEvent held(QEvent::KeyPress, Qt::Key_Enter, {}, {}, true),
        first(QEvent::KeyPress, Qt::Key_Enter, {});
    const QPushButton button;
    EXPECT_TRUE(IsHeldEnter(button, held));
    EXPECT_FALSE(IsHeldEnter(button, first));
    EXPECT_FALSE(IsHeldEnter(QLineEdit(), held));
}

TEST(NumberClicks, ADoubleClickTakesTheWholePrice) {
    struct TFollow : QObject {
        bool eventFilter(QObject* receiver, QEvent* event) override {
            Clicks.Follow(receiver, *event);
            return false;
        }
        TNumberClicks Clicks;
    } follow;
    QLineEdit field(QStringLiteral("20.58"));
    field.installEventFilter(&follow);
    field.show();
    const auto doubleClick = [&field] {
        const QPoint at(8, field.height() / 2);
        QTest::mouseDClick(&field, Qt::LeftButton, {}, at);
        QTest::mouseRelease(&field, Qt::LeftButton, {}, at);
        return field.selectedText().trimmed();
    };
    EXPECT_EQ(doubleClick(), QStringLiteral("20.58"));
    field.setText(QStringLiteral("two words"));
    EXPECT_EQ(doubleClick(), QStringLiteral("two"));
}

TEST(ProxyOption, KeepsConfirmedAndCompleteChangesOnly) {
    TWindowDialogs windows;
    foundation::SetDialogs(&windows);
    TProxyOption option{true, QStringLiteral("10.0.0.1"), 8080};
    const auto edit = [&option](const QString& host, const QString& button) {
        WhenShown([=](QWidget& form) {
            form.findChild<QLineEdit*>()->setText(host);
            // The message that follows.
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

TEST(OkCancelForm, BeginsInTheFirstFieldAndTabFollowsTheLayout) {
    struct TForm : TOkCancelForm {
        TForm() : TOkCancelForm(QStringLiteral("密码"), nullptr) {
            auto* second = new QLineEdit;  // made first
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
        // One that asks first gets no for an answer, and must go all the same.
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
    // The control may go while the hint is shown.
    auto* other = new QWidget;
    other->show();
    QTimer::singleShot(0, other, [other] { delete other; });
    EXPECT_FALSE(ShowHintAtControl(other, QStringLiteral("提示"), false));
}
