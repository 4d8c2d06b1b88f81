#include "platform/Background.h"

#include <QCoreApplication>
#include <QThread>

#include <atomic>
#include <memory>
#include <stdexcept>

#ifdef __GLIBC__
#include <pthread.h>
#endif

#include "dialogs/Application.h"
#include "support/WaitFor.h"

using namespace platform;

namespace {

int SleepUntilCancelled(const TCancelFlag& cancel) {
    while (!cancel)
        QThread::msleep(1);
    return 0;
}

}  // namespace

TEST(BackgroundTest, ResultArrivesOnTheUserInterfaceThreadUnlessNobodyWantsIt) {
    QObject receiver;
    QThread* worked = nullptr;
    QThread* delivered = nullptr;
    RunInBackground(
        &receiver, [](const TCancelFlag&) { return QThread::currentThread(); },
        [&](QThread* thread) {
            worked = thread;
            delivered = QThread::currentThread();
        });

    int unwanted = 0;
    TBackgroundTask cancelled = RunInBackground(&receiver, SleepUntilCancelled, [&](int) { ++unwanted; });
    auto gone = std::make_unique<QObject>();
    const TBackgroundTask orphan = RunInBackground(gone.get(), SleepUntilCancelled, [&](int) { ++unwanted; });
    EXPECT_TRUE(cancelled.IsRunning());
    cancelled.Cancel();
    gone.reset();
    EXPECT_FALSE(orphan.IsRunning());

    ASSERT_TRUE(WaitFor([&] { return delivered != nullptr; }));
    EXPECT_EQ(delivered, QThread::currentThread());
    EXPECT_NE(worked, delivered);
    // Results are delivered in order, so the earlier ones have been handled when this one arrives.
    bool last = false;
    RunInBackground(
        &receiver, [](const TCancelFlag&) { return 0; }, [&](int) { last = true; });
    ASSERT_TRUE(WaitFor([&] { return last; }));
    EXPECT_EQ(unwanted, 0);
}

#ifdef __GLIBC__
TEST(BackgroundTest, WorkThatThrowsOrGetsNoThreadStillDelivers) {
    struct TResult {
        int Value = 1;
        static TResult Failed(bool wasBegun) { return {wasBegun ? 2 : 3}; }
    };
    const auto run = [] {
        QObject receiver;
        int value = 0;
        RunInBackground(
            &receiver, [](const TCancelFlag&) -> TResult { throw std::runtime_error("told afterwards"); },
            [&](const TResult& result) { value = result.Value; });
        dialogs::TUnhandledErrors& errors = static_cast<dialogs::TApplication*>(qApp)->Errors;
        EXPECT_TRUE(WaitFor([&] { return errors.HappenedOnce(); }));
        errors = {};
        return value;
    };
    EXPECT_EQ(run(), 2);

    pthread_attr_t usual, huge;
    ASSERT_EQ(pthread_getattr_default_np(&usual), 0);
    pthread_attr_init(&huge);
    pthread_attr_setstacksize(&huge, size_t(1) << 60);  // too large, so no thread can start
    ASSERT_EQ(pthread_setattr_default_np(&huge), 0);
    EXPECT_EQ(run(), 3);
    pthread_setattr_default_np(&usual);
}
#endif

TEST(BackgroundTest, WhatACallHoldsEndsOnTheUserInterfaceThread) {
    std::atomic<int> ended = 0, elsewhere = 0;
    const QThread* const here = QThread::currentThread();
    const auto end = [&](int* held) {
        delete held;
        if (QThread::currentThread() != here) ++elsewhere;
        ++ended;
    };
    constexpr int Calls = 20000;  // many, as the receiver is only sometimes faster than the end of the post
    QObject receiver;
    RunInBackground(
        &receiver,
        [end](const TCancelFlag&) {
            for (int i = 0; i < Calls; ++i)
                PostToUserInterface([held = std::shared_ptr<int>(new int, end)] {});
            return 0;
        },
        [](int) {});
    ASSERT_TRUE(WaitFor([&] { return ended == Calls; }));
    EXPECT_EQ(elsewhere, 0);
}

TEST(BackgroundTest, EndOfTheProgramEndsTheWork) {
    // The test program would not end if this work weren't cancelled.
    static QObject receiver;
    RunInBackground(&receiver, SleepUntilCancelled, [](int) {});
}
