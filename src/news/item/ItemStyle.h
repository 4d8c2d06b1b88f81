#pragma once

#include <QColor>
#include <QSet>
#include <QStringView>

#include <utility>
#include <vector>

namespace news {

/// The attributes of a tag. They look into the text that they were read from.
class TItemAttributes {
public:
    TItemAttributes() = default;
    TItemAttributes(std::initializer_list<std::pair<QStringView, QStringView>> values) : values_(values) {}
    /// From what stands behind the tag's name.
    static TItemAttributes Read(QStringView written);

    /// Of the first one with that name, in any letter case; empty without one.
    QStringView Value(QStringView name) const;
    void Add(const TItemAttributes& others);

private:
    std::vector<std::pair<QStringView, QStringView>> values_;
};

/// Takes over from an item's tags how its text shall look: the font with its size, the colour, and where the
/// text stands. Grounds vanish, and colours that couldn't be read on the window's own one.
class TItemStyle {
public:
    explicit TItemStyle(const QColor& ground) : ground_(ground) {}

    /// As attributes with a blank before each; empty when nothing is left.
    QString Write(const TItemAttributes& attributes);

private:
    QString Declare(QStringView property, QStringView value);
    QString ReadColor(QStringView value) const;
    QString ReadFamily(QStringView value);

    QColor ground_;
    QSet<QString> families_;
};

}  // namespace news
