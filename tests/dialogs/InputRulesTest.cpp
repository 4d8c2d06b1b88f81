#include "dialogs/InputRules.h"

#include <QApplication>
#include <QBoxLayout>
#include <QClipboard>
#include <QComboBox>
#include <QCompleter>
#include <QDateTimeEdit>
#include <QListWidget>
#include <QPlainTextEdit>
#include <QScrollArea>
#include <QScrollBar>
#include <QSpinBox>
#include <QTest>
#include <QTreeView>
#include <QWheelEvent>

#include "controls/NumberLine.h"
#include "support/InputMethod.h"

namespace {

/// Sends a wheel event with a time, as the window system does.
void Turn(QWidget& field, int delta, quint64 time) {
    QWheelEvent turn({5, 5}, field.mapToGlobal(QPointF(5, 5)), {}, {0, delta}, Qt::NoButton, Qt::NoModifier,
                     Qt::NoScrollPhase, false);
    turn.setTimestamp(time);
    QSpontaneKeyEvent::setSpontaneous(&turn);
    qApp->notify(&field, &turn);
}

}  // namespace

TEST(InputRules, NumbersCodesAndPasswordsAreTypedWithoutAnInputMethod) {
    QLineEdit name, password, code;
    password.setEchoMode(QLineEdit::Password);
    code.setInputMethodHints(Qt::ImhLatinOnly);
    QPlainTextEdit memo;
    controls::TNumberLine price;
    QSpinBox size;
    QDateTimeEdit day;
    QComboBox names, codes, amounts;
    for (QComboBox* list : {&names, &codes})
        list->setEditable(true);
    codes.setInputMethodHints(Qt::ImhLatinOnly);
    amounts.setLineEdit(new controls::TNumberLine);
    for (QWidget* field : std::initializer_list<QWidget*>{&name, &memo, &names})
        EXPECT_TRUE(TakesInputMethod(*field));
    for (QWidget* field :
         std::initializer_list<QWidget*>{&password, &code, &price, &size, &day, &codes, &amounts})
        EXPECT_FALSE(TakesInputMethod(*field)) << field->metaObject()->className();
}

TEST(InputRules, OtherButtonsActAsTheLeftOneNowhere) {
    QListWidget list;
    list.addItem(QStringLiteral("委托"));
    list.show();
    int chosen = 0;
    QObject::connect(&list, &QListWidget::itemDoubleClicked, [&chosen] { ++chosen; });
    const QPoint row = list.visualItemRect(list.item(0)).center();
    for (const Qt::MouseButton button : {Qt::BackButton, Qt::RightButton, Qt::LeftButton}) {
        QTest::mouseClick(list.viewport(), button, {}, row);
        QTest::mouseDClick(list.viewport(), button, {}, row);
        EXPECT_EQ(chosen, button == Qt::LeftButton);
    }
    // The middle button would move the cursor and paste the selected text there.
    controls::TNumberLine price(QStringLiteral("20.70"));
    price.resize(200, 30);
    price.setCursorPosition(5);
    QTest::mouseClick(&price, Qt::MiddleButton, {}, {8, 15});
    EXPECT_EQ(price.cursorPosition(), 5);
    // Nor may it take away the focus while the user types in another field.
    QWidget window;
    QHBoxLayout fields(&window);
    QLineEdit memo, password;
    password.setEchoMode(QLineEdit::Password);
    fields.addWidget(&memo);
    fields.addWidget(&password);
    window.show();
    window.activateWindow();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
    memo.setFocus();
    QTest::mouseClick(&password, Qt::MiddleButton);
    EXPECT_TRUE(memo.hasFocus());
}

TEST(InputRules, TheKeypadTypesDigitsWithoutNumLock) {
    const QStringList all{QStringLiteral("0101"), QStringLiteral("0102"), QStringLiteral("0201")};
    controls::TNumberLine price;
    QSpinBox size;
    QComboBox code, codes;
    code.setEditable(true);
    for (QComboBox* list : {&code, &codes}) {
        list->addItems(all);
        list->setInputMethodHints(Qt::ImhLatinOnly);
    }
    const auto type = [](QWidget& field) {
        for (const Qt::Key key : {Qt::Key_Insert, Qt::Key_Down})
            QTest::keyClick(&field, key, Qt::KeypadModifier);
    };
    for (QWidget* field : std::initializer_list<QWidget*>{&price, &size, &code}) {
        auto* const inner = field->findChild<QLineEdit*>();
        QLineEdit& line = inner ? *inner : price;
        line.selectAll();
        type(*field);
        EXPECT_TRUE(line.text().startsWith(QStringLiteral("02"))) << line.text().toStdString();
    }
    type(codes);
    EXPECT_EQ(codes.currentText(), all[2]);
    codes.setCurrentIndex(0);
    codes.showPopup();
    type(*codes.view());
    EXPECT_EQ(codes.view()->currentIndex().row(), 2);
    QTest::keyClick(&size, Qt::Key_Up);  // on the main keyboard, this is an arrow key
    EXPECT_EQ(size.value(), 3);
}

TEST(InputRules, TimesAndDatesAreTypedWithAndWithoutSeparators) {
    const struct {
        const char *Typed, *Expected;  // "A" selects all; for the other letters see `keys`
    } cases[] = {
        {"113000", "11:30:00"},      {"11:30:00", "11:30:00"},     {"9:5:7", "09:05:07"},
        {"93000", "09:30:00"},       {"1:02:03", "01:02:03"},      {"11.30.00", "11:30:00"},
        {"11::30", "11:45:30"},      {"D11:30", "11:30:50"},       {":30", "13:30:50"},
        {"20270115", "2027-01-15"},  {"2027-01-15", "2027-01-15"}, {"2027-1-5", "2027-01-05"},
        {"2027/2/15", "2027-02-15"}, {"2027-11-30", "2027-11-30"}, {"A093000", "09:30:00"},
        {"12A0930", "09:30:50"},     {"H093000", "09:30:00"},      {"H2027", "2027-12-31"},
        {"E07", "13:45:07"},         {"R09", "09:45:50"},          {"EB7", "13:45:57"},
    };
    const std::pair<char, Qt::Key> keys[] = {{'B', Qt::Key_Backspace},
                                             {'D', Qt::Key_Delete},
                                             {'E', Qt::Key_End},
                                             {'H', Qt::Key_Home},
                                             {'R', Qt::Key_Right}};
    for (const auto& [typed, expected] : cases) {
        const bool isDate = QLatin1String(expected).size() == 10;
        QDateTimeEdit edit(QDateTime(QDate(2026, 12, 31), QTime(13, 45, 50)));
        edit.setDisplayFormat(isDate ? QStringLiteral("yyyy-MM-dd") : QStringLiteral("HH:mm:ss"));
        edit.setSelectedSection(edit.sectionAt(0));
        for (const char sign : QByteArray(typed)) {
            if (sign == ':') QTest::keyPress(&edit, Qt::Key_Shift);
            const auto* const key = std::ranges::find(keys, sign, &std::pair<char, Qt::Key>::first);
            if (sign == 'A')
                edit.selectAll();
            else if (key != std::end(keys))
                QTest::keyClick(&edit, key->second);
            else
                QTest::keyClick(&edit, sign);
        }
        edit.interpretText();
        EXPECT_EQ(edit.text(), QLatin1String(expected)) << typed;
    }
}

TEST(InputRules, ATimeReachedBackwardsIsTypedFromItsFirstPart) {
    QWidget window;
    QLineEdit before(&window);
    QDateTimeEdit time(QDateTime(QDate(2026, 12, 31), QTime(13, 45, 50)), &window);
    time.setDisplayFormat(QStringLiteral("HH:mm:ss"));
    window.show();
    window.activateWindow();
    time.setFocus(Qt::BacktabFocusReason);
    time.setSelectedSection(QDateTimeEdit::SecondSection);
    QCoreApplication::processEvents();
    QTest::keyClicks(&time, QStringLiteral("093000"));
    EXPECT_EQ(time.text(), QStringLiteral("09:30:00"));
    QTest::keyClick(&time, Qt::Key_Backtab);
    EXPECT_TRUE(before.hasFocus()) << "not in the minutes";
}

TEST(InputRules, TheLastRowStaysUnderTheHandThatPressesIt) {
    QListWidget codes;
    for (int code = 0; code < 30; ++code)
        codes.addItem(QString::number(code));
    codes.resize(100, 100);
    codes.show();
    QWidget& rows = *codes.viewport();
    const QPoint last(20, rows.height() - 5);
    QTest::mousePress(&rows, Qt::LeftButton, {}, last);
    const int pressed = codes.currentRow();
    const QPoint trembled = last + QPoint(1, 0);
    QMouseEvent move(QEvent::MouseMove, trembled, rows.mapToGlobal(trembled), Qt::NoButton, Qt::LeftButton,
                     {});
    QApplication::sendEvent(&rows, &move);
    QTest::qWait(300);
    EXPECT_EQ(codes.currentRow(), pressed);
    EXPECT_EQ(codes.verticalScrollBar()->value(), 0);
}

TEST(InputRules, TheFirstArrowKeySelectsTheFirstItem) {
    QComboBox sides;
    sides.addItems({QStringLiteral("买入"), QStringLiteral("卖出")});
    for (const int key : {Qt::Key_Down, Qt::Key_Up}) {
        sides.setCurrentIndex(-1);
        sides.show();
        sides.showPopup();
        QTest::keyClick(sides.view(), Qt::Key(key));
        QTest::keyClick(sides.view(), Qt::Key_Return);
        EXPECT_EQ(sides.currentIndex(), 0);
    }
}

TEST(InputRules, LettersFindTheirItemAtAnySpeed) {
    const QStringList codes{QStringLiteral("CU03"), QStringLiteral("GP02"), QStringLiteral("GP05"),
                            QStringLiteral("GP07"), QStringLiteral("PX01")};
    const struct {
        const char *Typed, *Found;  // a blank stands for a long pause
    } cases[] = {{"gp05", "GP05"},
                 {"gp05gp07", "GP07"},
                 {"cu03p", "PX01"},
                 {"gp 05", "GP05"},  // no item begins with 0, so the search for "gp" continues
                 {"g p", "PX01"}};
    const auto type = [](QWidget& widget, const char* text) {
        quint64 now = 1000;
        for (const QChar sign : QString::fromLatin1(text)) {
            now += sign == u' ' ? 10000 : 600;
            if (sign == u' ') continue;
            QApplication::setKeyboardInputInterval(0);  // switches off the timeout of Qt's own search
            QTest::qWait(2);
            QKeyEvent press(QEvent::KeyPress, sign.toUpper().unicode(), Qt::NoModifier, sign);
            press.setTimestamp(now);
            QApplication::sendEvent(&widget, &press);
        }
    };
    for (const auto& [typed, found] : cases) {
        QComboBox box;
        box.addItems(codes);
        type(box, typed);
        EXPECT_EQ(box.currentText(), QLatin1String(found)) << typed;
        QListView list;
        QTreeView tree;
        for (QAbstractItemView* view : std::initializer_list<QAbstractItemView*>{&list, &tree}) {
            view->setModel(box.model());
            type(*view, typed);
            EXPECT_EQ(view->currentIndex().data().toString(), QLatin1String(found)) << typed;
        }
    }
    for (const char* typed : {"rb1", "rb11", "rb12"}) {
        QComboBox box;
        box.addItems({QStringLiteral("RB11"), QStringLiteral("RB1"), QStringLiteral("RB12")});
        type(box, typed);
        EXPECT_EQ(box.currentText(), QString::fromLatin1(typed).toUpper());
    }
}

TEST(InputRules, ACellOfASpreadsheetIsPastedWithoutItsLineEnd) {
    QLineEdit field;
    QDateEdit date(QDate(2026, 12, 31));
    date.setDisplayFormat(QStringLiteral("yyyy-MM-dd"));
    QApplication::clipboard()->setText(QStringLiteral("2026-02-15\r\n"));
    for (QWidget* each : std::initializer_list<QWidget*>{&field, &date})
        QTest::keyClick(each, Qt::Key_V, Qt::ControlModifier);
    EXPECT_EQ(field.text(), QStringLiteral("2026-02-15"));
    EXPECT_EQ(date.date(), QDate(2026, 2, 15));
}

TEST(InputRules, AClickBehindATimeMeansTheWholeTime) {
    QTimeEdit time(QTime(12, 52, 11));
    time.setDisplayFormat(QStringLiteral("HH:mm:ss"));
    time.resize(300, 30);
    time.show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&time));
    auto* const line = time.findChild<QLineEdit*>();
    QTest::mouseClick(line, Qt::LeftButton, {}, line->rect().center());
    QCoreApplication::processEvents();
    QTest::keyClicks(&time, QStringLiteral("14:05:00"));
    EXPECT_EQ(time.time(), QTime(14, 5));
}

TEST(InputRules, SuggestionsLeaveWhatIsTypedAsItIs) {
    QLineEdit field;
    QCompleter suggestions({QStringLiteral("work"), QStringLiteral("workshop")});
    field.setCompleter(&suggestions);
    field.show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&field));
    for (const char sign : std::string("work/a")) {
        QWidget* const popup = QApplication::activePopupWidget();
        QTest::keyClick(popup ? popup : &field, sign);
    }
    EXPECT_EQ(field.text(), QStringLiteral("work/a"));
}

TEST(InputRules, ANumberTypedOverAnOpenListIsTheNumber) {
    QComboBox box;
    for (int amount = 1; amount <= 30; ++amount)
        box.addItem(QString::number(amount));
    box.setEditable(true);
    box.show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&box));
    for (const char* typed : {"12", "40", "7"}) {
        box.showPopup();
        QTest::keyClick(box.view(), typed[0]);
        QTest::keyClicks(box.lineEdit(), typed + 1);
        EXPECT_EQ(box.currentText(), QLatin1String(typed));
    }
}

class WheelTest : public testing::Test {
protected:
    WheelTest() {
        for (QWidget* field : std::initializer_list<QWidget*>{&Number, &Time, &List, &Typed})
            row_.addWidget(field);
        Number.setMaximum(99999);
        List.addItems({"a", "b", "c"});
        Typed.addItems({"1", "2", "3"});
        Typed.setEditable(true);
        window_.show();
        window_.activateWindow();
        EXPECT_TRUE(QTest::qWaitForWindowActive(&window_));
    }

private:
    QWidget window_;
    QHBoxLayout row_{&window_};

protected:
    QSpinBox Number;
    QTimeEdit Time;
    QComboBox List, Typed;
};

TEST_F(WheelTest, ATouchLeavesWhatIsBeingTyped) {
    Number.setFocus();
    Number.selectAll();
    QTest::keyClicks(&Number, "35");
    Turn(Number, 15, 1000);
    QTest::keyClicks(&Number, "40");
    EXPECT_EQ(Number.value(), 3540);
    Time.setFocus();
    Time.setSelectedSection(QDateTimeEdit::MinuteSection);
    QTest::keyClick(&Time, Qt::Key_4);
    Turn(Time, 15, 2000);
    QTest::keyClick(&Time, Qt::Key_5);
    EXPECT_EQ(Time.time().minute(), 45);
}

TEST_F(WheelTest, CountsWholeNotchesOfOneTurn) {
    const struct {
        quint64 Pause;
        std::vector<int> Turns;
        int Steps;
    } cases[] = {
        {10, {50, 50, 50}, 1},   {10, {50, 50, 50, 50, 50}, 2}, {10, {120, -120, -240}, -2},
        {10, {100, -60, 60}, 0}, {400, {100, 100}, 0},          {10, {60, 0, 60}, 1},
        {10, {300}, 2},
    };
    quint64 now = 5000;
    Number.setFocus();
    for (const auto& [pause, turns, steps] : cases) {
        Number.setValue(500);
        now += 1000;
        for (const int turn : turns)
            // The line edit passes the event on to the box.
            Turn(*Number.findChild<QLineEdit*>(), turn, now += pause);
        EXPECT_EQ(Number.value(), 500 + steps);
    }
}

TEST_F(WheelTest, ScrollsWhatIsTooHighAlsoOverAField) {
    QScrollArea area;
    auto* const number = new QSpinBox;
    number->setMinimumHeight(900);
    area.setWidget(number);
    area.show();
    area.activateWindow();
    EXPECT_TRUE(QTest::qWaitForWindowActive(&area));
    number->setFocus();
    for (int time = 20000; time < 20005; ++time)
        Turn(*number->findChild<QLineEdit*>(), -60, quint64(time));
    EXPECT_GT(area.verticalScrollBar()->value(), 0);
    EXPECT_EQ(number->value(), 0);
}

TEST_F(WheelTest, ChangesNoClosedListNorAFieldWhereTheUserIsNot) {
    for (QComboBox* list : {&List, &Typed}) {
        list->setFocus();
        Turn(*list, -120, 9000);
        EXPECT_EQ(list->currentIndex(), 0);
    }
    Turn(*Typed.lineEdit(), -120, 9001);
    EXPECT_EQ(Typed.currentIndex(), 0);
    Turn(Number, 120, 9002);
    EXPECT_EQ(Number.value(), 0);
    EXPECT_TRUE(Typed.hasFocus());
}
