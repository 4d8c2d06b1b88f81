#pragma once

#include <QColor>
#include <QString>
#include <QUrl>

#include <variant>

#include "datacenter/QuoteCode.h"

/// The text of a news item and what its links mean.
namespace news {

/// An answer with an item. Of one that is too long the beginning, and a line that says so.
QString ReadItem(const QByteArray& answer);

/// A page that shows the item: line ends and runs of blanks stay, tags of the item stay tags, but for
/// comments and for what would take the window too long to lay out, such as very deep tables.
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
