#include "news/item/ItemStyle.h"

#include <QRegularExpression>

#include <algorithm>
#include <cmath>

namespace news {
namespace {

constexpr int LongestValue = 60;
constexpr int MostFamilies = 4;  // each font takes the window some time to load
constexpr int Sizes[] = {10, 12, 15, 17, 20, 26, 34};
constexpr int UsualSize = 2;  // index in `Sizes`

int NearestSize(double pixels) {
    return *std::ranges::min_element(Sizes, {}, [pixels](int size) { return std::abs(size - pixels); });
}

/// Pixels for the attribute "size", which is 1 to 7, or relative to the usual size, like "+1".
int SizeOfStep(QStringView value) {
    const int number = value.toInt();
    const bool isRelative = value.startsWith(u'+') || value.startsWith(u'-');
    return Sizes[std::clamp(isRelative ? UsualSize + number : number - 1, 0, int(std::size(Sizes)) - 1)];
}

}  // namespace

TItemAttributes TItemAttributes::Read(QStringView written) {
    TItemAttributes read;
    const auto isBlank = [](QChar letter) { return letter.isSpace() || letter == u'/'; };
    const auto take = [&written](auto isInside) {
        const auto end = std::ranges::find_if_not(written, isInside);
        const QStringView taken = written.first(end - written.begin());
        written = written.sliced(taken.size());
        return taken;
    };
    for (take(isBlank); !written.isEmpty(); take(isBlank)) {
        const QStringView name = take([](QChar letter) { return !letter.isSpace() && letter != u'='; });
        take(isBlank);
        QStringView value;
        if (written.startsWith(u'=')) {
            written = written.sliced(1);
            take([](QChar letter) { return letter.isSpace(); });
            const QChar quote = written.isEmpty() ? QChar() : written.front();
            if (quote == u'"' || quote == u'\'') {
                written = written.sliced(1);
                value = take([quote](QChar letter) { return letter != quote; });
                written = written.sliced(std::min<qsizetype>(1, written.size()));
            } else {
                value = take([](QChar letter) { return !letter.isSpace(); });
            }
        }
        if (!name.isEmpty()) read.values_.emplace_back(name, value);
    }
    return read;
}

QStringView TItemAttributes::Value(QStringView name) const {
    const auto found = std::ranges::find_if(
        values_, [name](const auto& value) { return value.first.compare(name, Qt::CaseInsensitive) == 0; });
    return found == values_.end() ? QStringView() : found->second;
}

void TItemAttributes::Add(const TItemAttributes& others) {
    values_.insert(values_.end(), others.values_.begin(), others.values_.end());
}

QString TItemStyle::Write(const TItemAttributes& attributes) {
    QString style =
        Declare(u"color", attributes.Value(u"color")) + Declare(u"font-family", attributes.Value(u"face"));
    if (const QStringView size = attributes.Value(u"size"); !size.isEmpty())
        style += QStringLiteral("font-size:%1px;").arg(SizeOfStep(size));
    for (const QStringView declaration : attributes.Value(u"style").split(u';', Qt::SkipEmptyParts))
        if (const qsizetype colon = declaration.indexOf(u':'); colon > 0)
            style += Declare(declaration.first(colon).trimmed(), declaration.sliced(colon + 1).trimmed());

    QString written;
    static const QSet<QString> places{QStringLiteral("left"), QStringLiteral("center"),
                                      QStringLiteral("right"), QStringLiteral("justify")};
    if (const QString place = attributes.Value(u"align").toString().toLower(); places.contains(place))
        written = QStringLiteral(" align=\"%1\"").arg(place);
    return style.isEmpty() ? written : written + QStringLiteral(" style=\"%1\"").arg(style);
}

QString TItemStyle::Declare(QStringView property, QStringView value) {
    if (value.isEmpty() || value.size() > LongestValue) return {};
    const QString name = property.toString().toLower(), wanted = value.toString().toLower();
    if (name == QStringLiteral("color")) return ReadColor(value);
    if (name == QStringLiteral("font-family")) return ReadFamily(value);
    if (name == QStringLiteral("font-size")) {
        static const QRegularExpression form(QStringLiteral("^([0-9.]{1,6}) *(px|pt)$"));
        const QRegularExpressionMatch size = form.match(wanted);
        if (!size.hasMatch()) return {};
        const double pixels =
            size.captured(1).toDouble() * (size.captured(2) == QStringLiteral("pt") ? 4 / 3.0 : 1);
        return QStringLiteral("font-size:%1px;").arg(NearestSize(pixels));
    }
    const QString declaration = name + u':' + wanted + u';';
    static const QSet<QString> plain{QStringLiteral("font-weight:bold;"),
                                     QStringLiteral("font-weight:700;"),
                                     QStringLiteral("font-style:italic;"),
                                     QStringLiteral("text-decoration:underline;"),
                                     QStringLiteral("text-decoration:line-through;"),
                                     QStringLiteral("text-align:left;"),
                                     QStringLiteral("text-align:center;"),
                                     QStringLiteral("text-align:right;")};
    return plain.contains(declaration) ? declaration : QString();
}

QString TItemStyle::ReadColor(QStringView value) const {
    static const QRegularExpression parts(
        QStringLiteral("^rgb\\( *(\\d{1,3}) *, *(\\d{1,3}) *, *(\\d{1,3}) *\\)$"),
        QRegularExpression::CaseInsensitiveOption);
    const QRegularExpressionMatch match = parts.match(value.toString());
    const auto part = [&match](int number) { return std::min(match.capturedView(number).toInt(), 255); };
    const QColor color = match.hasMatch() ? QColor(part(1), part(2), part(3)) : QColor::fromString(value);
    constexpr int leastContrast = 50;
    const bool isReadable = color.isValid() && color.alpha() == 255 &&
                            std::abs(qGray(color.rgb()) - qGray(ground_.rgb())) >= leastContrast;
    return isReadable ? QStringLiteral("color:%1;").arg(color.name()) : QString();
}

QString TItemStyle::ReadFamily(QStringView value) {
    QString family = value.split(u',').first().trimmed().toString();
    family.remove(u'\'').remove(u'"');
    const bool isName = std::ranges::all_of(
        family, [](QChar letter) { return letter.isLetterOrNumber() || letter == u' ' || letter == u'-'; });
    if (family.isEmpty() || !isName) return {};
    if (families_.size() < MostFamilies) families_.insert(family);
    return families_.contains(family) ? QStringLiteral("font-family:'%1';").arg(family) : QString();
}

}  // namespace news
