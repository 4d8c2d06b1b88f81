#pragma once

#include "formula/FormulaRun.h"
#include "formula/LineLook.h"

#include <QSet>

namespace formula {

/// Text put together from pieces of a formula and words of our own, which still knows where each piece stood.
class TMappedText {
public:
    /// A piece that stands at `offset` of the formula.
    void AppendPiece(QStringView piece, qsizetype offset);
    /// Own words; an error in them belongs to `offset`, or to no place of the formula when it is negative.
    void AppendWords(QStringView words, qsizetype offset);

    const QString& Text() const { return text_; }
    /// Place in the formula of a character of the text; -1 when it has none.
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

/// Comments become tabs, so that every other character keeps its place.
void BlankComments(QString& formula);

/// Turns a formula into a program of the script engine. Output statements "name: expression, attributes;"
/// become assignments, their attributes descriptions of the lines; everything else goes to the engine as it
/// stands. All names that the formula defines are registered in a library of its own.
class TTranslator {
public:
    /// The names before "=" in `aliases`, and `seriesInputs`, are the series that the host hands in.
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
    void RememberCall(const QString& name, TRange statement);
    void DefineName(TRange name);
    [[noreturn]] void RefuseName(TRange name) const;

    struct TAttribute {
        QString Value;
        qsizetype Offset;  // of the value
        TLookPlaces::TPlace Place;
    };

    /// Looks outside brackets for ", word" in the expression and blanks it out.
    std::optional<TAttribute> TakeAttribute(TRange expression, QStringView word, bool hasValue);
    std::optional<int> TakeColor(TRange expression, TLookPlaces* look = nullptr);
    /// The statement that shows a moving average under "ma" and its period.
    void AppendNameChange(TRange name, TRange expression);

    QStringView View(TRange range) const {
        return QStringView(text_).sliced(range.Begin, range.End - range.Begin);
    }
    TRange Trimmed(TRange range) const;
    /// The end of the range when there is none.
    qsizetype FindOutsideQuotes(TRange range, QChar character) const;

    QString text_;  // the formula in lower case, comments and used attributes blanked, same length
    TMappedText program_;
    std::shared_ptr<script::TLibrary> library_;
    std::vector<TFormulaRun::TOutput> outputs_;
    std::vector<TLookPlaces> looks_;
    QSet<QString> defined_;
    int blockDepth_ = 0;  // begin, case, repeat and try that are open
};

}  // namespace formula
