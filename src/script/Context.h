#pragma once

#include "script/Script.h"

#include <atomic>
#include <chrono>

namespace script {

/// The state in which a program runs: its variables, last error and limits. Only one thread may use it at a
/// time. Variables keep their values from one run to the next.
class TContext {
public:
    struct TError {
        EErrorKind Kind;
        QString Message;
        int Offset;  // in the program's source
    };

    explicit TContext(std::shared_ptr<const TProgram> program);
    ~TContext();
    TContext(const TContext&) = delete;
    TContext& operator=(const TContext&) = delete;

    /// Runs the program once. Returns false after an error; values assigned before it are kept. Any thread
    /// can end the run by setting `abort`, which takes effect within milliseconds.
    bool Run(const std::atomic<bool>* abort = nullptr);
    const std::optional<TError>& LastError() const { return error_; }

    /// Finds a variable by name, in any letter case; null if there is none. The address is valid as long as
    /// the context.
    TValue* FindVariable(QStringView name);

    /// Sets the object on which host functions work; see `Host`.
    void SetHost(void* host) { host_ = host; }
    template <typename T>
    T& Host() const {
        return *static_cast<T*>(host_);
    }

    /// A run that takes longer ends with a limit error. There is no limit by default.
    void SetTimeLimit(std::chrono::milliseconds limit) { timeLimit_ = limit; }

    /// Excludes time that a host function spent waiting from the limit.
    void SkipTime(std::chrono::steady_clock::duration waited) { deadline_ += waited; }

    /// `abort` doesn't end the run within this time from now.
    void IgnoreAbortFor(std::chrono::milliseconds time) {
        ignoresAbortUntil_ = std::chrono::steady_clock::now() + time;
    }

    /// Checks `abort` and the time limit. Called in every loop and function call, and by host functions that
    /// take long. `work` is a rough number of steps.
    void Tick(qint64 work = 1) {
        if (abort_ && abort_->load(std::memory_order_relaxed)) EndAborted();
        if ((work_ += work) >= WorkBetweenClockLooks) CheckClock();
    }

private:
    friend struct TFrame;
    friend class TStackUse;

    static constexpr qint64 WorkBetweenClockLooks = 1 << 16;

    void EndAborted() const;
    void CheckClock();

    std::shared_ptr<const TProgram> program_;
    std::vector<TValue> variables_;
    std::optional<TError> error_;
    void* host_ = nullptr;
    const std::atomic<bool>* abort_ = nullptr;
    std::chrono::milliseconds timeLimit_{0};
    std::chrono::steady_clock::time_point deadline_, ignoresAbortUntil_;
    qint64 work_ = 0;
    int position_ = 0;
    int depth_ = 0;
};

}  // namespace script
