#include "spreads/SpreadFormula.h"

#include <QRegularExpression>

#include <algorithm>
#include <array>
#include <cmath>

#include "datacenter/QuotePrices.h"
#include "script/Context.h"
#include "script/MathFunctions.h"

namespace spreads {

namespace {

constexpr std::array<int, 19> Fields{4, 5, 6, 7, 8, 9, 10, 13, 14, 16, 11, 18, 20, 22, 24, 26, 28, 30, 32};

const QString ResultName = QStringLiteral("SpreadResult");

std::shared_ptr<const script::TLibrary> Functions() {
    static const std::shared_ptr<const script::TLibrary> functions = [] {
        auto library = std::make_shared<script::TLibrary>();
        script::AddMathFunctions(*library);
        return library;
    }();
    return functions;
}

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

TSpreadFormula::TSpreadFormula(std::unique_ptr<script::TContext> context)
    : context_(std::move(context)), result_(context_->FindVariable(ResultName)) {}

TSpreadFormula::~TSpreadFormula() = default;

std::unique_ptr<TSpreadFormula> TSpreadFormula::Compile(const QString& text, const QString& letters,
                                                        QString* error) {
    const auto refuse = [error](const QString& reason) {
        if (error) *error = reason;
        return nullptr;
    };
    if (text.contains(ResultName, Qt::CaseInsensitive)) return refuse(QStringLiteral("名称不能使用"));
    static const QRegularExpression pattern(QStringLiteral(R"((?<![\w.])([A-Za-z])([1-9]\d?)(?!\w))"));
    auto library = std::make_shared<script::TLibrary>(Functions());
    library->AddVariable(ResultName, script::EType::Variant);
    std::vector<std::pair<QString, TVariable>> used;
    auto names = pattern.globalMatch(text);
    while (names.hasNext()) {
        const QRegularExpressionMatch name = names.next();
        const QChar letter = name.captured(1).front().toUpper();
        const auto number = size_t(name.capturedView(2).toInt());
        if (!letters.contains(letter) || number > Fields.size()) continue;
        if (library->AddVariable(name.captured(), script::EType::Variant))
            used.push_back({name.captured(), {letter, Fields[number - 1]}});
    }
    script::TCompileResult compiled = script::CompileExpression(text, library, ResultName);
    if (!compiled.Program) return refuse(compiled.Errors.front().Message);

    std::unique_ptr<TSpreadFormula> formula(
        new TSpreadFormula(std::make_unique<script::TContext>(std::move(compiled.Program))));
    for (const auto& [name, variable] : used)
        formula->places_.push_back({variable, formula->context_->FindVariable(name)});
    return formula;
}

bool TSpreadFormula::Uses(QChar letter, int field) const {
    return std::any_of(places_.begin(), places_.end(), [&](const TPlace& place) {
        return place.Variable.Letter == letter && place.Variable.Field == field;
    });
}

std::optional<double> TSpreadFormula::Evaluate(const TValueOf& valueOf) {
    for (const TPlace& place : places_) {
        const std::optional<double> value = valueOf(place.Variable);
        *place.Value = value ? script::TValue(*value) : script::TValue();
    }
    *result_ = {};
    if (!context_->Run() || !(result_->IsNumber() || result_->IsBoolean())) return {};
    const double value = result_->ToDouble();
    return std::isfinite(value) ? std::optional(value) : std::nullopt;
}

}  // namespace spreads
