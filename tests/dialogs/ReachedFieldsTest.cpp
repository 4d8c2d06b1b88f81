#include <QApplication>
#include <QBoxLayout>
#include <QComboBox>
#include <QLineEdit>
#include <QPushButton>
#include <QSpinBox>
#include <QTest>
#include <QTimer>

#include "dialogs/ReachedFields.h"
#include "dialogs/ReadingTime.h"
#include "dialogs/WindowDialogs.h"

TEST(ReachedFields, WhatIsTypedTakesThePlaceOfWhatStoodThere) {
    QWidget window, question;
    QLineEdit line;
    QSpinBox number;
    number.setMaximum(9999);
    QComboBox list;
    list.setEditable(true);
    QPushButton button;
    QHBoxLayout row(&window);
    for (QWidget* widget : std::initializer_list<QWidget*>{&line, &number, &list, &button})
        row.addWidget(widget);
    window.show();
    question.show();

    const auto ask = [&] { QApplication::setActiveWindow(&question); };
    const auto goBack = [&] { QApplication::setActiveWindow(&window); };
    for (QWidget* field : std::initializer_list<QWidget*>{&line, &number, &list}) {
        auto* const text = field == &line ? &line : field->findChild<QLineEdit*>();
        const auto click = [&] { field->setFocus(Qt::MouseFocusReason); };
        const struct {
            const char* Name;
            std::function<void()> Reach;
            const char* Text;
        } cases[] = {
            {"by the program", [&] { field->setFocus(); }, "7"},
            {"behind a question", [&] { ask(), field->setFocus(), goBack(); }, "7"},
            {"again behind a question", [&] { click(), ask(), dialogs::FocusAndSelect(*field), goBack(); },
             "7"},
            {"led to where he is", [&] { click(), dialogs::FocusAndSelect(*field); }, "7"},
            {"with a part selected",
             [&] { click(), text->setSelection(0, 1), ask(), dialogs::FocusAndSelect(*field), goBack(); },
             "7"},
            {"in a window that is left at once",
             [&] { field->setFocus(), ask(), goBack(), ask(), QApplication::processEvents(), goBack(); },
             "7"},
            {"by a click", click, "5007"},
            {"back from a message", [&] { click(), text->setCursorPosition(1), ask(), goBack(); }, "5700"},
        };
        for (const auto& [name, reach, expected] : cases) {
            goBack();
            button.setFocus();
            text->setText(QStringLiteral("500"));
            reach();
            QTest::keyClicks(field, QStringLiteral("7"));
            EXPECT_EQ(text->text(), QLatin1String(expected))
                << field->metaObject()->className() << ' ' << name;
        }
    }
}

TEST(ReachedFields, AFragmentIsTypedAnewAfterAMessage) {
    QWidget window;
    QLineEdit field(&window);
    window.show();
    const auto typeIntoBox = [&](const QString& keys) {
        dialogs::TReadingTime::Usual = 1;
        QTimer::singleShot(0, &window, [&] {
            QWidget* const box = QApplication::activeModalWidget();
            EXPECT_TRUE(QTest::qWaitForWindowActive(box));
            QTest::keyClicks(box->focusWidget(), keys);
            EXPECT_TRUE(
                QTest::qWaitFor([box] { return box->findChild<dialogs::TReadingTime*>()->IsOver(); }));
            QTest::keyClick(box, Qt::Key_Return);
        });
        dialogs::TWindowDialogs().ShowMessage(QStringLiteral("今日提前收市"), {});
        dialogs::TReadingTime::Usual = 500;
        QApplication::setActiveWindow(&window);
    };
    QApplication::setActiveWindow(&window);
    field.setFocus();
    const struct {
        const char *Typed, *IntoBox, *Then, *Expected;
    } cases[] = {{"29", "", "2955", "2955"}, {"29", "5", "2955", "2955"}, {"re", "", "nt", "rent"}};
    for (const auto& [typed, intoBox, then, expected] : cases) {
        field.clear();
        QTest::keyClicks(&field, QLatin1String(typed));
        typeIntoBox(QLatin1String(intoBox));
        QTest::keyClicks(&field, QLatin1String(then));
        EXPECT_EQ(field.text(), QLatin1String(expected)) << intoBox;
    }
}
