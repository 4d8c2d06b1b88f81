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

/// The quote fields of a member's variables, beginning with number 1: prices, volume and open interest.
std::span<const int> VariableFields();
/// Whether a spread may have a formula for this field. These are the same fields.
bool TakesFormula(int field);
/// Whether the field is a whole number without decimals, as volume and open interest are.
bool IsCount(int field);

/// An expression with variables of the members, which is compiled once. A member with the letter A has the
/// variables A1 to A19, in any letter case.
class TSpreadFormula {
public:
    struct TVariable {
        QChar Letter;
        int Field = 0;
    };
    using TValueOf = std::function<std::optional<double>(const TVariable&)>;

    /// Returns nullptr and the reason, as a sentence, if the text isn't a single expression, or uses a letter
    /// without a member.
    static std::unique_ptr<TSpreadFormula> Compile(const QString& text, const QString& letters,
                                                   QString* error = nullptr);
    ~TSpreadFormula();

    bool Uses(QChar letter, int field) const;
    /// Returns std::nullopt if a required value is missing, or if the result isn't a finite number.
    std::optional<double> Evaluate(const TValueOf& valueOf);

private:
    TSpreadFormula();

    std::unique_ptr<script::TNumberExpression> expression_;
    std::vector<TVariable> variables_;
};

}  // namespace spreads
