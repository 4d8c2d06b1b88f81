#pragma once

#include "datacenter/DataCenter.h"
#include "datacenter/HistoryRequester.h"

#include <QTimer>

#include <optional>

namespace feeds {

/// One request for history until it is answered: asked again after a refusal and after a long silence. A new
/// question takes the place of the old one, whose answer is then ignored.
class THistoryQuestion : public QObject, public datacenter::IHistoryRequester {
    Q_OBJECT
public:
    explicit THistoryQuestion(const datacenter::TMarketServices& services, QObject* parent = nullptr);

    void Ask(const datacenter::TDataID& id, const datacenter::THisRequest& request, qint32 start = -1);
    /// The answer may have gone down with the connection.
    void AskAgain();
    void Drop();

    /// Neither answered nor given up.
    bool IsWaiting() const { return state_ == EState::Waiting; }
    /// Refused for good; an answer that comes after all is still taken.
    bool HasFailed() const { return state_ == EState::Failed; }
    const datacenter::TDataID& Id() const { return id_; }
    const datacenter::THisRequest& Request() const { return request_; }
    qint32 Start() const { return start_; }
    QList<datacenter::TQuoteCode> GetCodes() override;

    /// An answer lacks what is traded while it is on its way: whoever wants it passes all changes on.
    void TakeQuote(const datacenter::TDailyHQ& change);
    /// The quotes of those trades, and the newest one, as far as they go beyond a volume that is known.
    std::vector<datacenter::TQuoteRecord> TakeMissed(quint32 knownVolume);

    /// Nothing for an answer to another question.
    std::optional<datacenter::THisData> TakeAnswer(const datacenter::THisEventParam& answer);

Q_SIGNALS:
    void Failed();

private:
    enum class EState { Idle, Waiting, Failed };

    void Send();

    datacenter::TMarketServices services_;
    datacenter::TDataID id_;
    datacenter::THisRequest request_;
    qint32 start_ = -1;
    EState state_ = EState::Idle;
    bool wasRefused_ = false;
    std::vector<datacenter::TQuoteRecord> missed_;
    QTimer repeat_;
};

}  // namespace feeds
