#pragma once

#include "script/Script.h"

#include <atomic>
#include <chrono>

namespace script {

/// One run's world: the variables of a program, its last error, and the limits that a run must keep to. Used
/// by one thread at a time. Variables keep their values from run to run.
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

    /// Runs the program once to its end. False after an error; what was assigned before it stays. Setting the
    /// flag, from any thread, ends the run within milliseconds.
    bool Run(const std::atomic<bool>* abort = nullptr);
    const std::optional<TError>& LastError() const { return error_; }

    /// A variable by name, in any letter case; null when the program has none. The address stays valid as
    /// long as the context.
    TValue* FindVariable(QStringView name);

    /// The object that host functions work for; see Host().
    void SetHost(void* host) { host_ = host; }
    template <typename T>
    T& Host() const {
        return *static_cast<T*>(host_);
    }

    /// A run that takes longer fails with a limit error. No limit at first.
    void SetTimeLimit(std::chrono::milliseconds limit) { timeLimit_ = limit; }

    /// Time that a host function waited for somebody else doesn't count.
    void SkipTime(std::chrono::steady_clock::duration waited) { deadline_ += waited; }

    /// Called at every loop and call, and by host functions that take long. `work` is a rough count of steps.
    void Tick(qint64 work = 1) {
        if (abort_ && abort_->load(std::memory_order_relaxed)) ThrowAborted();
        if ((work_ += work) >= WorkBetweenClockLooks) CheckClock();
    }

private:
    friend struct TFrame;
    friend class TStackUse;

    static constexpr qint64 WorkBetweenClockLooks = 1 << 16;

    [[noreturn]] static void ThrowAborted();
    void CheckClock();

    std::shared_ptr<const TProgram> program_;
    std::vector<TValue> variables_;
    std::optional<TError> error_;
    void* host_ = nullptr;
    const std::atomic<bool>* abort_ = nullptr;
    std::chrono::milliseconds timeLimit_{0};
    std::chrono::steady_clock::time_point deadline_;
    qint64 work_ = 0;
    int position_ = 0;
    int depth_ = 0;
};

}  // namespace script
