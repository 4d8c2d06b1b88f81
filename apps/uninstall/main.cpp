#include <QFile>

#include "controls/skin/Theme.h"
#include "dialogs/Application.h"
#include "dialogs/WindowDialogs.h"
#include "tools/Installation.h"

int main(int argc, char** argv) {
    dialogs::TApplication application(argc, argv);
    QApplication::setApplicationName(QStringLiteral("QZUninstall"));
    controls::ApplyTheme(application);
    dialogs::TWindowDialogs windows;

    const QString drive = tools::InstalledDrive();
    if (drive.isEmpty()) {
        windows.ShowMessage(QStringLiteral("卸载失败！尚未安装Oxbow Produce Exchange客户端！"),
                            QStringLiteral("错误："));
    } else {
        if (!windows.AskYesNo(QStringLiteral("您确定要卸载 Oxbow Produce Exchange客户端 吗？"),
                              QStringLiteral("重要提示："), QStringLiteral("是"), QStringLiteral("否")))
            return 0;
        tools::RemoveInstallation(drive, tools::ClientPrograms());
    }
    QFile::remove(QApplication::applicationFilePath());
    return 0;
}
