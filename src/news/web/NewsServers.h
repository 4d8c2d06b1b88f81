#pragma once

#include <QByteArray>
#include <QString>

#include "datacenter/HttpNews.h"
#include "platform/HttpClient.h"

/// Addresses and settings of the news servers.
namespace news {

constexpr int AllNews = -1;
constexpr int OwnSite = 255;  // the user's own server
constexpr int TitlesPerPage = 50;

/// The settings in config_vqnews.xml.
struct TNewsSettings {
    QString ListService;  // address of the news list service
    QString QueryHost;    // server of keyword queries
    int QueryPort = 9090;
    QByteArray Referer, UserAgent;  // sent with requests for single items

    /// Address of the news list service, with the parameters that every query begins with.
    QString ServiceAddress() const;
};
TNewsSettings LoadNewsSettings();

/// Encodes text for a form. Letters, digits and !$'()*-.@_ stay, a blank becomes "+", and any other byte "%"
/// with two lower-case hexadecimal digits.
QByteArray EncodeForm(QByteArrayView bytes);

/// Address of a page of titles, by category or for a keyword, at the exchange's or the user's own server.
QByteArray TitlesAddress(const datacenter::TDataCenter_V3HttpNews& servers, int category,
                         const QString& keyword, int page);
QByteArray QueryAddress(const TNewsSettings& settings, const QString& keyword, int page);
QByteArray ServiceAddress(const TNewsSettings& settings, const QString& newsType, int page);
/// Address of an item. Empty if the key is empty or there is no server.
QByteArray ItemAddress(const datacenter::TDataCenter_V3HttpNews& servers, int category, const QString& key);

/// Makes the request for an item. It has a longer timeout than one for titles, and headers that the servers
/// check.
platform::THttpRequest ItemRequest(const QByteArray& address, const TNewsSettings& settings);
platform::THttpRequest TitlesRequest(const QByteArray& address);

}  // namespace news
