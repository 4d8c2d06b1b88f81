#pragma once

#include "platform/TcpConnection.h"

#include <functional>
#include <memory>
#include <optional>
#include <type_traits>
#include <utility>

class QObject;

namespace platform {

/// A handle to a task that runs in the background. Copies refer to the same work, which goes on if all of
/// them are deleted.
class TBackgroundTask {
public:
    TBackgroundTask() = default;

    /// Cancels the work: its network requests end within 100 ms, and its result is not delivered.
    void Cancel();
    /// True from the start until the result is delivered or the task is cancelled.
    bool IsRunning() const;

private:
    struct TState;
    friend TBackgroundTask StartBackground(QObject* receiver, std::function<void(const TCancelFlag&)> work,
                                           std::function<void(bool wasBegun)> deliver);

    std::shared_ptr<TState> state_;
};

/// The cancel flag of the work that runs on the calling thread, for requests deep inside it; null on other
/// threads.
const TCancelFlag* GetCancelFlag();

/// Makes the call on the user-interface thread, from the event loop, in the order of the posts; not at all
/// once the program ends. Can be called from any thread. An object that the call uses may be deleted by then:
/// hold it in a QPointer that the user-interface thread made, and test that in the call.
void PostToUserInterface(std::function<void()> call);

/// The part of `RunInBackground` that is the same for all types of results. `deliver` runs on the
/// user-interface thread after the work, also if that threw an exception or if no thread could be started.
TBackgroundTask StartBackground(QObject* receiver, std::function<void(const TCancelFlag&)> work,
                                std::function<void(bool wasBegun)> deliver);

/// The result of work that threw an exception or was never started: `TResult::Failed(wasBegun)` if the type
/// has that function, else an empty value.
template <typename TResult>
TResult FailedResult(bool wasBegun) {
    if constexpr (requires { TResult::Failed(wasBegun); })
        return TResult::Failed(wasBegun);
    else
        return TResult{};
}

/// Runs `work(cancelFlag)` on a thread of its own and then `deliver(result)` on the user-interface thread,
/// from which this must be called. If the receiver is deleted, the work is cancelled and nothing is
/// delivered. If the work throws an exception or no thread can be started, `deliver` gets a `FailedResult`,
/// and then the exception is thrown on the user-interface thread.
///
/// `work` must capture and return values only. It passes the flag on to the network clients or checks it
/// itself: the end of the program sets it, and waits at most a second.
template <typename TWork, typename TDeliver>
TBackgroundTask RunInBackground(QObject* receiver, TWork work, TDeliver deliver) {
    using TResult = std::invoke_result_t<TWork&, const TCancelFlag&>;
    const auto result = std::make_shared<std::optional<TResult>>();
    return StartBackground(
        receiver,
        [result, work = std::move(work)](const TCancelFlag& cancel) mutable {
            result->emplace(work(cancel));
        },
        [result, deliver = std::move(deliver)](bool wasBegun) mutable {
            deliver(*result ? std::move(**result) : FailedResult<TResult>(wasBegun));
        });
}

}  // namespace platform
