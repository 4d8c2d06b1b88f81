#include "tradescripts/ScriptList.h"

#include "platform/Gbk.h"
#include "platform/IniFile.h"
#include "platform/Paths.h"

namespace tradescripts {

TScriptList::TScriptList() : path_(platform::AppPath(QStringLiteral("ScriptConfig.ini"))) {}

TScriptList::TEntries TScriptList::Read() const {
    // Splits the sections itself, as a file that was edited by hand may have the same section twice.
    QStringList sections = (QStringLiteral("\r\n") + platform::FromGbk(platform::TIniFile(path_).ToBytes()))
                               .split(QStringLiteral("\r\n["));
    sections.removeFirst();
    TEntries entries;
    for (const QString& text : sections) {
        const auto file = platform::TIniFile::FromBytes(platform::ToGbk(u'[' + text));
        const QString section = file.ReadSections().value(0);
        const QString name = file.ReadString(section, QStringLiteral("name"));
        if (name.isEmpty()) continue;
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
