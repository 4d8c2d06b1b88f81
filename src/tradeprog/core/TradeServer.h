#pragma once

#include <QObject>
#include <QSet>

#include <functional>

#include "platform/Background.h"
#include "trading/LineRequest.h"
#include "trading/ServerList.h"

namespace tradeprog {

struct TServerAnswer {
    QString Text;  // a failure reads like any other answer
    trading::EFate Fate = trading::EFate::Answered;

    bool Says(QStringView word) const { return Text.contains(word); }
};

/// The trade client's way to the trade server: each request on a connection of its own, its answer delivered
/// on the user-interface thread. Nothing here ever blocks a window.
class TTradeServer : public QObject {
    Q_OBJECT
public:
    using TDeliver = std::function<void(const TServerAnswer&)>;

    explicit TTradeServer(QObject* parent = nullptr);
    ~TTradeServer() override;

    /// Before each logon: server and proxy as they are set now.
    void Configure(const trading::TServerParam& server, const trading::TProxyParam& proxy);
    const platform::TServerAddress& GetPushAddress() const { return push_; }

    /// `line` without its end; its first field is the operation. False, and nothing sent, while a request of
    /// the same operation is under way. What belongs to `receiver` is not delivered once that is gone.
    bool Request(QObject* receiver, const QString& line, TDeliver deliver);
    bool IsBusy(int operation) const { return busy_.contains(operation); }

    /// Tells the server good-bye and waits for it, not longer than a few seconds.
    void Logout(const QString& user);

    void SetLogging(bool on) { logging_ = on; }

private:
    void Log(const QString& text) const;

    platform::TServerAddress trade_, push_;
    QSet<int> busy_;
    int lastRequest_ = 0;
    bool logging_ = true;
};

}  // namespace tradeprog
