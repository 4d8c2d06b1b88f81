#include "datacenter/GDataCenter.h"

#include <algorithm>
#include <utility>

#include "datacenter/DiskHistory.h"
#include "datacenter/HistoryRequester.h"
#include "datacenter/HttpNews.h"
#include "datacenter/TradingTimes.h"
#include "foundation/Log.h"
#include "platform/Paths.h"

namespace datacenter {

using foundation::Sec1900DayStart;
using foundation::TSec1900;

namespace {

constexpr size_t MaxSessions = 6;
constexpr size_t MostSavedDays = 100;  // more than are loaded in the seconds before a notice arrives

void SaveFile(const QString& path, const QByteArray& bytes) {
    QString error;
    if (!platform::WriteFileSafely(path, bytes, &error)) foundation::WriteLog(error);
}

// Whether a whole day of ticks or minutes is requested.
bool IsDayRequest(const TDataID& id, const THisRequest& request) {
    return request.Mode == 0 && (id.Kind == EPeriodKind::Ticks || id.Kind == EPeriodKind::Minutes);
}

std::vector<TQuoteCode> SpreadsOf(const TCodeHandler& codes, const TQuoteCode& member) {
    return codes.TLDataIntf ? codes.TLDataIntf->GetSpreadCodes(member) : std::vector<TQuoteCode>();
}

TSec1900 RequestedDay(const THisRequest& request) {
    return Sec1900DayStart(static_cast<TSec1900>(request.From));
}

}  // namespace

TGDataCenter::TGDataCenter(TCodeTables& tables, TMarketList& markets, TCodeHandler& codes,
                           TQuotePrices& prices)
    : tables_(tables),
      markets_(markets),
      codes_(codes),
      prices_(prices),
      feed_(codes, prices, history_, [this](const TDailyHQ& change) { DeliverChange(change); }) {
    filesWait_.setSingleShot(true);
    tableReload_.setSingleShot(true);
    connect(&filesWait_, &QTimer::timeout, this, &TGDataCenter::ReloadCodeTables);
    connect(&tableReload_, &QTimer::timeout, this, [this] {
        for (const auto& session : sessions_) {
            if (session->IsReady()) session->LoadFiles();
        }
    });
    connect(&look_, &QTimer::timeout, this, [this] {
        if (!stalls_.Look()) return;
        for (const auto& session : sessions_)
            if (session->IsReady()) session->Doubt();
    });
    look_.start(1000);
}

TGDataCenter::~TGDataCenter() {
    for (const auto& session : sessions_)
        session->Stop();
}

template <typename TCall>
void TGDataCenter::Tell(TCall&& call) {
    if (!listener_ || sessions_.empty()) return;  // a listener may have called `Stop`
    const bool before = std::exchange(isTelling_, true);
    try {
        call(*listener_);
    } catch (const std::exception& error) {
        foundation::WriteLog(QStringLiteral("行情通知处理出错：%1").arg(QString::fromUtf8(error.what())));
    }
    isTelling_ = before;
}

void TGDataCenter::Start(const TLoginAnswer& login) {
    Stop();
    ISessionHost& host = *this;
    httpNews_ = std::make_unique<TDataCenter_V3HttpNews>(login.Servers);
    for (const TServerEntry& server : login.Servers) {
        if (server.Type < 0 || server.Type >= ServerKindCount || sessions_.size() == MaxSessions) continue;
        TByteWriter first;
        first.ShortText(login.User).ShortText(login.Ticket).U8(static_cast<quint8>(server.Type));
        sessions_.push_back(std::make_unique<TQuoteSession>(
            static_cast<EServerKind>(server.Type), server.Name,
            TQuoteServerAddress{server.Host, server.Port, first.Result()}, timings_, host));
    }
    tablesChanged_ = true;  // so that the listener gets `CodeTablesReloaded` at least once
    for (const auto& session : sessions_)
        session->Start();
}

void TGDataCenter::Stop() {
    filesWait_.stop();
    tableReload_.stop();
    ownAnswers_.clear();
    connected_ = false;
    for (std::unique_ptr<TQuoteSession>& session : std::exchange(sessions_, {})) {
        session->Stop();
        ended_.push_back(std::move(session));
    }
    Q_EMIT StatusChanged();
}

std::vector<TSessionStatus> TGDataCenter::GetStatus() const {
    std::vector<TSessionStatus> status;
    for (const auto& session : sessions_)
        status.push_back(session->Status());
    return status;
}

TQuoteSession* TGDataCenter::FindSession(EServerKind kind) const {
    TQuoteSession* first = nullptr;
    for (const auto& session : sessions_) {
        if (session->Kind() != kind) continue;
        if (session->IsReady()) return session.get();
        if (!first) first = session.get();
    }
    return first;
}

void TGDataCenter::StateChanged(TQuoteSession& session) {
    TLink& link = LinkOf(session);
    const TQuoteSession* found = FindSession(session.Kind());
    const TQuoteSession* serving = found && found->IsReady() ? found : nullptr;
    if (std::exchange(link.Session, serving) != serving) {
        if (!serving) link.LostAt = session.LastServerTime();
        // Pages show that these quotes are no longer updated.
        if (!std::exchange(link.Live, {}).isEmpty())
            QMetaObject::invokeMethod(this, &TGDataCenter::QuotesUpdated, Qt::QueuedConnection);
        EndRefreshes(session.Kind());
    }
    SendSubscriptions();
    Q_EMIT StatusChanged();
    if (session.IsReady() && !connected_) {
        connected_ = true;
        Q_EMIT Connected();
    }
}

// Code tables and market list

quint32 TGDataCenter::GetFileStamp(const TQuoteSession& session, EServerFile file) {
    return file == CodeTableFile ? tables_.GetStamp(session.Kind()) : markets_.GetStamp();
}

bool TGDataCenter::TakeFile(const TQuoteSession& session, EServerFile file, const QByteArray& bytes) {
    if (file == CodeTableFile) {
        feed_.Finish();  // the rest of these changes has indexes of the old table
        const TCodeTables::TLoadResult result = tables_.SetTable(session.Kind(), bytes);
        if (!result.Ok) {
            // With the old table, quotes could be assigned to wrong codes. So the session can't continue.
            foundation::WriteLog(result.Error);
            return false;
        }
        ClearDiskHistory(result.Changed);
        for (const TQuoteCode& code : result.Changed) {
            LinkOf(session).Live.remove(code);
            *prices_.GetRecordByIndex(codes_.GetServerIndex(code)) = {};
            if (connected_ && IsFollowed(code)) ResetCode(code);
        }
        // Between the server's change and its notice, history was answered by the new indexes: it belongs to
        // other codes.
        std::erase_if(savedDays_, [&](const auto& saved) {
            const bool isMoved = std::ranges::find(result.Moved, saved.first.Code) != result.Moved.end();
            if (isMoved) RemoveDiskHistory(saved.first, saved.second);
            return isMoved;
        });
        for (const TQuoteCode& code : result.Moved)
            if (connected_ && IsFollowed(code)) ResetCode(code);
        SaveFile(platform::AppPath(TCodeTables::TableFileName(session.Kind())), bytes);
        tablesChanged_ |= result.IsNew;
    } else {
        if (bytes == marketList_) return true;
        marketList_ = bytes;
        const std::vector<TMarket> before = markets_.GetMarkets();
        QString error;
        if (!markets_.SetDocument(bytes, &error)) {
            foundation::WriteLog(QStringLiteral("服务器的市场列表无法使用：%1").arg(error));
            return true;
        }
        SaveFile(TMarketList::FilePath(), bytes);
        tablesChanged_ |= markets_.GetMarkets() != before;
        // Charts of codes whose trading hours have changed are loaded again.
        for (const TMarket& market : before) {
            const TMarket* now = markets_.Find(market.Id);
            if (!connected_ || !now || now->TradeTime == market.TradeTime) continue;
            for (const TQuoteCode& code : std::vector(subscribed_.begin(), subscribed_.end()))
                if (code.Market == market.Id) ResetCode(code);
        }
    }
    return true;
}

void TGDataCenter::FilesLoaded(TQuoteSession&) {
    const bool all =
        std::all_of(sessions_.begin(), sessions_.end(), [](const auto& item) { return item->IsSettled(); });
    if (all)
        ReloadCodeTables();
    else if (!filesWait_.isActive())
        filesWait_.start(timings_.FilesWait);
}

void TGDataCenter::FilesChanged() {
    // Looks again after a while, as the files may not have been complete yet. Other servers may have new
    // ones, too.
    if (!tableReload_.isActive()) tableReload_.start(timings_.TableReload);
}

void TGDataCenter::ReloadCodeTables() {
    filesWait_.stop();
    const bool changed = std::exchange(tablesChanged_, false);
    if (changed) {
        SendSubscriptions();
        Tell([](IMarketDataListener& listener) { listener.CodeTablesReloaded(); });
    }
    for (size_t at = 0; at < sessions_.size(); ++at) {
        if (sessions_[at]->WaitsForTables())
            sessions_[at]->UseFiles();
        else if (changed && sessions_[at]->IsReady())
            sessions_[at]->LoadQuotes();
    }
}

int TGDataCenter::GetLocalIndex(const TQuoteCode& code) {
    const TCodeItem* item = tables_.Find(code);
    return item ? item->Record.LocalIndex : -1;
}

// Quotes

void TGDataCenter::Subscribe(const std::vector<TQuoteCode>& codes) {
    subscribed_ = QSet<TQuoteCode>(codes.begin(), codes.end());
    for (TLink& link : links_)
        link.Live.intersect(subscribed_);
    SendSubscriptions();
}

void TGDataCenter::SendSubscriptions() {
    std::array<std::vector<quint16>, ServerKindCount> indexes;
    for (const TQuoteCode& code : subscribed_) {
        const TCodeItem* item = code.Market == ArbitrageMarket ? nullptr : tables_.Find(code);
        if (item) indexes[static_cast<size_t>(item->Server)].push_back(item->Record.LocalIndex);
    }
    for (std::vector<quint16>& list : indexes)
        std::sort(list.begin(), list.end());
    for (const auto& session : sessions_) {
        const bool serves = FindSession(session->Kind()) == session.get();
        session->Subscribe(serves ? indexes[static_cast<size_t>(session->Kind())] : std::vector<quint16>());
    }
}

bool TGDataCenter::TakeQuotes(const TQuoteSession& session, const QByteArray& records, EQuotes which) {
    if (records.size() % TQuoteRecord::WireSize != 0) return false;
    feed_.Finish();
    TLink& link = LinkOf(session);
    const bool isAll = which == EQuotes::All;
    const bool isBack = isAll && !link.Session && link.LostAt != 0;
    std::vector<TQuoteCode> incomplete;
    for (qsizetype at = 0; at < records.size(); at += TQuoteRecord::WireSize) {
        const TQuoteRecord quote = TQuoteRecord::Read(records.constData() + at);
        const TCodeItem* item = tables_.FindServerCode(session.Kind(), quote.LocalIndex);
        if (!item) continue;
        // Subscribed codes are updated in order on the push connection. This snapshot comes on the other one
        // and may be newer: several trades would then look like one.
        if (isAll && link.Live.contains(item->Code)) continue;
        // This answer holds only the codes of one subscription or reset, so the earlier ones stay live.
        if (!isAll && subscribed_.contains(item->Code)) link.Live.insert(item->Code);
        TQuoteRecord& held = *prices_.GetRecordByIndex(item->GlobalIndex);
        const bool hasTraded =
            quote.Volume != held.Volume || Sec1900DayStart(quote.Time) != Sec1900DayStart(held.Time);
        held = quote;
        // After a reconnection, the history lacks the trades made in the meantime, and the reset at the start
        // of a new day may have been missed. So the code is reset below. Otherwise only the trades of a
        // moment are missing, and `Grow` adds them as one.
        if (isBack && IsFollowed(item->Code) && (hasTraded || HasNewDaySince(item->Code, link.LostAt)))
            incomplete.push_back(item->Code);
        else
            history_.Grow(item->Code, quote);
    }
    if (codes_.TLDataIntf) codes_.TLDataIntf->ComputeAll();
    // Resets come before `QuotesUpdated`. Otherwise charts would show the volume of the whole day as one
    // trade.
    for (const TQuoteCode& code : incomplete) {
        if (HasNewDaySince(code, link.LostAt)) ClearDiskHistory({code});  // as `CodeWasReset` does
        ResetCode(code);
    }
    QuotesUpdated();
    if (isAll) EndRefreshes(session.Kind());
    return true;
}

void TGDataCenter::RefreshQuotes(const std::vector<TQuoteCode>& codes, QObject* receiver,
                                 std::function<void()> done) {
    TRefresh refresh{receiver, std::move(done), {}};
    const auto add = [&](const TQuoteCode& code) {
        if (code.Market != ArbitrageMarket && tables_.Find(code))
            refresh.WaitsFor.insert(codes_.GetServerType(code));
    };
    for (const TQuoteCode& code : codes) {
        add(code);
        if (code.Market != ArbitrageMarket || !codes_.TLDataIntf) continue;
        for (const TQuoteCode& member : codes_.TLDataIntf->GetMembers(code))
            add(member);
    }
    for (auto server = refresh.WaitsFor.begin(); server != refresh.WaitsFor.end();) {
        TQuoteSession* session = FindSession(*server);
        if (!session || !session->IsReady()) {
            server = refresh.WaitsFor.erase(server);
            continue;
        }
        const bool isAsked = std::any_of(refreshes_.begin(), refreshes_.end(), [&](const TRefresh& other) {
            return other.WaitsFor.contains(*server);
        });
        if (!isAsked) session->LoadQuotes();
        ++server;
    }
    if (refresh.WaitsFor.empty())
        refresh.Tell();
    else
        refreshes_.push_back(std::move(refresh));
}

void TGDataCenter::TRefresh::Tell() const {
    if (Receiver) QMetaObject::invokeMethod(Receiver, Done, Qt::QueuedConnection);
}

void TGDataCenter::EndRefreshes(EServerKind server) {
    for (TRefresh& refresh : refreshes_)
        if (refresh.WaitsFor.erase(server) > 0 && refresh.WaitsFor.empty()) refresh.Tell();
    std::erase_if(refreshes_, [](const TRefresh& refresh) { return refresh.WaitsFor.empty(); });
}

bool TGDataCenter::IsLive(const TQuoteCode& code) const {
    if (code.Market == ArbitrageMarket) {
        const std::vector<TQuoteCode> members =
            codes_.TLDataIntf ? codes_.TLDataIntf->GetMembers(code) : std::vector<TQuoteCode>();
        return !members.empty() && std::all_of(members.begin(), members.end(), [this](const auto& member) {
            return member.Market != ArbitrageMarket && IsLive(member);
        });
    }
    const TCodeItem* item = tables_.Find(code);
    return item && links_[static_cast<size_t>(item->Server)].Live.contains(code);
}

bool TGDataCenter::IsCurrent(const TQuoteCode& code) const {
    const TQuoteSession* const session = FindSession(codes_.GetServerType(code));
    return !stalls_.IsStalled() && session && session->IsCurrent();
}

void TGDataCenter::QuotesUpdated() {
    Tell([](IMarketDataListener& listener) { listener.OnQuotesUpdated(); });
}

bool TGDataCenter::TakeChanges(const TQuoteSession& session, QByteArrayView groups) {
    lacksQuotes_ = LinkOf(session).Live.size() < session.SubscribedCount();
    return feed_.Apply(session.Kind(), groups);
}

void TGDataCenter::RequestMissingQuote(const TQuoteCode& code) {
    constexpr int Pause = 5000;
    TQuoteSession* session = FindSession(codes_.GetServerType(code));
    if (!session || !session->IsReady()) return;
    TLink& link = LinkOf(*session);
    if (link.Live.contains(code) || !subscribed_.contains(code) || !link.Pause.hasExpired()) return;
    link.Pause.setRemainingTime(Pause);
    session->SendSubscription();
}

void TGDataCenter::DeliverChange(const TDailyHQ& change) {
    if (lacksQuotes_) RequestMissingQuote(change.Code);
    Tell([&](IMarketDataListener& listener) { listener.OnRealHQ(change); });
    for (const TQuoteCode& spread : SpreadsOf(codes_, change.Code)) {
        if (!codes_.TLDataIntf) return;  // a listener may have ended the program
        for (const TDailyHQ& derived : codes_.TLDataIntf->DeriveChanges(spread, change))
            Tell([&](IMarketDataListener& listener) { listener.OnRealHQ(derived); });
    }
}

void TGDataCenter::CodeWasReset(const TQuoteSession& session, int localIndex) {
    const TCodeItem* item = tables_.FindServerCode(session.Kind(), localIndex);
    if (!item) return;
    const TQuoteCode code = item->Code;
    LinkOf(session).Live.remove(code);  // until its new quote arrives
    ClearDiskHistory({code});
    ResetCode(code);
}

bool TGDataCenter::IsFollowed(const TQuoteCode& code) const {
    return subscribed_.contains(code) || history_.Holds(code);
}

bool TGDataCenter::HasNewDaySince(const TQuoteCode& code, TSec1900 pcTime) const {
    return GetTradingDayStart(codes_, code, codes_.ToLocalTime(code, pcTime)) != GetLastTradeDay(code);
}

void TGDataCenter::ResetCode(const TQuoteCode& code) {
    history_.Forget(code);
    Tell([&](IMarketDataListener& listener) { listener.CodeReset(code); });
}

// History and news

/// Returns a number for the user's present action, which rises with each one. Requests with the highest
/// number are answered first; those of the same action, in the order in which they were made. Requests that
/// pages make by themselves, for example after a reconnection, keep their old number; see `Prioritize`.
quint64 TGDataCenter::TakeTurn() {
    if (!isActing_) {
        isActing_ = true;
        ++turns_;
        QMetaObject::invokeMethod(
            this, [this] { isActing_ = false; }, Qt::QueuedConnection);
    }
    return turns_;
}

void TGDataCenter::Prioritize(IHistoryRequester& requester) {
    if (!isTelling_) requester.Turn = TakeTurn();
}

TServerRequest TGDataCenter::MakeRequest(QObject* requester, const TDataID& id, const THisRequest& request,
                                         qint32 start) {
    TServerRequest asked;
    asked.Requester = requester;
    asked.Id = id;
    asked.Request = request;
    asked.Start = start;
    if (auto* page = dynamic_cast<IHistoryRequester*>(requester)) {
        Prioritize(*page);
        asked.Turn = page->Turn;
        asked.Question = page->Question;
    }
    return asked;
}

ERequestResult TGDataCenter::RequestHisData(QObject* requester, const TDataID& id, const THisRequest& request,
                                            qint32 start) {
    if (!codes_.IsValidCode(id.Code) || id.Kind > EPeriodKind::Year) return ERequestResult::Refused;
    const TServerRequest asked = MakeRequest(requester, id, request, start);
    if (id.Code.Market == ArbitrageMarket)
        return codes_.TLDataIntf ? AnswerLater(asked, codes_.TLDataIntf->GetHisData(id, request, start))
                                 : ERequestResult::Refused;

    TQuoteSession* session = FindSession(codes_.GetServerType(id.Code));
    if (!session) return ERequestResult::Refused;
    if (IsDayRequest(id, request) && RequestedDay(request) < Sec1900DayStart(GetCodeMarketTime(id.Code))) {
        if (std::optional<THisData> data = LoadDiskHistory(id, RequestedDay(request)))
            return AnswerLater(asked, std::move(*data));
    }
    session->Request(asked);
    return ERequestResult::Accepted;
}

ERequestResult TGDataCenter::AnswerLater(const TServerRequest& request, THisData data) {
    // If the same request is repeated before its answer is delivered, only the newer answer counts.
    std::erase_if(ownAnswers_, [&](const TOwnAnswer& answer) { return answer.Request.AsksTheSame(request); });
    ownAnswers_.push_back({request, std::move(data)});
    QMetaObject::invokeMethod(this, &TGDataCenter::DeliverOwnAnswers, Qt::QueuedConnection);
    return ERequestResult::Accepted;
}

void TGDataCenter::DeliverOwnAnswers() {
    for (TOwnAnswer& answer : std::exchange(ownAnswers_, {}))
        if (answer.Request.IsWanted()) DeliverHistory(answer.Request, std::move(answer.Data));
}

void TGDataCenter::RequestNews(QObject* requester, qint32 category, const THisRequest& request) {
    const auto ready = std::find_if(sessions_.begin(), sessions_.end(),
                                    [](const auto& session) { return session->IsReady(); });
    if (sessions_.empty()) return;
    TServerRequest asked = MakeRequest(requester, GetNewsID(category), request, category);
    asked.Kind = KindNews;
    (ready == sessions_.end() ? sessions_.front() : *ready)->Request(asked);
}

bool TGDataCenter::TakeHistory(const TServerRequest& request, qint32 position, const QByteArray& records) {
    std::optional<THisData> data = ReadHistory(request.Id.Kind, position, records);
    if (!data) return false;
    if (IsDayRequest(request.Id, request.Request)) {
        const TSec1900 day = RequestedDay(request.Request);
        if (day < Sec1900DayStart(GetCodeMarketTime(request.Id.Code))) {
            SaveDiskHistory(request.Id, day, records);
            savedDays_.emplace_back(request.Id, day);
            if (savedDays_.size() > MostSavedDays) savedDays_.pop_front();
        }
    }
    DeliverHistory(request, std::move(*data));
    return true;
}

void TGDataCenter::DeliverHistory(const TServerRequest& request, THisData data) {
    // An answer that includes the newest record grows with the quotes of that record's day.
    TSec1900 liveDay = 0;
    if (request.Request.Mode == 0 || request.Start == -1) {
        const TSec1900 newest = !data.Ticks.empty()     ? data.Ticks.back().Time
                                : !data.Minutes.empty() ? data.Minutes.back().Time
                                                        : 0;
        liveDay = newest                      ? Sec1900DayStart(newest)
                  : request.Request.Mode == 0 ? RequestedDay(request.Request)
                                              : GetLastTradeDay(request.Id.Code);
    }
    history_.Store(request.Id, request.Request, request.Start, std::move(data), liveDay);

    THisEventParam event;
    event.Requester = request.Requester;
    event.Id = request.Id;
    event.Request = request.Request;
    Tell([&](IMarketDataListener& listener) { listener.OnHisData(event); });
}

THisData TGDataCenter::GetHisData(const TDataID& id, const THisRequest& request) const {
    const THisData* data = history_.Find(id, request);
    return data ? *data : THisData();
}

// Times

TSec1900 TGDataCenter::GetCodeServerTime(const TQuoteCode& code) const {
    const TQuoteSession* session = FindSession(codes_.GetServerType(code));
    return session ? session->ServerTime() : foundation::PcNow();
}

TSec1900 TGDataCenter::GetCodeMarketTime(const TQuoteCode& code) const {
    return codes_.ToLocalTime(code, GetCodeServerTime(code));
}

TSec1900 TGDataCenter::GetLastTradeDay(const TQuoteCode& code) const {
    return GetTradingDayStart(codes_, code, GetCodeMarketTime(code));
}

foundation::TDateTime TGDataCenter::GetQuoteTime(const TQuoteCode& code, bool shift) const {
    const TQuoteRecord* quote = prices_.GetQuoteRecord(code);
    TSec1900 time = quote && quote->Time ? quote->Time : GetCodeMarketTime(code);
    if (shift) time += static_cast<quint32>(codes_.BeijingShift(code));
    return foundation::Sec1900ToDateTime(time);
}

}  // namespace datacenter
