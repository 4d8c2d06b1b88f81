#include "foundation/TextTables.h"

#include "foundation/Log.h"
#include "foundation/ValueFile.h"
#include "platform/Paths.h"

#include <QHash>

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

/// Filled once at start and only read afterwards, so that any thread may ask.
QHash<QByteArray, TKconstText>& Kconst() {
    static QHash<QByteArray, TKconstText> texts;
    return texts;
}

/// Lists that are indexed by a value: they always have all their items, whatever the file holds.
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

}  // namespace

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
