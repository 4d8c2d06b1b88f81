#include "shell/Updater.h"

#include <QFile>
#include <QFileInfo>

#include <filesystem>

#include "foundation/Log.h"
#include "platform/Paths.h"
#include "platform/Processes.h"

namespace shell {
namespace {

#ifdef Q_OS_WIN
const QString Suffix = QStringLiteral(".exe");
#else
const QString Suffix;
#endif

QString UpdaterPath() {
    return platform::AppPath(QStringLiteral("Uprover") + Suffix);
}

}  // namespace

bool HasUpdater() {
    return QFileInfo(UpdaterPath()).isFile();
}

void StartUpdater() {
    const QString fresh = platform::AppPath(QStringLiteral("Uprover.new") + Suffix);
    if (QFileInfo(fresh).isFile()) {
        // Archives that were packed on other systems don't tell that it is a program.
        QFile::setPermissions(
            fresh, QFile::permissions(fresh) | QFile::ExeOwner | QFile::ExeGroup | QFile::ExeOther);
        std::error_code error;
        std::filesystem::rename(QFileInfo(fresh).filesystemAbsoluteFilePath(),
                                QFileInfo(UpdaterPath()).filesystemAbsoluteFilePath(), error);
        if (error) foundation::WriteLog(QStringLiteral("更新程序无法替换，下次启动时再试。"));
    }
    if (HasUpdater() && !platform::StartProgram(UpdaterPath()))
        foundation::WriteLog(QStringLiteral("更新程序无法启动。"));
}

QString UpdateInformation() {
    const bool waits = QFileInfo::exists(platform::AppPath(QStringLiteral("update.zip")));
    return waits ? QStringLiteral("现在还不是最新版本，请尽快更新！")
                 : QStringLiteral("没有等待安装的更新。");
}

}  // namespace shell
