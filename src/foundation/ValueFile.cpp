#include "foundation/ValueFile.h"

#include "foundation/TextTables.h"
#include "platform/Paths.h"

#include <QRegularExpression>

#include <optional>

namespace foundation {

namespace {

const QString ValueAttribute = QStringLiteral("value");

bool IsNameStart(QChar c) {
    return (c >= QLatin1Char('A') && c <= QLatin1Char('Z')) ||
           (c >= QLatin1Char('a') && c <= QLatin1Char('z')) || c == QLatin1Char('_') ||
           (c >= QChar(0x4E00) && c <= QChar(0x9FA5));
}

bool IsNameCharacter(QChar c) {
    return IsNameStart(c) || (c >= QLatin1Char('0') && c <= QLatin1Char('9')) || c == QLatin1Char('-') ||
           c == QLatin1Char('.');
}

const QRegularExpression& EscapePattern() {
    static const QRegularExpression pattern(QStringLiteral("_x([0-9A-F]{4})_"));
    return pattern;
}

QString KeyToElementName(const QString& key) {
    QString name;
    for (qsizetype i = 0; i < key.size(); ++i) {
        const QChar c = key.at(i);
        const bool looksEscaped =
            c == QLatin1Char('_') &&
            EscapePattern()
                .match(key, i, QRegularExpression::NormalMatch, QRegularExpression::AnchorAtOffsetMatchOption)
                .hasMatch();
        if ((i == 0 ? IsNameStart(c) : IsNameCharacter(c)) && !looksEscaped) {
            name += c;
        } else {
            name +=
                QStringLiteral("_x%1_").arg(QString::number(c.unicode(), 16).toUpper(), 4, QLatin1Char('0'));
        }
    }
    return name;
}

QString ElementNameToKey(QString name) {
    qsizetype from = 0;
    for (QRegularExpressionMatch match; (match = EscapePattern().match(name, from)).hasMatch();) {
        from = match.capturedStart();
        name.replace(from, match.capturedLength(), QChar(match.captured(1).toUShort(nullptr, 16)));
        ++from;
    }
    return name;
}

std::optional<TValueFile>& Config() {
    static std::optional<TValueFile> config;
    return config;
}

}  // namespace

TValueFile::TValueFile(const QString& path, const QString& rootName) : path_(path) {
    platform::TXmlLoadResult loaded = platform::LoadXmlFile(path);
    state_ = loaded.State;
    loadError_ = loaded.Error;
    document_ = loaded.Document;
    if (document_.documentElement().isNull()) document_.appendChild(document_.createElement(rootName));
    for (QDomElement element = document_.documentElement().firstChildElement(); !element.isNull();
         element = element.nextSiblingElement()) {
        const QString key = ElementNameToKey(element.tagName());
        if (element.hasAttribute(ValueAttribute) && !entries_.contains(key))
            entries_.insert(key, {element.attribute(ValueAttribute), element});
    }
}

bool TValueFile::Save(QString* error) {
    if (state_ == platform::EXmlLoad::Damaged) {
        if (error) *error = loadError_;
        return false;
    }
    if (!changed_) return true;
    changed_ = !platform::SaveXmlFile(path_, document_, error);
    return !changed_;
}

QString TValueFile::ReadText(const QString& key, const QString& fallback) const {
    const auto entry = entries_.constFind(key);
    return entry == entries_.constEnd() ? fallback : entry->Value;
}

bool TValueFile::ReadBool(const QString& key, bool fallback) const {
    const auto entry = entries_.constFind(key);
    return entry == entries_.constEnd() ? fallback
                                        : platform::XmlBool(entry->Element, ValueAttribute, fallback);
}

int TValueFile::ReadInteger(const QString& key, int fallback) const {
    const auto entry = entries_.constFind(key);
    return entry == entries_.constEnd() ? fallback
                                        : platform::XmlInt(entry->Element, ValueAttribute, fallback);
}

void TValueFile::WriteText(const QString& key, const QString& value) {
    if (key.isEmpty()) return;  // an element without a name would make the file unreadable
    auto entry = entries_.find(key);
    if (entry == entries_.end()) {
        QDomElement element = document_.createElement(KeyToElementName(key));
        document_.documentElement().appendChild(element);
        entry = entries_.insert(key, {{}, element});
    } else if (entry->Value == value) {
        return;
    }
    entry->Value = value;
    entry->Element.setAttribute(ValueAttribute, value);
    changed_ = true;
}

void TValueFile::WriteBool(const QString& key, bool value) {
    WriteText(key, platform::XmlBoolText(value));
}

void TValueFile::WriteInteger(const QString& key, int value) {
    WriteText(key, QString::number(value));
}

TValueFile& GetConfig() {
    if (!Config()) {
        Config().emplace(platform::AppPath(QStringLiteral("config.xml")));
        if (Config()->GetLoadState() == platform::EXmlLoad::Damaged) SetConfigurationDamaged(true);
    }
    return *Config();
}

bool SaveConfig(QString* error) {
    if (IsConfigurationDamaged()) {
        if (error) *error = QStringLiteral("配置文件已损坏，本次设置不会保存。");
        return false;
    }
    return GetConfig().Save(error);
}

void ReloadConfig() {
    Config().reset();
}

}  // namespace foundation
