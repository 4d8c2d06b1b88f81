#include "shell/Program.h"

#include <algorithm>
#include <cstdlib>

#include "controls/skin/Pictures.h"
#include "controls/skin/Theme.h"
#include "dialogs/WindowDialogs.h"
#include "foundation/Log.h"
#include "foundation/Times.h"
#include "platform/InstanceLock.h"
#include "platform/Processes.h"
#include "shell/Terminal.h"
#include "shell/Updater.h"

namespace shell {
namespace {
constexpr int RestartWait = 3000;  // until the program before has gone
constexpr int EndWait = 500;       // for the last bytes on the connections
const QString RestartArgument = QStringLiteral("restart");
}  // namespace

void TUnhandledErrors::Report(const QString& message) {
    foundation::WriteLog(message);
    if (std::exchange(happened_, true)) return;
    try {
        foundation::GetDialogs().ShowMessage(
            QStringLiteral("程序异常,程序将立即退出.建议您关闭一些暂时不用的程序后重新开启本程序.[%1]")
                .arg(message));
    } catch (...) {
        foundation::WriteLog(QStringLiteral("程序异常,内存不足,程序将立即退出."));
        std::_Exit(EXIT_FAILURE);
    }
}

int RunProgram(int argc, char** argv, const pages::TPageRegistry& registry) {
    TApplication application(argc, argv);
    QApplication::setApplicationName(QStringLiteral("Quillon"));
    QApplication::setApplicationVersion(QStringLiteral(PROJECT_VERSION));
    QApplication::setQuitOnLastWindowClosed(false);
    controls::ApplyTheme(application);
    dialogs::TWindowDialogs windowDialogs;
    foundation::SetDialogs(&windowDialogs);

    const QStringList arguments = QApplication::arguments().mid(1);
    const bool restarted = std::any_of(arguments.begin(), arguments.end(), [](const QString& argument) {
        return argument.contains(RestartArgument);
    });
    platform::TInstanceLock lock;
    if (!lock.Take(restarted ? RestartWait : 0) && !restarted) {
        windowDialogs.ShowMessage(QStringLiteral("程序已经在运行中，不能重复启动！"), QStringLiteral("提示"));
        platform::TInstanceLock::AskToFront();
        return EXIT_SUCCESS;
    }

    controls::ExtractBuiltInPictures();
    StartUpdater();
    bool restart = false;
    {
        TTerminal terminal(registry);
        QObject::connect(&lock, &platform::TInstanceLock::FrontAsked, &terminal, &TTerminal::BringToFront);
        QObject::connect(&terminal, &TTerminal::EndWanted, &terminal, [&](bool again) {
            restart = again;
            terminal.End(!application.Errors.HappenedOnce());
            QApplication::quit();
        });
        terminal.Start();
        QApplication::exec();
        foundation::WaitWithMessages(EndWait);
    }
    lock.Release();
    if (restart && !platform::StartProgram(QApplication::applicationFilePath(), {RestartArgument}))
        windowDialogs.ShowMessage(QStringLiteral("程序无法重新启动，请手动启动。"), QStringLiteral("提示"));
    foundation::SetDialogs(nullptr);
    return EXIT_SUCCESS;
}

}  // namespace shell
