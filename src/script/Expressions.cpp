#include "script/Expressions.h"

#include <QVarLengthArray>

#include <algorithm>

namespace script {

namespace {

qint64 WholeWithin(const TValue& value, qint64 lowest, qint64 highest) {
    const qint64 number = value.ToInteger();
    if (number < lowest || number > highest)
        Fail(EErrorKind::Conversion, QStringLiteral("%1 超出变量的取值范围").arg(number));
    return number;
}

}  // namespace

TValue ConvertTo(const TType& type, TValue value) {
    switch (type.Kind) {
        case EType::Boolean:
            return value.ToBoolean();
        case EType::Byte:
            return WholeWithin(value, 0, 0xFF);
        case EType::Word:
            return WholeWithin(value, 0, 0xFFFF);
        case EType::SmallInt:
            return WholeWithin(value, -0x8000, 0x7FFF);
        case EType::Integer:
            return WholeWithin(value, -0x80000000LL, 0x7FFFFFFFLL);
        case EType::Double:
            return value.ToDouble();
        case EType::String:
            return value.ToText();
        case EType::Char: {
            const QString text = value.ToText();
            if (text.size() != 1) Fail(EErrorKind::Conversion, QStringLiteral("此处需要单个字符"));
            return text.front();
        }
        default:
            return value;
    }
}

TValue InitialValue(const TType& type) {
    switch (type.Kind) {
        case EType::Boolean:
            return false;
        case EType::Byte:
        case EType::Word:
        case EType::SmallInt:
        case EType::Integer:
            return 0;
        case EType::Double:
            return 0.0;
        case EType::Char:
            return QChar(u'\0');
        case EType::String:
            return QString();
        case EType::BoundedArray:
            return std::make_shared<TElements>(size_t(type.Bounds->Size), InitialValue(type.Bounds->Element));
        default:
            return {};
    }
}

int RoomOf(const TType& type) {
    constexpr int TextRoom = 2, NumbersInRoom = 512;
    const bool isArray = type.Kind == EType::BoundedArray;
    const EType element = isArray ? type.Bounds->Element : type.Kind;
    const int count = isArray ? type.Bounds->Size : 1;
    return element == EType::String || element == EType::Variant ? count * TextRoom : count / NumbersInRoom;
}

TValue* TVariableExpression::Address(TFrame& frame) const {
    const auto slot = size_t(place_.Slot);
    switch (place_.Kind) {
        case TPlace::EKind::Global:
            return &frame.Globals()[slot];
        case TPlace::EKind::Local:
            return &frame.Locals[slot];
        default:
            return frame.References[slot];
    }
}

void TVariableExpression::Assign(TFrame& frame, TValue value) const {
    frame.At(Offset());
    *Address(frame) = ConvertTo(Type(), std::move(value));
}

TElementExpression::TElementExpression(int offset, TType type, TExpressionPtr container, TExpressionPtr index)
    : TTarget(offset, type, std::max(container->Height(), index->Height()) + 1),
      container_(std::move(container)),
      index_(std::move(index)) {}

bool TElementExpression::IsWritable() const {
    const auto* container = dynamic_cast<const TTarget*>(container_.get());
    return container && container->HasAddress() && container->IsWritable();
}

qsizetype TElementExpression::Index(TFrame& frame, const TValue& container) const {
    const TValue index = index_->Evaluate(frame);
    frame.At(Offset());
    const bool isText = container.IsText();
    const qsizetype size = isText ? container.ToText().size() : container.Series().Size();
    const qsizetype position = index.ToInteger() - (isText ? 1 : 0);
    if (position < 0 || position >= size)
        Fail(EErrorKind::Index, QStringLiteral("下标 %1 超出范围").arg(index.ToInteger()));
    return position;
}

TValue TElementExpression::Evaluate(TFrame& frame) const {
    const TValue container = container_->Evaluate(frame);
    const qsizetype index = Index(frame, container);
    if (container.IsText()) return container.ToText()[index];
    return container.Series()[index];
}

void TElementExpression::Assign(TFrame& frame, TValue value) const {
    TValue& container = *static_cast<const TTarget&>(*container_).Address(frame);
    const qsizetype index = Index(frame, container);
    if (container.IsText()) {
        const QChar letter = ConvertTo(EType::Char, std::move(value)).ToText().front();
        QString text = container.ToText();
        container = {};  // so that `text` isn't copied when it changes
        text[index] = letter;
        container = text;
    } else {
        const double number = value.ToBarValue();
        container.EditSeries().Edit()[size_t(index)] = number;
    }
}

TArrayElementExpression::TArrayElementExpression(int offset, std::unique_ptr<const TVariableExpression> array,
                                                 TExpressionPtr index)
    : TTarget(offset, array->Type().Bounds->Element, index->Height() + 1),
      array_(std::move(array)),
      index_(std::move(index)) {}

size_t TArrayElementExpression::Place(TFrame& frame) const {
    const qint64 index = index_->Evaluate(frame).ToInteger();
    frame.At(Offset());
    const TArrayBounds& bounds = *array_->Type().Bounds;
    if (index < bounds.First || index >= bounds.First + bounds.Size)
        Fail(EErrorKind::Index, QStringLiteral("下标 %1 超出范围").arg(index));
    return size_t(index - bounds.First);
}

TValue TArrayElementExpression::Evaluate(TFrame& frame) const {
    const size_t place = Place(frame);
    return array_->Address(frame)->Elements()[place];
}

void TArrayElementExpression::Assign(TFrame& frame, TValue value) const {
    const size_t place = Place(frame);
    TValue converted = ConvertTo(Type(), std::move(value));
    TValue& array = *array_->Address(frame);
    if (array.IsElementsShared()) frame.Context.Tick(qint64(array.Elements().size()));
    array.EditElements()[place] = std::move(converted);
}

TFieldExpression::TFieldExpression(int offset, TExpressionPtr record, int field)
    : TTarget(offset, record->Type().Record->Fields()[size_t(field)].Type, record->Height() + 1),
      field_(record->Type().Record->Fields()[size_t(field)]),
      record_(std::move(record)) {}

TValue TFieldExpression::Evaluate(TFrame& frame) const {
    const TValue record = record_->Evaluate(frame);
    frame.At(Offset());
    return field_.Get(record.Record().Object.get());
}

void TFieldExpression::Assign(TFrame& frame, TValue value) const {
    const TValue record = record_->Evaluate(frame);
    frame.At(Offset());
    field_.Set(record.Record().Object.get(), ConvertTo(Type(), std::move(value)));
}

TBinaryExpression::TBinaryExpression(int offset, TType type, EOperator op, TExpressionPtr left,
                                     TExpressionPtr right, bool isShort)
    : TExpression(offset, type, std::max(left->Height(), right->Height()) + 1),
      op_(op),
      isShort_(isShort),
      left_(std::move(left)),
      right_(std::move(right)) {}

TValue TBinaryExpression::Evaluate(TFrame& frame) const {
    TValue left = left_->Evaluate(frame);
    if (left.IsNull()) return {};
    if (isShort_ && left.IsBoolean() && left.ToBoolean() == (op_ == EOperator::Or)) return left;
    TValue right = right_->Evaluate(frame);
    if (left.IsSeries()) frame.Context.Tick(left.Series().Size() / 16);
    frame.At(Offset());
    return Combine(op_, std::move(left), std::move(right));
}

TUnaryExpression::TUnaryExpression(int offset, TType type, EOperator op, TExpressionPtr operand)
    : TExpression(offset, type, operand->Height() + 1), op_(op), operand_(std::move(operand)) {}

TValue TUnaryExpression::Evaluate(TFrame& frame) const {
    TValue operand = operand_->Evaluate(frame);
    frame.At(Offset());
    return Apply(op_, std::move(operand));
}

int TChoices::Height() const {
    int height = 0;
    for (const TRange& range : ranges_)
        height = std::max({height, range.First->Height(), range.Last ? range.Last->Height() : 0});
    return height;
}

bool TChoices::Contain(TFrame& frame, const TValue& value) const {
    const auto holds = [&](EOperator op, const TExpression& limit) {
        const TValue bound = limit.Evaluate(frame);
        frame.At(limit.Offset());
        return Combine(op, value, bound).ToBoolean();
    };
    return std::ranges::any_of(ranges_, [&](const TRange& range) {
        if (!range.Last) return holds(EOperator::Equal, *range.First);
        return holds(EOperator::GreaterEqual, *range.First) && holds(EOperator::LessEqual, *range.Last);
    });
}

TMemberExpression::TMemberExpression(int offset, TExpressionPtr value, TChoices choices)
    : TExpression(offset, EType::Boolean, std::max(value->Height(), choices.Height()) + 1),
      value_(std::move(value)),
      choices_(std::move(choices)) {}

TValue TMemberExpression::Evaluate(TFrame& frame) const {
    const TValue value = value_->Evaluate(frame);
    if (value.IsNull()) return {};
    frame.At(Offset());
    if (value.IsSeries()) Fail(EErrorKind::InvalidOperation, QStringLiteral("该运算不能用于序列"));
    return choices_.Contain(frame, value);
}

THostCallExpression::THostCallExpression(int offset, const TLibrary::TFunction& function,
                                         std::vector<TExpressionPtr> arguments, bool converting)
    : TExpression(offset, function.Signature.Result, HighestOf(arguments) + 1),
      function_(function),
      arguments_(std::move(arguments)),
      converting_(converting) {}

TValue THostCallExpression::Evaluate(TFrame& frame) const {
    const std::vector<TParameter>& parameters = function_.Signature.Parameters;
    QVarLengthArray<TValue, 8> values;
    for (size_t i = 0; i < parameters.size(); ++i) {
        const TParameter& parameter = parameters[i];
        TValue value = i < arguments_.size() ? arguments_[i]->Evaluate(frame) : *parameter.Default;
        frame.At(Offset());
        if (value.IsSeries()) frame.Context.Tick(value.Series().Size() / 16);
        values.push_back(converting_ ? ConvertTo(parameter.Type, std::move(value)) : std::move(value));
    }
    frame.Context.Tick();
    TCall call{frame.Context, {values.data(), size_t(values.size())}};
    TValue result = function_.Call(call);
    for (size_t i = 0; i < arguments_.size(); ++i) {
        if (parameters[i].Passing != EPassing::Var || parameters[i].Type.Kind == EType::Record) continue;
        static_cast<const TTarget&>(*arguments_[i]).Assign(frame, std::move(values[qsizetype(i)]));
    }
    return result;
}

TScriptCallExpression::TScriptCallExpression(int offset, const TScriptFunction& function,
                                             std::vector<TExpressionPtr> arguments)
    : TExpression(offset, function.Signature.Result, HighestOf(arguments) + 1),
      function_(function),
      arguments_(std::move(arguments)) {}

TValue TScriptCallExpression::Evaluate(TFrame& frame) const {
    frame.At(Offset());
    frame.Context.Tick();
    return function_.Call(frame, arguments_);
}

TValue TScriptFunction::Call(TFrame& caller, std::span<const TExpressionPtr> arguments) const {
    std::vector<TValue> locals;
    locals.reserve(Locals.size());
    for (const TType& type : Locals)
        locals.push_back(InitialValue(type));
    std::vector<TValue*> references(Signature.Parameters.size());

    for (size_t i = 0; i < Signature.Parameters.size(); ++i) {
        const TParameter& parameter = Signature.Parameters[i];
        if (i < arguments.size() && parameter.Passing == EPassing::Var)
            references[i] = static_cast<const TTarget&>(*arguments[i]).Address(caller);
        if (references[i]) continue;
        // The function works on a copy. A `var` argument that is no variable, such as the field of a record,
        // is assigned back below.
        references[i] = &locals[i];
        locals[i] = ConvertTo(parameter.Type,
                              i < arguments.size() ? arguments[i]->Evaluate(caller) : *parameter.Default);
    }

    const TStackUse use(caller.Context, Body->Height() + Room);
    TFrame frame{caller.Context, locals, references};
    Body->Execute(frame);

    for (size_t i = 0; i < arguments.size(); ++i) {
        if (Signature.Parameters[i].Passing != EPassing::Var || references[i] != &locals[i]) continue;
        if (Signature.Parameters[i].Type.Kind == EType::Record) continue;
        static_cast<const TTarget&>(*arguments[i]).Assign(caller, std::move(locals[i]));
    }
    return ResultSlot < 0 ? TValue() : std::move(locals[size_t(ResultSlot)]);
}

}  // namespace script
