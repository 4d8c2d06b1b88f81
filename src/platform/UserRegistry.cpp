#include "platform/UserRegistry.h"

#include <QStandardPaths>

#include "platform/IniFile.h"

namespace platform {
namespace {

TIniFile OpenRegistry() {
    return TIniFile(QStandardPaths::writableLocation(QStandardPaths::GenericConfigLocation) +
                    QStringLiteral("/Oxbow/registry.ini"));
}

}  // namespace

QString ReadRegistry(const QString& key, const QString& name, const QString& fallback) {
    return OpenRegistry().ReadString(key, name, fallback);
}

bool WriteRegistry(const QString& key, const QString& name, const QString& value) {
    TIniFile registry = OpenRegistry();
    registry.WriteString(key, name, value);
    return registry.Save();
}

void DeleteRegistryKey(const QString& key) {
    TIniFile registry = OpenRegistry();
    if (!registry.SectionExists(key)) return;
    registry.EraseSection(key);
    registry.Save();
}

QString DriveFolder(const QString& letter) {
    const QChar drive = letter.size() == 1 ? letter[0].toUpper() : QChar();
    if (drive < u'A' || drive > u'Z') return {};
    return QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation) +
           QStringLiteral("/Oxbow/drives/") + drive;
}

QString DesktopFolder() {
    return QStandardPaths::writableLocation(QStandardPaths::DesktopLocation);
}

QString ProgramsFolder() {
    return QStandardPaths::writableLocation(QStandardPaths::ApplicationsLocation);
}

QString ShortcutName(const QString& name) {
    const QString ending = QStringLiteral(".lnk");
    return name.endsWith(ending, Qt::CaseInsensitive)
               ? name.chopped(ending.size()) + QStringLiteral(".desktop")
               : name;
}

}  // namespace platform
