#include "tradescripts/ScriptList.h"

#include <QDir>
#include <QFileInfo>

#include "platform/Gbk.h"
#include "platform/IniFile.h"
#include "platform/Paths.h"
#include "tradescripts/ScriptFile.h"

namespace tradescripts {

namespace {

/// The name of the script in the file's only section.
QString ReadName(const platform::TIniFile& file) {
    return file.ReadString(file.ReadSections().value(0), QStringLiteral("name"));
}

/// The file's name, if the script was in the folder "script" of a program folder that has been moved; else
/// empty.
QString FindMoved(const QString& path) {
    const QFileInfo file(path);
    const bool wasOwn = file.dir().dirName().compare(QStringLiteral("script"), Qt::CaseInsensitive) == 0;
    return wasOwn && !file.exists() && QFileInfo::exists(ScriptPath(file.fileName())) ? file.fileName()
                                                                                      : QString();
}

}  // namespace

TScriptList::TScriptList() : path_(platform::AppPath(QStringLiteral("ScriptConfig.ini"))) {}

TScriptList::TEntries TScriptList::Read() const {
    // Splits the sections itself, as a file that was edited by hand may have the same section twice.
    QStringList sections = (QStringLiteral("\r\n") + platform::FromGbk(platform::TIniFile(path_).ToBytes()))
                               .split(QStringLiteral("\r\n["));
    sections.removeFirst();
    std::vector<platform::TIniFile> files;
    QStringList paths;
    for (const QString& text : sections) {
        files.push_back(platform::TIniFile::FromBytes(platform::ToGbk(u'[' + text)));
        paths += ScriptPath(ReadName(files.back()));
    }
    TEntries entries;
    for (const platform::TIniFile& file : files) {
        const QString section = file.ReadSections().value(0);
        QString name = ReadName(file);
        if (name.isEmpty()) continue;
        // The same script mustn't run twice.
        const QString moved = FindMoved(ScriptPath(name));
        if (!moved.isEmpty() && !paths.contains(ScriptPath(moved), Qt::CaseInsensitive)) {
            name = moved;
            paths += ScriptPath(moved);
        }
        auto entry = std::make_shared<TScriptEntry>(name);
        entry->YesNo = file.ReadBool(section, QStringLiteral("YesNo"), true);
        entry->Max = file.ReadInteger(section, QStringLiteral("max"));
        entry->Done = file.ReadInteger(section, QStringLiteral("done"));
        entry->Time = file.ReadInteger(section, QStringLiteral("time"));
        entries.push_back(std::move(entry));
    }
    return entries;
}

void TScriptList::Set(TEntries entries) {
    const std::lock_guard lock(lock_);
    entries_ = std::move(entries);
}

bool TScriptList::Save(QString* error) {
    const std::lock_guard writing(writing_);
    platform::TIniFile file(path_);
    for (const QString& section : file.ReadSections())
        file.EraseSection(section);
    TEntries entries;
    {
        const std::lock_guard lock(lock_);
        entries = entries_;
    }
    for (size_t i = 0; i < entries.size(); ++i) {
        const TScriptEntry& entry = *entries[i];
        const QString section = QString::number(i);
        file.WriteString(section, QStringLiteral("name"), entry.Name);
        file.WriteInteger(section, QStringLiteral("YesNo"), entry.YesNo ? 1 : 0);
        file.WriteInteger(section, QStringLiteral("max"), entry.Max);
        file.WriteInteger(section, QStringLiteral("done"), entry.Done);
        file.WriteInteger(section, QStringLiteral("time"), entry.Time);
    }
    return file.Save(error);
}

}  // namespace tradescripts
