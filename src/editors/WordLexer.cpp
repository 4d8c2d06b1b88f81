#include "editors/WordLexer.h"

#include "controls/skin/Theme.h"

namespace editors {

namespace {

/// The position behind the next closing text, or the end of the text if there is none, as in an open comment.
qsizetype EndOf(const QString& text, QStringView closing, qsizetype from) {
    const qsizetype end = text.indexOf(closing, from);
    return end < 0 ? text.size() : end + closing.size();
}

qsizetype EndOfLine(const QString& text, qsizetype from) {
    while (from < text.size() && text[from] != u'\n' && text[from] != u'\r')
        ++from;
    return from;
}

qsizetype EndOfWord(const QString& text, qsizetype from) {
    while (from < text.size() && IsWordCharacter(text[from]))
        ++from;
    return from;
}

QSet<QString> LowerCase(const QStringList& words) {
    QSet<QString> result;
    for (const QString& word : words)
        result.insert(word.trimmed().toLower());
    return result;
}

}  // namespace

TWordLexer::TWordLexer(QObject* parent) : QsciLexerCustom(parent) {
    setDefaultColor(controls::theme::Text);
    setDefaultPaper(controls::theme::Field);
    for (const int style : {Plain, Reserved, Number, String, Comment})
        setPaper(controls::theme::Field, style);
    setColor(controls::theme::Text, Plain);
    setColor(QColor(240, 150, 120), Reserved);
    setColor(QColor(214, 150, 240), Number);
    setColor(QColor(110, 180, 255), String);
    setColor(QColor(120, 180, 120), Comment);
}

void TWordLexer::SetReservedWords(const QStringList& words) {
    reserved_ = LowerCase(words);
}

void TWordLexer::SetFunctions(const QStringList& words) {
    functions_ = LowerCase(words);
}

QString TWordLexer::description(int style) const {
    const char* names[]{"Plain", "Reserved", "Number", "String", "Comment"};
    return style >= 0 && style <= Comment ? QString::fromLatin1(names[style]) : QString();
}

bool TWordLexer::IsReserved(QStringView word) const {
    const QString key = word.toString().toLower();
    return reserved_.contains(key) || functions_.contains(key);
}

void TWordLexer::styleText(int, int) {
    // A comment may begin anywhere before the changed text. These texts are short enough to colour all of it.
    const QString text = editor()->text();
    startStyling(0);
    qsizetype plain = 0;  // where the text without a colour begins
    const auto paint = [&](qsizetype begin, qsizetype end, EStyle style) {
        const auto length = [&text](qsizetype from, qsizetype to) {
            return int(QStringView(text).sliced(from, to - from).toUtf8().size());
        };
        setStyling(length(plain, begin), Plain);
        setStyling(length(begin, end), style);
        plain = end;
        return end;
    };
    for (qsizetype at = 0; at < text.size();) {
        const QStringView rest = QStringView(text).sliced(at);
        if (rest.startsWith(u"//")) {
            at = paint(at, EndOfLine(text, at), Comment);
        } else if (rest.startsWith(u'{')) {
            at = paint(at, EndOf(text, u"}", at), Comment);
        } else if (rest.startsWith(u"(*")) {
            at = paint(at, EndOf(text, u"*)", at + 2), Comment);
        } else if (rest.startsWith(u'\'')) {
            at = paint(at, std::min(EndOf(text, u"'", at + 1), EndOfLine(text, at)), String);
        } else if (rest.front().isDigit()) {
            qsizetype end = EndOfWord(text, at);
            if (end + 1 < text.size() && text[end] == u'.' && text[end + 1].isDigit())
                end = EndOfWord(text, end + 1);
            at = paint(at, end, Number);
        } else if (IsWordCharacter(rest.front())) {
            const qsizetype end = EndOfWord(text, at);
            if (IsReserved(rest.first(end - at))) paint(at, end, Reserved);
            at = end;
        } else {
            ++at;
        }
    }
    paint(text.size(), text.size(), Plain);
}

}  // namespace editors
