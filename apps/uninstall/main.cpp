#include <QFile>

#include <algorithm>

#include "controls/skin/Theme.h"
#include "dialogs/Application.h"
#include "dialogs/MessageBox.h"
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
        dialogs::TfrmMessageBox question(QStringLiteral("您确定要卸载 Oxbow Produce Exchange客户端 吗？"),
                                         QStringLiteral("重要提示："));
        question.PresetNo();
        if (question.exec() != QDialog::Accepted) return 0;
        const QStringList left = tools::RemoveInstallation(drive, tools::ClientPrograms());
        if (!left.isEmpty()) {
            constexpr int Most = 10;
            windows.ShowMessage(
                QStringLiteral("有 %1 个文件或文件夹无法删除。请关闭使用它们的程序后再次卸载。\n%2%3")
                    .arg(left.size())
                    .arg(left.first(std::min<qsizetype>(left.size(), Most)).join(u'\n'),
                         left.size() > Most ? QStringLiteral("\n...") : QString()),
                QStringLiteral("卸载没有完成"));
            return 1;
        }
    }
    QFile::remove(QApplication::applicationFilePath());
    return 0;
}
