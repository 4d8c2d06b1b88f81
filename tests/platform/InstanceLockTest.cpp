#include "platform/InstanceLock.h"

#include <gtest/gtest.h>

#include <QCoreApplication>
#include <QEventLoop>
#include <QTimer>

using namespace platform;
using EResult = TInstanceLock::EResult;

TEST(InstanceLock, OneHolderThatCanBeCalledToTheFront) {
    const QString name = QStringLiteral("QuillonTest%1").arg(QCoreApplication::applicationPid());
    EXPECT_FALSE(TInstanceLock::IsHeld(name));
    EXPECT_FALSE(TInstanceLock::AskToFront(name));

    TInstanceLock first(name);
    TInstanceLock second(name);
    ASSERT_EQ(first.Take(), EResult::Taken);
    EXPECT_EQ(first.Take(), EResult::Taken);
    EXPECT_TRUE(TInstanceLock::IsHeld(name));
    EXPECT_EQ(second.Take(), EResult::HeldByAnother);

    int asked = 0;
    QEventLoop loop;
    QObject::connect(&first, &TInstanceLock::FrontAsked, &loop, [&] {
        ++asked;
        loop.quit();
    });
    QTimer::singleShot(5000, &loop, &QEventLoop::quit);
    EXPECT_TRUE(TInstanceLock::AskToFront(name));
    loop.exec();
    EXPECT_EQ(asked, 1);  // the checks before the call didn't count

    first.Release();
    EXPECT_EQ(second.Take(3000), EResult::Taken);
}

TEST(InstanceLock, WithoutAPlaceForTheLockNobodyHoldsIt) {
    EXPECT_EQ(TInstanceLock(QStringLiteral("no/such/folder")).Take(), EResult::Impossible);
}
