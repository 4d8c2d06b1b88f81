#pragma once

#include <QApplication>
#include <QProcess>
#include <QStringList>
#include <QThread>

#include <array>
#include <cstdio>
#include <ctime>
#include <memory>

#include "dialogs/Application.h"

// Tests in which a simulated user works with the real windows. He runs in a thread of his own, since a modal
// question blocks the thread of the windows until he answers it.

/// Runs the action on the thread of the windows, even while a modal question is open.
template <typename TAction>
auto OnScreen(TAction action) {
    std::invoke_result_t<TAction> result;
    QMetaObject::invokeMethod(
        qApp, [&] { result = action(); }, Qt::BlockingQueuedConnection);
    return result;
}

/// Runs the program for four simulated users at the same time, each in a process of its own. They sleep most
/// of the time.
inline int LetAllWork(const QString& program, const QString& window) {
    std::array<QProcess, 4> people;
    for (size_t i = 0; i < people.size(); ++i) {
        people[i].setProcessChannelMode(QProcess::MergedChannels);
        people[i].start(program, {window, QString::number(i + 1)});
    }
    bool isRight = true;
    for (QProcess& person : people) {
        person.waitForFinished(-1);
        isRight &= person.exitStatus() == QProcess::NormalExit && person.exitCode() == 0;
        std::printf("%s\n%s", qPrintable(person.arguments().join(u' ')), person.readAll().constData());
    }
    return isRight ? 0 : 1;
}

/// The `main` of such a test program. Without arguments it lists the windows. With a window, it runs all four
/// users there; with a window and a number, only that one. `open` opens the window and returns the user's
/// work, which returns a list of what went wrong.
template <typename TOpen>
int LetWork(int count, char** arguments, const QStringList& windows, TOpen open) {
    const QString window = QString::fromLocal8Bit(count < 2 ? "" : arguments[1]);
    if (!windows.contains(window)) {
        std::printf("%s\n", qPrintable(windows.join(u'\n')));
        return count < 2 ? 0 : 2;
    }
    if (count == 2) return LetAllWork(QString::fromLocal8Bit(arguments[0]), window);
    qputenv("TZ", "CST-8");  // the time zone of the markets
    tzset();
    qputenv("QT_QPA_PLATFORM", "offscreen");
    qputenv("QT_LOGGING_RULES", "default.warning=false");  // hides Qt's warnings about the offscreen platform
    dialogs::TApplication application(count, arguments);
    QApplication::setQuitOnLastWindowClosed(false);
    const auto work = open(window, QString::fromLocal8Bit(arguments[2]).toUInt());
    QStringList wrong;
    const std::unique_ptr<QThread> person(QThread::create([&] { wrong = work(); }));
    QObject::connect(person.get(), &QThread::finished, &application,
                     [] { QCoreApplication::exit(); });  // not `quit`: an open window could prevent it
    person->start();
    QApplication::exec();
    person->wait();
    for (const QString& text : wrong)
        std::printf("WRONG %s\n", qPrintable(text));
    return wrong.isEmpty() ? 0 : 1;
}
