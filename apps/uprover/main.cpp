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
    // The user works in the terminal, and an Enter meant for an order must not end it.
    windows.TakesFocus = false;
    dialogs::TReadingTime::Usual = 1000;
    foundation::SetDialogs(&windows);

    int result = 0;
    // The terminal starts the updater each time; two of them must not write one archive.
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
