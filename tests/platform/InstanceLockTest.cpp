#include "platform/InstanceLock.h"

#include <gtest/gtest.h>

#include <QCoreApplication>
#include <QEventLoop>
#include <QTimer>

using namespace platform;

TEST(InstanceLock, OneHolderThatCanBeCalledToTheFront) {
    const QString name = QStringLiteral("QuillonTest%1").arg(QCoreApplication::applicationPid());
    EXPECT_FALSE(TInstanceLock::IsHeld(name));
    EXPECT_FALSE(TInstanceLock::AskToFront(name));

    TInstanceLock first(name);
    TInstanceLock second(name);
    ASSERT_TRUE(first.Take());
    EXPECT_TRUE(first.Take());
    EXPECT_TRUE(TInstanceLock::IsHeld(name));
    EXPECT_FALSE(second.Take());

    int asked = 0;
    QEventLoop loop;
    QObject::connect(&first, &TInstanceLock::FrontAsked, &loop, [&] {
        ++asked;
        loop.quit();
    });
    QTimer::singleShot(5000, &loop, &QEventLoop::quit);
    EXPECT_TRUE(TInstanceLock::AskToFront(name));
    loop.exec();
    EXPECT_EQ(asked, 1);  // the mere looks before it didn't count

    first.Release();
    EXPECT_TRUE(second.Take(3000));
}
