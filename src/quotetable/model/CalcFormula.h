#pragma once

#include <bitset>

#include "datacenter/QuotePrices.h"
#include "script/NumberExpression.h"

namespace quotetable {

/// The number of decimals with which a value shows at least three digits besides leading zeros, and not fewer
/// than `fewest`.
int DecimalsFor(double value, int fewest);

/// The formula of a calculated column: an expression of numbers, functions and the quote fields of each row's
/// code.
class TCalcFormula {
public:
    /// `cellText` is the formula, usually in the frame "=[" "]" that layouts and cells have around it.
    explicit TCalcFormula(const QString& cellText);

    /// The formula without its frame.
    static QString Bare(const QString& cellText);
    static QString Framed(const QString& formula);

    struct TResult {
        std::optional<double> Value;
        QString Problem;  // why there is none, as a sentence for the user
    };
    TResult Evaluate(const datacenter::TQuoteCode& code, const datacenter::TQuotePrices& prices) const;

    /// What is wrong with the formula; empty when it can be computed.
    const QString& GetError() const { return error_; }
    /// Whether the result may change with these fields.
    bool ChangesWith(const std::bitset<256>& fields) const { return (fields & fields_).any(); }

private:
    std::unique_ptr<script::TNumberExpression> expression_;
    QString error_;
    std::vector<int> variables_;  // fields that the expression reads
    std::bitset<256> fields_;     // these, and the fields that they are computed from
};

}  // namespace quotetable
