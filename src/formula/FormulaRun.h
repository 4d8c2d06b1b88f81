#pragma once

#include "formula/OutputLine.h"

#include "script/Context.h"

#include <QStringList>

#include <memory>
#include <unordered_map>

namespace formula {

/// A compiled formula with its variables and output lines: the host of the built-in functions while it runs.
class TFormulaRun {
public:
    struct TOutput {
        QString Name;
        int Color = -1;
        int LineWidth = 1;
        int LineType = LineTypeLine;
    };

    TFormulaRun(std::shared_ptr<const script::TProgram> program,
                std::shared_ptr<const script::TLibrary> library, const std::vector<TOutput>& outputs);

    /// Each an entry "name=value"; read when the formula asks for a parameter.
    void SetParameters(const QStringList& parameters) { parameters_ = parameters; }
    /// The value as an integer, -1 without such a parameter; a text that is no integer ends the run.
    int GetParameter(const QString& name) const;

    bool Run(const std::atomic<bool>* abort);
    const std::optional<script::TContext::TError>& LastError() const { return context_.LastError(); }

    /// A series by name in any letter case; null for every other name.
    TArrayVariable* FindVariable(const QString& name) const;
    /// Its value; null for every other name.
    script::TValue ValueOf(const QString& name) const;

    const std::vector<TArrayVariable*>& Outputs() const { return outputs_; }
    /// For drawing routines: the output line of that name, made when there is none. Null when the name is
    /// taken by something that is no series.
    TArrayVariable* MakeOutput(const QString& name);
    /// Numbers the lines of one run that have no name of their own.
    int NextDrawingNumber() { return drawingNumber_++; }

    /// Set by averages that remember all bars, in the run that uses them.
    bool NeedsFullHistory = false;

private:
    struct TVariable {
        TVariable(const QString& name, script::TValue& value) : Array(name, value) {}
        explicit TVariable(const QString& name) : Array(name, Own) {}

        script::TValue Own;  // of a line that the program itself does not know
        TArrayVariable Array;
    };

    static QString Key(const QString& name) { return name.toLower(); }

    std::shared_ptr<const script::TLibrary> library_;
    script::TContext context_;
    QStringList parameters_;
    std::unordered_map<QString, std::unique_ptr<TVariable>> variables_;
    std::vector<TArrayVariable*> outputs_;
    size_t maxOutputs_;
    int drawingNumber_ = 0;
};

}  // namespace formula
