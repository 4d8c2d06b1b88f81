#pragma once

#include "formula/FormulaRun.h"
#include "formula/LineLook.h"

#include <QSet>

namespace formula {

/// A text made of pieces of a formula and of added words. It can tell where each piece was in the formula.
class TMappedText {
public:
    /// Appends a piece from the position `offset` of the formula.
    void AppendPiece(QStringView piece, qsizetype offset);
    /// Appends words that aren't in the formula. Errors in them are reported at `offset`, or without a
    /// position if it is negative.
    void AppendWords(QStringView words, qsizetype offset);

    const QString& Text() const { return text_; }
    /// The position in the formula of a character of this text; -1 if it has none.
    qsizetype FormulaOffset(qsizetype offset) const;

private:
    struct TPiece {
        qsizetype Begin;
        qsizetype Offset;
        bool IsPiece;
    };

    QString text_;
    std::vector<TPiece> pieces_;
};

struct TTranslationError {
    QString Message;
    qsizetype Offset;  // in the formula
};

/// Replaces comments by tabs, so that all positions stay the same.
void BlankComments(QString& formula);

/// Translates a formula into a program for the script engine. Output statements "name: expression,
/// attributes;" become assignments, and their attributes the look of the lines. All other statements are
/// copied. The names that the formula defines are added to a library of its own.
class TTranslator {
public:
    /// The names before "=" in `aliases`, and those in `seriesInputs`, are the input series.
    TTranslator(const QString& formula, const QStringList& aliases, const QStringList& seriesInputs);

    /// Parameters: entries "name=value". Throws TTranslationError.
    void Translate(const QStringList& parameters);

    const TMappedText& Program() const { return program_; }
    const std::shared_ptr<script::TLibrary>& Library() const { return library_; }
    const std::vector<TFormulaRun::TOutput>& Outputs() const { return outputs_; }
    const std::vector<TLookPlaces>& Looks() const { return looks_; }

private:
    struct TRange {
        qsizetype Begin;
        qsizetype End;
        bool IsEmpty() const { return Begin >= End; }
    };

    std::vector<TRange> CutStatements() const;
    void TranslateStatement(TRange statement);
    void TranslateDefinition(TRange name, TRange expression);
    void CheckDrawnName(TRange statement);
    void RestoreQuotes(TRange statement);
    void RememberCall(const QString& name, TRange statement);
    void DefineName(TRange name);
    [[noreturn]] void RefuseName(TRange name) const;

    struct TAttribute {
        QString Value;
        qsizetype Offset;  // position of the value
        TLookPlaces::TPlace Place;
    };

    /// Finds ", word" outside brackets in the expression, and replaces it by blanks.
    std::optional<TAttribute> TakeAttribute(TRange expression, QStringView word, bool hasValue);
    std::optional<int> TakeColor(TRange expression, TLookPlaces* look = nullptr);
    /// Adds the statement that displays a moving average as "ma" and its period.
    void AppendNameChange(TRange name, TRange expression);

    QStringView View(TRange range) const {
        return QStringView(text_).sliced(range.Begin, range.End - range.Begin);
    }
    TRange Trimmed(TRange range) const;
    /// Returns the end of the range if the character isn't found.
    qsizetype FindOutsideQuotes(TRange range, QChar character) const;

    const QString formula_;  // as typed
    QString text_;           // in lower case; comments and used attributes are replaced by blanks
    TMappedText program_;
    std::shared_ptr<script::TLibrary> library_;
    std::vector<TFormulaRun::TOutput> outputs_;
    std::vector<TLookPlaces> looks_;
    QSet<QString> defined_;
    int blockDepth_ = 0;  // number of open begin, case, repeat and try blocks
};

}  // namespace formula
