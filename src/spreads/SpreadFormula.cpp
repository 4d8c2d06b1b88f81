#include "spreads/SpreadFormula.h"

#include <QRegularExpression>

#include <algorithm>
#include <array>

#include "datacenter/QuotePrices.h"
#include "script/NumberExpression.h"

namespace spreads {

namespace {

constexpr std::array<int, 19> Fields{4, 5, 6, 7, 8, 9, 10, 13, 14, 16, 11, 18, 20, 22, 24, 26, 28, 30, 32};

}  // namespace

std::span<const int> VariableFields() {
    return Fields;
}

bool TakesFormula(int field) {
    return std::find(Fields.begin(), Fields.end(), field) != Fields.end();
}

bool IsCount(int field) {
    return field == datacenter::FieldVolume || field == datacenter::FieldOpenInterest;
}

TSpreadFormula::TSpreadFormula() = default;
TSpreadFormula::~TSpreadFormula() = default;

std::unique_ptr<TSpreadFormula> TSpreadFormula::Compile(const QString& text, const QString& letters,
                                                        QString* error) {
    static const QRegularExpression pattern(QStringLiteral(R"((?<![\w.])([A-Za-z])([1-9]\d?)(?!\w))"));
    std::unique_ptr<TSpreadFormula> formula(new TSpreadFormula);
    QStringList used;
    auto names = pattern.globalMatch(text);
    while (names.hasNext()) {
        const QRegularExpressionMatch name = names.next();
        const QChar letter = name.captured(1).front().toUpper();
        const auto number = size_t(name.capturedView(2).toInt());
        if (!letters.contains(letter) || number > Fields.size() ||
            used.contains(name.captured(), Qt::CaseInsensitive))
            continue;
        used += name.captured();
        formula->variables_.push_back({letter, Fields[number - 1]});
    }
    formula->expression_ = script::TNumberExpression::Compile(text, used, error);
    return formula->expression_ ? std::move(formula) : nullptr;
}

bool TSpreadFormula::Uses(QChar letter, int field) const {
    return std::any_of(variables_.begin(), variables_.end(), [&](const TVariable& variable) {
        return variable.Letter == letter && variable.Field == field;
    });
}

std::optional<double> TSpreadFormula::Evaluate(const TValueOf& valueOf) {
    return expression_->Evaluate([&](size_t name) { return valueOf(variables_[name]); });
}

}  // namespace spreads
