#pragma once

#include <QColor>
#include <QString>

#include <vector>

namespace news {

/// An element of a news item with all that stands in it, or a piece of its text.
struct TItemNode {
    QString Tag = {};         // empty: text
    QString Attributes = {};  // each with a blank before it
    QString Text = {};        // as HTML, with line ends and pictures
    std::vector<TItemNode> Children = {};
};

/// Reads an item, however broken or hostile, into a tree that a window lays out in a moment. It holds
/// paragraphs, lists, tables, pictures, links with a meaning (ReadNewsLink), and fonts in colours that can be
/// read on the ground. Other tags vanish, their text stays. What is too long ends with a line that says so.
TItemNode ReadItemTree(const QString& text, const QColor& ground);

QString ToHtml(const TItemNode& node);

/// Ends what isn't shown as a whole.
extern const QString RestIsMissing;

}  // namespace news
