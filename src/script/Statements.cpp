#include "script/Statements.h"

#include <algorithm>

namespace script {

namespace {

int HeightOf(const TStatementPtr& statement) {
    return statement ? statement->Height() : 0;
}

int HeightOf(const std::vector<TCaseStatement::TBranch>& branches) {
    int height = 0;
    for (const TCaseStatement::TBranch& branch : branches)
        height = std::max({height, branch.Labels.Height(), branch.Body->Height()});
    return height;
}

bool Holds(const TExpression& condition, TFrame& frame) {
    const TValue value = condition.Evaluate(frame);
    frame.At(condition.Offset());
    return value.ToBoolean();
}

/// Runs the body of a loop once. Returns false if the loop ends; `flow` is then the result of the loop.
bool RunBody(const TStatement& body, TFrame& frame, EFlow& flow) {
    frame.Context.Tick();
    flow = body.Execute(frame);
    if (flow == EFlow::Exit) return false;
    const bool goesOn = flow != EFlow::Break;
    flow = EFlow::Next;
    return goesOn;
}

}  // namespace

TBlockStatement::TBlockStatement(std::vector<TStatementPtr> statements)
    : TStatement(HighestOf(statements) + 1), statements_(std::move(statements)) {}

EFlow TBlockStatement::Execute(TFrame& frame) const {
    for (const auto& statement : statements_) {
        const EFlow flow = statement->Execute(frame);
        if (flow != EFlow::Next) return flow;
    }
    return EFlow::Next;
}

TAssignStatement::TAssignStatement(std::unique_ptr<const TTarget> target, TExpressionPtr value)
    : TStatement(std::max(target->Height(), value->Height()) + 1),
      target_(std::move(target)),
      value_(std::move(value)) {}

EFlow TAssignStatement::Execute(TFrame& frame) const {
    target_->Assign(frame, value_->Evaluate(frame));
    return EFlow::Next;
}

EFlow TCallStatement::Execute(TFrame& frame) const {
    call_->Evaluate(frame);
    return EFlow::Next;
}

TIfStatement::TIfStatement(TExpressionPtr condition, TStatementPtr then, TStatementPtr otherwise)
    : TStatement(std::max({condition->Height(), then->Height(), HeightOf(otherwise)}) + 1),
      condition_(std::move(condition)),
      then_(std::move(then)),
      otherwise_(std::move(otherwise)) {}

EFlow TIfStatement::Execute(TFrame& frame) const {
    if (Holds(*condition_, frame)) return then_->Execute(frame);
    return otherwise_ ? otherwise_->Execute(frame) : EFlow::Next;
}

TWhileStatement::TWhileStatement(TExpressionPtr condition, TStatementPtr body)
    : TStatement(std::max(condition->Height(), body->Height()) + 1),
      condition_(std::move(condition)),
      body_(std::move(body)) {}

EFlow TWhileStatement::Execute(TFrame& frame) const {
    EFlow flow = EFlow::Next;
    while (Holds(*condition_, frame) && RunBody(*body_, frame, flow)) {
    }
    return flow;
}

TRepeatStatement::TRepeatStatement(TStatementPtr body, TExpressionPtr until)
    : TStatement(std::max(until->Height(), body->Height()) + 1),
      body_(std::move(body)),
      until_(std::move(until)) {}

EFlow TRepeatStatement::Execute(TFrame& frame) const {
    EFlow flow = EFlow::Next;
    while (RunBody(*body_, frame, flow) && !Holds(*until_, frame)) {
    }
    return flow;
}

TForStatement::TForStatement(std::unique_ptr<const TTarget> variable, TExpressionPtr first,
                             TExpressionPtr last, bool down, TStatementPtr body)
    : TStatement(std::max({first->Height(), last->Height(), body->Height()}) + 1),
      variable_(std::move(variable)),
      first_(std::move(first)),
      last_(std::move(last)),
      down_(down),
      body_(std::move(body)) {}

EFlow TForStatement::Execute(TFrame& frame) const {
    const auto bound = [&frame](const TExpression& expression) {
        const TValue value = expression.Evaluate(frame);
        frame.At(expression.Offset());
        return value.ToInteger();
    };
    const qint64 first = bound(*first_);
    const qint64 last = bound(*last_);
    EFlow flow = EFlow::Next;
    if (down_ ? first < last : first > last) return flow;
    for (qint64 i = first;; down_ ? --i : ++i) {
        variable_->Assign(frame, i);
        if (!RunBody(*body_, frame, flow) || i == last) return flow;
    }
}

TCaseStatement::TCaseStatement(TExpressionPtr selector, std::vector<TBranch> branches,
                               TStatementPtr otherwise)
    : TStatement(std::max({selector->Height(), HeightOf(branches), HeightOf(otherwise)}) + 1),
      selector_(std::move(selector)),
      branches_(std::move(branches)),
      otherwise_(std::move(otherwise)) {}

EFlow TCaseStatement::Execute(TFrame& frame) const {
    const TValue selector = selector_->Evaluate(frame);
    for (const TBranch& branch : branches_)
        if (branch.Labels.Contain(frame, selector)) return branch.Body->Execute(frame);
    return otherwise_ ? otherwise_->Execute(frame) : EFlow::Next;
}

TTryStatement::TTryStatement(TStatementPtr body, TStatementPtr handler)
    : TStatement(std::max(body->Height(), handler->Height()) + 1),
      body_(std::move(body)),
      handler_(std::move(handler)) {}

EFlow TTryStatement::Execute(TFrame& frame) const {
    try {
        return body_->Execute(frame);
    } catch (const TRunError& error) {
        if (error.Kind == EErrorKind::Aborted || error.Kind == EErrorKind::Limit) throw;
    }
    return handler_->Execute(frame);
}

}  // namespace script
