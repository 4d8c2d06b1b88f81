#include "script/Binder.h"

#include "script/TypeRules.h"

#include <algorithm>
#include <ranges>

namespace script {

namespace {

/// Limits the height of an expression's tree. The parser limits the nesting of brackets.
constexpr int MaxExpressionHeight = 1000;
/// Limits the memory for the variables of the program, and for those of each function; see `RoomOf`.
constexpr int MaxRoom = 500;

[[noreturn]] void Stop(const QString& message, int offset) {
    throw TCompileStop{message, offset};
}

QString TypeText(const TType& type) {
    switch (type.Kind) {
        case EType::None:
            return QStringLiteral("没有值的过程");
        case EType::Variant:
            return QStringLiteral("单个值");
        case EType::Boolean:
            return QStringLiteral("真假值");
        case EType::Double:
            return QStringLiteral("小数");
        case EType::Char:
            return QStringLiteral("单个字符");
        case EType::String:
            return QStringLiteral("文字");
        case EType::Array:
            return QStringLiteral("序列");
        case EType::Pointer:
            return QStringLiteral("指针");
        case EType::Record:
            return type.Record->Name();
        case EType::BoundedArray:
            return QStringLiteral("数组");
        default:
            return QStringLiteral("整数");
    }
}

void CheckType(EDialect dialect, const TType& wanted, const TExpression& value) {
    if (CanAssign(dialect, wanted, value.Type())) return;
    const QString text = TypeText(wanted), found = TypeText(value.Type());
    Stop(text == found ? QStringLiteral("类型不符：这不是同一种%1").arg(text)
                       : QStringLiteral("类型不符：需要%1，这里是%2").arg(text, found),
         value.Offset());
}

[[noreturn]] void StopAtOperands(EDialect dialect, EOperator op, int offset, const TType& left,
                                 const TType& right) {
    if (dialect == EDialect::Formula) Stop(QStringLiteral("Incompatible types"), offset);
    QString text = QStringLiteral("类型不符：%1和%2不能这样运算").arg(TypeText(left), TypeText(right));
    // `and` binds tighter than comparisons, which is easily forgotten.
    const bool isLogic = op == EOperator::And || op == EOperator::Or || op == EOperator::Xor;
    if (isLogic || (IsComparison(op) && left.Kind == EType::Boolean))
        text += QStringLiteral("。用 and、or 连接的比较都要加括号：(a > 1) and (b > 2)");
    Stop(text, offset);
}

QString Key(QStringView name) {
    return name.toString().toLower();
}

template <typename T>
std::unique_ptr<const T> Limited(std::unique_ptr<const T> expression) {
    if (expression->Height() > MaxExpressionHeight) Stop(QStringLiteral("表达式太长"), expression->Offset());
    return expression;
}

}  // namespace

TBinder::TBinder(std::shared_ptr<const TLibrary> library, EDialect dialect)
    : dialect_(dialect), program_(std::make_shared<TProgram>()) {
    program_->Library = std::move(library);
    for (const TLibrary* part = program_->Library.get(); part; part = part->Parent())
        for (const auto& entry : part->Entries())
            if (const auto* variable = std::get_if<TLibrary::TVariable>(&entry->Item))
                AddPlace(entry->Name, variable->Type, false);
}

TPlace TBinder::AddPlace(const QString& name, const TType& type, bool isConst) {
    (current_ ? current_->Room : room_) += RoomOf(type);
    TPlace place{current_ ? TPlace::EKind::Local : TPlace::EKind::Global, isConst, 0, type};
    if (current_) {
        place.Slot = int(current_->Locals.size());
        current_->Locals.push_back(type);
        locals_.insert(Key(name), place);
    } else {
        place.Slot = int(program_->Variables.size());
        program_->Variables.push_back({name, type});
        globals_.insert(Key(name), place);
    }
    return place;
}

void TBinder::CheckNew(const TToken& name) const {
    const QString key = Key(name.Text);
    const bool known = current_ ? locals_.contains(key) : globals_.contains(key) || functions_.contains(key);
    if (known) Stop(QStringLiteral("%1 重复定义").arg(name.Text), name.Offset);
}

TType TBinder::ArrayType(int offset, qint64 first, qint64 last, const TType& element) {
    constexpr int MaxSize = 1 << 20;
    if (last < first) Stop(QStringLiteral("数组的下界大于上界"), offset);
    if (last - first >= MaxSize) Stop(QStringLiteral("数组太大"), offset);
    if (element.Kind > EType::String) Stop(QStringLiteral("不能定义此类型的数组"), offset);
    program_->Arrays.push_back(std::make_unique<TArrayBounds>(first, int(last - first + 1), element.Kind));
    return *program_->Arrays.back();
}

std::unique_ptr<const TTarget> TBinder::DeclareVariable(const TToken& name, const TType& type) {
    CheckNew(name);
    if (type.Kind == EType::Record || type.Kind == EType::Array)
        Stop(QStringLiteral("不能定义此类型的变量"), name.Offset);
    if ((current_ ? current_->Room : room_) + RoomOf(type) > MaxRoom)
        Stop(QStringLiteral("变量占用的内存太大"), name.Offset);
    return std::make_unique<TVariableExpression>(name.Offset, AddPlace(name.Text.toString(), type, false));
}

TStatementPtr TBinder::DeclareConstant(const TToken& name, TExpressionPtr value) {
    CheckNew(name);
    const TPlace place = AddPlace(name.Text.toString(), value->Type(), true);
    return std::make_unique<TAssignStatement>(std::make_unique<TVariableExpression>(name.Offset, place),
                                              std::move(value));
}

void TBinder::BeginFunction(TSignature signature, int offset) {
    TScriptFunction*& function = functions_[Key(signature.Name)];
    if (function && !forward_.remove(function))
        Stop(QStringLiteral("%1 重复定义").arg(signature.Name), offset);
    if (!function) {
        program_->Functions.push_back(std::make_unique<TScriptFunction>());
        function = program_->Functions.back().get();
    } else if (function->Signature != signature)
        Stop(QStringLiteral("%1 与先前的声明不一致").arg(signature.Name), offset);
    function->Signature = std::move(signature);
    function->Locals.clear();
    function->Room = 0;
    current_ = function;
    locals_.clear();
    for (const TParameter& parameter : function->Signature.Parameters) {
        AddPlace(parameter.Name, parameter.Type, parameter.Passing == EPassing::Const);
        if (parameter.Passing == EPassing::Var) locals_[Key(parameter.Name)].Kind = TPlace::EKind::Reference;
    }
    if (function->Signature.Result.Kind != EType::None)
        function->ResultSlot = AddPlace(QStringLiteral("Result"), function->Signature.Result, false).Slot;
    forward_.insert(function, offset);
}

void TBinder::EndFunction(TStatementPtr body) {
    if (body) {
        current_->Body = std::move(body);
        forward_.remove(current_);
    }
    current_ = nullptr;
    locals_.clear();
}

std::shared_ptr<const TProgram> TBinder::Finish(TStatementPtr main) {
    if (!forward_.isEmpty())
        Stop(QStringLiteral("%1 没有函数体").arg(forward_.begin().key()->Signature.Name),
             forward_.begin().value());
    program_->Main = std::move(main);
    return program_;
}

void TBinder::OpenRecord(TExpressionPtr record) {
    const auto* variable = dynamic_cast<const TVariableExpression*>(record.get());
    if (!variable || variable->Type().Kind != EType::Record)
        Stop(QStringLiteral("with 之后需要记录变量"), record->Offset());
    records_.push_back(variable->Place());
}

std::optional<TPlace> TBinder::FindVariable(QStringView name) const {
    const QString key = Key(name);
    for (const auto* names : {&locals_, &globals_})
        if (const auto found = names->find(key); found != names->end()) return *found;
    return std::nullopt;
}

TExpressionPtr TBinder::Name(const TToken& name) const {
    for (const TPlace& record : records_ | std::views::reverse) {
        const int field = record.Type.Record->FindField(name.Text);
        if (field >= 0)
            return std::make_unique<TFieldExpression>(
                name.Offset, std::make_unique<TVariableExpression>(name.Offset, record), field);
    }
    const bool isFunction = !locals_.contains(Key(name.Text)) && functions_.contains(Key(name.Text));
    if (isFunction) return nullptr;
    if (const auto place = FindVariable(name.Text))
        return std::make_unique<TVariableExpression>(name.Offset, *place);
    const TLibrary::TEntry* entry = program_->Library->Find(name.Text);
    if (!entry || std::holds_alternative<TRecordType>(entry->Item))
        Stop(QStringLiteral("未定义的名称 %1").arg(name.Text), name.Offset);
    if (const auto* constant = std::get_if<TLibrary::TConstant>(&entry->Item))
        return std::make_unique<TConstantExpression>(name.Offset, constant->Type, constant->Value);
    return nullptr;
}

void TBinder::CheckArguments(const TSignature& signature, const TArguments& arguments, int offset) const {
    if (arguments.size() < signature.RequiredCount() || arguments.size() > signature.Parameters.size())
        Stop(QStringLiteral("%1 的参数个数不对").arg(signature.Name), offset);
    for (size_t i = 0; i < arguments.size(); ++i) {
        const TExpression& argument = *arguments[i];
        const TParameter& parameter = signature.Parameters[i];
        CheckType(dialect_, parameter.Type, argument);
        if (parameter.Passing != EPassing::Var) continue;
        const auto* target = dynamic_cast<const TTarget*>(&argument);
        if (!target || !target->IsWritable())
            Stop(QStringLiteral("参数 %1 需要变量").arg(parameter.Name), argument.Offset());
        if (dialect_ == EDialect::Trading && parameter.Type.Kind != EType::Variant &&
            parameter.Type != argument.Type())
            Stop(QStringLiteral("参数 %1 需要同一类型的变量").arg(parameter.Name), argument.Offset());
    }
}

TExpressionPtr TBinder::Call(const TToken& name, TArguments arguments) const {
    if (const TScriptFunction* function = functions_.value(Key(name.Text))) {
        CheckArguments(function->Signature, arguments, name.Offset);
        return std::make_unique<TScriptCallExpression>(name.Offset, *function, std::move(arguments));
    }
    const TLibrary::TEntry* entry = program_->Library->Find(name.Text);
    const auto* function = entry ? std::get_if<TLibrary::TFunction>(&entry->Item) : nullptr;
    if (!function) Stop(QStringLiteral("%1 不是函数").arg(name.Text), name.Offset);
    CheckArguments(function->Signature, arguments, name.Offset);
    return std::make_unique<THostCallExpression>(name.Offset, *function, std::move(arguments),
                                                 dialect_ == EDialect::Trading);
}

std::unique_ptr<const TTarget> TBinder::OwnResult(const TToken& name) const {
    if (!current_ || current_->ResultSlot < 0 ||
        name.Text.compare(current_->Signature.Name, Qt::CaseInsensitive) != 0)
        return nullptr;
    const TPlace place{TPlace::EKind::Local, false, current_->ResultSlot, current_->Signature.Result};
    return std::make_unique<TVariableExpression>(name.Offset, place);
}

TExpressionPtr TBinder::Literal(const TToken& token) const {
    const auto make = [&token](EType type, TValue value) {
        return std::make_unique<TConstantExpression>(token.Offset, type, std::move(value));
    };
    switch (token.Kind) {
        case EToken::Integer:
            return make(EType::Integer, token.Value);
        case EToken::Float:
            return make(EType::Double, token.Value);
        case EToken::Text: {
            const QString text = token.Value.ToText();
            if (dialect_ == EDialect::Trading && text.size() == 1) return make(EType::Char, text.front());
            return make(EType::String, text);
        }
        default:
            return make(EType::Boolean, token.Kind == EToken::True);
    }
}

TExpressionPtr TBinder::Field(TExpressionPtr record, const TToken& name) const {
    const int field = record->Type().Kind == EType::Record ? record->Type().Record->FindField(name.Text) : -1;
    if (field < 0) Stop(QStringLiteral("没有字段 %1").arg(name.Text), name.Offset);
    return Limited<TExpression>(std::make_unique<TFieldExpression>(name.Offset, std::move(record), field));
}

TExpressionPtr TBinder::Element(int offset, TExpressionPtr container, TExpressionPtr index) const {
    if (container->Type().Kind == EType::BoundedArray) {
        // Only variables can have this type.
        std::unique_ptr<const TVariableExpression> array(
            static_cast<const TVariableExpression*>(container.release()));
        return Limited<TExpression>(
            std::make_unique<TArrayElementExpression>(offset, std::move(array), Bound(std::move(index))));
    }
    const bool isString = container->Type().Kind == EType::String;
    if (dialect_ == EDialect::Trading && !isString) Stop(QStringLiteral("此处不能使用下标"), offset);
    const EType type = isString                        ? EType::Char
                       : dialect_ == EDialect::Trading ? EType::Double
                                                       : EType::Variant;
    program_->UsesElements = true;
    return Limited<TExpression>(
        std::make_unique<TElementExpression>(offset, type, std::move(container), Bound(std::move(index))));
}

TExpressionPtr TBinder::Binary(EOperator op, int offset, TExpressionPtr left, TExpressionPtr right) const {
    const EType type = ResultType(dialect_, op, left->Type().Kind, right->Type().Kind);
    if (type == EType::None) StopAtOperands(dialect_, op, offset, left->Type(), right->Type());
    const bool isShort = dialect_ == EDialect::Trading && (op == EOperator::And || op == EOperator::Or);
    return Limited<TExpression>(
        std::make_unique<TBinaryExpression>(offset, type, op, std::move(left), std::move(right), isShort));
}

TExpressionPtr TBinder::Member(int offset, TExpressionPtr value, TChoices choices) const {
    const TType& type = value->Type();
    if (ResultType(dialect_, EOperator::In, type.Kind, type.Kind) == EType::None)
        StopAtOperands(dialect_, EOperator::In, offset, type, type);
    return Limited<TExpression>(
        std::make_unique<TMemberExpression>(offset, std::move(value), std::move(choices)));
}

TExpressionPtr TBinder::Unary(EOperator op, int offset, TExpressionPtr operand) const {
    const EType type = ResultType(dialect_, op, operand->Type().Kind);
    if (type == EType::None)
        Stop(QStringLiteral("类型不符：%1不能这样运算").arg(TypeText(operand->Type())), offset);
    return Limited<TExpression>(std::make_unique<TUnaryExpression>(offset, type, op, std::move(operand)));
}

std::unique_ptr<const TTarget> TBinder::Target(TExpressionPtr expression) const {
    const auto* target = dynamic_cast<const TTarget*>(expression.get());
    if (!target || !target->IsWritable()) Stop(QStringLiteral("此处不能赋值"), expression->Offset());
    expression.release();
    return std::unique_ptr<const TTarget>(target);
}

TStatementPtr TBinder::Assign(TExpressionPtr target, TExpressionPtr value) const {
    CheckType(dialect_, target->Type(), *value);
    return std::make_unique<TAssignStatement>(Target(std::move(target)), std::move(value));
}

TExpressionPtr TBinder::Condition(TExpressionPtr expression) const {
    CheckType(dialect_, EType::Boolean, *expression);
    return expression;
}

TExpressionPtr TBinder::Bound(TExpressionPtr expression) const {
    CheckType(dialect_, EType::Integer, *expression);
    return expression;
}

}  // namespace script
