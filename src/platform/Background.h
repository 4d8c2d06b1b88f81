#pragma once

#include "platform/TcpConnection.h"

#include <functional>
#include <memory>
#include <optional>
#include <type_traits>
#include <utility>

class QObject;

namespace platform {

/// A piece of work under way. Copies stand for the same work; a lost handle doesn't end it.
class TBackgroundTask {
public:
    TBackgroundTask() = default;

    /// Ends network requests of the work within 100 ms; its result is not delivered any more.
    void Cancel();
    /// From the start until the result is handed over or the task is cancelled.
    bool IsRunning() const;

private:
    struct TState;
    friend TBackgroundTask StartBackground(QObject* receiver, std::function<void(const TCancelFlag&)> work,
                                           std::function<void(bool wasBegun)> deliver);

    std::shared_ptr<TState> state_;
};

/// The flag of the work that the calling thread does, for requests deep inside it; null on other threads.
const TCancelFlag* GetCancelFlag();

/// The call is made soon by the user-interface thread, in the order of the posts; not at all once the program
/// ends. From any thread. What it looks at must still be there: hold a QPointer that the user-interface
/// thread made, and test it inside.
void PostToUserInterface(std::function<void()> call);

/// What RunInBackground stands on: `deliver` follows the work on the user-interface thread, also when that
/// threw or got no thread.
TBackgroundTask StartBackground(QObject* receiver, std::function<void(const TCancelFlag&)> work,
                                std::function<void(bool wasBegun)> deliver);

/// The result of work that broke off or never began: what the type's `Failed(wasBegun)` gives, else an empty
/// one.
template <typename TResult>
TResult FailedResult(bool wasBegun) {
    if constexpr (requires { TResult::Failed(wasBegun); })
        return TResult::Failed(wasBegun);
    else
        return TResult{};
}

/// Runs `work(cancelFlag)` on a thread of its own and then `deliver(result)` on the user-interface thread,
/// from which this must be called. When the receiver is gone the work is cancelled and nothing is delivered.
/// After an exception out of the work, or without a thread for it, `deliver` gets a FailedResult, and then
/// the exception comes up in the user-interface thread: whoever waits for a result always gets one.
///
/// The work gets and gives values only, and hands the flag on to the network clients, or looks at it itself:
/// the end of the program sets it and waits a moment, not for ever.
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
