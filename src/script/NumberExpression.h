#pragma once

#include "script/Context.h"

#include <functional>

namespace script {

/// One expression that the user typed, over named numbers and the mathematical functions; compiled once.
class TNumberExpression {
public:
    /// nullptr with a sentence when the text is anything else, or uses other names.
    static std::unique_ptr<TNumberExpression> Compile(const QString& text, const QStringList& names,
                                                      QString* error = nullptr);

    /// `valueOf` answers for each name by its place in the list. Nothing when a value that counts is missing,
    /// and when the result is no finite number.
    std::optional<double> Evaluate(const std::function<std::optional<double>(size_t name)>& valueOf);

private:
    explicit TNumberExpression(std::shared_ptr<const TProgram> program);

    TContext context_;
    std::vector<TValue*> variables_;
    TValue* result_;
};

}  // namespace script
