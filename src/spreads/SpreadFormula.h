#pragma once

#include <QString>

#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <vector>

namespace script {
class TNumberExpression;
}

namespace spreads {

/// The quote field behind each variable of a member, from number 1 on: its prices, volume and open interest.
std::span<const int> VariableFields();
/// A spread may have a formula for the same fields.
bool TakesFormula(int field);
/// Volume and open interest are whole numbers without decimals.
bool IsCount(int field);

/// An expression over the members' variables, compiled once. A member with the letter A has the variables A1
/// to A19, in any letter case.
class TSpreadFormula {
public:
    struct TVariable {
        QChar Letter;
        int Field = 0;
    };
    using TValueOf = std::function<std::optional<double>(const TVariable&)>;

    /// nullptr with a sentence when the text is no single expression, or names a letter without a member.
    static std::unique_ptr<TSpreadFormula> Compile(const QString& text, const QString& letters,
                                                   QString* error = nullptr);
    ~TSpreadFormula();

    bool Uses(QChar letter, int field) const;
    /// Nothing when a value that it takes is missing, and when the result is no finite number.
    std::optional<double> Evaluate(const TValueOf& valueOf);

private:
    TSpreadFormula();

    std::unique_ptr<script::TNumberExpression> expression_;
    std::vector<TVariable> variables_;
};

}  // namespace spreads
