#pragma once

#include <QUrl>

#include <variant>

#include "datacenter/QuoteCode.h"

/// What the links of news items mean.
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
/// Nothing for a link that says nothing readable.
using TNewsLink =
    std::variant<std::monostate, datacenter::TQuoteCode, TCommandLink, TDocumentLink, TPageLink>;
TNewsLink ReadNewsLink(const QString& address);

/// Codes and commands are written as hosts, and hosts of more than 63 letters are no addresses for Qt. In the
/// window's page they get a scheme of their own, which ReadNewsLink knows.
QString LinkInPage(const QString& address);

}  // namespace news
