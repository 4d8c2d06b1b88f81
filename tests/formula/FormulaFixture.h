#pragma once

#include "formula/ParseScript.h"
#include "script/ScriptFixture.h"

namespace formula {

using script::NV;
using script::TSeries;
using script::TValue;

inline const double Infinity = std::numeric_limits<double>::infinity();

/// Whether two series have the same length, missing values at the same bars, and equal values except for
/// rounding.
inline testing::AssertionResult IsNear(const TSeries& actual, const TSeries& expected,
                                       double tolerance = 1e-9) {
    const auto fail = [&] {
        return testing::AssertionFailure() << "is       " << testing::PrintToString(actual) << "\nexpected "
                                           << testing::PrintToString(expected);
    };
    if (actual.Size() != expected.Size()) return fail();
    for (qsizetype i = 0; i < actual.Size(); ++i) {
        const double a = actual[i];
        const double b = expected[i];
        if (script::HasValue(a) != script::HasValue(b)) return fail();
        if (!script::HasValue(b) || a == b) continue;
        if (!(std::abs(a - b) <= tolerance * std::max(1.0, std::abs(b)))) return fail() << "at " << i;
    }
    return testing::AssertionSuccess();
}

/// A compiled formula, or its error in `GetErrorText`.
struct TFormula : TParseScript {
    explicit TFormula(const QString& text, const QStringList& parameters = {},
                      const QStringList& seriesInputs = {}) {
        ResetIfChanged(text);
        IsCompiled = Compile(text, parameters, seriesInputs);
    }

    TValue Output(const QString& name) const {
        const IOutputLine* line = FindOutputLine(name);
        return line ? line->GetValue() : TValue(QStringLiteral("no such line"));
    }
    TSeries Bars(const QString& name) const {
        const TValue value = Output(name);
        EXPECT_TRUE(value.IsSeries()) << name.toStdString() << " is no series";
        return value.IsSeries() ? value.Series() : TSeries();
    }

    bool IsCompiled = false;
};

}  // namespace formula
