#pragma once

#include "formula/OutputLine.h"

#include "script/Context.h"

#include <QStringList>

#include <any>
#include <functional>
#include <limits>
#include <memory>
#include <unordered_map>

namespace formula {

/// A compiled formula with its variables and output lines: the host of the built-in functions while it runs.
///
/// After a live update, which changes the newest bars alone, the results of the older ones stand. So the
/// program is run over a short piece of the inputs' ends, in a run of its own, and the newest results replace
/// the old ones. How long the piece must be, functions tell while they run (`LookBack`); those that follow on
/// from their value at the bar before find it in the last results (`FollowOn`).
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
    void SetParameters(const QStringList& parameters);
    /// The value as an integer, -1 without such a parameter; a text that is no integer ends the run.
    int GetParameter(const QString& name) const;

    /// Append: a live update that brings only the changed bars, the first one in place of the newest stored
    /// bar. Null values, and names that are no series of the formula, change nothing.
    void SetInput(const QString& name, const script::TValue& values, bool append);

    bool Run(const std::atomic<bool>* abort);
    /// The last run worked out every bar: older results may have changed too.
    bool RanInFull() const { return ranInFull_; }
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

    /// Called by functions whose value at a bar depends on so many bars before it.
    void LookBack(qint64 bars) { lookBack_ = std::min(Everything, lookBack_ + std::max<qint64>(bars, 0)); }
    /// By those that depend on every bar, or change older results.
    void LookAtEverything() { lookBack_ = Everything; }
    /// For values that follow from the one before: `all` works out every bar, `next` a single one from the
    /// last value before it (no value when there is none).
    script::TSeries FollowOn(qsizetype size, const std::function<script::TSeries()>& all,
                             const std::function<double(double before, qsizetype bar)>& next);
    /// The same for values that follow from more than the one before: `next` works out a bar and changes the
    /// state, which begins as `first`.
    template <typename TState, typename TNext>
    script::TSeries FollowState(qsizetype size, const TState& first, const TNext& next) {
        const size_t call = states_.size();
        states_.emplace_back();
        TState state = first;
        const auto step = [&](qsizetype bar) {
            if (bar == size - 1) states_[call] = state;  // from here the next run goes on
            return next(state, bar);
        };
        const auto all = [&] {
            state = first;
            script::TSeries result = script::TSeries::Uninitialized(size);
            const std::span<double> out = result.Edit();
            for (qsizetype bar = 0; bar < size; ++bar)
                out[size_t(bar)] = step(bar);
            return result;
        };
        if (piece_ && call < piece_->Full.states_.size())
            if (const auto* known = std::any_cast<TState>(&piece_->Full.states_[call])) state = *known;
        return FollowOn(size, all, [&](double, qsizetype bar) { return step(bar); });
    }

private:
    static constexpr qint64 Everything = std::numeric_limits<int>::max();

    /// What a run over the ends of the inputs has to know about the full one.
    struct TPiece {
        const TFormulaRun& Full;
        qsizetype FirstBar;  // of the piece, in the full series
        qsizetype Changed;   // bars at the end that the update changed
    };

    struct TVariable {
        TVariable(const QString& name, script::TValue& value) : Array(name, value) {}
        explicit TVariable(const QString& name) : Array(name, Own) {}

        script::TValue Own;  // of a line that the program itself does not know
        TArrayVariable Array;
    };

    static QString Key(const QString& name) { return name.toLower(); }

    /// False when the whole program must run; nothing has changed then.
    bool RunNewest(const std::atomic<bool>* abort);
    bool RunProgram(const std::atomic<bool>* abort);

    std::shared_ptr<const script::TProgram> program_;
    std::shared_ptr<const script::TLibrary> library_;
    script::TContext context_;
    QStringList parameters_;
    std::unordered_map<QString, std::unique_ptr<TVariable>> variables_;
    std::vector<TArrayVariable*> outputs_;
    size_t maxOutputs_;
    int drawingNumber_ = 0;
    bool ranInFull_ = false;

    std::vector<TOutput> declaredOutputs_;
    std::vector<TArrayVariable*> inputs_;
    qsizetype unchanged_ =
        0;  // bars at the beginning of the inputs that the last run knew; 0: run everything
    qint64 lookBack_ = 0;
    std::vector<script::TSeries> followed_;  // results of FollowOn, in the order of the calls
    std::vector<std::any> states_;           // of FollowState, before the newest bar
    std::unique_ptr<TFormulaRun> newest_;
    const TPiece* piece_ = nullptr;  // in `newest_` while it runs
};

}  // namespace formula
