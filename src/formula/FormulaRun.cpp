#include "formula/FormulaRun.h"

#include "script/Program.h"

#include <algorithm>

namespace formula {

using script::TSeries;
using script::TValue;

namespace {

/// Limits the memory of a formula that draws in an endless loop. This many lines over 40,000 bars take 320
/// MB.
constexpr size_t MaxDrawnLines = 1000;
/// Ends a formula with an endless loop that runs on the user-interface thread. Large formulas over 40,000
/// bars take milliseconds.
constexpr std::chrono::seconds TimeLimit(1);

}  // namespace

TFormulaRun::TFormulaRun(std::shared_ptr<const script::TProgram> program,
                         std::shared_ptr<const script::TLibrary> library, const std::vector<TOutput>& outputs)
    : program_(std::move(program)),
      library_(std::move(library)),
      context_(program_),
      maxOutputs_(outputs.size() + MaxDrawnLines),
      declaredOutputs_(outputs) {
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

void TFormulaRun::SetParameters(const QStringList& parameters) {
    if (parameters != parameters_) unchanged_ = 0;
    parameters_ = parameters;
}

void TFormulaRun::SetInput(const QString& name, const TValue& values, bool append) {
    TArrayVariable* variable = FindVariable(name);
    if (!variable || values.IsNull()) return;
    if (std::ranges::find(inputs_, variable) == inputs_.end()) {
        inputs_.push_back(variable);
        unchanged_ = 0;
    }
    unchanged_ = append ? std::min(unchanged_, variable->GetCount() - 1) : 0;
    variable->SetValues(values, append);
}

bool TFormulaRun::Run(const std::atomic<bool>* abort) {
    ranInFull_ = unchanged_ <= 0 || !RunNewest(abort);
    if (ranInFull_) {
        unchanged_ = 0;
        if (!RunProgram(abort)) return false;
    }
    unchanged_ = inputs_.empty() ? 0 : inputs_.front()->GetCount();
    return true;
}

bool TFormulaRun::RunProgram(const std::atomic<bool>* abort) {
    drawingNumber_ = 0;
    NeedsFullHistory = false;
    // A program that reads bars by their index can't run over a part of the series, where indexes differ.
    lookBack_ = program_->UsesElements ? Everything : 0;
    followed_.clear();
    states_.clear();
    context_.SetTimeLimit(abort ? std::chrono::seconds(0) : TimeLimit);
    return context_.Run(abort);
}

bool TFormulaRun::RunNewest(const std::atomic<bool>* abort) {
    const qsizetype size = inputs_.front()->GetCount();
    const qsizetype before = unchanged_ + 1;  // number of bars in the last results
    const qsizetype changed = size - unchanged_;
    const qsizetype length = lookBack_ + changed + 1;
    if (length > size / 2) return false;
    for (const TArrayVariable* input : inputs_)
        if (input->GetCount() != size) return false;

    if (!newest_) newest_ = std::make_unique<TFormulaRun>(program_, library_, declaredOutputs_);
    newest_->parameters_ = parameters_;
    for (const TArrayVariable* input : inputs_) {
        const std::span<const double> bars = input->GetValue().Series().View();
        newest_->FindVariable(input->GetName())->SetValue(TSeries(bars.last(size_t(length))));
    }
    const TPiece piece{*this, size - length, changed};
    newest_->piece_ = &piece;
    const bool isDone = newest_->RunProgram(abort);
    newest_->piece_ = nullptr;
    if (!isDone || newest_->lookBack_ > lookBack_ || newest_->followed_.size() != followed_.size() ||
        newest_->outputs_.size() != outputs_.size())
        return false;
    for (size_t i = 0; i < outputs_.size(); ++i)
        if (!outputs_[i]->CanTakeNewest(*newest_->outputs_[i], before, length)) return false;

    for (size_t i = 0; i < outputs_.size(); ++i)
        outputs_[i]->TakeNewest(*newest_->outputs_[i], changed);
    for (size_t i = 0; i < followed_.size(); ++i)
        followed_[i].ReplaceNewest(newest_->followed_[i].View().last(size_t(changed)));
    states_ = newest_->states_;
    return true;
}

TSeries TFormulaRun::FollowOn(qsizetype size, const std::function<TSeries()>& all,
                              const std::function<double(double, qsizetype)>& next) {
    const size_t call = followed_.size();
    const qsizetype unchanged = piece_ ? size - piece_->Changed : 0;
    // If the program has taken another branch than in the last run, the stored results don't fit.
    const bool isKnown = piece_ && call < piece_->Full.followed_.size() && unchanged > 0 &&
                         piece_->Full.followed_[call].Size() == piece_->FirstBar + unchanged + 1;
    if (!isKnown) {
        if (piece_) LookAtEverything();
        return followed_.emplace_back(all());
    }
    const std::span<const double> known =
        piece_->Full.followed_[call].View().first(size_t(piece_->FirstBar + unchanged));
    TSeries result = TSeries::Uninitialized(size);
    const std::span<double> out = result.Edit();
    std::ranges::copy(known.last(size_t(unchanged)), out.begin());
    const auto last = std::find_if(known.rbegin(), known.rend(), script::HasValue);
    double value = last == known.rend() ? script::NoValue : *last;
    for (qsizetype bar = unchanged; bar < size; ++bar) {
        out[size_t(bar)] = next(value, bar);
        if (script::HasValue(out[size_t(bar)])) value = out[size_t(bar)];
    }
    return followed_.emplace_back(result);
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
