#include "platform/IniFile.h"

#include "platform/Gbk.h"
#include "platform/Paths.h"

#include <QFile>

#include <algorithm>

namespace platform {

namespace {

bool SameName(const QString& a, const QString& b) {
    return a.compare(b, Qt::CaseInsensitive) == 0;
}

/// Replaces line breaks in a name or value by blanks: the rest of it would be read as another key.
QString OneLine(const QString& text) {
    QString line = text;
    line.replace(QLatin1Char('\r'), QLatin1Char(' ')).replace(QLatin1Char('\n'), QLatin1Char(' '));
    return line.trimmed();
}

}  // namespace

TIniFile::TIniFile(const QString& path) : path_(path) {
    bool ok = false;
    const QByteArray bytes = ReadWholeFile(path, &ok);
    unreadable_ = !ok && QFile::exists(ResolvePath(path));
    Parse(bytes);
}

TIniFile TIniFile::FromBytes(const QByteArray& bytes) {
    TIniFile file;
    file.Parse(bytes);
    return file;
}

void TIniFile::Parse(const QByteArray& bytes) {
    const QByteArray utf8Mark = QByteArrayLiteral("\xEF\xBB\xBF");
    QString text =
        bytes.startsWith(utf8Mark) ? QString::fromUtf8(bytes.mid(utf8Mark.size())) : FromGbk(bytes);
    text.replace(QLatin1String("\r\n"), QLatin1String("\n")).replace(QLatin1Char('\r'), QLatin1Char('\n'));
    if (text.endsWith(QLatin1Char('\n'))) text.chop(1);
    if (text.isEmpty()) return;

    const QStringList lines = text.split(QLatin1Char('\n'));
    for (const QString& raw : lines) {
        const QString line = raw.trimmed();
        if (line.startsWith(QLatin1Char('['))) {
            const qsizetype end = line.indexOf(QLatin1Char(']'));
            sections_.push_back({line.mid(1, end < 0 ? -1 : end - 1).trimmed(), {}});
            continue;
        }
        if (sections_.empty()) sections_.push_back({});
        const qsizetype equals = line.startsWith(QLatin1Char(';')) ? -1 : line.indexOf(QLatin1Char('='));
        if (equals > 0) {
            sections_.back().Lines.push_back({line.left(equals).trimmed(), line.mid(equals + 1).trimmed()});
        } else {
            sections_.back().Lines.push_back({{}, raw});
        }
    }
}

QByteArray TIniFile::ToBytes() const {
    QString text;
    for (const TSection& section : sections_) {
        // Lines before the first section are held in one without a name, which gets no header.
        if (&section != &sections_.front() || !section.Name.isEmpty())
            text += QLatin1Char('[') + section.Name + QLatin1String("]\r\n");
        for (const TLine& line : section.Lines) {
            if (!line.Key.isEmpty()) text += line.Key + QLatin1Char('=');
            text += line.Value + QLatin1String("\r\n");
        }
    }
    return ToGbk(text);
}

bool TIniFile::Save(QString* error) const {
    if (!unreadable_) return SaveAs(path_, error);
    // The file may have other contents, which would be lost.
    if (error) *error = QStringLiteral("文件 %1 无法读取，因此不会被覆盖。").arg(path_);
    return false;
}

bool TIniFile::SaveAs(const QString& path, QString* error) const {
    return WriteFileSafely(path, ToBytes(), error);
}

QString TIniFile::ReadString(const QString& section, const QString& key, const QString& fallback) const {
    const TLine* line = FindLine(section, key);
    return line ? line->Value : fallback;
}

int TIniFile::ReadInteger(const QString& section, const QString& key, int fallback) const {
    bool ok = false;
    const int value = ReadString(section, key).toInt(&ok);
    return ok ? value : fallback;
}

bool TIniFile::ReadBool(const QString& section, const QString& key, bool fallback) const {
    const QString value = ReadString(section, key).toUpper();
    if (value.isEmpty()) return fallback;
    return value == QLatin1String("1") || value == QLatin1String("TRUE") || value == QLatin1String("YES");
}

void TIniFile::WriteString(const QString& section, const QString& key, const QString& value) {
    if (const TLine* line = FindLine(section, key)) {
        const_cast<TLine*>(line)->Value = OneLine(value);
        return;
    }
    const QString name = OneLine(section);
    auto* target = const_cast<TSection*>(FindSection(name));
    if (!target) target = &sections_.emplace_back(TSection{name, {}});
    // A new key goes behind the last one, before the blank lines at the end of the section.
    auto& lines = target->Lines;
    auto end = lines.end();
    while (end != lines.begin() && (end - 1)->Key.isEmpty() && (end - 1)->Value.trimmed().isEmpty())
        --end;
    lines.insert(end, {OneLine(key), OneLine(value)});
}

void TIniFile::WriteInteger(const QString& section, const QString& key, int value) {
    WriteString(section, key, QString::number(value));
}

bool TIniFile::SectionExists(const QString& section) const {
    return FindSection(section) != nullptr;
}

bool TIniFile::ValueExists(const QString& section, const QString& key) const {
    return FindLine(section, key) != nullptr;
}

QStringList TIniFile::ReadSections() const {
    QStringList names;
    for (const TSection& section : sections_) {
        if (!section.Name.isEmpty()) names += section.Name;
    }
    return names;
}

QStringList TIniFile::ReadSection(const QString& section) const {
    QStringList keys;
    if (const TSection* found = FindSection(section)) {
        for (const TLine& line : found->Lines) {
            if (!line.Key.isEmpty()) keys += line.Key;
        }
    }
    return keys;
}

void TIniFile::EraseSection(const QString& section) {
    std::erase_if(sections_, [&](const TSection& candidate) { return SameName(candidate.Name, section); });
}

const TIniFile::TSection* TIniFile::FindSection(const QString& name) const {
    const auto found = std::find_if(sections_.begin(), sections_.end(),
                                    [&](const TSection& section) { return SameName(section.Name, name); });
    return found == sections_.end() ? nullptr : &*found;
}

const TIniFile::TLine* TIniFile::FindLine(const QString& section, const QString& key) const {
    const TSection* found = FindSection(section);
    if (!found || key.isEmpty()) return nullptr;
    const auto line = std::find_if(found->Lines.begin(), found->Lines.end(),
                                   [&](const TLine& candidate) { return SameName(candidate.Key, key); });
    return line == found->Lines.end() ? nullptr : &*line;
}

}  // namespace platform
