#include "platform/EndSignals.h"

#include <gtest/gtest.h>

#include <QCoreApplication>
#include <QEventLoop>
#include <QTimer>

#include <csignal>

#ifdef Q_OS_UNIX
TEST(EndSignals, TheFirstIsAnnouncedTheSecondEndsTheProcess) {
    platform::TEndSignals signals;
    QEventLoop loop;
    bool wanted = false;
    QObject::connect(&signals, &platform::TEndSignals::EndWanted, &loop, [&] {
        wanted = true;
        loop.quit();
    });
    QTimer::singleShot(5000, &loop, &QEventLoop::quit);
    {
        const platform::TEndDelay delay;
        raise(SIGTERM);
        QCoreApplication::processEvents();
        EXPECT_FALSE(wanted);
    }
    loop.exec();
    EXPECT_TRUE(wanted);
    EXPECT_EXIT(raise(SIGTERM), testing::KilledBySignal(SIGTERM), "");
}
#endif
