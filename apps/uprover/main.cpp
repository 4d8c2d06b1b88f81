#include "controls/skin/Theme.h"
#include "dialogs/Application.h"
#include "dialogs/ReadingTime.h"
#include "dialogs/WindowDialogs.h"
#include "platform/InstanceLock.h"
#include "platform/Paths.h"
#include "updater/UpdateMain.h"

int main(int argc, char** argv) {
    dialogs::TApplication application(argc, argv);
    QApplication::setApplicationName(QStringLiteral("Uprover"));
    QApplication::setApplicationDisplayName(QStringLiteral("Zorvan客户端更新程序"));
    QApplication::setQuitOnLastWindowClosed(false);
    controls::ApplyTheme(application);
    dialogs::TWindowDialogs windows;
    // The user is working in the terminal. An Enter that was meant for an order must not close the terminal.
    windows.TakesFocus = false;
    dialogs::TReadingTime::Usual = 1000;
    foundation::SetDialogs(&windows);

    int result = 0;
    // Each start of the terminal also starts the updater. Two of them must not write the same archive.
    platform::TInstanceLock lock(platform::TInstanceLock::NameOf(QApplication::applicationFilePath()));
    if (lock.Take() != platform::TInstanceLock::EResult::HeldByAnother) {
        updater::TfrmUpdateMain window({platform::GetAppFolder()});
        dialogs::TFormVSkin::SetMainForm(&window);
        QObject::connect(&window, &updater::TfrmUpdateMain::Ended, &application, &QApplication::quit);
        result = QApplication::exec();
    }
    foundation::SetDialogs(nullptr);
    return result;
}
