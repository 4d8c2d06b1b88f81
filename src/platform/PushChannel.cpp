#include "platform/PushChannel.h"

#include <QDeadlineTimer>
#include <QElapsedTimer>
#include <QPointer>
#include <QTimer>

#include <algorithm>
#include <chrono>
#include <mutex>
#include <thread>

#include "platform/Clock.h"

namespace platform {

namespace {

constexpr int LookInterval = 100;

}  // namespace

/// Data that both threads use.
struct TPushChannel::TRun {
    std::mutex Mutex;
    QByteArray Text;
    std::atomic<bool> LastConnection = false;
};

/// The work of the channel's thread: connects, serves the connection, waits, and starts again.
class TPushChannel::TWorker {
public:
    TWorker(TPushChannel* channel, TPushOptions options, std::shared_ptr<TRun> run)
        : channel_(channel), options_(std::move(options)), run_(std::move(run)) {}

    void Run(const TCancelFlag& cancel) {
        while (!cancel) {
            TTcpConnection connection(&cancel);
            const bool connected = connection.Connect(options_.Server);
            QString error;
            if (connected) {
                Tell([](TPushChannel& channel) {
                    channel.connected_ = true;
                    Q_EMIT channel.Connected();
                });
                error = Serve(connection, cancel);
            } else {
                error = connection.GetError();
            }
            connection.Close();
            if (cancel) return;
            Tell([connected, error](TPushChannel& channel) {
                channel.connected_ = false;
                Q_EMIT channel.Disconnected(connected, error);
            });
            const QDeadlineTimer next(options_.RetryWait);
            while (!cancel && !run_->LastConnection && !next.hasExpired())
                std::this_thread::sleep_for(
                    std::chrono::milliseconds(std::min<qint64>(next.remainingTime() + 1, LookInterval / 2)));
            if (run_->LastConnection) {
                Tell([run = run_](TPushChannel& channel) {
                    channel.run_.reset();
                    if (!run->LastConnection) channel.Start();  // `Start` was called meanwhile
                });
                return;
            }
        }
    }

private:
    /// Makes a call on the user-interface thread, unless the channel was deleted, stopped or started again.
    void Tell(std::function<void(TPushChannel&)> call) const {
        PostToUserInterface([channel = channel_, run = run_, call = std::move(call)] {
            if (channel && channel->run_ == run) call(*channel);
        });
    }

    /// Sends and receives until the connection ends. Returns the error, empty if the connection was closed
    /// here.
    QString Serve(TTcpConnection& connection, const TCancelFlag& cancel) {
        QByteArray received, sent;
        QElapsedTimer lastByte, lastSend;
        lastByte.start();
        lastSend.start();
        while (!cancel) {
            if (!SendText(connection, sent, lastSend)) return connection.GetError();
            const auto result = connection.Receive(received, LookInterval);
            using EReceive = TTcpConnection::EReceive;
            if (result == EReceive::Data) lastByte.restart();
            if (!received.isEmpty()) {
                QByteArrayList messages;
                const bool sound = options_.Split(
                    received, result == EReceive::Data ? 0 : int(lastByte.elapsed()), messages);
                const qint64 now = ClockNow();
                for (const QByteArray& message : std::as_const(messages))
                    Tell([message, now](TPushChannel& channel) {
                        channel.arrivalTime_ = now;
                        Q_EMIT channel.Received(message);
                    });
                if (!sound) return QStringLiteral("收到的数据不完整");
            }
            if (result == EReceive::Closed || result == EReceive::Failed) return connection.GetError();
            if (options_.SilenceLimit >= 0 && lastByte.elapsed() > options_.SilenceLimit) return {};
        }
        return {};
    }

    bool SendText(TTcpConnection& connection, QByteArray& sent, QElapsedTimer& lastSend) const {
        QByteArray text;
        {
            const std::lock_guard lock(run_->Mutex);
            text = run_->Text;
        }
        const bool due = options_.KeepAliveInterval >= 0 && lastSend.elapsed() > options_.KeepAliveInterval;
        if (text == sent && !due) return true;
        sent = text;
        lastSend.restart();
        return connection.Send(text.isEmpty() ? options_.IdleText : text);
    }

    QPointer<TPushChannel> channel_;
    const TPushOptions options_;
    const std::shared_ptr<TRun> run_;
};

TPushChannel::TPushChannel(TPushOptions options, QObject* parent)
    : QObject(parent), options_(std::move(options)) {}

TPushChannel::~TPushChannel() {
    task_.Cancel();
}

void TPushChannel::Start() {
    if (run_) {
        run_->LastConnection = false;
        return;
    }
    run_ = std::make_shared<TRun>();
    run_->Text = text_;
    task_ = RunInBackground(
        this,
        [worker = std::make_shared<TWorker>(this, options_, run_)](const TCancelFlag& cancel) {
            worker->Run(cancel);
            return true;
        },
        [this, run = run_](bool cameToItsEnd) {
            if (cameToItsEnd || run_ != run) return;
            if (std::exchange(connected_, false)) Q_EMIT Disconnected(true, QStringLiteral("程序资源不足"));
            QTimer::singleShot(options_.RetryWait, this, [this, run] {
                if (run_ != run) return;
                run_.reset();
                if (!run->LastConnection) Start();
            });
        });
}

void TPushChannel::Stop() {
    task_.Cancel();
    run_.reset();
    connected_ = false;
}

void TPushChannel::StopAfterConnection() {
    if (run_) run_->LastConnection = true;
}

void TPushChannel::SetText(const QByteArray& text) {
    text_ = text;
    if (!run_) return;
    const std::lock_guard lock(run_->Mutex);
    run_->Text = text;
}

}  // namespace platform
