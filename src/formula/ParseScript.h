#pragma once

#include "formula/LineLook.h"
#include "formula/OutputLine.h"

#include <QStringList>

#include <atomic>
#include <memory>

namespace formula {

class TFormulaRun;
class TMappedText;

/// How drawing statements are recognised in a formula in lower case.
inline constexpr QStringView DrawLineCall = u"drawline(";
inline constexpr QStringView DrawingCalls[]{u"drawicon(", u"drawtext(", u"stickline(", u"drawkline("};

/// The formula engine: compiles an indicator formula, takes the bars of a code and hands out the lines that
/// the formula draws. One object per formula in use, on one thread at a time; several objects may run on
/// several threads at once.
///
/// ResetIfChanged and Compile whenever formula or parameters may have changed; then for each calculation
/// SetInputArray for every input series, Execute, and the output lines.
class TParseScript {
public:
    TParseScript();
    ~TParseScript();

    /// Prepares a compilation; without this call, or Reset, Compile refuses. A null text, or one that differs
    /// from the compiled text (which is in lower case), discards the compiled formula.
    void ResetIfChanged(const QString& text = {});
    void Reset();

    /// Parameters: entries "name=value". SeriesInputs: further names that the host hands in as series.
    /// Aliases: names of the K-line inputs, when they are not the usual ones. The text is taken as typed:
    /// error positions count from its first character. A text that is compiled already is not compiled again.
    bool Compile(const QString& text, const QStringList& parameters = {},
                 const QStringList& seriesInputs = {}, const QStringList& aliases = {});

    /// Append: a live update that brings only the changed bars, the first one in place of the newest stored
    /// bar. Null values, and names that are no series of the formula, change nothing.
    void SetInputArray(const QString& name, const script::TValue& values, bool append = false);

    /// Runs the formula once; afterwards the output lines have a value for every bar. When all inputs were
    /// appended to since the last run, only as much is worked out as their new bars change. False when
    /// nothing is compiled or after an error; lines that were assigned before the error keep their new
    /// values. Setting the flag from any thread ends the run at once; a run without a flag that takes very
    /// long ends with an error by itself.
    bool Execute(const std::atomic<bool>* abort = nullptr);
    /// Whether that worked out every bar: else only the newest values have changed.
    bool RanInFull() const;

    /// Whether the formula uses averages that remember all bars: known when one has run.
    bool NeedsFullHistory() const { return needsFullHistory_; }

    /// The output lines in the order of the formula, then those made by drawing routines. They live until the
    /// next reset or compilation.
    int GetOutputCount() const;
    IOutputLine* GetOutputLine(int index) const;
    /// By display name, letter case counts.
    IOutputLine* FindOutputLine(const QString& displayName) const;

    /// Where the compiled formula says how its lines look; see ChangeLooks.
    const std::vector<TLookPlaces>& GetLookPlaces() const { return lookPlaces_; }

    const QString& GetErrorText() const { return errorText_; }
    /// "line:column", both from 1, in the formula as typed; empty when the error has no place there.
    const QString& GetErrorPos() const { return errorPosition_; }

private:
    /// An offset below 0 has no place in the formula.
    void SetError(const QString& text, qsizetype offset);

    std::unique_ptr<TFormulaRun> run_;      // null: not compiled
    std::unique_ptr<TMappedText> program_;  // what the engine compiled
    QString formula_;                       // as typed
    QString compiledText_;                  // trimmed and in lower case
    std::vector<TLookPlaces> lookPlaces_;
    QStringList compiledNames_;  // what the host declared for it
    QString errorText_;
    QString errorPosition_;
    bool isPrepared_ = false;
    bool needsFullHistory_ = false;
};

/// The input series of a K-line field as indicator parameters name it: "收盘价" gives "close". Other texts
/// come back unchanged.
QString KLineFieldToIdentifier(const QString& fieldName);

}  // namespace formula
