#pragma once

#include "datacenter/DataCenter.h"
#include "datacenter/HistoryRequester.h"

#include <optional>

namespace feeds {

/// One request for history until it is answered. A new question takes the place of the old one, whose answer
/// is then ignored.
class THistoryQuestion : public QObject, public datacenter::IHistoryRequester {
public:
    explicit THistoryQuestion(const datacenter::TMarketServices& services) : services_(services) {}

    void Ask(const datacenter::TDataID& id, const datacenter::THisRequest& request, qint32 start = -1);
    /// Another server may have taken the place of the one that was asked, or know the code by now.
    void AskAgain();
    /// The user has come back to what was asked for.
    void PutFirst();
    void Drop() { isWaiting_ = false; }

    bool IsWaiting() const { return isWaiting_; }
    const datacenter::TDataID& Id() const { return id_; }
    const datacenter::THisRequest& Request() const { return request_; }
    qint32 Start() const { return start_; }
    /// The code's quote when it was asked.
    const datacenter::TQuoteRecord& Quote() const { return quote_; }
    bool Wants(const datacenter::TDataID& id, const datacenter::THisRequest& request) const override {
        return isWaiting_ && id == id_ && request == request_;
    }

    /// An answer lacks what is traded while it is on its way: whoever wants it passes all changes on.
    void TakeQuote(const datacenter::TDailyHQ& change);
    /// The quotes of those trades, and the newest one, as far as they go beyond a volume that is known.
    std::vector<datacenter::TQuoteRecord> TakeMissed(quint32 knownVolume);

    /// Nothing for an answer to another question.
    std::optional<datacenter::THisData> TakeAnswer(const datacenter::THisEventParam& answer);

private:
    datacenter::TMarketServices services_;
    datacenter::TDataID id_;
    datacenter::THisRequest request_;
    qint32 start_ = -1;
    datacenter::TQuoteRecord quote_;
    bool isWaiting_ = false;
    std::vector<datacenter::TQuoteRecord> missed_;
};

}  // namespace feeds
