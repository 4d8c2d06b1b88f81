#pragma once

#include <QObject>

#include <functional>
#include <thread>
#include <vector>

#include "datacenter/LoginAnswer.h"
#include "platform/TcpConnection.h"

namespace datacenter {

/// One entry of ServerListPre.xml.
struct TLoginServer {
    QString Name;
    QString Host;
    quint16 Port = 0;
    bool Tls = true;  // never used for a server on this computer
    // What the login window begins with. Read for a server on this computer alone: a play exchange.
    QString DemoUser = {};
    QString DemoPassword = {};
};
/// Empty when the file is missing or damaged; `error` then says so.
std::vector<TLoginServer> LoadLoginServers(QString* error = nullptr);

/// Asks a login server once: user and password go out, the servers and rights come back. The password is kept
/// nowhere.
class TLoginClient : public QObject {
    Q_OBJECT
public:
    using TCallback = std::function<void(const TLoginAnswer&)>;

    explicit TLoginClient(QObject* parent = nullptr);
    ~TLoginClient() override;

    /// Exactly one answer follows, from the event loop, unless the request is cancelled. A request that is
    /// still under way is cancelled first.
    void Login(const TLoginServer& server, const QString& user, const QString& password, TCallback callback);
    void Cancel();
    /// 10 s from the start to the whole answer.
    void SetTimeout(int milliseconds) { timeout_ = milliseconds; }

private:
    int timeout_ = 10000;
    int attempt_ = 0;  // an answer that was queued before Cancel belongs to an earlier one
    platform::TCancelFlag cancel_ = false;
    std::thread thread_;
};

}  // namespace datacenter
