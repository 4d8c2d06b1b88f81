#include "tools/SetupPackage.h"

#include <QDir>
#include <QFile>

#include "foundation/Log.h"
#include "platform/FileSwap.h"
#include "platform/Paths.h"
#include "platform/Signature.h"
#include "platform/UserRegistry.h"
#include "platform/ZipArchive.h"
#include "tools/Installation.h"

namespace tools {
namespace {

const QString ProgramName = QStringLiteral("QZ3Setup.exe");
const QString SignatureName = QStringLiteral("QZ3Setup.exe.p7s");

}  // namespace

void TSetupPackage::Clear() const {
    QFile::remove(Archive());
    QFile::remove(Program());
}

bool TSetupPackage::Unpack() const {
    platform::TFileSwap swap(Folder);
    const platform::TUnpacked unpacked = platform::UnpackZip(Archive(), swap.NewFolder());
    QString error = unpacked.Error;
    const QDir fresh(swap.NewFolder());
    const QByteArray signature = platform::ReadWholeFile(fresh.filePath(SignatureName));
    // Only the signed program leaves the staging folder: another file beside it, such as a library, could
    // change what it does.
    const bool good = error.isEmpty() &&
                      platform::IsSignedBy(fresh.filePath(ProgramName), signature, Publisher) &&
                      QFile::setPermissions(fresh.filePath(ProgramName),
                                            QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner) &&
                      swap.Commit({ProgramName}, &error);
    if (!good)
        foundation::WriteLog(error.isEmpty() ? QStringLiteral("安装程序没有发布者的有效签名，未运行。")
                                             : error);
    return good;
}

QString SetupFolder() {
    const QString drive = platform::DriveFolder(InstalledDrive());
    return drive.isEmpty() ? platform::GetAppFolder() : drive + u'/';
}

}  // namespace tools
