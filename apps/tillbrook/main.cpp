#include "controls/skin/Theme.h"
#include "dialogs/Application.h"
#include "dialogs/WindowDialogs.h"
#include "foundation/Dialogs.h"
#include "platform/FileSwap.h"
#include "platform/InstanceLock.h"
#include "platform/Paths.h"
#include "tradeprog/board/AddBoard.h"
#include "tradeprog/later/AddPages.h"
#include "tradeprog/money/AddPages.h"
#include "tradeprog/papers/AddPages.h"
#include "tradeprog/windows/LogonForm.h"
#include "tradeprog/windows/MainForm.h"

int main(int argc, char** argv) {
    dialogs::TApplication application(argc, argv);
    QApplication::setApplicationName(QStringLiteral("Tillbrook"));
    QApplication::setApplicationVersion(QStringLiteral("1.0.0.0"));
    QApplication::setQuitOnLastWindowClosed(false);
    controls::ApplyTheme(application);
    dialogs::TWindowDialogs windows;
    foundation::SetDialogs(&windows);

    if (platform::TFileSwap::IsPending(platform::GetAppFolder())) {
        // Undone when it was cut off; while the lock is held it is under way, or the terminal has looked
        // itself.
        platform::TInstanceLock lock;
        if (lock.Take() == platform::TInstanceLock::EResult::Taken)
            platform::TFileSwap::Recover(platform::GetAppFolder());
    }
    int result = 0;
    {
        tradeprog::TTradeServer server;
        tradeprog::TLogonForm logon(server);
        if (logon.exec() == QDialog::Accepted) {
            tradeprog::TMainForm main(server, logon.GetLogon());
            tradeprog::board::AddBoard(main);
            tradeprog::later::AddPages(main);
            tradeprog::money::AddPages(main);
            tradeprog::papers::AddPages(main);
            QObject::connect(&main, &tradeprog::TMainForm::Ended, &application, &QApplication::quit);
            main.show();
            result = QApplication::exec();
        }
    }
    foundation::SetDialogs(nullptr);
    return result;
}
