#include <QLineEdit>
#include <QTest>

#include "details/BigOrderForm.h"
#include "support/ModalWindow.h"

using namespace details;

TEST(Forms, EnterTakesTheLots) {
    WhenModal([](QWidget& window) {
        auto* lots = window.findChild<QLineEdit*>();
        EXPECT_EQ(lots->text(), "20");
        QTest::keyClicks(lots, QStringLiteral("2.5"));  // replaces the selected text
        QTest::keyClick(lots, Qt::Key_Return);
        EXPECT_TRUE(window.isVisible()) << "neither 2 nor 25";
        QTest::keyClicks(lots, QStringLiteral("34"));
        QTest::keyClick(lots, Qt::Key_Up);
        QTest::keyClick(lots, Qt::Key_Return);
    });
    EXPECT_EQ(AskBigOrderLots(nullptr, 20), 35);
    WhenModal([](QWidget& window) {
        for (const Qt::Key key : {Qt::Key_Down, Qt::Key_Return})
            QTest::keyClick(window.findChild<QLineEdit*>(), key);
    });
    // 0 stands for all deals, as when the window opens for the first time.
    EXPECT_EQ(AskBigOrderLots(nullptr, 0), 0);
    WhenModal([](QWidget& window) { QTest::keyClick(&window, Qt::Key_Escape); });
    EXPECT_FALSE(AskBigOrderLots(nullptr, 20));
}
