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

/// A compiled formula with its variables and output lines. It is the host of the built-in functions.
///
/// A live update changes only the newest bars, so the results of the older ones stay valid. The program then
/// runs over a short piece at the end of the inputs, in a `TFormulaRun` of its own, and only the newest
/// results are replaced. While they run, functions report how many earlier bars they need (`LookBack`).
/// Functions that compute each value from the previous one continue from the last results (`FollowOn`).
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

    /// Entries "name=value", which are read when the formula asks for a parameter.
    void SetParameters(const QStringList& parameters);
    /// The value as an integer; -1 if there is no such parameter. A text that is no integer ends the run with
    /// an error.
    int GetParameter(const QString& name) const;

    /// With `append`, the values are only the bars changed by a live update: the first one replaces the
    /// newest stored bar. Null values, and names that are no series of the formula, are ignored.
    void SetInput(const QString& name, const script::TValue& values, bool append);

    bool Run(const std::atomic<bool>* abort);
    /// Whether the last run computed every bar, so that older results may have changed too.
    bool RanInFull() const { return ranInFull_; }
    const std::optional<script::TContext::TError>& LastError() const { return context_.LastError(); }

    /// Finds a series by name, in any letter case; null if there is none.
    TArrayVariable* FindVariable(const QString& name) const;
    /// The value of such a series; null if there is none.
    script::TValue ValueOf(const QString& name) const;

    const std::vector<TArrayVariable*>& Outputs() const { return outputs_; }
    /// For drawing routines: the output line of that name, which is made if there is none. Null if the name
    /// belongs to something other than a series.
    TArrayVariable* MakeOutput(const QString& name);
    /// Returns the number of the next line without a name.
    int NextDrawingNumber() { return drawingNumber_++; }

    /// Set while the formula runs, by averages that depend on all earlier bars.
    bool NeedsFullHistory = false;

    /// To be called by functions whose value at a bar depends on this many bars before it.
    void LookBack(qint64 bars) { lookBack_ = std::min(Everything, lookBack_ + std::max<qint64>(bars, 0)); }
    /// To be called by functions that depend on every bar, or change older results.
    void LookAtEverything() { lookBack_ = Everything; }
    /// For functions that compute each value from the previous one. `all` computes every bar. `next` computes
    /// one bar from the last value before it, which is `NoValue` if there is none.
    script::TSeries FollowOn(qsizetype size, const std::function<script::TSeries()>& all,
                             const std::function<double(double before, qsizetype bar)>& next);
    /// The same for functions that need more than the previous value. `next` computes a bar and updates the
    /// state, which begins as `first`.
    template <typename TState, typename TNext>
    script::TSeries FollowState(qsizetype size, const TState& first, const TNext& next) {
        const size_t call = states_.size();
        states_.emplace_back();
        TState state = first;
        const auto step = [&](qsizetype bar) {
            if (bar == size - 1) states_[call] = state;  // the next run continues from here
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

    /// What a run over the end of the inputs needs to know about the full run.
    struct TPiece {
        const TFormulaRun& Full;
        qsizetype FirstBar;  // first bar of the piece, in the full series
        qsizetype Changed;   // number of bars that the update changed
    };

    struct TVariable {
        TVariable(const QString& name, script::TValue& value) : Array(name, value) {}
        explicit TVariable(const QString& name) : Array(name, Own) {}

        script::TValue Own;  // value of a line that is no variable of the program
        TArrayVariable Array;
    };

    static QString Key(const QString& name) { return name.toLower(); }

    /// Runs the program over the end of the inputs. Returns false, without any change, if it has to run over
    /// all bars.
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
    qsizetype unchanged_ = 0;  // unchanged bars at the start of the inputs; 0: run over all
    qint64 lookBack_ = 0;
    std::vector<script::TSeries> followed_;  // results of `FollowOn`, in the order of the calls
    std::vector<std::any> states_;           // of `FollowState`, before the newest bar
    std::unique_ptr<TFormulaRun> newest_;
    const TPiece* piece_ = nullptr;  // only set in `newest_`, while it runs
};

}  // namespace formula
