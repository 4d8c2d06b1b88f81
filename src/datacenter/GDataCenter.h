#pragma once

#include <QDeadlineTimer>
#include <QPointer>
#include <QSet>
#include <QTimer>

#include <array>
#include <deque>
#include <set>

#include "datacenter/DataCenter.h"
#include "datacenter/HistoryCache.h"
#include "datacenter/LoginClient.h"
#include "datacenter/PushFeed.h"
#include "datacenter/QuoteSession.h"
#include "platform/Clock.h"

namespace datacenter {

/// The centre of all market data: owns the sessions with the quote servers, keeps quotes, history and code
/// tables up to date, and informs the listener. A change of a contract is also reported for the user's
/// spreads that contain it.
class TGDataCenter : public QObject, public TQDataCenter, private ISessionHost {
    Q_OBJECT
public:
    TGDataCenter(TCodeTables& tables, TMarketList& markets, TCodeHandler& codes, TQuotePrices& prices);
    ~TGDataCenter() override;

    void SetListener(IMarketDataListener* listener) { listener_ = listener; }
    void SetTimings(const TSessionTimings& timings) { timings_ = timings; }

    /// Starts one session for each quote server in the login answer, at most six.
    void Start(const TLoginAnswer& login);
    void Stop();
    bool IsConnected() const { return connected_; }
    std::vector<TSessionStatus> GetStatus() const;

    ERequestResult RequestHisData(QObject* requester, const TDataID& id, const THisRequest& request,
                                  qint32 start = -1) override;
    void Prioritize(IHistoryRequester& requester) override;
    THisData GetHisData(const TDataID& id, const THisRequest& request) const override;
    foundation::TSec1900 GetLastTradeDay(const TQuoteCode& code) const override;
    foundation::TDateTime GetQuoteTime(const TQuoteCode& code, bool shift) const override;
    void RequestNews(QObject* requester, qint32 category, const THisRequest& request) override;
    foundation::TSec1900 GetCodeServerTime(const TQuoteCode& code) const override;
    foundation::TSec1900 GetCodeMarketTime(const TQuoteCode& code) const override;
    void Subscribe(const std::vector<TQuoteCode>& codes) override;
    void RefreshQuotes(const std::vector<TQuoteCode>& codes, QObject* receiver,
                       std::function<void()> done) override;
    bool IsLive(const TQuoteCode& code) const override;
    bool IsCurrent(const TQuoteCode& code) const override;
    const TDataCenter_V3HttpNews* GetHttpNews() const override { return httpNews_.get(); }

Q_SIGNALS:
    /// Emitted once after `Start`, when the first quotes are stored.
    void Connected();
    void StatusChanged();

private:
    /// State of one kind of server.
    struct TLink {
        const TQuoteSession* Session = nullptr;  // whose subscription counts; null if none is ready
        QSet<TQuoteCode> Live;                   // subscribed codes whose present quote has arrived
        foundation::TSec1900 LostAt = 0;         // last server time of the lost session
        QDeadlineTimer Pause;                    // until missing quotes may be requested again
    };

    /// An answer from the disk or from the user's spreads, without a request to a server.
    struct TOwnAnswer {
        TServerRequest Request;
        THisData Data;
    };

    struct TRefresh {
        QPointer<QObject> Receiver;
        std::function<void()> Done;
        std::set<EServerKind> WaitsFor;

        void Tell() const;
    };

    quint32 GetFileStamp(const TQuoteSession& session, EServerFile file) override;
    bool TakeFile(const TQuoteSession& session, EServerFile file, const QByteArray& bytes) override;
    void FilesLoaded(TQuoteSession& session) override;
    bool TakeQuotes(const TQuoteSession& session, const QByteArray& records, EQuotes which) override;
    bool TakeChanges(const TQuoteSession& session, QByteArrayView groups) override;
    void CodeWasReset(const TQuoteSession& session, int localIndex) override;
    void FilesChanged() override;
    bool TakeHistory(const TServerRequest& request, qint32 position, const QByteArray& records) override;
    int GetLocalIndex(const TQuoteCode& code) override;
    void StateChanged(TQuoteSession& session) override;
    void QuotesUpdated() override;
    void EndRefreshes(EServerKind server) override;

    /// The session of this kind that is ready, otherwise the first one; nullptr if there is none.
    TQuoteSession* FindSession(EServerKind kind) const;
    void ReloadCodeTables();
    void SendSubscriptions();
    void DeliverChange(const TDailyHQ& change);
    /// Repeats the subscription if the code isn't live although its changes arrive: the server's answer
    /// lacked its quote. The changes alone don't make it live, as the other fields may be old.
    void RequestMissingQuote(const TQuoteCode& code);
    void DeliverHistory(const TServerRequest& request, THisData data);
    TServerRequest MakeRequest(QObject* requester, const TDataID& id, const THisRequest& request,
                               qint32 start);
    quint64 TakeTurn();
    ERequestResult AnswerLater(const TServerRequest& request, THisData data);
    void DeliverOwnAnswers();
    void ResetCode(const TQuoteCode& code);
    /// Whether pages may hold history of the code that has to be kept up to date.
    bool IsFollowed(const TQuoteCode& code) const;
    bool HasNewDaySince(const TQuoteCode& code, foundation::TSec1900 pcTime) const;
    TLink& LinkOf(const TQuoteSession& session) { return links_[static_cast<size_t>(session.Kind())]; }
    template <typename TCall>
    void Tell(TCall&& call);

    TCodeTables& tables_;
    TMarketList& markets_;
    TCodeHandler& codes_;
    TQuotePrices& prices_;
    THistoryCache history_;
    TPushFeed feed_;
    TSessionTimings timings_;
    IMarketDataListener* listener_ = nullptr;
    std::vector<std::unique_ptr<TQuoteSession>> sessions_;
    /// Ended sessions, kept until this object is destroyed: a listener may call `Stop` while one of them is
    /// still executing, for example from a modal dialog.
    std::vector<std::unique_ptr<TQuoteSession>> ended_;
    std::unique_ptr<TDataCenter_V3HttpNews> httpNews_;
    QByteArray marketList_;  // the last one received; every session sends the same
    QSet<TQuoteCode> subscribed_;
    std::array<TLink, ServerKindCount> links_;  // by server kind
    std::vector<TRefresh> refreshes_;
    std::vector<TOwnAnswer> ownAnswers_;
    std::deque<std::pair<TDataID, foundation::TSec1900>> savedDays_;  // the latest days saved on disk
    QTimer filesWait_, tableReload_, look_;
    platform::TStallDetector stalls_;
    bool tablesChanged_ = false;
    bool connected_ = false;
    bool lacksQuotes_ = false;  // whether some codes of the server that is pushing aren't live
    quint64 turns_ = 0;         // number of the user's latest action; see `TakeTurn`
    bool isActing_ = false;     // until the present event has been handled
    bool isTelling_ = false;    // while the listener is being called
};

}  // namespace datacenter
