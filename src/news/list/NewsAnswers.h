#pragma once

#include <QString>

#include <optional>
#include <vector>

#include "datacenter/Records.h"

/// The forms in which news servers answer a request for titles.
namespace news {

struct TNewsRow {
    QString Title, Time;
    /// Of the item: an id at the detail server, or its whole "http://" address.
    QString Key;
};

/// One page of titles, in the order in which they are listed.
struct TNewsTitles {
    int Total = 0;
    std::vector<TNewsRow> Rows;
};

/// The exchange's server: a number, then lines "title@key@x@date@time", the last of them ended.
std::optional<TNewsTitles> ReadTitleLines(const QString& answer);

/// The query server: "total@@title@@key@@x@@date@@time" and further lines. Nothing found gives no rows; a
/// query that failed ("-1") gives nothing.
std::optional<TNewsTitles> ReadQueryAnswer(const QString& answer);

/// The news list service: XML with Base64 texts. Item addresses begin with the service's own.
std::optional<TNewsTitles> ReadServiceReply(const QByteArray& reply, const QString& serviceAddress);

/// The news channel of the quote servers, oldest item first.
TNewsTitles ReadNewsItems(const std::vector<datacenter::TNewsItem>& items, int olderItems);

}  // namespace news
