#pragma once

#include <QColor>
#include <QString>

/// The text of a news item.
namespace news {

/// Reads the text of an item from a server's answer. If it is too long, it is cut off and ends with a line
/// that says so.
QString ReadItem(const QByteArray& answer);

/// Makes an HTML page of an item's text. Keeps line ends, multiple blanks, and the tags that `ReadItemTree`
/// accepts.
QString NewsHtml(const QString& text, const QColor& ink, const QColor& ground);

}  // namespace news
