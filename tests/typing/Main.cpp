// typing | typing WINDOW TYPIST [trace]
// Lists the windows; or lets a typist, who is a number, enter orders into one of them for a while, and tells
// what went wrong.
#include <QThread>

#include <cstdio>
#include <ctime>

#include "dialogs/Application.h"
#include "Typist.h"

namespace {

constexpr int Time = 25000;

QStringList EnterOrders(TProgram& program, unsigned seed) {
    TTypist typist(program, seed);
    std::mt19937 random(seed);
    for (const QDeadlineTimer end(Time); !end.hasExpired();) {
        typist.Place(typist.ThinkOfOrder());
        if (random() % 2 == 0) typist.Rest(int(random() % 2500));
    }
    typist.Rest(4000);
    return typist.GetWrong();
}

}  // namespace

int main(int count, char** arguments) {
    if (count < 3) {
        for (const QString& window : TProgram::GetWindows())
            std::printf("%s\n", qPrintable(window));
        return 0;
    }
    const unsigned seed = QString::fromLocal8Bit(arguments[2]).toUInt();
    TTypist::IsTraced = count > 3;
    qputenv("TZ", "CST-8");  // the markets' zone
    tzset();
    qputenv("QT_QPA_PLATFORM", "offscreen");
    qputenv("QT_LOGGING_RULES", "default.warning=false");  // of a platform without a display
    dialogs::TApplication application(count, arguments);
    QApplication::setQuitOnLastWindowClosed(false);
    const std::unique_ptr<TProgram> program = TProgram::Start(QString::fromLocal8Bit(arguments[1]), seed);
    if (!program) {
        std::printf("There is no such window.\n");
        return 2;
    }
    QStringList wrong;
    const std::unique_ptr<QThread> typist(QThread::create([&] { wrong = EnterOrders(*program, seed); }));
    QObject::connect(typist.get(), &QThread::finished, &application,
                     [] { QCoreApplication::exit(); });  // whatever the windows think of it
    typist->start();
    QApplication::exec();
    typist->wait();
    for (const QString& text : wrong)
        std::printf("WRONG %s\n", qPrintable(text));
    return wrong.isEmpty() ? 0 : 1;
}
