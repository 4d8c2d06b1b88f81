#include "shell/Program.h"

#include <algorithm>

#include "controls/skin/Pictures.h"
#include "controls/skin/Theme.h"
#include "dialogs/Application.h"
#include "dialogs/SystemEnd.h"
#include "dialogs/WindowDialogs.h"
#include "foundation/Log.h"
#include "foundation/Times.h"
#include "platform/FileSwap.h"
#include "platform/InstanceLock.h"
#include "platform/Paths.h"
#include "platform/Processes.h"
#include "shell/Terminal.h"
#include "shell/Updater.h"

namespace shell {
namespace {
constexpr int RestartWait = 3000;  // how long a restarted program waits for the old one to end
constexpr int EndWait = 500;       // time to send the last data
const QString RestartArgument = QStringLiteral("restart");
}  // namespace

int RunProgram(int argc, char** argv, const pages::TPageRegistry& registry,
               const pages::TPartRegistry& parts) {
    dialogs::TApplication application(argc, argv);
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
    if (lock.Take(restarted ? RestartWait : 0) == platform::TInstanceLock::EResult::HeldByAnother) {
        windowDialogs.ShowMessage(QStringLiteral("程序已经在运行中，不能重复启动！"), QStringLiteral("提示"));
        platform::TInstanceLock::AskToFront();
        return EXIT_SUCCESS;
    }

    platform::TFileSwap::Recover(platform::GetAppFolder());  // undoes an update that was interrupted
    controls::ExtractBuiltInPictures();
    StartUpdater();
    bool restart = false;
    {
        TTerminal terminal(registry, parts);
        windowDialogs.TellBeside(terminal.GetMainForm());
        QObject::connect(&lock, &platform::TInstanceLock::FrontAsked, &terminal, &TTerminal::BringToFront);
        const auto end = [&](bool again) {
            restart = again;
            windowDialogs.TellInFront();
            terminal.End();
            QApplication::closeAllWindows();
            QApplication::exit();
        };
        QObject::connect(&terminal, &TTerminal::EndWanted, &terminal, end);
        dialogs::TSystemEnd systemEnd;
        QObject::connect(&systemEnd, &dialogs::TSystemEnd::EndWanted, &terminal, [&] { end(false); });
        QObject::connect(&application, &QGuiApplication::commitDataRequest, &terminal, &TTerminal::Save,
                         Qt::DirectConnection);
        terminal.Start();
        QApplication::exec();
        foundation::WaitWithMessages(EndWait);
    }
    lock.Release();
    if (restart && !platform::StartProgram(QApplication::applicationFilePath(), {RestartArgument}))
        windowDialogs.ShowMessage(QStringLiteral("程序无法重新启动，请手动启动。"), QStringLiteral("提示"));
    foundation::TellUnsaved();
    foundation::SetDialogs(nullptr);
    return EXIT_SUCCESS;
}

}  // namespace shell
