#include "datacenter/QuoteSession.h"

#include "foundation/Log.h"

namespace datacenter {

TQuoteSession::TQuoteSession(EServerKind kind, const QString& name, const TQuoteServerAddress& address,
                             const TSessionTimings& timings, ISessionHost& host)
    : kind_(kind),
      address_(address),
      timings_(timings),
      host_(host),
      socket_(PushChannel, timings.Silence, this),
      delay_(timings.Silence, [this] { socket_.Send(KindHeartbeat); }),
      requests_(
          address, timings, [this](const TServerRequest& request) { return Encode(request); },
          [this](const TServerRequest& request, QByteArrayView answer) {
              return HandleAnswer(request, answer);
          },
          this) {
    status_.Type = static_cast<int>(kind);
    status_.Name = name;
    status_.Address = QStringLiteral("%1:%2").arg(address.Host).arg(address.Port);
    heartbeat_.setInterval(timings.Heartbeat);
    retry_.setSingleShot(true);
    connect(&heartbeat_, &QTimer::timeout, this, [this] { delay_.SendHeartbeat(); });
    connect(&retry_, &QTimer::timeout, this, &TQuoteSession::Start);
    connect(&socket_, &TFrameSocket::Connected, this, [this] { SetState(ESessionState::LoggingIn); });
    connect(&socket_, &TFrameSocket::Opened, this, [this](quint32 serverTime) {
        NoteTime(serverTime);
        heartbeat_.start();
        LoadFiles();
    });
    connect(&socket_, &TFrameSocket::FrameArrived, this, &TQuoteSession::HandleFrame);
    connect(&socket_, &TFrameSocket::Lost, this, &TQuoteSession::HandleLoss);
    connect(&requests_, &TRequestChannel::SetupFailed, this, [this](EFrameKind step, const QString& reason) {
        if (!IsReady() || step != KindAllQuotes) return HandleLoss(reason);
        host_.EndRefreshes(kind_);
        // Pushes continue without the other quotes. The subscription is sent again, because new code tables
        // may have changed the indexes.
        if (!subscribed_.empty()) SendSubscription();
    });
}

void TQuoteSession::Start() {
    SetState(ESessionState::Connecting);
    socket_.Open(address_);
}

void TQuoteSession::Stop() {
    heartbeat_.stop();
    retry_.stop();
    requests_.Stop();
    socket_.Close();
    delay_.Begin();
    hasFiles_ = waitsForTables_ = hasNewFiles_ = false;
    fileLoads_ = 0;
    resets_.clear();
    SetState(ESessionState::Offline);
}

void TQuoteSession::LoadFiles() {
    hasFiles_ = waitsForTables_ = false;
    if (!IsReady()) SetState(ESessionState::Loading);
    if (fileLoads_ == 2) return;  // the second one hasn't begun, so it brings the newest files
    ++fileLoads_;
    for (const EServerFile file : {CodeTableFile, MarketListFile}) {
        TServerRequest request;
        request.Kind = KindFile;
        request.File = file;
        requests_.Add(request);
    }
}

void TQuoteSession::UseFiles() {
    waitsForTables_ = false;
    if (!std::exchange(hasNewFiles_, false) && IsReady()) return;
    if (IsReady()) {
        // What arrives before the answer to this subscription may be older than the files.
        SendSubscription();
        Doubt();
    }
    LoadQuotes();
    for (const int index : std::exchange(resets_, {}))
        host_.CodeWasReset(*this, index);
}

void TQuoteSession::LoadQuotes() {
    TServerRequest request;
    request.Kind = KindAllQuotes;
    requests_.Add(request);
}

void TQuoteSession::Subscribe(std::vector<quint16> localIndexes) {
    if (localIndexes == subscribed_) return;
    subscribed_ = std::move(localIndexes);
    if (IsReady()) SendSubscription();
}

void TQuoteSession::SendSubscription() {
    TByteWriter body;
    body.U16(static_cast<quint16>(subscribed_.size()));
    for (const quint16 index : subscribed_)
        body.U16(index);
    socket_.Send(KindSubscribe, body.Result());
}

foundation::TSec1900 TQuoteSession::ServerTime() const {
    const foundation::TSec1900 now = foundation::PcNow();
    return serverTime_ == 0 ? now : LastServerTime() + (now - status_.LastFrame);
}

foundation::TSec1900 TQuoteSession::LastServerTime() const {
    return serverTime_ == 0 ? 0 : serverTime_ + static_cast<quint32>(foundation::GetPcUtcOffset());
}

void TQuoteSession::SetState(ESessionState state) {
    if (state == ESessionState::Ready) status_.Retries = 0, status_.Loss.clear();
    if (state == status_.State) return;
    status_.State = state;
    if (state == ESessionState::Ready) {
        foundation::AddNetLog(QStringLiteral("%1 %2 已连接").arg(status_.Name, status_.Address));
        requests_.SetUp(true);
    }
    host_.StateChanged(*this);
}

void TQuoteSession::NoteTime(foundation::TSec1900 serverTime) {
    serverTime_ = serverTime;
    status_.LastFrame = foundation::PcNow();
}

void TQuoteSession::HandleFrame(const TFrame& frame) {
    NoteTime(frame.Time);
    const auto kind = static_cast<quint8>(frame.Payload[0]);
    if (delay_.Take(platform::ClockNow(), 1000 * qint64(frame.Time), kind == KindHeartbeat + KindAnswer))
        host_.QuotesUpdated();
    const QByteArrayView body = QByteArrayView(frame.Payload).sliced(1);
    bool fits = true;
    switch (kind) {
        case KindPush:
            fits = hasNewFiles_ || host_.TakeChanges(*this, body);
            break;
        case KindSubscribe + KindAnswer: {
            if (hasNewFiles_) break;
            const std::optional<QByteArray> records = UnpackBlock(body);
            fits = records && host_.TakeQuotes(*this, *records, EQuotes::Subscribed);
            break;
        }
        case KindCodeReset:
            fits = body.size() >= 2;
            if (!fits) break;
            if (const int index = TByteReader(body).U16(); hasNewFiles_)
                resets_.push_back(index);
            else
                host_.CodeWasReset(*this, index);
            break;
        case KindFilesChanged:
            hasNewFiles_ = true;
            LoadFiles();
            host_.FilesChanged();
            break;
        default:
            break;
    }
    if (!fits) HandleLoss(QStringLiteral("行情数据无法识别"));
}

void TQuoteSession::HandleLoss(const QString& reason) {
    if (status_.State == ESessionState::Offline) return;  // stopped while handling a frame
    foundation::AddNetLog(QStringLiteral("%1 %2 断开：%3").arg(status_.Name, status_.Address, reason));
    status_.Loss = reason;
    Stop();
    const bool quick = status_.Retries < timings_.QuickRetries;
    ++status_.Retries;
    retry_.start(quick ? timings_.QuickRetry : timings_.SlowRetry);
}

std::optional<QByteArray> TQuoteSession::Encode(const TServerRequest& request) {
    if (!request.IsSetup() && !request.IsWanted()) return std::nullopt;
    TByteWriter body;
    QByteArray asked(THisRequest::WireSize, '\0');
    request.Request.Write(asked.data());
    switch (request.Kind) {
        case KindFile:
            body.U8(request.File).U32(host_.GetFileStamp(*this, request.File));
            break;
        case KindNews:
            body.I32(request.Start).Bytes(asked);
            break;
        case KindHistory: {
            // The index is looked up now, because a new code table may have changed it while the request
            // waited.
            const int index = host_.GetLocalIndex(request.Id.Code);
            if (index < 0) return std::nullopt;
            const EPeriodKind kind = std::min(request.Id.Kind, EPeriodKind::Day);
            body.U8(static_cast<quint8>(kind))
                .U16(static_cast<quint16>(index))
                .Bytes(asked)
                .I32(request.Start);
            break;
        }
        default:
            break;
    }
    return body.Result();
}

bool TQuoteSession::HandleAnswer(const TServerRequest& request, QByteArrayView answer) {
    if (request.Kind == KindFile) {
        TByteReader reader(answer);
        const quint8 file = reader.U8();
        reader.U32();  // the stamp is in the file as well
        if (!reader.Ok() || file != request.File) return false;
        if (reader.Left() > 0) {
            hasNewFiles_ = true;
            const std::optional<QByteArray> bytes = UnpackBlock(reader.Rest());
            const bool isGood = bytes && host_.TakeFile(*this, request.File, *bytes);
            status_.HasBadTable = !isGood;
            if (!isGood) return false;
        }
        if (file == MarketListFile && --fileLoads_ == 0) {
            hasFiles_ = waitsForTables_ = true;
            host_.FilesLoaded(*this);
        }
        return true;
    }
    if (request.Kind == KindAllQuotes) {
        if (hasNewFiles_) return true;  // they are loaded again
        const std::optional<QByteArray> records = UnpackBlock(answer);
        if (!records || !host_.TakeQuotes(*this, *records, EQuotes::All)) return false;
        if (status_.State == ESessionState::Offline) return true;  // stopped by a listener
        if (!subscribed_.empty()) SendSubscription();
        SetState(ESessionState::Ready);
        return true;
    }

    // The request had an index of the old code table.
    if (request.Kind == KindHistory && hasNewFiles_ && !hasFiles_) return requests_.Add(request), true;
    // The answer begins with a copy of the request.
    const std::optional<QByteArray> asked = Encode(request);
    if (!asked) return true;
    if (!answer.startsWith(*asked)) return false;
    TByteReader reader(answer.sliced(asked->size()));
    const qint32 position = reader.I32();
    const std::optional<QByteArray> records = UnpackBlock(reader.Rest());
    return reader.Ok() && records && host_.TakeHistory(request, position, *records);
}

}  // namespace datacenter
