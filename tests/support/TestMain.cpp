// Entry point of every test program: one application object for the whole run, on Qt's offscreen platform.

#include <gtest/gtest.h>

#include <QApplication>
#include <QFont>

#include <ctime>

int main(int argc, char** argv) {
    if (qEnvironmentVariableIsEmpty("QT_QPA_PLATFORM")) qputenv("QT_QPA_PLATFORM", "offscreen");
    qputenv("TZ", "CST-8");  // the markets' zone, in the form that needs no zone files
    tzset();
    QApplication application(argc, argv);
    QApplication::setQuitOnLastWindowClosed(false);
    QApplication::setFont(QFont(QStringLiteral("Noto Sans CJK SC"), 9));
    testing::InitGoogleTest(&argc, argv);
    return RUN_ALL_TESTS();
}
