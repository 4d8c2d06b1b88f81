#pragma once

#include <QColor>
#include <QString>

#include <vector>

namespace news {

/// An element of a news item with its content, or a piece of text.
struct TItemNode {
    QString Tag = {};         // empty: text
    QString Attributes = {};  // each with a blank before it
    QString Text = {};        // as HTML, with line ends and pictures
    std::vector<TItemNode> Children = {};
};

/// Reads the HTML of a news item, which may be broken or hostile, into a tree that a window can lay out
/// quickly. The tree has paragraphs, lists, tables, pictures, links that `ReadNewsLink` understands, and
/// fonts in colours that can be read on `ground`. Other tags are dropped, but their text is kept. An item
/// that is too long is cut off, and ends with `RestIsMissing`.
TItemNode ReadItemTree(const QString& text, const QColor& ground);

QString ToHtml(const TItemNode& node);

/// The line at the end of an item that was cut off.
extern const QString RestIsMissing;

}  // namespace news
