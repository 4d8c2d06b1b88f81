#pragma once

#include <QObject>

#include <functional>
#include <vector>

#include "datacenter/CodeHandler.h"
#include "datacenter/QuotePrices.h"
#include "datacenter/SpreadData.h"

namespace datacenter {

/// Receives quotes, history and changes of code tables from `TGDataCenter`. The main window's
/// `TComponentList` implements it and passes everything on to the pages.
class IMarketDataListener {
public:
    virtual ~IMarketDataListener() = default;
    virtual void OnRealHQ(const TDailyHQ& change) = 0;
    virtual void OnQuotesUpdated() = 0;
    virtual void OnHisData(const THisEventParam& answer) = 0;
    virtual void CodeReset(const TQuoteCode& code) = 0;
    /// Called after the code tables or the market list have changed.
    virtual void CodeTablesReloaded() = 0;
};

enum class ERequestResult { Refused = 1, Accepted = 3 };

/// Result of `GetHisData`. Only the list for the requested kind is filled.
struct THisData {
    qint32 Position = 0;
    std::vector<TTickRecord> Ticks;
    std::vector<TMinuteRecord> Minutes;
    std::vector<TKLineBar> Bars;
    std::vector<TNewsItem> News;
};

class IHistoryRequester;
class TDataCenter_V3HttpNews;

/// The interface through which pages get market data. To be used on the user-interface thread.
class TQDataCenter {
public:
    virtual ~TQDataCenter() = default;

    /// Requests history and returns at once. When the answer has come, it is cached and `OnHisData` is
    /// called, never from inside this call.
    virtual ERequestResult RequestHisData(QObject* requester, const TDataID& id, const THisRequest& request,
                                          qint32 start = -1) = 0;
    /// Lets the requests of this requester go before all others, because the user is looking at it now.
    virtual void Prioritize(IHistoryRequester&) {}
    /// The cached answer, oldest record first; empty if there is none.
    virtual THisData GetHisData(const TDataID& id, const THisRequest& request) const = 0;
    /// Start of the code's latest trading day, in market time.
    virtual foundation::TSec1900 GetLastTradeDay(const TQuoteCode& code) const = 0;
    /// Time of the latest quote, or the present time without one. `shift` converts it to Beijing time.
    virtual foundation::TDateTime GetQuoteTime(const TQuoteCode& code, bool shift) const = 0;
    /// Requests news. The answer is cached and announced under `GetNewsID(category)`.
    virtual void RequestNews(QObject* requester, qint32 category, const THisRequest& request) = 0;

    /// The present time of the server that serves the code, on this computer's clock; the computer's own time
    /// before the first connection.
    virtual foundation::TSec1900 GetCodeServerTime(const TQuoteCode& code) const = 0;
    virtual foundation::TSec1900 GetCodeMarketTime(const TQuoteCode& code) const = 0;

    /// Replaces the list of codes whose quote changes the servers send.
    virtual void Subscribe(const std::vector<TQuoteCode>& codes) = 0;

    /// Loads the newest quotes from every server that has one of these codes, then calls `done` once: never
    /// from inside this call, and not if the receiver is deleted. Servers without a connection are skipped.
    virtual void RefreshQuotes(const std::vector<TQuoteCode>& codes, QObject* receiver,
                               std::function<void()> done) = 0;
    /// Whether the code's quote is kept up to date: its changes are subscribed, and its present quote has
    /// arrived.
    virtual bool IsLive(const TQuoteCode& code) const = 0;
    /// Whether quotes are recent and belong to their codes, for services that send orders by themselves.
    /// After the line or this program has been blocked, old quotes arrive first. While the server has new
    /// code tables that aren't loaded yet, its quotes may be those of other contracts. `OnQuotesUpdated` is
    /// called when that is over.
    virtual bool IsCurrent(const TQuoteCode& code) const = 0;

    /// The addresses of the HTTP news servers; nullptr before the first login.
    virtual const TDataCenter_V3HttpNews* GetHttpNews() const { return nullptr; }
    static TDataID GetNewsID(qint32 category);
};

/// The market-data services, which exist as long as the program. Passed to everything that reads market data.
struct TMarketServices {
    TCodeTables& Tables;
    TMarketList& Markets;
    TCodeHandler& Codes;
    TQuotePrices& Prices;
    TQDataCenter& Center;
};

}  // namespace datacenter
