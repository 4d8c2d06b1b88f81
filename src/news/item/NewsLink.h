#pragma once

#include <QUrl>

#include <variant>

#include "datacenter/QuoteCode.h"

/// Reads the links in news items, which lead to codes, commands, documents or web pages.
namespace news {

struct TCommandLink {
    QString Command, Parameters;
};
struct TDocumentLink {
    QUrl Address;
};
struct TPageLink {
    QUrl Address;
};
/// `std::monostate`: the link can't be understood.
using TNewsLink =
    std::variant<std::monostate, datacenter::TQuoteCode, TCommandLink, TDocumentLink, TPageLink>;
TNewsLink ReadNewsLink(const QString& address);

/// Rewrites a link for the page in the window. Links to codes and commands have their data in the host name,
/// and Qt refuses host names of more than 63 letters. So they get the scheme "item:", which `ReadNewsLink`
/// understands as well.
QString LinkInPage(const QString& address);

}  // namespace news
