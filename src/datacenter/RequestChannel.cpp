#include "datacenter/RequestChannel.h"

#include <algorithm>

#include "datacenter/HistoryRequester.h"
#include "foundation/Log.h"
#include "platform/Clock.h"

namespace datacenter {

namespace {

constexpr quint8 OtherNewsAnswer = 110;
constexpr int MostDoublings = 8;  // of the pause after a lost answer, up to about four minutes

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
    connect(&socket_, &TFrameSocket::Opened, this, [this] {
        failures_ = 0;
        Pump();
    });
    connect(&socket_, &TFrameSocket::FrameArrived, this, &TRequestChannel::HandleFrame);
    connect(&socket_, &TFrameSocket::Lost, this, &TRequestChannel::HandleLoss);
}

void TRequestChannel::TQueued::AskAgain(quint64 turn) {
    IsBehind = false;
    if (turn <= Turn) return;  // a page repeated it by itself, not the user
    Turn = turn;
    Losses = std::min(Losses, 1);
    Pause = {};
}

void TRequestChannel::Add(const TServerRequest& request) {
    if (request.IsSetup()) {
        setup_.push_back({request});
        return Pump();
    }
    std::erase_if(waiting_, [this](const TServerRequest& old) { return !encode_(old); });
    const auto same = [&](const TServerRequest& other) { return other.AsksTheSame(request); };
    if (underWay_ && same(*underWay_))
        underWay_->AskAgain(request.Turn);
    else if (const auto asked = std::ranges::find_if(waiting_, same); asked != waiting_.end())
        asked->AskAgain(request.Turn);
    else
        waiting_.push_back({request});
    Pump();
}

void TRequestChannel::SetUp(bool up) {
    up_ = up;
    for (TQueued& request : waiting_) {
        request.Losses = 0;
        request.Pause = {};
    }
    Pump();
}

void TRequestChannel::Stop() {
    up_ = false;
    setup_.clear();
    pump_.stop();
    idle_.stop();
    socket_.Close();
    if (underWay_) PutBack(false);
}

void TRequestChannel::Pump() {
    while (true) {
        const bool isSetup = !setup_.empty();
        if (!isSetup && (!up_ || waiting_.empty())) return;
        std::deque<TQueued>& queue = isSetup ? setup_ : waiting_;
        const auto next = isSetup ? queue.begin() : std::ranges::max_element(queue, {}, &TQueued::Rank);
        if (underWay_) {
            if (!encode_(*underWay_)) {  // no longer wanted, but the answer may come soon
                const qint64 patience = timings_.Silence / 3 - lastSent_.elapsed();
                if (patience > 0) return pump_.start(static_cast<int>(patience));
            } else {
                const bool isFirst = isSetup || next->Rank() > underWay_->Rank();
                if (!isFirst || next->Losses >= underWay_->Losses) return;
            }
            socket_.Close();
            PutBack(true);
            continue;
        }
        const qint64 gap = lastSent_.isValid() ? timings_.RequestGap - lastSent_.elapsed() : 0;
        if (const qint64 wait = std::max(gap, next->Pause.remainingTime()); !isSetup && wait > 0)
            return pump_.start(static_cast<int>(wait));
        idle_.stop();
        if (const qint64 now = platform::ClockNow();
            socket_.IsClosed() || now >= usedAt_ + timings_.IdleClose) {
            usedAt_ = now;
            socket_.Open(address_);
        }
        if (!socket_.IsOpen()) return;

        const TQueued request = *next;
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
    const TQueued request = *underWay_;
    underWay_.reset();
    socket_.ExpectBytes(false);
    idle_.start(timings_.IdleClose);
    usedAt_ = platform::ClockNow();
    if (!fits || !answer_(request, QByteArrayView(frame.Payload).sliced(1))) {
        underWay_ = request;
        socket_.Close();
        HandleLoss(QStringLiteral("回答无法识别"));
        return;
    }
    answers_ += request.Kind == KindHistory;
    // The server answers again after a loss, so the others needn't wait any longer.
    if (request.Losses > 0)
        for (TQueued& other : waiting_)
            other.Pause = {};
    Pump();
}

void TRequestChannel::HandleLoss(const QString& reason) {
    idle_.stop();
    if (underWay_ && !underWay_->IsSetup()) {
        foundation::AddNetLog(
            QStringLiteral("%1 的历史数据没有收到：%2").arg(underWay_->Id.Code.Code, reason));
        PutBack(true);
        // The request isn't repeated at once: if the server is down, the session notices it within that time
        // and stops all requests.
        pump_.start(timings_.QuickRetry);
    } else if (underWay_ || !setup_.empty()) {
        const EFrameKind step = underWay_ ? underWay_->Kind : setup_.front().Kind;
        if (underWay_)
            underWay_.reset();
        else
            setup_.pop_front();
        pump_.start(timings_.QuickRetry);
        Q_EMIT SetupFailed(step, reason);
    } else {
        pump_.start(std::min(++failures_ * timings_.QuickRetry, timings_.SlowRetry));
    }
}

void TRequestChannel::PutBack(bool isLost) {
    TQueued request = *std::exchange(underWay_, std::nullopt);
    if (request.IsSetup()) return;
    request.IsBehind = true;
    if (isLost) {
        // While the server answers nobody, the failure isn't due to this request, so its pause doesn't grow.
        const bool isToBlame = std::exchange(request.Answers, answers_) != answers_;
        request.Losses = std::max(request.Losses + isToBlame, 1);
        request.Pause.setRemainingTime(timings_.QuickRetry << std::min(request.Losses, MostDoublings));
    }
    waiting_.push_back(request);
}

}  // namespace datacenter
