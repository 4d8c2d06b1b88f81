#include "feeds/HistoryQuestion.h"

namespace feeds {

namespace {

constexpr size_t MostMissed = 1000;  // if there are more, the oldest become one trade

}  // namespace

void THistoryQuestion::Ask(const datacenter::TDataID& id, const datacenter::THisRequest& request,
                           qint32 start) {
    const bool isUnderWay = isWaiting_ && id == id_ && request == request_ && start == start_;
    if (!isUnderWay) {
        ++Question;
        if (id != id_) emptyAnswers_ = 0;
        id_ = id;
        request_ = request;
        start_ = start;
        isWaiting_ = true;
        later_.stop();
        missed_.clear();
        const datacenter::TQuoteRecord* quote = services_.Prices.GetQuoteRecord(id.Code);
        quote_ = quote ? *quote : datacenter::TQuoteRecord();
    }
    AskAgain();
}

void THistoryQuestion::AskAgain() {
    if (isWaiting_) services_.Center.RequestHisData(this, id_, request_, start_);
}

void THistoryQuestion::Drop() {
    isWaiting_ = false;
    later_.stop();
}

void THistoryQuestion::Prioritize() {
    services_.Center.Prioritize(*this);
    AskAgain();
}

void THistoryQuestion::TakeQuote(const datacenter::TDailyHQ& change) {
    if (!isWaiting_ || change.Field != datacenter::FieldVolume || change.Code != id_.Code) return;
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
    if (answer.Requester != this || !Wants(answer.Id, answer.Request)) return std::nullopt;
    Drop();
    const std::optional<datacenter::THisData> data = services_.Center.GetHisData(id_, request_);
    if (data && std::max({data->Ticks.size(), data->Minutes.size(), data->Bars.size()}) > 1)
        emptyAnswers_ = 0;
    return data;
}

void THistoryQuestion::TryLater(std::function<void()> ask) {
    constexpr int Pause = 500, MostDoublings = 12;
    emptyAnswers_ = std::min(emptyAnswers_ + 1, MostDoublings);
    later_.setSingleShot(true);
    later_.disconnect();
    connect(&later_, &QTimer::timeout, this, ask);
    later_.start(Pause << emptyAnswers_);
}

}  // namespace feeds
