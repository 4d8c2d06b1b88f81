#pragma once

#include "platform/TcpConnection.h"

#include <exception>
#include <functional>
#include <memory>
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
    friend TBackgroundTask StartBackground(QObject* receiver,
                                           std::function<std::function<void()>(const TCancelFlag&)> work);

    std::shared_ptr<TState> state_;
};

/// The call is made soon by the user-interface thread, in the order of the posts; not at all once the program
/// ends. From any thread. What it looks at must still be there: hold a QPointer that the user-interface
/// thread made, and test it inside.
void PostToUserInterface(std::function<void()> call);

/// What RunInBackground stands on: the work's result is the call that delivers.
TBackgroundTask StartBackground(QObject* receiver,
                                std::function<std::function<void()>(const TCancelFlag&)> work);

/// Runs `work(cancelFlag)` on a thread of its own and then `deliver(result)` on the user-interface thread,
/// from which this must be called. When the receiver is gone the work is cancelled and nothing is delivered.
/// An exception out of the work comes up again in the user-interface thread.
///
/// The work gets and gives values only, and hands the flag on to the network clients, or looks at it itself:
/// the end of the program sets it and waits a moment, not for ever.
template <typename TWork, typename TDeliver>
TBackgroundTask RunInBackground(QObject* receiver, TWork work, TDeliver deliver) {
    using TResult = std::invoke_result_t<TWork&, const TCancelFlag&>;
    return StartBackground(receiver,
                           [work = std::move(work), deliver = std::move(deliver)](
                               const TCancelFlag& cancel) mutable -> std::function<void()> {
                               try {
                                   auto result = std::make_shared<TResult>(work(cancel));
                                   return [result, deliver]() mutable { deliver(std::move(*result)); };
                               } catch (...) {
                                   return
                                       [error = std::current_exception()] { std::rethrow_exception(error); };
                               }
                           });
}

}  // namespace platform
