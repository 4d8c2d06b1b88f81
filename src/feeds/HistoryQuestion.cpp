#include "feeds/HistoryQuestion.h"

namespace feeds {

namespace {

constexpr int AfterRefusal = 1000;
constexpr int AfterSilence = 20000;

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
    answers_ = 0;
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

bool THistoryQuestion::AwaitsMembers(const datacenter::THisData& data) {
    if (id_.Code.Market != datacenter::ArbitrageMarket || !datacenter::TLDataIntf) return false;
    const bool isEmpty = data.Ticks.empty() && data.Minutes.empty() && data.Bars.empty();
    return isEmpty && ++answers_ < int(datacenter::TLDataIntf->GetMembers(id_.Code).size());
}

std::optional<datacenter::THisData> THistoryQuestion::TakeAnswer(const datacenter::THisEventParam& answer) {
    if (state_ == EState::Idle || answer.Requester != this || !(answer.Id == id_) ||
        answer.Request != request_)
        return std::nullopt;
    datacenter::THisData data = services_.Center.GetHisData(id_, request_);
    if (AwaitsMembers(data)) return std::nullopt;
    Drop();
    return data;
}

}  // namespace feeds
