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

/// One page of titles as the user wants it.
struct TNewsWish {
    int Category = AllNews;
    QString Keyword = {};  // given: a query in place of the category's list
    int Page = 0;
    int Total = 0;             // titles that the list before had
    QString ServiceType = {};  // of the news list service, which small pages ask where no HTTP server is on
};

/// Fetches titles from whichever server has them, and asks one that failed again. A new wish takes the place
/// of the one under way.
class TNewsSource : public QObject, public datacenter::IHistoryRequester {
    Q_OBJECT
public:
    explicit TNewsSource(datacenter::TMarketServices& services, QObject* parent = nullptr);

    void Request(const TNewsWish& wish);
    /// The page passes on what the news channel of the quote servers has.
    void TakeNewsChannel(const datacenter::THisEventParam& answer);
    bool Wants(const datacenter::TDataID& id, const datacenter::THisRequest& request) const override;
    bool IsOwnSiteOn() const;
    /// An answer is still to be expected.
    bool IsBusy() const { return task_.IsRunning() || channelPatience_.isActive(); }

Q_SIGNALS:
    void Arrived(const news::TNewsWish& wish, const news::TNewsTitles& titles);
    /// With a sentence for the user. The titles may still arrive.
    void Failed(const QString& reason);

private:
    using TRead = std::function<std::optional<TNewsTitles>(const QByteArray&)>;
    void Ask(const platform::THttpRequest& request, TRead read);
    void Fetch();

    datacenter::TMarketServices& services_;
    TNewsWish wish_;
    datacenter::THisRequest channelRequest_;
    bool waitsForChannel_ = false;
    QTimer channelPatience_;  // then the page says so, and still takes the answer when it comes
    platform::THttpRequest request_;
    TRead read_;  // its answer
    platform::TBackgroundTask task_;
    TRetry retry_;
};

}  // namespace news
