#include "tradeprog/windows/SoftKeyBoardForm.h"

#include <gtest/gtest.h>

#include <QApplication>
#include <QLineEdit>
#include <QPushButton>
#include <QScreen>
#include <QTimer>

TEST(SoftKeyBoard, TypesWhereTheUserCannot) {
    QLineEdit password;
    password.setReadOnly(true);
    password.show();
    QStringList orders;
    for (int i = 0; i < 8; ++i) {
        password.clear();
        QTimer::singleShot(0, [&] {
            QWidget* keyboard = QApplication::activeModalWidget();
            ASSERT_NE(keyboard, nullptr);
            EXPECT_TRUE(keyboard->screen()->availableGeometry().contains(keyboard->geometry()));
            QString order;
            const auto click = [&](const QString& caption) {
                for (auto* key : keyboard->findChildren<QPushButton*>())
                    if (key->text() == caption) key->click();
            };
            for (auto* key : keyboard->findChildren<QPushButton*>())
                if (key->text().size() == 1) order += key->text();
            orders += order;
            for (const char* key : {"后退", "4", "0", "7", "后退", "9", "确定"})
                click(QString::fromUtf8(key));
        });
        tradeprog::ShowSoftKeyboard({100000, 100000}, password);
        EXPECT_EQ(password.text(), QStringLiteral("409"));
    }
    orders.removeDuplicates();
    EXPECT_GT(orders.size(), 1);
}
