// Tests of typing a quantity into an order window after a click.

#include <gtest/gtest.h>

#include <QComboBox>
#include <QLineEdit>
#include <QTest>

#include "tradedesk/AmountBox.h"

TEST(AmountBoxTest, AClickReplacesAQuantityThatNobodyTyped) {
    QWidget window;
    QLineEdit other(&window);
    QComboBox& amount = *tradedesk::MakeAmountBox();
    amount.setParent(&window);
    amount.setGeometry(0, 50, 100, 25);
    window.show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
    other.setFocus();
    amount.setCurrentIndex(0);
    const auto type = [&](Qt::Key digit) {
        QTest::mouseClick(amount.lineEdit(), Qt::LeftButton);
        QTest::keyClick(&amount, digit);
        return amount.currentText();
    };
    EXPECT_EQ(type(Qt::Key_5), QStringLiteral("5"));
    EXPECT_EQ(type(Qt::Key_0).size(), 2);  // a typed quantity can be corrected
}

TEST(AmountBoxTest, AnArrowKeyGoesOnFromTheTypedQuantity) {
    const struct {
        const char* Typed;
        Qt::Key Key;
        const char* Expected;
    } cases[] = {{"22", Qt::Key_Down, "25"}, {"22", Qt::Key_Up, "20"},   {"3", Qt::Key_Down, "4"},
                 {"", Qt::Key_Down, "1"},    {"200", Qt::Key_Up, "100"}, {"200", Qt::Key_Down, "200"}};
    const std::unique_ptr<QComboBox> amount(tradedesk::MakeAmountBox());
    for (const auto& [typed, key, expected] : cases) {
        amount->lineEdit()->clear();
        QTest::keyClicks(amount.get(), QLatin1String(typed));
        QTest::keyClick(amount.get(), key);
        EXPECT_EQ(amount->currentText(), QLatin1String(expected)) << typed;
    }
}
