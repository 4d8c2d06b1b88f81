#include "script/NumberExpression.h"

#include "script/MathFunctions.h"
#include "script/Script.h"

#include <cmath>

namespace script {

namespace {

const QString ResultName = QStringLiteral("ExpressionResult");

std::shared_ptr<const TLibrary> Functions() {
    static const std::shared_ptr<const TLibrary> functions = [] {
        auto library = std::make_shared<TLibrary>();
        AddMathFunctions(*library);
        return library;
    }();
    return functions;
}

}  // namespace

TNumberExpression::TNumberExpression(std::shared_ptr<const TProgram> program)
    : context_(std::move(program)), result_(context_.FindVariable(ResultName)) {}

std::unique_ptr<TNumberExpression> TNumberExpression::Compile(const QString& text, const QStringList& names,
                                                              QString* error) {
    const auto refuse = [error](const QString& reason) {
        if (error) *error = reason;
        return nullptr;
    };
    if (text.contains(ResultName, Qt::CaseInsensitive)) return refuse(QStringLiteral("名称不能使用"));
    auto library = std::make_shared<TLibrary>(Functions());
    library->AddVariable(ResultName, EType::Variant);
    for (const QString& name : names)
        library->AddVariable(name, EType::Variant);
    TCompileResult compiled = CompileExpression(text, library, ResultName);
    if (!compiled.Program) return refuse(compiled.Errors.front().Message);
    std::unique_ptr<TNumberExpression> expression(new TNumberExpression(std::move(compiled.Program)));
    for (const QString& name : names)
        expression->variables_.push_back(expression->context_.FindVariable(name));
    return expression;
}

std::optional<double> TNumberExpression::Evaluate(
    const std::function<std::optional<double>(size_t name)>& valueOf) {
    for (size_t name = 0; name < variables_.size(); ++name) {
        const std::optional<double> value = valueOf(name);
        *variables_[name] = value ? TValue(*value) : TValue();
    }
    *result_ = {};
    if (!context_.Run() || !(result_->IsNumber() || result_->IsBoolean())) return {};
    const double value = result_->ToDouble();
    return std::isfinite(value) ? std::optional(value) : std::nullopt;
}

}  // namespace script
