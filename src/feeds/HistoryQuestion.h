#pragma once

#include "datacenter/DataCenter.h"
#include "datacenter/HistoryRequester.h"

#include <QTimer>

#include <functional>
#include <optional>

namespace feeds {

/// One request for history, until it is answered. A new request replaces it, and the old answer is ignored.
class THistoryQuestion : public QObject, public datacenter::IHistoryRequester {
public:
    explicit THistoryQuestion(const datacenter::TMarketServices& services) : services_(services) {}

    void Ask(const datacenter::TDataID& id, const datacenter::THisRequest& request, qint32 start = -1);
    /// Repeats the request if it isn't answered: another server may have taken over, or the code may have
    /// become known.
    void AskAgain();
    /// Lets the request go first, because the user is looking at this data again.
    void Prioritize();
    void Drop();

    bool IsWaiting() const { return isWaiting_; }
    const datacenter::TDataID& Id() const { return id_; }
    const datacenter::THisRequest& Request() const { return request_; }
    qint32 Start() const { return start_; }
    /// The code's quote at the time of the request.
    const datacenter::TQuoteRecord& Quote() const { return quote_; }
    bool Wants(const datacenter::TDataID& id, const datacenter::THisRequest& request) const override {
        return isWaiting_ && id == id_ && request == request_;
    }

    /// To be called for every quote change: the answer will lack the trades that are made while it is on its
    /// way.
    void TakeQuote(const datacenter::TDailyHQ& change);
    /// The quotes of those trades, if their volume is above `knownVolume`, and the present quote.
    std::vector<datacenter::TQuoteRecord> TakeMissed(quint32 knownVolume);

    /// Returns std::nullopt for the answer to another request.
    std::optional<datacenter::THisData> TakeAnswer(const datacenter::THisEventParam& answer);
    /// Calls `ask` after a pause, unless there is another request before. For an answer without records that
    /// the server should have. The pause doubles with each one in a row.
    void TryLater(std::function<void()> ask);

private:
    datacenter::TMarketServices services_;
    datacenter::TDataID id_;
    datacenter::THisRequest request_;
    qint32 start_ = -1;
    datacenter::TQuoteRecord quote_;
    bool isWaiting_ = false;
    int emptyAnswers_ = 0;  // in a row
    QTimer later_;
    std::vector<datacenter::TQuoteRecord> missed_;
};

}  // namespace feeds
