#include "updater/Install.h"

#include <QCryptographicHash>
#include <QDir>
#include <QFile>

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

TUnpackedUpdate::TUnpackedUpdate(const TUpdateFiles& files, const TVersionText& version)
    : files_(files), swap_(files.Folder) {
    platform::TUnpacked unpacked = platform::UnpackZip(files.Archive(), swap_.NewFolder());
    error_ = unpacked.Error;
    if (!error_.isEmpty()) return;
    // latest.txt is installed last: from then on, the new version counts as the installed one.
    const QString latest = QStringLiteral("latest.txt");
    unpacked.Files.removeAll(latest);
    unpacked_ = unpacked.Files + QStringList{latest};
    if (platform::WriteFileSafely(QDir(swap_.NewFolder()).filePath(latest), version.ToBytes(), &error_))
        swap_.CanCommit(unpacked_, &error_);
}

QString TUnpackedUpdate::Install() {
    QString error;
    if (!swap_.Commit(unpacked_, &error)) return error;
    const QString old = files_.Folder + QStringLiteral("update.old.zip");
    QFile::remove(old);
    QFile::rename(files_.Archive(), old);
    files_.DropArchive();
    return {};
}

}  // namespace updater
