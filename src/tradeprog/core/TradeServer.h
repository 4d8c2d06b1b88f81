#pragma once

#include <QHash>
#include <QObject>

#include <functional>
#include <map>

#include "platform/Background.h"
#include "trading/LineRequest.h"
#include "trading/ServerList.h"

namespace tradeprog {

/// The beginning of every message about a failed connection.
QString NoServerText();

struct TServerAnswer {
    QString Text;  // the answer, or an error message that can be shown like one
    trading::EFate Fate = trading::EFate::Answered;
    QByteArray Body = {};  // of a download; `Text` is empty then unless it has failed

    static TServerAnswer Failed(bool wasBegun) {
        const trading::TTradeAnswer answer = trading::TTradeAnswer::Failed(wasBegun);
        return {answer.Text, answer.Fate};
    }
    bool IsAnswered() const { return Fate == trading::EFate::Answered; }
    bool Says(QStringView word) const { return Text.contains(word); }
    bool IsSuccess() const { return IsAnswered() && trading::SaysSuccess(Text); }
};

/// Sends requests to the trade server. Each one has a connection of its own and runs in the background; its
/// answer is delivered on the user-interface thread.
class TTradeServer : public QObject {
    Q_OBJECT
public:
    using TDeliver = std::function<void(const TServerAnswer&)>;
    using TProgress = std::function<void(int percent)>;

    explicit TTradeServer(QObject* parent = nullptr);
    ~TTradeServer() override;

    /// To be called before each logon, with the present settings of server and proxy.
    void Configure(const trading::TServerParam& server, const trading::TProxyParam& proxy);
    const platform::TServerAddress& GetPushAddress() const { return push_; }
    /// Host and port, which identify the server.
    QString GetServerId() const { return id_; }
    static QString IdOf(const trading::TServerParam& server) {
        return QStringLiteral("%1:%2").arg(server.Host).arg(server.TradePort);
    }

    /// Sends a request. `line` begins with the operation and has no line end. Returns false, and sends
    /// nothing, while another request of that operation is running; only cancels don't wait for each other.
    /// The answer isn't delivered if `receiver` is gone by then. An empty answer counts as an error.
    bool Request(QObject* receiver, const QString& line, TDeliver deliver);
    /// Like `Request`, for a file, whose answer begins with its length.
    bool Download(QObject* receiver, const QString& line, TProgress progress, TDeliver deliver);
    bool IsBusy(int operation) const { return tasks_.contains(operation); }
    /// Gives up a running request; its answer isn't delivered. Only for operations that change nothing at the
    /// server.
    void Drop(int operation);

    /// Logs the user out, and waits a few seconds at most for the server.
    void Logout(const QString& user);

    void SetLogging(bool on) { logging_ = on; }

private:
    using TWork = std::function<TServerAnswer(const platform::TLineRequest&, const platform::TCancelFlag&)>;
    bool Start(QObject* receiver, const QString& line, platform::TLineRequest request, const TWork& work,
               TDeliver deliver);

    platform::TServerAddress trade_, push_;
    QString id_;
    std::map<int, platform::TBackgroundTask> tasks_;  // by operation
    QHash<int, int> unanswered_;  // number of requests in a row without an answer, by operation
    int lastRequest_ = 0;
    bool logging_ = true;
};

}  // namespace tradeprog
