#include "platform/Paths.h"

#include <QCoreApplication>
#include <QDir>
#include <QDirIterator>
#include <QFileInfo>
#include <QSaveFile>

#ifdef Q_OS_UNIX
#include <unistd.h>

#include <cerrno>
#endif

namespace platform {

namespace {

QString& AppFolder() {
    static QString folder;
    return folder;
}

/// Finds an entry of the folder without regard to letter case, and returns its exact name; empty if there is
/// none. If several match, the first in alphabetical order counts.
QString FindEntry(const QString& folder, const QString& name) {
    const QDir dir(folder.isEmpty() ? QStringLiteral(".") : folder);
    const QStringList entries = dir.entryList(QDir::AllEntries | QDir::Hidden | QDir::System, QDir::Name);
    for (const QString& entry : entries) {
        if (entry.compare(name, Qt::CaseInsensitive) == 0) return entry;
    }
    return {};
}

}  // namespace

QString ResolvePath(const QString& path) {
    QString wanted = path;
    wanted.replace(QLatin1Char('\\'), QLatin1Char('/'));
    if (wanted.isEmpty() || QFileInfo::exists(wanted)) return wanted;

    const QStringList parts = wanted.split(QLatin1Char('/'));
    QString found;
    for (qsizetype i = 0; i < parts.size(); ++i) {
        QString part = parts.at(i);
        if (!part.isEmpty() && !QFileInfo::exists(found + part)) {
            const QString entry = FindEntry(found, part);
            if (entry.isEmpty()) return found + parts.mid(i).join(QLatin1Char('/'));
            part = entry;
        }
        found += part;
        if (i + 1 < parts.size()) found += QLatin1Char('/');
    }
    return found;
}

QString GetAppFolder() {
    if (AppFolder().isEmpty()) SetAppFolder(QCoreApplication::applicationDirPath());
    return AppFolder();
}

void SetAppFolder(const QString& folder) {
    QString path = ResolvePath(folder);
    if (!path.isEmpty() && !path.endsWith(QLatin1Char('/'))) path += QLatin1Char('/');
    AppFolder() = path;
}

QString GetSystemFolder() {
    return AppPath(QStringLiteral("System/"));
}

QString GetUserFolder() {
    return AppPath(QStringLiteral("User/"));
}

QString GetPrivateFolder() {
    return AppPath(QStringLiteral("Private/"));
}

QString AppPath(const QString& relativePath) {
    return ResolvePath(GetAppFolder() + relativePath);
}

void ClearFolder(const QString& path) {
    const QString folder = ResolvePath(path);
    if (folder.isEmpty()) return;  // else QDirIterator would search the current folder
    QStringList files;
    QDirIterator iterator(folder, QDir::Files | QDir::Hidden | QDir::System, QDirIterator::Subdirectories);
    while (iterator.hasNext())
        files += iterator.next();
    for (const QString& file : files)
        QFile::remove(file);
}

namespace {

/// Waits until the file is on the disk. Returns the error, or an empty text: a full disk may show only then.
QString WriteToDisk(const QSaveFile& file) {
#ifdef Q_OS_UNIX
    if (fsync(file.handle()) != 0 && errno != EINVAL) return qt_error_string(errno);
#endif
    return {};
}

}  // namespace

bool WriteFileSafely(const QString& path, const QByteArray& bytes, QString* error) {
    const QString target = ResolvePath(path);
    const QFileInfo old(target);
    if (old.isFile() && old.size() == bytes.size() && ReadWholeFile(target) == bytes) return true;
    QDir().mkpath(old.path());
    QSaveFile file(target);
    // `flush` is checked here, as `commit` doesn't notice if buffered bytes can't be written, and would
    // replace the old file by an empty one.
    const bool taken = file.open(QIODevice::WriteOnly) && file.write(bytes) == bytes.size() && file.flush();
    QString failure = taken ? WriteToDisk(file) : file.errorString();
    if (failure.isEmpty() && !file.commit()) failure = file.errorString();
    if (failure.isEmpty()) return true;
    if (error) *error = QStringLiteral("无法写入文件 %1：%2").arg(target, failure);
    return false;
}

QByteArray ReadWholeFile(const QString& path, bool* ok) {
    QFile file(ResolvePath(path));
    const bool opened = file.open(QIODevice::ReadOnly);
    QByteArray bytes;
    if (opened) bytes = file.readAll();
    if (ok) *ok = opened && file.error() == QFile::NoError;
    return bytes;
}

}  // namespace platform
