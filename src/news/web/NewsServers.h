#pragma once

#include <QByteArray>
#include <QString>

#include "datacenter/HttpNews.h"
#include "platform/HttpClient.h"

/// Where news come from, and what they are asked with.
namespace news {

constexpr int AllNews = -1;
constexpr int OwnSite = 255;  // the user's own server
constexpr int TitlesPerPage = 50;

/// config_vqnews.xml.
struct TNewsSettings {
    QString ListService;  // address of the news list service
    QString QueryHost;    // server of keyword queries
    int QueryPort = 9090;
    QByteArray Referer, UserAgent;  // sent with requests for single items

    /// With the fixed beginning of every query.
    QString ServiceAddress() const;
};
TNewsSettings LoadNewsSettings();

/// Letters, digits and !$'()*-.@_ stay, a blank becomes "+", any other byte "%" and two lower-case digits.
QByteArray EncodeForm(QByteArrayView bytes);

/// The page of a category, or of a keyword when one is given, at the exchange's or the user's own server.
QByteArray TitlesAddress(const datacenter::TDataCenter_V3HttpNews& servers, int category,
                         const QString& keyword, int page);
QByteArray QueryAddress(const TNewsSettings& settings, const QString& keyword, int page);
QByteArray ServiceAddress(const TNewsSettings& settings, const QString& newsType, int page);
/// Of one item; empty when the key or the server is.
QByteArray ItemAddress(const datacenter::TDataCenter_V3HttpNews& servers, int category, const QString& key);

/// An item may take longer than a list of titles, and its servers look at who asks.
platform::THttpRequest ItemRequest(const QByteArray& address, const TNewsSettings& settings);
platform::THttpRequest TitlesRequest(const QByteArray& address);

}  // namespace news
