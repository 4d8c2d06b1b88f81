#include "controls/skin/Theme.h"
#include "dialogs/Application.h"
#include "dialogs/SystemEnd.h"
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
#include "tradeprog/windows/TrayIcon.h"

int main(int argc, char** argv) {
    dialogs::TApplication application(argc, argv);
    QApplication::setApplicationName(QStringLiteral("Tillbrook"));
    QApplication::setApplicationVersion(QStringLiteral("1.0.0.0"));
    QApplication::setQuitOnLastWindowClosed(false);
    QApplication::setWindowIcon(tradeprog::ProgramIcon());
    controls::ApplyTheme(application);
    dialogs::TWindowDialogs windows;
    foundation::SetDialogs(&windows);

    if (platform::TFileSwap::IsPending(platform::GetAppFolder())) {
        // Undoes an update that was interrupted. If the lock is held, the update is still running, or the
        // terminal has checked this already.
        platform::TInstanceLock lock;
        if (lock.Take() == platform::TInstanceLock::EResult::Taken)
            platform::TFileSwap::Recover(platform::GetAppFolder());
    }
    int result = 0;
    {
        tradeprog::TTradeServer server;
        std::unique_ptr<tradeprog::TMainForm> main;
        tradeprog::TLogonForm logon(server);
        QObject::connect(&logon, &QDialog::finished, &application, [&](int outcome) {
            if (outcome != QDialog::Accepted) return QApplication::exit();
            main = std::make_unique<tradeprog::TMainForm>(server, logon.GetLogon());
            tradeprog::board::AddBoard(*main);
            tradeprog::later::AddPages(*main);
            tradeprog::money::AddPages(*main);
            tradeprog::papers::AddPages(*main);
            // Notes and questions may lie over the windows of other accounts' programs, so they name the
            // account.
            windows.TellBeside(*main, QStringLiteral("提示  ") + logon.GetLogon().User);
            QObject::connect(main.get(), &tradeprog::TMainForm::Ended, &application,
                             [] { QApplication::exit(); });
            QObject::connect(&application, &QGuiApplication::commitDataRequest, main.get(),
                             &tradeprog::TMainForm::Store, Qt::DirectConnection);
            main->show();
        });
        dialogs::TSystemEnd systemEnd;
        QObject::connect(&systemEnd, &dialogs::TSystemEnd::EndWanted, &application, [&] {
            if (main) main->End();
            QApplication::exit();
        });
        // The terminal's trade button brings the running program to the front instead of starting a second
        // one.
        platform::TInstanceLock calls(platform::TInstanceLock::NameOf(QApplication::applicationFilePath()));
        QObject::connect(&calls, &platform::TInstanceLock::FrontAsked, &application, [&] {
            QWidget* const question = QApplication::activeModalWidget();
            if (main || !question) dialogs::BringToFront(main ? static_cast<QWidget&>(*main) : logon);
            if (question) dialogs::BringToFront(*question);
        });
        calls.Take();
        logon.show();
        result = QApplication::exec();
    }
    foundation::TellUnsaved();
    foundation::SetDialogs(nullptr);
    return result;
}
