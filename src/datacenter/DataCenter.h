#pragma once

#include <QObject>

#include <functional>
#include <vector>

#include "datacenter/CodeHandler.h"
#include "datacenter/QuotePrices.h"
#include "datacenter/SpreadData.h"

namespace datacenter {

/// Who gets what the hub hands out. The shell implements it and passes everything on to the pages.
class IMarketDataListener {
public:
    virtual ~IMarketDataListener() = default;
    virtual void OnRealHQ(const TDailyHQ& change) = 0;
    virtual void OnQuotesUpdated() = 0;
    virtual void OnHisData(const THisEventParam& answer) = 0;
    virtual void CodeReset(const TQuoteCode& code) = 0;
    /// After the code tables or the market list changed: the main window first, then every page's markets.
    virtual void CodeTablesReloaded() = 0;
};

enum class ERequestResult { Refused = 1, Accepted = 3 };

/// The answer to GetHisData: the cached records of the kind that was asked for.
struct THisData {
    qint32 Position = 0;
    std::vector<TTickRecord> Ticks;
    std::vector<TMinuteRecord> Minutes;
    std::vector<TKLineBar> Bars;
    std::vector<TNewsItem> News;
};

class IHistoryRequester;
class TDataCenter_V3HttpNews;

/// What pages see of the data centre. Everything runs on the user-interface thread.
class TQDataCenter {
public:
    virtual ~TQDataCenter() = default;

    /// Returns at once. The answer is cached, then announced to every page; never from inside this call.
    virtual ERequestResult RequestHisData(QObject* requester, const TDataID& id, const THisRequest& request,
                                          qint32 start = -1) = 0;
    /// The user looks at what this requester has: its questions go first until he turns to another.
    virtual void PutFirst(IHistoryRequester&) {}
    /// The cached answer, oldest record first; empty when there is none.
    virtual THisData GetHisData(const TDataID& id, const THisRequest& request) const = 0;
    /// Start of the code's latest trading day, in market time.
    virtual foundation::TSec1900 GetLastTradeDay(const TQuoteCode& code) const = 0;
    /// Time of the last quote, now when there is none; `shift` moves it to Beijing time.
    virtual foundation::TDateTime GetQuoteTime(const TQuoteCode& code, bool shift) const = 0;
    /// The answer is cached and announced under GetNewsID(category).
    virtual void RequestNews(QObject* requester, qint32 category, const THisRequest& request) = 0;

    /// Last server time of the session that serves the code, on this computer's clock; now without one.
    virtual foundation::TSec1900 GetCodeServerTime(const TQuoteCode& code) const = 0;
    virtual foundation::TSec1900 GetCodeMarketTime(const TQuoteCode& code) const = 0;

    /// Replaces the list of codes whose changes are wanted, over all sessions.
    virtual void Subscribe(const std::vector<TQuoteCode>& codes) = 0;

    /// Loads the newest quotes of every server that has one of these codes, then calls `done` once, never
    /// from inside this call and not when the receiver is gone. Nobody waits for a server that is away.
    virtual void RefreshQuotes(const std::vector<TQuoteCode>& codes, QObject* receiver,
                               std::function<void()> done) = 0;
    /// Whether the code's price is known: its changes are subscribed, and what it was before has come.
    virtual bool IsLive(const TQuoteCode& code) const = 0;
    /// For whoever orders by himself when quotes come: whether they are those of now. After a stall of the
    /// line or of this program what has piled up comes first; OnQuotesUpdated tells when it is over.
    virtual bool IsCurrent(const TQuoteCode& code) const = 0;

    /// Where news come from over HTTP; nullptr before the first login.
    virtual const TDataCenter_V3HttpNews* GetHttpNews() const { return nullptr; }
    static TDataID GetNewsID(qint32 category);
};

/// The services that live from the start of a program to its end, handed to everyone who reads market data.
struct TMarketServices {
    TCodeTables& Tables;
    TMarketList& Markets;
    TCodeHandler& Codes;
    TQuotePrices& Prices;
    TQDataCenter& Center;
};

}  // namespace datacenter
