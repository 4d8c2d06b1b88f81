#include "news/list/NewsSource.h"

#include <QStringDecoder>

#include <algorithm>

#include "platform/Gbk.h"

namespace news {
namespace {

constexpr quint8 Newest = 2;
constexpr int ChannelPatience = 20000;
const QString NoAnswer = QStringLiteral("资讯服务器没有响应，请稍后再试。");

std::optional<TNewsTitles> ReadUtf8Titles(const QByteArray& answer) {
    QStringDecoder utf8(QStringDecoder::Utf8);
    const QString text = utf8(answer);
    return utf8.hasError() ? std::nullopt : ReadTitleLines(text);
}

}  // namespace

TNewsSource::TNewsSource(datacenter::TMarketServices& services, QObject* parent)
    : QObject(parent), services_(services) {
    channelPatience_.setSingleShot(true);
    channelPatience_.setInterval(ChannelPatience);
    connect(&channelPatience_, &QTimer::timeout, this, [this] { Q_EMIT Failed(NoAnswer); });
    connect(&retry_, &QTimer::timeout, this, &TNewsSource::Fetch);
}

bool TNewsSource::IsOwnSiteOn() const {
    const auto* servers = services_.Center.GetHttpNews();
    return servers && servers->IsSourceEnabled(OwnSite);
}

void TNewsSource::Request(const TNewsWish& wish) {
    task_.Cancel();
    retry_.Reset();
    waitsForChannel_ = false;
    channelPatience_.stop();
    wish_ = wish;
    const auto* servers = services_.Center.GetHttpNews();
    if (servers && (wish.Category == OwnSite || servers->IsSourceEnabled(wish.Category))) {
        Ask(TitlesRequest(TitlesAddress(*servers, wish.Category, wish.Keyword, wish.Page)), &ReadUtf8Titles);
    } else if (!wish.ServiceType.isEmpty()) {
        const TNewsSettings settings = LoadNewsSettings();
        Ask(TitlesRequest(ServiceAddress(settings, wish.ServiceType, wish.Page)),
            [address = settings.ServiceAddress()](const QByteArray& reply) {
                return ReadServiceReply(reply, address);
            });
    } else if (!wish.Keyword.isEmpty()) {
        const TNewsSettings settings = LoadNewsSettings();
        Ask(ItemRequest(QueryAddress(settings, wish.Keyword, wish.Page), settings),
            [](const QByteArray& answer) { return ReadQueryAnswer(platform::FromGbk(answer)); });
    } else {
        const int from = wish.Page == 0 ? -1 : std::max(wish.Total - (wish.Page - 1) * TitlesPerPage, 0);
        channelRequest_ = {Newest, from, TitlesPerPage};
        waitsForChannel_ = true;
        channelPatience_.start();
        services_.Center.RequestNews(this, wish.Category, channelRequest_);
    }
}

bool TNewsSource::Wants(const datacenter::TDataID& id, const datacenter::THisRequest& request) const {
    return waitsForChannel_ && request == channelRequest_ &&
           id == datacenter::TQDataCenter::GetNewsID(wish_.Category);
}

void TNewsSource::TakeNewsChannel(const datacenter::THisEventParam& answer) {
    // The answer may be for another page, or for an earlier request.
    if (answer.Requester != this || !Wants(answer.Id, answer.Request)) return;
    waitsForChannel_ = false;
    channelPatience_.stop();
    const datacenter::THisData data = services_.Center.GetHisData(answer.Id, answer.Request);
    TNewsTitles titles = ReadNewsItems(data.News, data.Position);
    if (wish_.Page > 0) titles.Total = wish_.Total;
    Q_EMIT Arrived(wish_, titles);
}

void TNewsSource::Ask(const platform::THttpRequest& request, TRead read) {
    if (request.Url.isEmpty()) {
        Q_EMIT Failed(QStringLiteral("没有设置资讯服务器。"));
        return;
    }
    request_ = request;
    read_ = std::move(read);
    Fetch();
}

void TNewsSource::Fetch() {
    task_ = platform::RequestInBackground(this, request_, [this](const platform::THttpAnswer& answer) {
        if (!answer.IsOk()) {
            retry_.StartAfterFailure();
            Q_EMIT Failed(NoAnswer);
            return;
        }
        if (const auto titles = read_(answer.Body))
            Q_EMIT Arrived(wish_, *titles);
        else
            Q_EMIT Failed(QStringLiteral("查询失败，请重试!"));
    });
}

}  // namespace news
