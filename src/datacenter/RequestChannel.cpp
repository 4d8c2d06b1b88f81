#include "datacenter/RequestChannel.h"

#include <algorithm>

#include "datacenter/HistoryRequester.h"
#include "foundation/Log.h"

namespace datacenter {

namespace {

constexpr quint8 OtherNewsAnswer = 110;

}  // namespace

bool TServerRequest::IsWanted() const {
    const auto* requester = dynamic_cast<const IHistoryRequester*>(Requester.data());
    return Requester && (!requester || (requester->Question == Question && requester->Wants(Id, Request)));
}

TRequestChannel::TRequestChannel(const TQuoteServerAddress& address, const TSessionTimings& timings,
                                 TEncode encode, TAnswer answer, QObject* parent)
    : QObject(parent),
      address_(address),
      timings_(timings),
      encode_(std::move(encode)),
      answer_(std::move(answer)),
      socket_(ReplyChannel, timings.Silence, this) {
    pump_.setSingleShot(true);
    idle_.setSingleShot(true);
    connect(&pump_, &QTimer::timeout, this, &TRequestChannel::Pump);
    connect(&idle_, &QTimer::timeout, &socket_, &TFrameSocket::Close);
    connect(&socket_, &TFrameSocket::Opened, this, &TRequestChannel::Pump);
    connect(&socket_, &TFrameSocket::FrameArrived, this, &TRequestChannel::HandleFrame);
    connect(&socket_, &TFrameSocket::Lost, this, &TRequestChannel::HandleLoss);
}

void TRequestChannel::Add(const TServerRequest& request) {
    if (request.IsSetup()) {
        setup_.push_back(request);
    } else {
        std::erase_if(waiting_, [this](const TServerRequest& old) { return !encode_(old); });
        const auto same = [&](const TServerRequest& other) { return other.AsksTheSame(request); };
        if (underWay_ && same(*underWay_)) return;
        if (const auto asked = std::ranges::find_if(waiting_, same); asked != waiting_.end())
            asked->Turn = request.Turn;
        else
            waiting_.push_back(request);
    }
    Pump();
}

void TRequestChannel::SetUp(bool up) {
    up_ = up;
    Pump();
}

void TRequestChannel::Stop() {
    up_ = false;
    setup_.clear();
    pump_.stop();
    idle_.stop();
    socket_.Close();
    if (underWay_) PutBack(QStringLiteral("连接中断"));
}

void TRequestChannel::Pump() {
    while (!underWay_) {
        const bool isSetup = !setup_.empty();
        if (!isSetup && (!up_ || waiting_.empty())) return;
        if (!isSetup && lastSent_.isValid() && lastSent_.elapsed() < timings_.RequestGap) {
            pump_.start(static_cast<int>(timings_.RequestGap - lastSent_.elapsed()));
            return;
        }
        idle_.stop();
        if (socket_.IsClosed()) socket_.Open(address_);
        if (!socket_.IsOpen()) return;

        std::deque<TServerRequest>& queue = isSetup ? setup_ : waiting_;
        const auto next =
            isSetup ? queue.begin() : std::ranges::max_element(queue, {}, &TServerRequest::Turn);
        const TServerRequest request = *next;
        queue.erase(next);
        const std::optional<QByteArray> body = encode_(request);
        if (!body) continue;
        underWay_ = request;
        if (!isSetup) lastSent_.start();
        socket_.ExpectBytes(true);
        socket_.Send(request.Kind, *body, ++marker_);
    }
}

void TRequestChannel::HandleFrame(const TFrame& frame) {
    if (!underWay_) return;
    const auto kind = static_cast<quint8>(frame.Payload[0]);
    const bool fits =
        kind == underWay_->Kind + KindAnswer || (underWay_->Kind == KindNews && kind == OtherNewsAnswer);
    const TServerRequest request = *underWay_;
    underWay_.reset();
    const int losses = std::exchange(losses_, 0);
    socket_.ExpectBytes(false);
    idle_.start(timings_.IdleClose);
    if (!fits || !answer_(request, QByteArrayView(frame.Payload).sliced(1))) {
        underWay_ = request;
        losses_ = losses;
        socket_.Close();
        HandleLoss(QStringLiteral("回答无法识别"));
        return;
    }
    Pump();
}

void TRequestChannel::HandleLoss(const QString& reason) {
    idle_.stop();
    const bool setup = !setup_.empty() || (underWay_ && underWay_->IsSetup());
    if (underWay_) PutBack(reason);
    setup_.clear();
    if (setup) {
        Q_EMIT SetupFailed(reason);
    } else {
        // Not at once: when the server went down, the session will know in a moment, and requests then wait.
        pump_.start(std::min(++losses_ * timings_.QuickRetry, timings_.SlowRetry));
    }
}

void TRequestChannel::PutBack(const QString& reason) {
    TServerRequest request = *std::exchange(underWay_, std::nullopt);
    if (request.IsSetup()) return;
    request.Turn = 0;
    waiting_.push_back(request);
    foundation::AddNetLog(QStringLiteral("%1 的历史数据没有收到：%2").arg(request.Id.Code.Code, reason));
}

}  // namespace datacenter
