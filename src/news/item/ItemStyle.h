#pragma once

#include <QColor>
#include <QSet>
#include <QStringView>

#include <utility>
#include <vector>

namespace news {

/// The attributes of a tag, as views into the text that they were read from.
class TItemAttributes {
public:
    TItemAttributes() = default;
    TItemAttributes(std::initializer_list<std::pair<QStringView, QStringView>> values) : values_(values) {}
    /// Reads the part of a tag behind its name.
    static TItemAttributes Read(QStringView written);

    /// Value of the first attribute with this name, in any letter case; empty if there is none.
    QStringView Value(QStringView name) const;
    void Add(const TItemAttributes& others);

private:
    std::vector<std::pair<QStringView, QStringView>> values_;
};

/// Filters the formatting of a news item. Fonts, sizes, colours and alignment are kept. Background colours
/// are dropped, and so are text colours that can't be read on the window's background.
class TItemStyle {
public:
    explicit TItemStyle(const QColor& ground) : ground_(ground) {}

    /// Returns the formatting that is kept, as attributes with a blank before each. Empty if there is none.
    QString Write(const TItemAttributes& attributes);

private:
    QString Declare(QStringView property, QStringView value);
    QString ReadColor(QStringView value) const;
    QString ReadFamily(QStringView value);

    QColor ground_;
    QSet<QString> families_;
};

}  // namespace news
