#include "platform/Background.h"

#include <QCoreApplication>
#include <QPointer>

#include <algorithm>
#include <chrono>
#include <condition_variable>
#include <exception>
#include <mutex>
#include <thread>
#include <vector>

namespace platform {

struct TBackgroundTask::TState {
    TCancelFlag Cancelled = false;
    bool Done = false;           // for the user-interface thread only
    QPointer<QObject> Receiver;  // for the user-interface thread only
    QMetaObject::Connection Watch;
    std::function<void(bool wasBegun)> Deliver;  // empty once it has been called
};

namespace {

/// How long the end of the program waits for work that doesn't check its flag.
constexpr std::chrono::milliseconds EndPatience{1000};

thread_local const TCancelFlag* flagOfThread = nullptr;

/// All work that is running, so that the end of the program can cancel it. Never destroyed, as threads that
/// don't end in time may still use it.
struct TWorkers {
    std::mutex Mutex;
    std::condition_variable OneEnded;
    std::vector<TCancelFlag*> Flags;
    bool Open = false;  // whether calls can be posted
};

TWorkers& Workers() {
    static auto* const workers = new TWorkers;
    return *workers;
}

void EndAllWork() {
    TWorkers& workers = Workers();
    std::unique_lock lock(workers.Mutex);
    workers.Open = false;
    for (TCancelFlag* flag : workers.Flags)
        *flag = true;
    workers.OneEnded.wait_for(lock, EndPatience, [&] { return workers.Flags.empty(); });
}

/// Makes the application object cancel all work when it is destroyed. Tests create several of these objects,
/// and each needs this.
void OpenForApplication(TWorkers& workers) {
    if (workers.Open || !QCoreApplication::instance()) return;
    workers.Open = true;
    qAddPostRoutine(EndAllWork);
}

}  // namespace

void TBackgroundTask::Cancel() {
    if (state_) state_->Cancelled = true;
}

bool TBackgroundTask::IsRunning() const {
    return state_ && !state_->Done && !state_->Cancelled;
}

const TCancelFlag* GetCancelFlag() {
    return flagOfThread;
}

void PostToUserInterface(std::function<void()> call) {
    TWorkers& workers = Workers();
    const std::lock_guard lock(workers.Mutex);  // keeps the application object from being destroyed meanwhile
    if (!workers.Open) return;
    // Frees the call's captures right after it, on the user-interface thread: Qt may destroy the posted
    // function on this one.
    auto callOnce = [call = std::move(call)]() mutable { std::exchange(call, nullptr)(); };
    QMetaObject::invokeMethod(QCoreApplication::instance(), std::move(callOnce), Qt::QueuedConnection);
}

TBackgroundTask StartBackground(QObject* receiver, std::function<void(const TCancelFlag&)> work,
                                std::function<void(bool wasBegun)> deliver) {
    TBackgroundTask task;
    const auto state = std::make_shared<TBackgroundTask::TState>();
    task.state_ = state;
    state->Receiver = receiver;
    state->Deliver = std::move(deliver);
    state->Watch = QObject::connect(receiver, &QObject::destroyed, [state = std::weak_ptr(state)] {
        if (const auto held = state.lock()) held->Cancelled = true;
    });
    {
        TWorkers& workers = Workers();
        const std::lock_guard lock(workers.Mutex);
        OpenForApplication(workers);
        workers.Flags.push_back(&state->Cancelled);
    }
    const auto finish = [state](bool wasBegun, const std::exception_ptr& error) {
        PostToUserInterface([state, wasBegun, error] {
            QObject::disconnect(state->Watch);
            const auto deliver = std::exchange(state->Deliver, nullptr);
            const bool wanted = !state->Cancelled && state->Receiver;
            state->Done = true;
            if (wanted) deliver(wasBegun);
            if (wanted && error) std::rethrow_exception(error);
        });
        TWorkers& workers = Workers();
        const std::lock_guard lock(workers.Mutex);
        std::erase(workers.Flags, &state->Cancelled);
        workers.OneEnded.notify_all();
    };
    try {
        std::thread([state, finish, work = std::move(work)]() mutable {
            flagOfThread = &state->Cancelled;
            std::exception_ptr error;
            try {
                work(state->Cancelled);
            } catch (...) {
                error = std::current_exception();
            }
            work = nullptr;
            finish(true, error);
        }).detach();
    } catch (...) {
        finish(false, std::current_exception());
    }
    return task;
}

}  // namespace platform
