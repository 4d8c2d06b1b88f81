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
QPointer<TEndSignals> delayed;  // the object whose `EndWanted` is delayed

/// A signal handler may call only few functions, so it writes a byte to this pipe, which the event loop
/// reads.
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
                if (read(pipeEnds[0], &byte, 1) == 1) Take();
            });
    for (const int signal : Signals) {
        struct sigaction action {};
        sigaction(signal, nullptr, &action);
        if (action.sa_handler == SIG_IGN) continue;  // as for a program that was started with nohup
        action.sa_handler = NoteSignal;
        action.sa_flags = int(SA_RESETHAND) | SA_RESTART;
        sigaction(signal, &action, nullptr);
    }
}

bool TEndSignals::HasCome() {
    return hasCome;
}

void TEndSignals::Take() {
    hasCome = true;
    if (delays > 0)
        delayed = this;
    else
        Q_EMIT EndWanted();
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
    // Queued, as the code that ends its delay here has yet to use the result that it waited for.
    QMetaObject::invokeMethod(delayed, &TEndSignals::EndWanted, Qt::QueuedConnection);
    delayed.clear();
}

#else

// On Windows, only QGuiApplication::commitDataRequest announces the end of the session.
TEndSignals::TEndSignals(QObject* parent) : QObject(parent) {}
TEndSignals::~TEndSignals() = default;
bool TEndSignals::HasCome() {
    return false;
}
void TEndSignals::Take() {
    Q_EMIT EndWanted();
}
TEndDelay::TEndDelay() = default;
TEndDelay::~TEndDelay() = default;
bool TEndDelay::IsAny() {
    return false;
}

#endif

}  // namespace platform
