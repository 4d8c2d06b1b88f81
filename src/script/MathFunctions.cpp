#include "script/MathFunctions.h"

#include <cmath>
#include <limits>
#include <numbers>

namespace script {

namespace {

using TFormula = double (*)(double);

/// The arguments for which a function has a result. Outside -1 to 1, arc sine and the like return `NoValue`;
/// other functions return a NaN.
enum class EDomain { All, MinusOneToOne };

TValue Calculate(TFormula formula, EDomain domain, TValue& argument) {
    const auto isOutside = [domain](double x) {
        return domain == EDomain::MinusOneToOne && (x < -1 || x > 1);
    };
    if (argument.IsNull()) return {};
    if (!argument.IsSeries()) {
        const double x = argument.ToDouble();
        if (isOutside(x)) return int(NoValue);
        return formula(x);
    }
    TSeries series = std::move(argument.EditSeries());
    for (double& x : series.Edit())
        if (HasValue(x)) x = isOutside(x) ? NoValue : formula(x);
    return series;
}

constexpr double Infinity = std::numeric_limits<double>::infinity();

struct TMathFunction {
    const char* Declaration;
    TFormula Formula;
    EDomain Domain = EDomain::All;
};

constexpr TMathFunction MathFunctions[]{
    {"function Sqrt(e: Variant): Variant", [](double x) { return std::sqrt(x); }},
    {"function Abs(e: Variant): Variant", [](double x) { return std::abs(x); }},
    {"function Sin(e: Variant): Variant", [](double x) { return std::sin(x); }},
    {"function Cos(e: Variant): Variant", [](double x) { return std::cos(x); }},
    {"function ArcTan(X: Variant): Variant", [](double x) { return std::atan(x); }},
    {"function Tan(X: Variant): Variant", [](double x) { return std::tan(x); }},
    {"function ArcSin(e: Variant): Variant", [](double x) { return std::asin(x); }, EDomain::MinusOneToOne},
    {"function ArcCos(e: Variant): Variant", [](double x) { return std::acos(x); }, EDomain::MinusOneToOne},
    {"function Cot(X: Variant): Variant", [](double x) { return 1 / std::tan(x); }},
    {"function ArcCot(X: Variant): Variant", [](double x) { return std::numbers::pi / 2 - std::atan(x); }},
    {"function Sec(e: Variant): Variant", [](double x) { return 1 / std::cos(x); }},
    {"function ArcSec(e: Variant): Variant", [](double x) { return x == 0 ? Infinity : std::acos(1 / x); }},
    {"function Csc(e: Variant): Variant", [](double x) { return 1 / std::sin(x); }},
    {"function ArcCsc(X: Variant): Variant", [](double x) { return x == 0 ? Infinity : std::asin(1 / x); }},
    {"function Sinh(X: Variant): Variant", [](double x) { return std::sinh(x); }},
    {"function ArcSinh(e: Variant): Variant", [](double x) { return std::asinh(x); }},
    {"function Cosh(e: Variant): Variant", [](double x) { return std::cosh(x); }},
    {"function ArcCosh(e: Variant): Variant", [](double x) { return std::acosh(x); }},
    {"function Tanh(X: Variant): Variant", [](double x) { return std::tanh(x); }},
    {"function ArcTanh(X: Variant): Variant", [](double x) { return std::atanh(x); }, EDomain::MinusOneToOne},
    {"function CotH(e: Variant): Variant", [](double x) { return 1 / std::tanh(x); }},
    {"function ArcCotH(X: Variant): Variant", [](double x) { return std::atanh(1 / x); }},
    {"function SecH(X: Variant): Variant", [](double x) { return 1 / std::cosh(x); }},
    {"function ArcSecH(e: Variant): Variant", [](double x) { return std::acosh(1 / x); }},
    {"function CscH(e: Variant): Variant", [](double x) { return 1 / std::sinh(x); }},
    {"function ArcCscH(e: Variant): Variant", [](double x) { return std::asinh(1 / x); }},
    {"function LN(X: Variant): Variant", [](double x) { return std::log(x); }},
    {"function Exp(X: Extended): Extended", [](double x) { return std::exp(x); }},
    {"function CalcLn(X: Extended): Extended", [](double x) { return std::log(x); }},
};

/// Adds a function of a single number. A series as its argument is a conversion error.
void AddRounding(TLibrary& library, const QString& declaration, TValue (*round)(double)) {
    library.AddFunction(declaration, [round](TCall& call) {
        return call[0].IsNull() ? TValue() : round(call[0].ToDouble());
    });
}

}  // namespace

void AddMathFunctions(TLibrary& library) {
    AddRounding(library, QStringLiteral("function Round(e: Extended): Integer"),
                [](double x) -> TValue { return TValue(x).ToInt32(); });
    AddRounding(library, QStringLiteral("function Trunc(e: Extended): Integer"),
                [](double x) -> TValue { return TValue(std::trunc(x)).ToInt32(); });
    AddRounding(library, QStringLiteral("function Int(e: Extended): Integer"),
                [](double x) -> TValue { return std::trunc(x); });
    AddRounding(library, QStringLiteral("function Frac(X: Extended): Extended"),
                [](double x) -> TValue { return x - std::trunc(x); });
    for (const TMathFunction& function : MathFunctions)
        library.AddFunction(QString::fromLatin1(function.Declaration), [function](TCall& call) {
            return Calculate(function.Formula, function.Domain, call.Arguments[0]);
        });
    library.AddFunction(QStringLiteral("function Pi: Extended"),
                        [](TCall&) -> TValue { return std::numbers::pi; });
}

}  // namespace script
