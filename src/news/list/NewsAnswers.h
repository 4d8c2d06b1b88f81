#pragma once

#include <QString>

#include <optional>
#include <vector>

#include "datacenter/Records.h"

/// Reads lists of titles in the formats of the different news servers.
namespace news {

struct TNewsRow {
    QString Title, Time;
    /// Identifies the item: an id at the detail server, or a whole "http://" address.
    QString Key;
};

/// One page of titles, in the order in which they are listed.
struct TNewsTitles {
    int Total = 0;
    std::vector<TNewsRow> Rows;
};

/// Format of the exchange's server: the total, then lines "title@key@x@date@time", each with a line end.
std::optional<TNewsTitles> ReadTitleLines(const QString& answer);

/// Format of the query server: "total@@title@@key@@x@@date@@time", then lines without the total. No rows if
/// nothing was found; `std::nullopt` if the query has failed ("-1").
std::optional<TNewsTitles> ReadQueryAnswer(const QString& answer);

/// Format of the news list service: XML with texts in Base64. The items' addresses begin with
/// `serviceAddress`.
std::optional<TNewsTitles> ReadServiceReply(const QByteArray& reply, const QString& serviceAddress);

/// Items from the news channel of the quote servers, which has the oldest first. `olderItems` is the number
/// of items before them.
TNewsTitles ReadNewsItems(const std::vector<datacenter::TNewsItem>& items, int olderItems);

}  // namespace news
