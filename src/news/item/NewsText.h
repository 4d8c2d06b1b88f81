#pragma once

#include <QColor>
#include <QString>
#include <QUrl>

#include <variant>

#include "datacenter/QuoteCode.h"

/// The text of a news item and what its links mean.
namespace news {

/// A page that shows the item: line ends and runs of blanks stay, tags of the item stay tags.
QString NewsHtml(const QString& text, const QColor& ink, const QColor& ground);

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

}  // namespace news
