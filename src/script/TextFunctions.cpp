#include "script/TextFunctions.h"

#include "script/Operators.h"

#include <algorithm>

namespace script {

namespace {

TValue Number(const auto& number, const TValue& text) {
    if (!number) Fail(EErrorKind::Conversion, QStringLiteral("'%1' 不是数值").arg(text.ToText().left(40)));
    return *number;
}

TValue Step(TCall& call, EOperator op) {
    call.Arguments[0] = Combine(op, call[0], call[1]);
    return {};
}

/// `from` counts from 1. Positions outside the text are ignored.
TValue Copy(const QString& text, qint64 from, qint64 count) {
    const qint64 begin = std::clamp<qint64>(from - 1, 0, text.size());
    return text.sliced(begin, std::clamp<qint64>(count, 0, text.size() - begin));
}

}  // namespace

void AddTextFunctions(TLibrary& library) {
    const auto add = [&library](const char16_t* declaration, THostFunction call) {
        library.AddFunction(QString::fromUtf16(declaration), std::move(call));
    };
    add(u"function IntToStr(Value: Integer): string", [](TCall& call) -> TValue { return call[0].ToText(); });
    add(u"function FloatToStr(Value: Double): string",
        [](TCall& call) -> TValue { return call[0].ToText(); });
    add(u"function StrToInt(S: string): Integer",
        [](TCall& call) { return Number(TextToInteger(call[0].ToText()), call[0]); });
    add(u"function StrToFloat(S: string): Double",
        [](TCall& call) { return Number(TextToDouble(call[0].ToText()), call[0]); });
    add(u"function Length(S: string): Integer",
        [](TCall& call) -> TValue { return qint64(call[0].ToText().size()); });
    add(u"function Copy(S: string; Index, Count: Integer): string",
        [](TCall& call) { return Copy(call[0].ToText(), call[1].ToInteger(), call[2].ToInteger()); });
    add(u"function Pos(SubStr, S: string): Integer",
        [](TCall& call) -> TValue { return qint64(call[1].ToText().indexOf(call[0].ToText()) + 1); });
    add(u"procedure Inc(var X: Variant; N: Integer = 1)",
        [](TCall& call) { return Step(call, EOperator::Add); });
    add(u"procedure Dec(var X: Variant; N: Integer = 1)",
        [](TCall& call) { return Step(call, EOperator::Subtract); });
}

}  // namespace script
