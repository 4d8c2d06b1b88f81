#include "platform/EndSignals.h"

#ifdef Q_OS_UNIX
#include <QPointer>
#include <QSocketNotifier>

#include <fcntl.h>
#include <unistd.h>

#include <csignal>
#endif

namespace platform {

#ifdef Q_OS_UNIX

namespace {

constexpr int Signals[] = {SIGTERM, SIGINT, SIGHUP};

int delays = 0;
bool hasCome = false;
QPointer<TEndSignals> delayed;  // has something to announce

/// A handler may do next to nothing: it writes a byte that the event loop waits for.
int pipeEnds[2] = {-1, -1};

void NoteSignal(int) {
    const int before = errno;
    [[maybe_unused]] const auto written = write(pipeEnds[1], "", 1);
    errno = before;
}

}  // namespace

TEndSignals::TEndSignals(QObject* parent) : QObject(parent) {
    if (pipe2(pipeEnds, O_CLOEXEC | O_NONBLOCK) != 0) return;
    connect(new QSocketNotifier(pipeEnds[0], QSocketNotifier::Read, this), &QSocketNotifier::activated, this,
            [this] {
                char byte = 0;
                if (read(pipeEnds[0], &byte, 1) != 1) return;
                hasCome = true;
                if (delays > 0)
                    delayed = this;
                else
                    Q_EMIT EndWanted();
            });
    for (const int signal : Signals) {
        struct sigaction action {};
        sigaction(signal, nullptr, &action);
        if (action.sa_handler == SIG_IGN) continue;  // started to outlive its terminal
        action.sa_handler = NoteSignal;
        action.sa_flags = int(SA_RESETHAND) | SA_RESTART;
        sigaction(signal, &action, nullptr);
    }
}

bool TEndSignals::HasCome() {
    return hasCome;
}

TEndSignals::~TEndSignals() {
    hasCome = false;
    for (const int signal : Signals)
        if (struct sigaction action{};
            sigaction(signal, nullptr, &action) == 0 && action.sa_handler == NoteSignal)
            std::signal(signal, SIG_DFL);
    for (int& end : pipeEnds) {
        if (end >= 0) close(end);
        end = -1;
    }
}

TEndDelay::TEndDelay() {
    ++delays;
}

bool TEndDelay::IsAny() {
    return delays > 0;
}

TEndDelay::~TEndDelay() {
    if (--delays > 0 || !delayed) return;
    // Not from here: whoever waited has still to do something with what came.
    QMetaObject::invokeMethod(delayed, &TEndSignals::EndWanted, Qt::QueuedConnection);
    delayed.clear();
}

#else

// Windows announces the end of the session through QGuiApplication::commitDataRequest alone.
TEndSignals::TEndSignals(QObject* parent) : QObject(parent) {}
TEndSignals::~TEndSignals() = default;
bool TEndSignals::HasCome() {
    return false;
}
TEndDelay::TEndDelay() = default;
TEndDelay::~TEndDelay() = default;
bool TEndDelay::IsAny() {
    return false;
}

#endif

}  // namespace platform
