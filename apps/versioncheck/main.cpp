#include "controls/skin/Theme.h"
#include "dialogs/Application.h"
#include "dialogs/WindowDialogs.h"
#include "platform/Paths.h"
#include "tools/VersionCheck.h"

int main(int argc, char** argv) {
    dialogs::TApplication application(argc, argv);
    QApplication::setApplicationName(QStringLiteral("QZVersionCheck"));
    controls::ApplyTheme(application);
    dialogs::TWindowDialogs windows;
    foundation::SetDialogs(&windows);
    int result = 0;
    {
        tools::TfrmVersionCheck window(platform::GetAppFolder(), tools::SetupFolder());
        QObject::connect(&window, &tools::TfrmVersionCheck::Ended, &application, &QApplication::quit);
        window.show();
        result = QApplication::exec();
    }
    foundation::SetDialogs(nullptr);
    return result;
}
