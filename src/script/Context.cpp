#include "script/Context.h"

#include "script/Program.h"

namespace script {

namespace {

/// Limits the number of nested nodes during a run. Each takes a few hundred bytes of the thread's stack.
constexpr int MaxStackHeight = 4000;

}  // namespace

TContext::TContext(std::shared_ptr<const TProgram> program) : program_(std::move(program)) {
    variables_.reserve(program_->Variables.size());
    for (const TProgram::TVariable& variable : program_->Variables)
        variables_.push_back(InitialValue(variable.Type));
}

TContext::~TContext() = default;

bool TContext::Run(const std::atomic<bool>* abort) {
    error_.reset();
    abort_ = abort;
    work_ = 0;
    position_ = 0;
    deadline_ = std::chrono::steady_clock::now() + timeLimit_;
    try {
        const TStackUse use(*this, program_->Main->Height());
        TFrame frame{*this, {}, {}};
        program_->Main->Execute(frame);
    } catch (const TRunError& error) {
        error_ = TError{error.Kind, error.Message, position_};
    } catch (const std::bad_alloc&) {
        error_ = TError{EErrorKind::Limit, QStringLiteral("内存不足"), position_};
    }
    return !error_;
}

TValue* TContext::FindVariable(QStringView name) {
    for (size_t i = 0; i < variables_.size(); ++i)
        if (name.compare(program_->Variables[i].Name, Qt::CaseInsensitive) == 0) return &variables_[i];
    return nullptr;
}

void TContext::EndAborted() const {
    if (std::chrono::steady_clock::now() >= ignoresAbortUntil_)
        Fail(EErrorKind::Aborted, QStringLiteral("运行已中止"));
}

void TContext::CheckClock() {
    work_ = 0;
    if (timeLimit_.count() > 0 && std::chrono::steady_clock::now() > deadline_)
        Fail(EErrorKind::Limit, QStringLiteral("运行时间过长"));
}

TStackUse::TStackUse(TContext& context, int height) : context_(context), height_(height) {
    if (context.depth_ + height > MaxStackHeight) Fail(EErrorKind::Limit, QStringLiteral("调用层次太深"));
    context.depth_ += height;
}

}  // namespace script
