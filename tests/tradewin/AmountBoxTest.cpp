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
