#include "standin/SlowLine.h"

#include <QElapsedTimer>
#include <QMutex>
#include <QRandomGenerator>
#include <QTcpSocket>
#include <QTimer>

#include <deque>

namespace standin {

namespace {

constexpr int StallPeriod = 120000;

/// The settings of the slow line, in milliseconds.
struct TLine {
    int Least = 0, Most = 0, Stall = 0;
    QElapsedTimer Since;

    int Delay() const {
        if (Most == 0) return 0;
        const int delay = QRandomGenerator::global()->bounded(Least, Most + 1);
        const auto arrival = int((Since.elapsed() + delay) % StallPeriod);
        return arrival < StallPeriod - Stall ? delay : delay + StallPeriod - arrival;
    }
};

QMutex guard;  // some servers run in threads of their own
TLine line;

struct TLateBytes : QObject {
    using QObject::QObject;

    struct TPart {
        QByteArray Bytes;
        bool Close = false;
    };
    std::deque<TPart> Parts;
};

void Send(QTcpSocket* socket, const TLateBytes::TPart& part) {
    if (socket->state() != QAbstractSocket::ConnectedState) return;
    socket->write(part.Bytes);
    if (part.Close) socket->disconnectFromHost();
}

}  // namespace

bool SetSlowLine(const QByteArray& text) {
    TLine next;
    if (text != "off") {
        const QByteArrayList parts = text.split(',');
        if (parts.size() != 3) return false;
        int* const places[] = {&next.Least, &next.Most, &next.Stall};
        for (qsizetype at = 0; at < parts.size(); ++at) {
            bool isNumber = false;
            const double seconds = parts[at].toDouble(&isNumber);
            if (!isNumber || !(seconds >= 0 && seconds <= 60)) return false;
            *places[at] = int(seconds * 1000);
        }
        if (next.Least > next.Most || next.Most == 0) return false;
    }
    next.Since.start();
    const QMutexLocker lock(&guard);
    line = next;
    return true;
}

void SendOverLine(QTcpSocket* socket, const QByteArray& bytes, bool close) {
    const int delay = [] {
        const QMutexLocker lock(&guard);
        return line.Delay();
    }();
    TLateBytes* late = nullptr;
    for (QObject* const child : socket->children())
        if (auto* const found = dynamic_cast<TLateBytes*>(child)) late = found;
    if (delay == 0 && (!late || late->Parts.empty())) {
        Send(socket, {bytes, close});
        return;
    }
    if (!late) late = new TLateBytes(socket);
    late->Parts.push_back({bytes, close});
    // Every timer sends the first part in the queue, so the parts keep their order.
    QTimer::singleShot(delay, late, [socket, late] {
        const TLateBytes::TPart part = late->Parts.front();
        late->Parts.pop_front();
        Send(socket, part);
    });
}

}  // namespace standin
