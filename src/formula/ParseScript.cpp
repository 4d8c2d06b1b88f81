#include "formula/ParseScript.h"

#include "formula/Translator.h"

#include "script/Script.h"

namespace formula {

namespace {

/// Names of the K-line inputs.
constexpr char16_t KLineInputs[] =
    u"time open o high h close c low l accept acceptmoney vol hold avprice avg userBalance";

}  // namespace

TParseScript::TParseScript() = default;
TParseScript::~TParseScript() = default;

void TParseScript::ResetIfChanged(const QString& text) {
    if (text.isNull() || text.trimmed() != compiledText_) Reset();
    isPrepared_ = true;
}

void TParseScript::Reset() {
    run_.reset();
    compiledText_.clear();
    isPrepared_ = true;
}

bool TParseScript::Compile(const QString& text, const QStringList& parameters,
                           const QStringList& seriesInputs, const QStringList& aliases) {
    if (!isPrepared_) return false;
    isPrepared_ = false;
    errorText_.clear();
    errorPosition_.clear();

    QStringList names = seriesInputs + QStringList{QString()} + aliases + QStringList{QString()};
    for (const QString& parameter : parameters)
        names += parameter.section(u'=', 0, 0).trimmed();
    if (!run_ || text != formula_ || names != compiledNames_) {
        run_.reset();
        formula_ = text;
        compiledText_ = text.trimmed().toLower();
        compiledNames_ = names;
        const QStringList inputs = aliases.isEmpty() ? QString::fromUtf16(KLineInputs).split(u' ') : aliases;
        TTranslator translator(text, inputs, seriesInputs);
        try {
            translator.Translate(parameters);
        } catch (const TTranslationError& error) {
            Reset();
            SetError(error.Message, error.Offset);
            return false;
        }
        lookPlaces_ = translator.Looks();
        program_ = std::make_unique<TMappedText>(translator.Program());
        const auto compiled =
            script::Compile(program_->Text(), translator.Library(), script::EDialect::Formula);
        if (!compiled.Program) {
            const script::TCompileError& error = compiled.Errors.front();
            SetError(error.Message, program_->FormulaOffset(error.Offset));
            return false;
        }
        run_ = std::make_unique<TFormulaRun>(compiled.Program, translator.Library(), translator.Outputs());
    }
    run_->SetParameters(parameters);
    return true;
}

void TParseScript::SetError(const QString& text, qsizetype offset) {
    errorText_ = text;
    if (offset < 0) return;
    const auto [line, column] = script::LineAndColumn(formula_, offset);
    errorPosition_ = QStringLiteral("%1:%2").arg(line).arg(column);
}

void TParseScript::SetInputArray(const QString& name, const script::TValue& values, bool append) {
    if (run_) run_->SetInput(name, values, append);
}

bool TParseScript::Execute(const std::atomic<bool>* abort) {
    if (!run_) return false;
    errorText_.clear();
    errorPosition_.clear();
    const bool isDone = run_->Run(abort);
    needsFullHistory_ = needsFullHistory_ || run_->NeedsFullHistory;
    if (!isDone) SetError(run_->LastError()->Message, program_->FormulaOffset(run_->LastError()->Offset));
    return isDone;
}

bool TParseScript::ExecuteOnSample() {
    for (const QString& name : QString::fromUtf16(KLineInputs).split(u' ') + compiledNames_)
        SetInputArray(name, script::TSeries(1000, 1.0));
    return Execute();
}

bool TParseScript::RanInFull() const {
    return run_ && run_->RanInFull();
}

int TParseScript::GetOutputCount() const {
    return run_ ? int(run_->Outputs().size()) : 0;
}

IOutputLine* TParseScript::GetOutputLine(int index) const {
    return index >= 0 && index < GetOutputCount() ? run_->Outputs()[size_t(index)] : nullptr;
}

IOutputLine* TParseScript::FindOutputLine(const QString& displayName) const {
    for (int i = 0; i < GetOutputCount(); ++i)
        if (GetOutputLine(i)->GetDisplayName() == displayName) return GetOutputLine(i);
    return nullptr;
}

QString KLineFieldToIdentifier(const QString& fieldName) {
    const std::pair<QStringView, QStringView> fields[]{
        {u"开盘价", u"open"}, {u"收盘价", u"close"}, {u"最高价", u"high"},  {u"最低价", u"low"},
        {u"成交量", u"vol"},  {u"持仓量", u"hold"},  {u"均价", u"avprice"},
    };
    for (const auto& [field, identifier] : fields)
        if (fieldName == field) return identifier.toString();
    return fieldName;
}

}  // namespace formula
