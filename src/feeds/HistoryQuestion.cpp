#include "feeds/HistoryQuestion.h"

namespace feeds {

namespace {

constexpr int AfterRefusal = 1000;
constexpr int AfterSilence = 20000;
constexpr size_t MostMissed = 1000;  // of more, the oldest become one trade

}  // namespace

THistoryQuestion::THistoryQuestion(const datacenter::TMarketServices& services, QObject* parent)
    : QObject(parent), services_(services) {
    repeat_.setSingleShot(true);
    connect(&repeat_, &QTimer::timeout, this, &THistoryQuestion::Send);
}

QList<datacenter::TQuoteCode> THistoryQuestion::GetCodes() {
    return state_ == EState::Idle ? QList<datacenter::TQuoteCode>() : QList{id_.Code};
}

void THistoryQuestion::Ask(const datacenter::TDataID& id, const datacenter::THisRequest& request,
                           qint32 start) {
    id_ = id;
    request_ = request;
    start_ = start;
    state_ = EState::Waiting;
    wasRefused_ = false;
    missed_.clear();
    Send();
}

void THistoryQuestion::AskAgain() {
    // One that is still in the queue is refused, which is fine.
    if (IsWaiting()) services_.Center.RequestHisData(this, id_, request_, start_);
}

void THistoryQuestion::Drop() {
    repeat_.stop();
    state_ = EState::Idle;
}

void THistoryQuestion::Send() {
    const bool isRefused =
        services_.Center.RequestHisData(this, id_, request_, start_) == datacenter::ERequestResult::Refused;
    if (!isRefused) return repeat_.start(AfterSilence);
    if (!std::exchange(wasRefused_, true)) return repeat_.start(AfterRefusal);
    state_ = EState::Failed;
    Q_EMIT Failed();
}

void THistoryQuestion::TakeQuote(const datacenter::TDailyHQ& change) {
    if (state_ == EState::Idle || change.Field != datacenter::FieldVolume || change.Code != id_.Code) return;
    const datacenter::TQuoteRecord* quote = services_.Prices.GetQuoteRecord(id_.Code);
    if (!quote) return;
    if (missed_.size() == MostMissed) missed_.erase(missed_.begin(), missed_.begin() + MostMissed / 2);
    missed_.push_back(*quote);
}

std::vector<datacenter::TQuoteRecord> THistoryQuestion::TakeMissed(quint32 knownVolume) {
    std::vector<datacenter::TQuoteRecord> missed = std::exchange(missed_, {});
    std::erase_if(missed, [knownVolume](const auto& quote) { return quote.Volume <= knownVolume; });
    if (const datacenter::TQuoteRecord* quote = services_.Prices.GetQuoteRecord(id_.Code))
        missed.push_back(*quote);
    return missed;
}

std::optional<datacenter::THisData> THistoryQuestion::TakeAnswer(const datacenter::THisEventParam& answer) {
    if (state_ == EState::Idle || answer.Requester != this || !(answer.Id == id_) ||
        answer.Request != request_)
        return std::nullopt;
    Drop();
    return services_.Center.GetHisData(id_, request_);
}

}  // namespace feeds
