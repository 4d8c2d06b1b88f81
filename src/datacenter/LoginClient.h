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
    bool Tls = true;  // ignored for a server on this computer
    // Prefilled in the login window. Only read for a server on this computer, such as the stand-in exchange.
    QString DemoUser = {};
    QString DemoPassword = {};
};
/// Returns an empty list if the file is missing or damaged; `error` then gives the reason.
std::vector<TLoginServer> LoadLoginServers(QString* error = nullptr);

/// Sends user and password to a login server, and receives the quote servers and the user's rights. The
/// password isn't stored.
class TLoginClient : public QObject {
    Q_OBJECT
public:
    using TCallback = std::function<void(const TLoginAnswer&)>;

    explicit TLoginClient(QObject* parent = nullptr);
    ~TLoginClient() override;

    /// Calls `callback` exactly once, from the event loop, unless the login is cancelled. A login that is
    /// still running is cancelled first.
    void Login(const TLoginServer& server, const QString& user, const QString& password, TCallback callback);
    void Cancel();
    /// Limits the time from the start to the complete answer, 10 s by default.
    void SetTimeout(int milliseconds) { timeout_ = milliseconds; }

private:
    int timeout_ = 10000;
    int attempt_ = 0;  // to ignore answers queued before `Cancel`
    platform::TCancelFlag cancel_ = false;
    std::thread thread_;
};

}  // namespace datacenter
