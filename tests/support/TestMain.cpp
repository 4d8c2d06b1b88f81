// Entry point of every test program: the programs' application object, on Qt's offscreen platform.

#include <gtest/gtest.h>

#include <QFont>

#include <ctime>

#include "dialogs/Application.h"

int main(int argc, char** argv) {
    if (qEnvironmentVariableIsEmpty("QT_QPA_PLATFORM")) qputenv("QT_QPA_PLATFORM", "offscreen");
    qputenv("TZ", "CST-8");  // the time zone of the markets, in a form that needs no zone files
    tzset();
    dialogs::TApplication application(argc, argv);
    QApplication::setQuitOnLastWindowClosed(false);
    QApplication::setFont(QFont(QStringLiteral("Noto Sans CJK SC"), 9));
    testing::InitGoogleTest(&argc, argv);
    const int result = RUN_ALL_TESTS();
    return application.Errors.HappenedOnce() ? EXIT_FAILURE : result;
}
