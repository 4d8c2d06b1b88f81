#include "news/item/NewsText.h"

#include <QHash>
#include <QRegularExpression>
#include <QSet>
#include <QStringList>

#include <algorithm>

#include "platform/Gbk.h"

namespace news {
namespace {

/// Digits up to the first "/" as GBK text; empty when they are no whole bytes.
QString HiddenText(const QString& address, qsizetype from) {
    const qsizetype end = address.indexOf(u'/', from);
    if (end < 0) return {};
    const QString digits = address.mid(from, end - from);
    static const QRegularExpression bytes(QStringLiteral("^([0-9A-Fa-f]{2})+$"));
    return bytes.match(digits).hasMatch() ? platform::FromGbk(QByteArray::fromHex(digits.toLatin1()))
                                          : QString();
}

/// Codes and commands are written as hosts, and hosts of more than 63 letters are no addresses for Qt. In the
/// page they get a scheme of their own.
const QString OwnScheme = QStringLiteral("item:"), Web = QStringLiteral("http://");

constexpr qsizetype MostBytes = 512 * 1024;
constexpr int LongestWord = 500;  // the time for a line grows with the square of its longest word
constexpr char16_t FirstIdeograph = 0x2E80;
constexpr int DeepestOfAName = 8, DeepestOfAll = 64, MostTables = 1000, MostOpenItems = 200;

/// Decides which tags of an item go into its page.
class TTagFilter {
public:
    /// Empty for one that is dropped.
    QString Take(QString tag) {
        static const QRegularExpression name(QStringLiteral("^</?([A-Za-z][A-Za-z0-9]*)"));
        const QString called = name.match(tag).captured(1).toLower();
        if (called.isEmpty()) return {};  // declarations
        const bool isEnd = tag.startsWith(QStringLiteral("</"));
        if (called == Item) {
            // Each one whose end isn't written makes the next ones slower.
            openItems_ = std::max(0, openItems_ + (isEnd ? -1 : 1));
            if (!isEnd && openItems_ > MostOpenItems) return QStringLiteral("<br>");
        } else if (TableParts().contains(called)) {
            if (open_[Table].Dropped > 0) return {};
        } else if (!Alone().contains(called) && !Keep(called, isEnd)) {
            return {};
        }
        static const QRegularExpression link(QStringLiteral("http://(?=(code|cmd)[0-9A-Fa-f]*/)")),
            wide(QStringLiteral("(col|row)span\\s*=\\s*([\"']?)\\s*[0-9]{3,}"),
                 QRegularExpression::CaseInsensitiveOption);
        return tag.replace(link, OwnScheme).replace(wide, QStringLiteral("\\1span=\\2 1"));
    }

private:
    struct TNesting {
        int Kept = 0, Dropped = 0;
    };
    inline static const QString Table = QStringLiteral("table"), Item = QStringLiteral("li");

    static const QSet<QString>& TableParts() {
        static const QSet<QString> names{QStringLiteral("tr"),    QStringLiteral("td"),
                                         QStringLiteral("th"),    QStringLiteral("thead"),
                                         QStringLiteral("tbody"), QStringLiteral("tfoot")};
        return names;
    }
    /// Tags without an end, or whose end often isn't written.
    static const QSet<QString>& Alone() {
        static const QSet<QString> names{
            QStringLiteral("br"),   QStringLiteral("hr"),   QStringLiteral("img"),
            QStringLiteral("meta"), QStringLiteral("link"), QStringLiteral("input"),
            QStringLiteral("p"),    QStringLiteral("dt"),   QStringLiteral("dd")};
        return names;
    }

    bool Keep(const QString& name, bool isEnd) {
        TNesting& nesting = open_[name];
        if (!isEnd) {
            const bool kept = nesting.Kept < DeepestOfAName && depth_ < DeepestOfAll &&
                              (name != Table || tables_++ < MostTables);
            (kept ? nesting.Kept : nesting.Dropped) += 1;
            depth_ += kept;
            return kept;
        }
        if (nesting.Dropped > 0) return --nesting.Dropped, false;
        if (nesting.Kept == 0) return false;
        --nesting.Kept;
        --depth_;
        return true;
    }

    QHash<QString, TNesting> open_;
    int depth_ = 0, tables_ = 0, openItems_ = 0;
};

/// The tag that begins here, with its end; empty for a "<" of the text.
QStringView TagAt(QStringView text, qsizetype at) {
    const auto character = [text](qsizetype place) { return place < text.size() ? text[place] : QChar(); };
    const QChar first = character(at + 1),
                letter = first == u'/' || first == u'!' ? character(at + 2) : first;
    if (letter.unicode() >= 0x80 || !letter.isLetter()) return {};
    for (qsizetype end = at + 2; end < text.size() && text[end] != u'<'; ++end)
        if (text[end] == u'>') return text.sliced(at, end + 1 - at);
    return {};
}

}  // namespace

QString ReadItem(const QByteArray& answer) {
    if (answer.size() <= MostBytes) return platform::FromGbk(answer);
    return QStringLiteral("（内容过长，只显示开头的 512 KB。）\r\n\r\n") +
           platform::FromGbk(answer.first(MostBytes));
}

QString NewsHtml(const QString& text, const QColor& ink, const QColor& ground) {
    QString body;
    body.reserve(text.size() * 2);
    TTagFilter tags;
    qsizetype commentEnd = 0;
    int unbroken = 0;
    for (qsizetype at = 0; at < text.size(); ++at) {
        const QChar character = text[at];
        const bool mayBreak = character == u'\n' || character.unicode() >= FirstIdeograph;
        unbroken = mayBreak ? 0 : unbroken + 1;
        if (unbroken % LongestWord == LongestWord - 1)
            body += QChar(0x200B);  // a place to break, without width
        if (commentEnd >= 0 && QStringView(text).sliced(at).startsWith(u"<!--")) {
            commentEnd = text.indexOf(QStringLiteral("-->"), at);
            if (commentEnd >= 0) at = commentEnd + 2;
        } else if (character == u'<') {
            const QStringView tag = TagAt(text, at);
            body += tag.isEmpty() ? QStringLiteral("&lt;") : tags.Take(tag.toString());
            at += std::max<qsizetype>(tag.size() - 1, 0);
        } else if (character == u'\n') {
            body += QStringLiteral("<br>");
        } else if (character == u' ') {
            body += QStringLiteral("&nbsp;");
        } else if (character != u'\r') {
            body += character;
        }
    }
    return QStringLiteral(
               "<html><head><style type=\"text/css\">body{font-size:15px;color:%1} "
               "a{color:%2}</style></head>"
               "<body bgcolor=\"%3\">%4</body></html>")
        .arg(ink.name().toUpper(),
             ground.lightness() < 128 ? QStringLiteral("#6AB0FF") : QStringLiteral("#1A5FB4"),
             ground.name().toUpper(), body);
}

TNewsLink ReadNewsLink(const QString& written) {
    const QString address = written.startsWith(OwnScheme) ? Web + written.sliced(OwnScheme.size()) : written;
    const QString code = Web + QStringLiteral("code"), command = Web + QStringLiteral("cmd");
    if (address.startsWith(code)) {
        const QStringList parts = HiddenText(address, code.size()).split(u',');
        bool isNumber = false;
        const quint16 market = parts[0].toUShort(&isNumber);
        if (!isNumber || parts.size() < 2) return {};
        return datacenter::TQuoteCode{market, parts[1]};
    }
    if (address.startsWith(command)) {
        const QStringList parts = HiddenText(address, command.size()).split(u';');
        if (parts[0].isEmpty()) return {};
        return TCommandLink{parts[0], parts.value(1) + u';' + parts.value(2)};
    }
    const QUrl url(address);
    if (url.scheme() != QStringLiteral("http") && url.scheme() != QStringLiteral("https")) return {};
    if (address.contains(QStringLiteral(".pdf"))) return TDocumentLink{url};
    return TPageLink{url};
}

}  // namespace news
