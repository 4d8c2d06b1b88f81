#pragma once

#include "formula/LineLook.h"
#include "formula/OutputLine.h"

#include <QStringList>

#include <atomic>
#include <memory>

namespace formula {

class TFormulaRun;
class TMappedText;

/// Texts by which drawing statements are recognised in a lower-case formula.
inline constexpr QStringView DrawLineCall = u"drawline(";
inline constexpr QStringView DrawingCalls[]{u"drawicon(", u"drawtext(", u"stickline(", u"drawkline("};

/// The formula engine: compiles an indicator formula, takes the bars of a code, and returns the lines to
/// draw. Each formula needs its own object, which only one thread may use at a time.
///
/// Call `ResetIfChanged` and `Compile` whenever the formula or its parameters may have changed. Then, for
/// each calculation, call `SetInputArray` for every input series, call `Execute`, and read the output lines.
class TParseScript {
public:
    TParseScript();
    ~TParseScript();

    /// Prepares a compilation. `Compile` fails unless this or `Reset` was called before. Discards the
    /// compiled formula if the text is null or differs from the compiled text, which is in lower case.
    void ResetIfChanged(const QString& text = {});
    void Reset();

    /// `parameters`: entries "name=value". `seriesInputs`: names of further input series. `aliases`: names of
    /// the K-line inputs, if not the usual ones. Pass the formula as typed, since error positions refer to
    /// this text. If it is compiled already, it isn't compiled again.
    bool Compile(const QString& text, const QStringList& parameters = {},
                 const QStringList& seriesInputs = {}, const QStringList& aliases = {});

    /// With `append`, the values are only the bars changed by a live update: the first one replaces the
    /// newest stored bar. Null values, and names that are no series of the formula, are ignored.
    void SetInputArray(const QString& name, const script::TValue& values, bool append = false);

    /// Runs the formula once. Afterwards the output lines have a value for every bar. If the inputs were only
    /// appended to since the last run, only the newest bars are computed. Returns false if nothing is
    /// compiled or after an error; lines assigned before the error keep their new values. Any thread can end
    /// the run by setting `abort`. Without `abort`, a run that takes too long ends with an error.
    bool Execute(const std::atomic<bool>* abort = nullptr);
    /// Runs the formula with made-up bars, as some errors only show while it runs.
    bool ExecuteOnSample();
    /// Whether the last run computed every bar. Otherwise only the newest values have changed.
    bool RanInFull() const;

    /// Whether the formula uses averages that depend on all earlier bars. Known after the first run.
    bool NeedsFullHistory() const { return needsFullHistory_; }

    /// The output lines in the order of the formula, followed by those of drawing routines. They are valid
    /// until the next reset or compilation.
    int GetOutputCount() const;
    IOutputLine* GetOutputLine(int index) const;
    /// Finds a line by its display name; case-sensitive.
    IOutputLine* FindOutputLine(const QString& displayName) const;

    /// The positions in the compiled formula that set the look of its lines; see `ChangeLooks`.
    const std::vector<TLookPlaces>& GetLookPlaces() const { return lookPlaces_; }

    const QString& GetErrorText() const { return errorText_; }
    /// "line:column", both from 1, in the formula as typed; empty if the error has no position there.
    const QString& GetErrorPos() const { return errorPosition_; }

private:
    /// A negative offset means that the error has no position in the formula.
    void SetError(const QString& text, qsizetype offset);

    std::unique_ptr<TFormulaRun> run_;      // null: not compiled
    std::unique_ptr<TMappedText> program_;  // the translated formula
    QString formula_;                       // as typed
    QString compiledText_;                  // trimmed and in lower case
    std::vector<TLookPlaces> lookPlaces_;
    QStringList compiledNames_;  // names of the inputs and parameters
    QString errorText_;
    QString errorPosition_;
    bool isPrepared_ = false;
    bool needsFullHistory_ = false;
};

/// Returns the input series for a K-line field in an indicator parameter: "收盘价" gives "close". Other texts
/// are returned unchanged.
QString KLineFieldToIdentifier(const QString& fieldName);

}  // namespace formula
