#include "news/web/NewsServers.h"

#include "platform/Gbk.h"
#include "platform/Paths.h"
#include "platform/XmlFile.h"

namespace news {
namespace {

constexpr int ItemTimeout = 20000, TitlesTimeout = 5000;

QByteArray PageText(int page) {
    return "@@" + QByteArray::number(TitlesPerPage) + "@@" + QByteArray::number(page) + "@@";
}

}  // namespace

QString TNewsSettings::ServiceAddress() const {
    return ListService + QStringLiteral("?a=1&b=2&c=123");
}

TNewsSettings LoadNewsSettings() {
    const QDomElement server = platform::LoadXmlFile(platform::AppPath(QStringLiteral("config_vqnews.xml")))
                                   .Document.documentElement()
                                   .firstChildElement(QStringLiteral("Server"));
    TNewsSettings settings;
    settings.ListService = server.attribute(QStringLiteral("Url"));
    settings.QueryHost = server.attribute(QStringLiteral("QueryHost"));
    settings.QueryPort = platform::XmlInt(server, QStringLiteral("QueryPort"), settings.QueryPort);
    settings.Referer = server.attribute(QStringLiteral("Referer")).toUtf8();
    settings.UserAgent = server
                             .attribute(QStringLiteral("UserAgent"),
                                        QStringLiteral("Mozilla/4.0 (compatible; MSIE 5.01; Windows NT 5.0)"))
                             .toUtf8();
    return settings;
}

QByteArray EncodeForm(QByteArrayView bytes) {
    static const QByteArrayView plain = "!$'()*-.@_";
    QByteArray encoded;
    for (const char byte : bytes) {
        const bool letter =
            (byte >= 'A' && byte <= 'Z') || (byte >= 'a' && byte <= 'z') || (byte >= '0' && byte <= '9');
        if (letter || plain.contains(byte))
            encoded += byte;
        else if (byte == ' ')
            encoded += '+';
        else
            encoded += '%' + QByteArray(1, byte).toHex();
    }
    return encoded;
}

QByteArray TitlesAddress(const datacenter::TDataCenter_V3HttpNews& servers, int category,
                         const QString& keyword, int page) {
    const bool own = category == OwnSite;
    const QString url = servers.GetUrl(!own);
    if (url.isEmpty()) return {};
    if (keyword.isEmpty())
        return url.toUtf8() + "query2=" + QByteArray::number(own ? AllNews : category) + PageText(page);
    // The servers expect the keyword without URL encoding, except for signs that have a meaning in addresses.
    const QByteArray word = platform::ToGbk(keyword).replace('%', "%25").replace('#', "%23");
    return url.toUtf8() + "query1=" + word + "@@" + QByteArray::number(AllNews) + PageText(page);
}

QByteArray QueryAddress(const TNewsSettings& settings, const QString& keyword, int page) {
    if (settings.QueryHost.isEmpty()) return {};
    return QStringLiteral("http://%1:%2/?Query1=").arg(settings.QueryHost).arg(settings.QueryPort).toUtf8() +
           EncodeForm(platform::ToGbk(keyword) + "@@" + QByteArray::number(AllNews) + PageText(page));
}

QByteArray ServiceAddress(const TNewsSettings& settings, const QString& newsType, int page) {
    if (settings.ListService.isEmpty()) return {};
    return settings.ServiceAddress().toUtf8() + "&ec=base64&news_type=" + platform::ToGbk(newsType) +
           "&news_page=" + QByteArray::number(page);
}

QByteArray ItemAddress(const datacenter::TDataCenter_V3HttpNews& servers, int category, const QString& key) {
    if (key.isEmpty() || key.startsWith(QStringLiteral("http://"))) return platform::ToGbk(key);
    const bool source = servers.IsSourceEnabled(category), main = category != OwnSite;
    const QString host = source ? servers.GetHost(main) : servers.GetDetailHost();
    const int port = source ? servers.GetPort(main) : servers.GetDetailPort();
    if (host.isEmpty()) return {};
    return QStringLiteral("http://%1:%2/?id=").arg(host).arg(port).toUtf8() +
           EncodeForm(platform::ToGbk(key));
}

platform::THttpRequest ItemRequest(const QByteArray& address, const TNewsSettings& settings) {
    platform::THttpRequest request;
    request.Url = address;
    request.ReadTimeout = ItemTimeout;
    request.Headers = {{"User-Agent", settings.UserAgent}};
    if (!settings.Referer.isEmpty()) request.Headers.append({"Referer", settings.Referer});
    return request;
}

platform::THttpRequest TitlesRequest(const QByteArray& address) {
    platform::THttpRequest request;
    request.Url = address;
    request.ConnectTimeout = request.ReadTimeout = TitlesTimeout;
    return request;
}

}  // namespace news
