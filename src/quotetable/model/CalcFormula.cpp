#include "quotetable/model/CalcFormula.h"

#include <QRegularExpression>

#include <algorithm>
#include <cmath>

#include "quotetable/model/TitleLayout.h"

namespace quotetable {

namespace {

constexpr QLatin1String Begin("=[");
constexpr QChar End = u']';

bool IsFramed(const QString& text) {
    return text.size() >= 3 && text.startsWith(Begin) && text.endsWith(End);
}

std::optional<double> GetValue(const datacenter::TQuoteCode& code, int field,
                               const datacenter::TQuotePrices& prices) {
    const datacenter::TQuoteRecord* quote = prices.GetQuoteRecord(code);
    if (!quote || quote->Time == 0) return {};
    const double value = prices.GetFieldValue(code, field);
    const bool isPrice = ColumnConvertKind(field) == EConvertKind::Price;
    return isPrice && !prices.Codes().HasPrice(code, field, value != 0) ? std::nullopt : std::optional(value);
}

}  // namespace

QString TCalcFormula::Bare(const QString& cellText) {
    return IsFramed(cellText) ? cellText.sliced(Begin.size()).chopped(1) : cellText;
}

QString TCalcFormula::Framed(const QString& formula) {
    return formula.isEmpty() || IsFramed(formula) ? formula : Begin + formula + End;
}

int DecimalsFor(double value, int fewest) {
    constexpr int most = 9;
    if (value == 0 || !std::isfinite(value)) return fewest;
    return std::max(fewest, std::min(2 - int(std::floor(std::log10(std::abs(value)))), most));
}

TCalcFormula::TCalcFormula(const QString& cellText) {
    const QString formula = Bare(cellText);
    QStringList names;
    static const QRegularExpression word(QStringLiteral(R"((?<![\w.])[A-Za-z]\w*)"));
    for (auto words = word.globalMatch(formula); words.hasNext();) {
        const QString name = words.next().captured().toUpper();
        const auto variable = std::ranges::find_if(CalcColumnVariables(), [&](const TCalcVariable& item) {
            return name == QLatin1String(item.Name);
        });
        if (variable == CalcColumnVariables().end() || names.contains(name)) continue;
        names += name;
        variables_.push_back(variable->Field);
    }
    expression_ = script::TNumberExpression::Compile(formula, names, &error_);
    for (int field = 0; field < ColumnCount; ++field) {
        const std::vector<int>& dependent = GetDependentColumns(field);
        const auto changes = [&](int variable) {
            return variable == field || std::ranges::find(dependent, variable) != dependent.end();
        };
        fields_.set(size_t(field), std::ranges::any_of(variables_, changes));
    }
}

TCalcFormula::TResult TCalcFormula::Evaluate(const datacenter::TQuoteCode& code,
                                             const datacenter::TQuotePrices& prices) const {
    if (!expression_) return {{}, QStringLiteral("公式有问题：%1").arg(error_)};
    QString missing;
    const std::optional<double> value = expression_->Evaluate([&](size_t name) {
        const int field = variables_[name];
        const std::optional<double> operand = GetValue(code, field, prices);
        if (!operand) missing = prices.GetFieldTitle(field).remove(u' ');
        return operand;
    });
    if (value) return {value, {}};
    return {{},
            missing.isEmpty() ? QStringLiteral("结果不是有效的数字") : QStringLiteral("没有%1").arg(missing)};
}

}  // namespace quotetable
