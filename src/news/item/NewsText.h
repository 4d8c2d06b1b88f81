#pragma once

#include <QColor>
#include <QString>

/// The text of a news item.
namespace news {

/// An answer with an item. Of one that is too long the beginning, and a line that says so.
QString ReadItem(const QByteArray& answer);

/// A page that shows the item: line ends and runs of blanks stay, and what ReadItemTree takes over of its
/// tags.
QString NewsHtml(const QString& text, const QColor& ink, const QColor& ground);

}  // namespace news
