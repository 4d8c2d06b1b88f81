#pragma once

#include "editors/Scintilla.h"

#include <QSet>

namespace editors {

/// Words consist of letters of any script, digits and "_".
inline bool IsWordCharacter(QChar character) {
    return character.isLetterOrNumber() || character == u'_';
}

/// Colours a text by word lists. Comments, strings and numbers are those of Pascal.
class TWordLexer : public QsciLexerCustom {
public:
    enum EStyle { Plain, Reserved, Number, String, Comment };

    explicit TWordLexer(QObject* parent);

    void SetReservedWords(const QStringList& words);
    /// Sets words that are coloured like reserved words.
    void SetFunctions(const QStringList& words);

    const char* language() const override { return "Formula"; }
    QString description(int style) const override;
    void styleText(int start, int end) override;

private:
    bool IsReserved(QStringView word) const;

    QSet<QString> reserved_;   // in lower case
    QSet<QString> functions_;  // in lower case
};

}  // namespace editors
