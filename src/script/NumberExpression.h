#pragma once

#include "script/Context.h"

#include <functional>

namespace script {

/// An expression that the user has typed, with named numbers and mathematical functions. It is compiled once.
class TNumberExpression {
public:
    /// Returns nullptr and the reason, as a sentence, if the text is anything else or uses other names.
    static std::unique_ptr<TNumberExpression> Compile(const QString& text, const QStringList& names,
                                                      QString* error = nullptr);

    /// `valueOf` returns the value of a name by its index in the list. The result is std::nullopt if a
    /// required value is missing, or if it isn't a finite number.
    std::optional<double> Evaluate(const std::function<std::optional<double>(size_t name)>& valueOf);

private:
    explicit TNumberExpression(std::shared_ptr<const TProgram> program);

    TContext context_;
    std::vector<TValue*> variables_;
    TValue* result_;
};

}  // namespace script
