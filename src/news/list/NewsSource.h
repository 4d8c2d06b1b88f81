#pragma once

#include <QObject>
#include <QTimer>

#include "datacenter/DataCenter.h"
#include "datacenter/HistoryRequester.h"
#include "news/list/NewsAnswers.h"
#include "news/web/NewsServers.h"
#include "news/web/Retry.h"
#include "platform/Background.h"

namespace news {

/// A request for one page of titles.
struct TNewsWish {
    int Category = AllNews;
    QString Keyword = {};  // if given, titles are searched for it instead of listed by category
    int Page = 0;
    int Total = 0;             // number of titles in the list, from the previous answer
    QString ServiceType = {};  // for the news list service, used in mini mode without an HTTP server
};

/// Loads titles from whichever server has them, and repeats a failed request. A new request replaces the
/// current one.
class TNewsSource : public QObject, public datacenter::IHistoryRequester {
    Q_OBJECT
public:
    explicit TNewsSource(datacenter::TMarketServices& services, QObject* parent = nullptr);

    void Request(const TNewsWish& wish);
    /// Takes an answer from the news channel of the quote servers. The page passes it on, as only pages are
    /// notified.
    void TakeNewsChannel(const datacenter::THisEventParam& answer);
    bool Wants(const datacenter::TDataID& id, const datacenter::THisRequest& request) const override;
    bool IsOwnSiteOn() const;
    /// Whether an answer is still expected.
    bool IsBusy() const { return task_.IsRunning() || channelPatience_.isActive(); }

Q_SIGNALS:
    void Arrived(const news::TNewsWish& wish, const news::TNewsTitles& titles);
    /// `reason` is a sentence for the user. The titles may still arrive later.
    void Failed(const QString& reason);

private:
    using TRead = std::function<std::optional<TNewsTitles>(const QByteArray&)>;
    void Ask(const platform::THttpRequest& request, TRead read);
    void Fetch();

    datacenter::TMarketServices& services_;
    TNewsWish wish_;
    datacenter::THisRequest channelRequest_;
    bool waitsForChannel_ = false;
    QTimer channelPatience_;  // timeout of the news channel; a later answer is still accepted
    platform::THttpRequest request_;
    TRead read_;  // reads the answer to `request_`
    platform::TBackgroundTask task_;
    TRetry retry_;
};

}  // namespace news
