#include "foundation/TextTables.h"

#include "foundation/Log.h"
#include "foundation/ValueFile.h"
#include "platform/Paths.h"

#include <QRegularExpression>

#include <atomic>
#include <optional>

namespace foundation {

namespace {

std::atomic<bool> configurationDamaged = false;

std::optional<TValueFile>& Language() {
    static std::optional<TValueFile> table;
    return table;
}

struct TKconstText {
    QString Text;
    QStringList List;
};

/// Filled once at the start and only read later, so any thread may use it.
QHash<QByteArray, TKconstText>& Kconst() {
    static QHash<QByteArray, TKconstText> texts;
    return texts;
}

/// The length of lists that are indexed by a value: they are filled up with empty items if the file has
/// fewer. 0 for other texts.
qsizetype FixedListSize(const QString& name) {
    if (name == QLatin1String("str50")) return 20;
    if (name == QLatin1String("str162")) return 7;
    if (name == QLatin1String("StrConst937")) return 13;
    return 0;
}

void AddKconstText(const QString& name, const QString& text) {
    QStringList list = text.isEmpty() ? QStringList() : text.split(QLatin1Char(','));
    while (list.size() < FixedListSize(name))
        list += QString();
    Kconst().insert(name.toLatin1(), {text, list});
}

const TKconstText& FindKconst(const char* name) {
    static const TKconstText missing;
    const auto found = Kconst().constFind(QByteArray::fromRawData(name, qsizetype(qstrlen(name))));
    return found == Kconst().constEnd() ? missing : *found;
}

const QRegularExpression& Placeholder() {
    static const QRegularExpression pattern(QStringLiteral("%[sd]"));
    return pattern;
}

QStringList Placeholders(const QString& text) {
    QStringList found;
    auto match = Placeholder().globalMatch(text);
    while (match.hasNext())
        found += match.next().captured();
    return found;
}

/// Writes one text in a line, so that the file is easy to edit.
QByteArray NewTextFile(const QList<std::pair<QString, QString>>& texts, const TTextFileForm& form) {
    QString lines;
    for (const auto& [key, builtIn] : texts) {
        QString value = builtIn.toHtmlEscaped();
        value.replace(QLatin1Char('\r'), QLatin1String("&#13;"))
            .replace(QLatin1Char('\n'), QLatin1String("&#10;"));
        lines += QStringLiteral("\n  ") + key + QLatin1String("=\"") + value + QLatin1Char('"');
    }
    QString text = QStringLiteral("<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n<") + form.Root;
    if (form.Element.isEmpty())
        text += lines + QLatin1String("/>\n");
    else
        text += QLatin1String(">\n <") + form.Element + lines + QLatin1String("/>\n</") + form.Root +
                QLatin1String(">\n");
    return text.toUtf8();
}

}  // namespace

QHash<QString, QString> LoadTextFile(const QString& path,
                                     const QList<std::pair<QString, QString>>& keysAndBuiltIns,
                                     const TTextFileForm& form) {
    platform::TXmlLoadResult file = platform::LoadXmlFile(path);
    QString error = file.Error;
    const QDomElement root = file.Document.documentElement();
    QDomElement element = form.Element.isEmpty() ? root : root.firstChildElement();
    if (element.isNull() && error.isEmpty())
        platform::WriteFileSafely(path, NewTextFile(keysAndBuiltIns, form), &error);

    QHash<QString, QString> texts;
    bool added = false;
    for (const auto& [key, builtIn] : keysAndBuiltIns) {
        QString text = element.attribute(key, builtIn);
        if (Placeholders(text) != Placeholders(builtIn)) {
            WriteLog(QStringLiteral("文件 %1 中的 %2 不能使用，改用内置文字。").arg(path, key));
            text = builtIn;
        }
        texts.insert(key, text);
        if (element.isNull() || element.hasAttribute(key)) continue;
        element.setAttribute(key, builtIn);
        added = true;
    }
    if (added) platform::SaveXmlFile(path, file.Document, &error);
    if (!error.isEmpty()) WriteLog(error);
    return texts;
}

QString FormatText(const QString& format, const QStringList& arguments) {
    QString text;
    qsizetype at = 0;
    auto match = Placeholder().globalMatch(format);
    for (const QString& argument : arguments) {
        if (!match.hasNext()) break;
        const QRegularExpressionMatch place = match.next();
        text += QStringView(format).mid(at, place.capturedStart() - at);
        text += argument;
        at = place.capturedEnd();
    }
    return text + format.mid(at);
}

QString GetLanguageText(const QString& key, const QString& builtIn) {
    if (!Language()) LoadLanguageTable();
    if (!Language()->Contains(key)) Language()->WriteText(key, builtIn);
    return Language()->ReadText(key, builtIn);
}

bool LoadLanguageTable(QString* error) {
    Language().emplace(platform::AppPath(QStringLiteral("Language.XML")));
    if (Language()->GetLoadState() != platform::EXmlLoad::Damaged) return true;
    if (error) *error = Language()->GetLoadError();
    SetConfigurationDamaged(true);
    return false;
}

bool SaveLanguageTable(QString* error) {
    return !Language() || Language()->Save(error);
}

QString K(const char* name) {
    return FindKconst(name).Text;
}

const QStringList& KList(const char* name) {
    return FindKconst(name).List;
}

void LoadKconstTexts() {
    Kconst().clear();
    for (const char* name : {"str50", "str162", "StrConst937"})
        AddKconstText(QString::fromLatin1(name), {});

    const platform::TXmlLoadResult file =
        platform::LoadXmlFile(platform::AppPath(QStringLiteral("User/Kconst.xml")));
    if (file.State == platform::EXmlLoad::Damaged) WriteLog(file.Error);
    for (const QString& group : {QStringLiteral("const"), QStringLiteral("message")}) {
        const QDomElement parent = file.Document.documentElement().firstChildElement(group);
        for (QDomElement element = parent.firstChildElement(); !element.isNull();
             element = element.nextSiblingElement())
            AddKconstText(element.tagName(), element.text());
    }
}

bool IsConfigurationDamaged() {
    return configurationDamaged;
}

void SetConfigurationDamaged(bool damaged) {
    configurationDamaged = damaged;
}

}  // namespace foundation
