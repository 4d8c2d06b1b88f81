#pragma once

#include <QHash>
#include <QObject>

#include <functional>
#include <map>

#include "platform/Background.h"
#include "trading/LineRequest.h"
#include "trading/ServerList.h"

namespace tradeprog {

/// What every failure of a connection begins with.
QString NoServerText();

struct TServerAnswer {
    QString Text;  // a failure reads like any other answer
    trading::EFate Fate = trading::EFate::Answered;
    QByteArray Body = {};  // of a download, which has no text unless it failed

    static TServerAnswer Failed(bool wasBegun) {
        const trading::TTradeAnswer answer = trading::TTradeAnswer::Failed(wasBegun);
        return {answer.Text, answer.Fate};
    }
    bool IsAnswered() const { return Fate == trading::EFate::Answered; }
    bool Says(QStringView word) const { return Text.contains(word); }
};

/// The trade client's way to the trade server: each request on a connection of its own, its answer delivered
/// on the user-interface thread. Nothing here ever blocks a window.
class TTradeServer : public QObject {
    Q_OBJECT
public:
    using TDeliver = std::function<void(const TServerAnswer&)>;
    using TProgress = std::function<void(int percent)>;

    explicit TTradeServer(QObject* parent = nullptr);
    ~TTradeServer() override;

    /// Before each logon: server and proxy as they are set now.
    void Configure(const trading::TServerParam& server, const trading::TProxyParam& proxy);
    const platform::TServerAddress& GetPushAddress() const { return push_; }
    /// Tells this server from others: host and port.
    QString GetServerId() const { return id_; }
    static QString IdOf(const trading::TServerParam& server) {
        return QStringLiteral("%1:%2").arg(server.Host).arg(server.TradePort);
    }

    /// `line` without its end; its first field is the operation. False, and nothing sent, while a request of
    /// the same operation is under way; only cancels don't wait for each other. What belongs to `receiver` is
    /// not delivered once that is gone. An empty line is no answer.
    bool Request(QObject* receiver, const QString& line, TDeliver deliver);
    /// The same for an answer behind its length.
    bool Download(QObject* receiver, const QString& line, TProgress progress, TDeliver deliver);
    bool IsBusy(int operation) const { return tasks_.contains(operation); }
    /// Ends a request that changes nothing at the server; its answer is not delivered.
    void Drop(int operation);

    /// Tells the server good-bye and waits for it, not longer than a few seconds.
    void Logout(const QString& user);

    void SetLogging(bool on) { logging_ = on; }

private:
    using TWork = std::function<TServerAnswer(const platform::TLineRequest&, const platform::TCancelFlag&)>;
    bool Start(QObject* receiver, const QString& line, platform::TLineRequest request, const TWork& work,
               TDeliver deliver);

    platform::TServerAddress trade_, push_;
    QString id_;
    std::map<int, platform::TBackgroundTask> tasks_;  // by operation
    QHash<int, int> unanswered_;                      // in a row, by operation
    int lastRequest_ = 0;
    bool logging_ = true;
};

}  // namespace tradeprog
