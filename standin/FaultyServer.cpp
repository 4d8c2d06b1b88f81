#include "standin/FaultyServer.h"

#include <QMutex>
#include <QPointer>
#include <QTcpServer>
#include <QTcpSocket>
#include <QThread>
#include <QTimer>

#include <algorithm>
#include <atomic>

#include "standin/SlowLine.h"

namespace standin {

using EKind = TFault::EKind;

/// Data that both the callers' threads and the server's thread use.
struct TFaultyServer::TShared {
    struct TRule {
        QByteArray Part;
        TFault Fault;
        int Count;
    };

    TFault TakeFault(const QByteArray& request) {
        const QMutexLocker lock(&Mutex);
        for (TRule& rule : Faults)
            if (rule.Count != 0 && request.contains(rule.Part)) {
                if (rule.Count > 0) --rule.Count;
                return rule.Fault;
            }
        return {};
    }

    mutable QMutex Mutex;
    QByteArrayList Requests;
    std::vector<TRule> Faults;  // longest part first: the most specific match wins
    std::atomic<quint16> Port = 0;
    std::atomic<int> Connections = 0;
};

/// The object that lives in the server's thread and owns the sockets.
class TFaultyServer::TServer : public QObject {
public:
    TServer(TServerRules rules, std::shared_ptr<TShared> shared)
        : rules_(std::move(rules)), shared_(std::move(shared)) {
        listener_.setParent(this);
        connect(&listener_, &QTcpServer::newConnection, this, [this] {
            while (QTcpSocket* socket = listener_.nextPendingConnection())
                Take(socket);
        });
    }

    bool Listen(quint16 port) {
        if (!listener_.listen(QHostAddress::LocalHost, port)) return false;
        shared_->Port = listener_.serverPort();
        return true;
    }
    void StopListening() { listener_.close(); }

    void Send(const QByteArray& bytes) {
        for (QTcpSocket* socket : std::as_const(sockets_))
            SendOverLine(socket, bytes);
    }
    void Drop() {
        const auto sockets = sockets_;
        for (QTcpSocket* socket : sockets)
            socket->disconnectFromHost();
    }

private:
    void Take(QTcpSocket* socket) {
        socket->setParent(this);  // keeps the connection when `Refuse` closes the listener
        socket->setSocketOption(QAbstractSocket::LowDelayOption, 1);
        sockets_ += socket;
        shared_->Connections = int(sockets_.size());
        connect(socket, &QTcpSocket::disconnected, this, [this, socket] {
            sockets_.removeOne(socket);
            shared_->Connections = int(sockets_.size());
            socket->deleteLater();
        });
        const auto received = std::make_shared<QByteArray>();
        connect(socket, &QTcpSocket::readyRead, socket, [this, socket, received] {
            *received += socket->readAll();
            while (const qsizetype size = rules_.FindRequest ? rules_.FindRequest(*received) : 0) {
                const QByteArray request = received->first(size);
                received->remove(0, size);
                Reply(socket, request);
            }
        });
    }

    void Reply(QTcpSocket* socket, const QByteArray& request) {
        {
            const QMutexLocker lock(&shared_->Mutex);
            shared_->Requests += request;
        }
        const TFault fault = shared_->TakeFault(request);
        QByteArray answer = rules_.Answer ? rules_.Answer(request) : QByteArray();
        switch (fault.Kind) {
            case EKind::Silent:
                return;
            case EKind::Close:
                socket->disconnectFromHost();
                return;
            case EKind::Cut:
                SendOverLine(socket, answer.first(std::min<qsizetype>(fault.Amount, answer.size())), true);
                return;
            case EKind::OneByOne:
                SendSlowly(socket, answer, std::max(fault.Amount, 0));
                return;
            case EKind::Delay:
                QTimer::singleShot(fault.Amount, socket, [this, socket, answer] { Finish(socket, answer); });
                return;
            case EKind::WrongLength:
                if (rules_.ChangeLength) rules_.ChangeLength(answer, fault.Amount);
                break;
            case EKind::None:
                break;
        }
        Finish(socket, answer);
    }

    void Finish(QTcpSocket* socket, const QByteArray& answer) const {
        SendOverLine(socket, answer, rules_.CloseAfterAnswer);
    }

    void SendSlowly(QTcpSocket* socket, const QByteArray& answer, int pause) {
        auto* timer = new QTimer(socket);
        connect(timer, &QTimer::timeout, socket, [this, socket, timer, answer, sent = 0]() mutable {
            if (sent < answer.size()) {
                socket->write(answer.constData() + sent++, 1);
                socket->flush();
                return;
            }
            timer->deleteLater();
            timer->stop();
            if (rules_.CloseAfterAnswer) socket->disconnectFromHost();
        });
        timer->start(pause);
    }

    const TServerRules rules_;
    const std::shared_ptr<TShared> shared_;
    QTcpServer listener_;
    QList<QTcpSocket*> sockets_;
};

TServerRules LineRules(std::function<QByteArray(const QByteArray& line)> answer) {
    TServerRules rules;
    rules.FindRequest = [](QByteArrayView received) -> qsizetype {
        // Line ends at the front belong to the previous request.
        const auto first = std::find_if(received.begin(), received.end(),
                                        [](char byte) { return byte != '\r' && byte != '\n'; });
        return received.indexOf('\n', first - received.begin()) + 1;
    };
    rules.Answer = [answer = std::move(answer)](const QByteArray& request) {
        return answer(request.trimmed());
    };
    return rules;
}

TFaultyServer::TFaultyServer(TServerRules rules)
    : shared_(std::make_shared<TShared>()),
      thread_(std::make_unique<QThread>()),
      server_(new TServer(std::move(rules), shared_)) {
    server_->moveToThread(thread_.get());
    QObject::connect(thread_.get(), &QThread::finished, server_, &QObject::deleteLater);
    thread_->start();
}

TFaultyServer::~TFaultyServer() {
    thread_->quit();
    thread_->wait();
}

bool TFaultyServer::Listen(quint16 port) {
    bool listening = false;
    QMetaObject::invokeMethod(
        server_, [this, port] { return server_->Listen(port); }, Qt::BlockingQueuedConnection, &listening);
    return listening;
}

quint16 TFaultyServer::GetPort() const {
    return shared_->Port;
}

void TFaultyServer::Refuse(bool on) {
    QMetaObject::invokeMethod(
        server_,
        [this, on] {
            server_->StopListening();
            if (!on) server_->Listen(shared_->Port);
        },
        Qt::BlockingQueuedConnection);
}

void TFaultyServer::SetFault(TFault fault, const QByteArray& part, int count) {
    const QMutexLocker lock(&shared_->Mutex);
    auto& faults = shared_->Faults;
    std::erase_if(faults, [&](const TShared::TRule& rule) { return rule.Part == part; });
    faults.push_back({part, fault, count});
    std::ranges::stable_sort(faults, std::greater(),
                             [](const TShared::TRule& rule) { return rule.Part.size(); });
}

void TFaultyServer::ClearFaults() {
    const QMutexLocker lock(&shared_->Mutex);
    shared_->Faults.clear();
}

QByteArrayList TFaultyServer::GetRequests() const {
    const QMutexLocker lock(&shared_->Mutex);
    return shared_->Requests;
}

void TFaultyServer::ForgetRequests() {
    const QMutexLocker lock(&shared_->Mutex);
    shared_->Requests.clear();
}

void TFaultyServer::Send(const QByteArray& bytes) {
    QMetaObject::invokeMethod(server_, [this, bytes] { server_->Send(bytes); });
}

void TFaultyServer::DropConnections() {
    QMetaObject::invokeMethod(server_, [this] { server_->Drop(); });
}

int TFaultyServer::GetConnectionCount() const {
    return shared_->Connections;
}

}  // namespace standin
