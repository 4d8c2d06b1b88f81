#pragma once

#include "script/Expressions.h"

namespace script {

class TBlockStatement : public TStatement {
public:
    explicit TBlockStatement(std::vector<TStatementPtr> statements);
    EFlow Execute(TFrame& frame) const override;

private:
    std::vector<TStatementPtr> statements_;
};

class TAssignStatement : public TStatement {
public:
    TAssignStatement(std::unique_ptr<const TTarget> target, TExpressionPtr value);
    EFlow Execute(TFrame& frame) const override;

private:
    std::unique_ptr<const TTarget> target_;
    TExpressionPtr value_;
};

class TCallStatement : public TStatement {
public:
    explicit TCallStatement(TExpressionPtr call) : TStatement(call->Height() + 1), call_(std::move(call)) {}
    EFlow Execute(TFrame& frame) const override;

private:
    TExpressionPtr call_;
};

class TIfStatement : public TStatement {
public:
    TIfStatement(TExpressionPtr condition, TStatementPtr then, TStatementPtr otherwise);
    EFlow Execute(TFrame& frame) const override;

private:
    TExpressionPtr condition_;
    TStatementPtr then_;
    TStatementPtr otherwise_;  // may be null
};

class TWhileStatement : public TStatement {
public:
    TWhileStatement(TExpressionPtr condition, TStatementPtr body);
    EFlow Execute(TFrame& frame) const override;

private:
    TExpressionPtr condition_;
    TStatementPtr body_;
};

class TRepeatStatement : public TStatement {
public:
    TRepeatStatement(TStatementPtr body, TExpressionPtr until);
    EFlow Execute(TFrame& frame) const override;

private:
    TStatementPtr body_;
    TExpressionPtr until_;
};

class TForStatement : public TStatement {
public:
    TForStatement(std::unique_ptr<const TTarget> variable, TExpressionPtr first, TExpressionPtr last,
                  bool down, TStatementPtr body);
    EFlow Execute(TFrame& frame) const override;

private:
    std::unique_ptr<const TTarget> variable_;
    TExpressionPtr first_;
    TExpressionPtr last_;
    bool down_;
    TStatementPtr body_;
};

class TCaseStatement : public TStatement {
public:
    struct TBranch {
        TChoices Labels;
        TStatementPtr Body;
    };

    TCaseStatement(TExpressionPtr selector, std::vector<TBranch> branches, TStatementPtr otherwise);
    EFlow Execute(TFrame& frame) const override;

private:
    TExpressionPtr selector_;
    std::vector<TBranch> branches_;
    TStatementPtr otherwise_;  // may be null
};

/// Runs the second block if there is an error in the first one, but not after an abort or a limit error.
class TTryStatement : public TStatement {
public:
    TTryStatement(TStatementPtr body, TStatementPtr handler);
    EFlow Execute(TFrame& frame) const override;

private:
    TStatementPtr body_;
    TStatementPtr handler_;
};

class TJumpStatement : public TStatement {
public:
    explicit TJumpStatement(EFlow flow) : TStatement(1), flow_(flow) {}
    EFlow Execute(TFrame&) const override { return flow_; }

private:
    EFlow flow_;
};

}  // namespace script
