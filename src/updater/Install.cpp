#include "updater/Install.h"

#include <QCryptographicHash>
#include <QDir>
#include <QFile>

#include "platform/FileSwap.h"
#include "platform/Paths.h"
#include "platform/Signature.h"
#include "platform/ZipArchive.h"

namespace updater {
namespace {

QString Md5File(const QString& path) {
    QCryptographicHash hash(QCryptographicHash::Md5);
    QFile file(platform::ResolvePath(path));
    if (file.open(QIODevice::ReadOnly)) hash.addData(&file);
    return QString::fromLatin1(hash.result().toHex());
}

}  // namespace

void TUpdateFiles::DropArchive() const {
    QFile::remove(Archive());
    QFile::remove(Archive() + QStringLiteral(".name"));
}

TVersionText LoadInstalledVersion(const TUpdateFiles& files) {
    return TVersionText(platform::ReadWholeFile(files.Latest()));
}

bool IsArchiveGood(const TUpdateFiles& files, const TVersionText& version, const TUpdaterConfig& config) {
    if (Md5File(files.Archive()) != version.Md5()) return false;
    return config.Publisher.isEmpty() ||
           platform::IsSignedBy(files.Archive(), version.Signature(), files.Folder + config.Publisher);
}

bool InstallArchive(const TUpdateFiles& files, const TVersionText& version, QString* error) {
    platform::TFileSwap swap(files.Folder);
    platform::TUnpacked unpacked = platform::UnpackZip(files.Archive(), swap.NewFolder());
    *error = unpacked.Error;
    if (!error->isEmpty()) return false;
    // With the last file the new version is the installed one.
    const QString latest = QStringLiteral("latest.txt");
    unpacked.Files.removeAll(latest);
    if (!platform::WriteFileSafely(QDir(swap.NewFolder()).filePath(latest), version.ToBytes(), error))
        return false;
    if (!swap.Commit(unpacked.Files + QStringList{latest}, error)) return false;

    const QString old = files.Folder + QStringLiteral("update.old.zip");
    QFile::remove(old);
    QFile::rename(files.Archive(), old);
    files.DropArchive();
    return true;
}

}  // namespace updater
