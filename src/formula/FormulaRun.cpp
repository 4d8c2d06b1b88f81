#include "formula/FormulaRun.h"

#include <algorithm>

namespace formula {

namespace {

/// A formula that draws in an endless loop must not eat the computer's memory. So many lines over 40,000 bars
/// take 320 MB.
constexpr size_t MaxDrawnLines = 1000;
/// For a loop that never ends, typed into a formula that the user interface itself runs.
constexpr std::chrono::seconds TimeLimit(10);

}  // namespace

TFormulaRun::TFormulaRun(std::shared_ptr<const script::TProgram> program,
                         std::shared_ptr<const script::TLibrary> library, const std::vector<TOutput>& outputs)
    : library_(std::move(library)),
      context_(std::move(program)),
      maxOutputs_(outputs.size() + MaxDrawnLines) {
    context_.SetHost(this);
    for (const auto& entry : library_->Entries()) {
        const auto* variable = std::get_if<script::TLibrary::TVariable>(&entry->Item);
        if (!variable || variable->Type.Kind != script::EType::Array) continue;
        variables_.emplace(Key(entry->Name),
                           std::make_unique<TVariable>(entry->Name, *context_.FindVariable(entry->Name)));
    }
    for (const TOutput& output : outputs) {
        TArrayVariable* line = outputs_.emplace_back(FindVariable(output.Name));
        line->SetColor(output.Color);
        line->SetLineWidth(output.LineWidth);
        line->SetLineType(output.LineType);
    }
}

int TFormulaRun::GetParameter(const QString& name) const {
    for (const QString& entry : parameters_) {
        const qsizetype equals = entry.indexOf(u'=');
        if (equals >= 0 && entry.left(equals).trimmed().compare(name, Qt::CaseInsensitive) == 0) {
            const auto value = script::TextToInteger(QStringView(entry).sliced(equals + 1));
            if (value) return script::TValue(*value).ToInt32();
            script::Fail(script::EErrorKind::Conversion, QStringLiteral("参数 %1 的值不是整数").arg(entry));
        }
    }
    return -1;
}

bool TFormulaRun::Run(const std::atomic<bool>* abort) {
    drawingNumber_ = 0;
    NeedsFullHistory = false;
    context_.SetTimeLimit(abort ? std::chrono::seconds(0) : TimeLimit);
    return context_.Run(abort);
}

TArrayVariable* TFormulaRun::FindVariable(const QString& name) const {
    const auto found = variables_.find(Key(name));
    return found == variables_.end() ? nullptr : &found->second->Array;
}

script::TValue TFormulaRun::ValueOf(const QString& name) const {
    const TArrayVariable* variable = FindVariable(name);
    return variable ? variable->GetValue() : script::TValue();
}

TArrayVariable* TFormulaRun::MakeOutput(const QString& name) {
    TArrayVariable* line = FindVariable(name);
    if (!line) {
        if (library_->Find(name)) return nullptr;
        line = &variables_.emplace(Key(name), std::make_unique<TVariable>(Key(name))).first->second->Array;
    }
    if (std::ranges::find(outputs_, line) == outputs_.end()) {
        if (outputs_.size() == maxOutputs_)
            script::Fail(script::EErrorKind::Limit, QStringLiteral("公式画出的线太多"));
        outputs_.push_back(line);
    }
    return line;
}

}  // namespace formula
