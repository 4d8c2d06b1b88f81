#include "news/item/ItemTree.h"

#include <QHash>
#include <QSet>

#include <algorithm>
#include <array>
#include <optional>
#include <utility>

#include "news/item/ItemStyle.h"
#include "news/item/NewsLink.h"

namespace news {

const QString RestIsMissing = QStringLiteral("（内容过长，其余部分没有显示。）");

namespace {

// The time that the window needs to lay out a piece, counted in letters, and the limit for a whole item.
constexpr int MostWork = 50000;
constexpr int BreakWork = 10, ElementWork = 20, ItemWork = 40, CellWork = 60, PictureWork = 1000;

constexpr size_t DeepestElement = 40;
constexpr int DeepestTable = 4;  // each level of nesting doubles the time for the layout
constexpr int MostColumns = 40;
constexpr int MostSpanned = 600;  // places in tables that are covered by larger cells
constexpr int LongestWord = 500;  // the time to lay out a line grows with the square of its longest word
constexpr int LongestAddress = 2000;
constexpr int WidestPicture = 640;

/// Elements from `Table` on enclose their content: an end tag inside can't close an element outside.
enum class EKind { Inline, Link, Block, Paragraph, List, Item, Table, Row, Cell };

struct TRule {
    EKind Kind;
    QString Tag = {};  // its tag in the tree
    TItemAttributes More = {};
};

const TRule* FindRule(const QString& name) {
    static const QHash<QString, TRule> rules = [] {
        QHash<QString, TRule> made;
        const auto add = [&made](const char* names, const TRule& rule) {
            for (const QString& name : QString::fromLatin1(names).split(u' '))
                made.insert(name, rule.Tag.isEmpty() ? TRule{rule.Kind, name} : rule);
        };
        const QString span = QStringLiteral("span"), div = QStringLiteral("div");
        add("b i u s sub sup small big tt", {EKind::Inline});
        add("strong", {EKind::Inline, QStringLiteral("b")});
        add("em cite dfn var", {EKind::Inline, QStringLiteral("i")});
        add("ins", {EKind::Inline, QStringLiteral("u")});
        add("strike del", {EKind::Inline, QStringLiteral("s")});
        add("code kbd samp", {EKind::Inline, QStringLiteral("tt")});
        add("font span", {EKind::Inline, span});
        add("a", {EKind::Link});
        add("p", {EKind::Paragraph});
        add("h1 h2 h3 h4 h5 h6 blockquote", {EKind::Block});
        add("div dl dt dd address section article header footer caption", {EKind::Block, div});
        add("center", {EKind::Block, div, {{u"align", u"center"}}});
        add("pre", {EKind::Block, div, {{u"face", u"monospace"}}});
        add("ul ol", {EKind::List});
        add("li", {EKind::Item});
        add("table", {EKind::Table});
        add("tr", {EKind::Row});
        add("td th", {EKind::Cell});
        return made;
    }();
    const auto found = rules.constFind(name);
    return found == rules.cend() ? nullptr : &*found;
}

/// The whole tag that begins here; empty if the "<" belongs to the text.
QStringView TagAt(QStringView text, qsizetype at) {
    const auto character = [text](qsizetype place) { return place < text.size() ? text[place] : QChar(); };
    const QChar first = character(at + 1),
                letter = first == u'/' || first == u'!' || first == u'?' ? character(at + 2) : first;
    if (letter.unicode() >= 0x80 || !letter.isLetter()) return {};
    for (qsizetype end = at + 2; end < text.size() && text[end] != u'<'; ++end)
        if (text[end] == u'>') return text.sliced(at, end + 1 - at);
    return {};
}

int Span(const TItemAttributes& attributes, QStringView name, int most) {
    return std::clamp(attributes.Value(name).toInt(), 1, most);
}

/// Reads an address from an attribute; empty if it is too long.
QString ReadAddress(const TItemAttributes& attributes, QStringView name) {
    const QStringView written = attributes.Value(name).trimmed();
    if (written.size() > LongestAddress) return {};
    return written.toString().replace(QStringLiteral("&amp;"), QStringLiteral("&"));
}

class TItemReader {
public:
    TItemReader(const QString& text, const QColor& ground) : text_(text), style_(ground) {}

    TItemNode Read() {
        open_.push_back({{}, EKind::Cell, 0});
        while (at_ < text_.size() && work_ < MostWork) {
            if (text_[at_] == u'<')
                ReadMarkup();
            else if (text_[at_] == u'&')
                ReadEntity();
            else
                AddCharacter(text_[at_++]);
        }
        CloseFrom(1);
        if (at_ < text_.size()) AddText(QStringLiteral("<br>") + RestIsMissing, 0);
        return std::move(open_.front().Node);
    }

private:
    struct TOpen {
        TItemNode Node;
        EKind Kind;
        int Work;
        // For rows only:
        int Columns = 0;
        TItemAttributes Given = {};  // attributes that also apply to the cells
    };

    void ReadMarkup();
    void ReadEntity();
    void TakeStart(const QString& name, const TItemAttributes& attributes);
    void TakeEnd(const QString& name);

    void AddCharacter(QChar character);
    void AddText(const QString& html, int work);
    void AddPicture(const TItemAttributes& attributes);

    void Open(const TRule& rule, const QString& attributes, int work);
    void OpenTablePart(const TRule& rule, const TItemAttributes& attributes);
    bool IsBetweenCells() const {
        return open_.back().Kind == EKind::Table || open_.back().Kind == EKind::Row;
    }
    /// Finds the innermost open element of this kind. The search ends at an element of the kind `border`.
    std::optional<size_t> Find(EKind kind, EKind border) const;
    void CloseNearest(EKind kind, EKind border);
    /// Closes the open element at this depth, with all elements inside it.
    void CloseFrom(size_t depth);
    /// Continues behind the next occurrence of `end`. Returns false if there is none.
    bool SkipBehind(const QString& end);

    const QString& text_;
    TItemStyle style_;
    qsizetype at_ = 0;
    std::vector<TOpen> open_;
    QSet<QString> missingEnds_;  // ends that `SkipBehind` has looked for in vain
    int work_ = 0, spanned_ = 0, unbroken_ = 0;
    int tables_ = 0, droppedTables_ = 0;  // open tables, and those left out for being nested too deeply
};

void TItemReader::ReadMarkup() {
    if (QStringView(text_).sliced(at_).startsWith(u"<!--")) {
        if (!SkipBehind(QStringLiteral("-->"))) at_ += 4;
        return;
    }
    const QStringView tag = TagAt(text_, at_);
    if (tag.isEmpty()) {
        ++at_;
        AddText(QStringLiteral("&lt;"), 1);
        return;
    }
    at_ += tag.size();
    const bool isEnd = tag[1] == u'/';
    const QStringView inner = tag.sliced(isEnd ? 2 : 1).chopped(1);
    const auto nameEnd =
        std::ranges::find_if(inner, [](QChar letter) { return letter.isSpace() || letter == u'/'; });
    const QString name = inner.first(nameEnd - inner.begin()).toString().toLower();
    if (isEnd) return TakeEnd(name);
    static const QSet<QString> withoutText{QStringLiteral("script"), QStringLiteral("style"),
                                           QStringLiteral("title")};
    if (withoutText.contains(name)) {
        SkipBehind(QStringLiteral("</") + name + u'>');
        return;
    }
    TakeStart(name, TItemAttributes::Read(inner.sliced(name.size())));
}

bool TItemReader::SkipBehind(const QString& end) {
    if (missingEnds_.contains(end)) return false;
    const qsizetype found = text_.indexOf(end, at_, Qt::CaseInsensitive);
    if (found < 0)
        missingEnds_.insert(end);
    else
        at_ = found + end.size();
    return found >= 0;
}

void TItemReader::ReadEntity() {
    constexpr int longest = 10;
    const QStringView ahead =
        QStringView(text_).sliced(at_ + 1).first(std::min<qsizetype>(longest, text_.size() - at_ - 1));
    const qsizetype end = ahead.indexOf(u';');
    const QStringView name = ahead.first(std::max<qsizetype>(end, 0));
    if (name.startsWith(u'#')) {
        const bool isHex = name.sliced(1).startsWith(u'x', Qt::CaseInsensitive);
        bool isNumber = false;
        const uint code = name.sliced(isHex ? 2 : 1).toUInt(&isNumber, isHex ? 16 : 10);
        if (isNumber) {
            at_ += end + 2;
            if (code <= QChar::LastValidCodePoint && !QChar::isSurrogate(code))
                for (const char16_t character : QChar::fromUcs4(code))
                    AddCharacter(character);
            return;
        }
    } else if (!name.isEmpty() && std::ranges::all_of(name, [](QChar letter) {
                   return letter.unicode() < 0x80 && letter.isLetterOrNumber();
               })) {
        at_ += end + 2;
        return AddText(u'&' + name.toString() + u';', 1);  // the window knows these names
    }
    ++at_;
    AddText(QStringLiteral("&amp;"), 1);
}

void TItemReader::AddCharacter(QChar character) {
    constexpr char16_t firstIdeograph = 0x2E80, lastIdeograph = 0x9FFF;
    const char16_t code = character.unicode();
    if (code == u'\n') return AddText(QStringLiteral("<br>"), BreakWork);
    if (code == u' ' || code == u'\t') return AddText(QStringLiteral("&nbsp;"), 1);
    // Control characters are dropped. The window uses some of them for the borders of tables and for line
    // ends.
    const bool isControl = code < u' ' || (code >= 0x7F && code < 0xA0) || code == 0x2028 || code == 0x2029 ||
                           (code >= 0xFDD0 && code <= 0xFDEF) || code >= 0xFFF9;
    if (isControl) return;
    if (code >= firstIdeograph && code <= lastIdeograph) unbroken_ = 0;
    if (character == u'<') return AddText(QStringLiteral("&lt;"), 1);
    if (character == u'&') return AddText(QStringLiteral("&amp;"), 1);
    AddText(character, 1);
}

void TItemReader::AddText(const QString& html, int work) {
    if (IsBetweenCells() || open_.back().Kind == EKind::List) {
        // Blanks and line ends between cells or list items only format the source.
        if (html == QStringLiteral("&nbsp;") || html == QStringLiteral("<br>")) return;
        if (IsBetweenCells()) OpenTablePart(*FindRule(QStringLiteral("td")), {});
    }
    std::vector<TItemNode>& pieces = open_.back().Node.Children;
    if (pieces.empty() || !pieces.back().Tag.isEmpty()) pieces.emplace_back();
    QString& text = pieces.back().Text;
    unbroken_ = work == BreakWork ? 0 : unbroken_ + 1;
    if (unbroken_ >= LongestWord && !html[0].isLowSurrogate()) {
        text += QChar(0x200B);  // zero-width space, at which the line can be broken
        unbroken_ = 0;
    }
    text += html;
    work_ += work * (1 + tables_);
}

void TItemReader::AddPicture(const TItemAttributes& attributes) {
    const QUrl address(ReadAddress(attributes, u"src"));
    const bool isWeb =
        address.scheme() == QStringLiteral("http") || address.scheme() == QStringLiteral("https");
    if (!isWeb) return;
    const int width = attributes.Value(u"width").toInt();
    AddText(QStringLiteral("<img src=\"%1\"%2>")
                .arg(address.toString(QUrl::FullyEncoded).toHtmlEscaped(),
                     width > 0 && width <= WidestPicture ? QStringLiteral(" width=\"%1\"").arg(width)
                                                         : QString()),
            PictureWork);
}

void TItemReader::TakeStart(const QString& name, const TItemAttributes& attributes) {
    if (name == QStringLiteral("br")) return AddText(QStringLiteral("<br>"), BreakWork);
    if (name == QStringLiteral("hr")) return AddText(QStringLiteral("<hr>"), ElementWork);
    if (name == QStringLiteral("img")) return AddPicture(attributes);
    const TRule* rule = FindRule(name);
    if (rule == nullptr) return;
    TItemAttributes all = attributes;
    all.Add(rule->More);
    QString written = style_.Write(all);
    int work = ElementWork;
    switch (rule->Kind) {
        case EKind::Row:
        case EKind::Cell:
            return OpenTablePart(*rule, all);
        case EKind::Table:
            CloseNearest(EKind::Paragraph, EKind::Cell);
            if (IsBetweenCells()) OpenTablePart(*FindRule(QStringLiteral("td")), {});
            if (tables_ == DeepestTable || open_.size() >= DeepestElement) {
                ++droppedTables_;
                return;
            }
            ++tables_;
            written = attributes.Value(u"border").toInt() > 0
                          ? QStringLiteral(" border=\"1\" cellspacing=\"0\" cellpadding=\"4\"")
                          : QStringLiteral(" border=\"0\" cellspacing=\"0\" cellpadding=\"4\"");
            return Open(*rule, written, ElementWork);
        case EKind::Link: {
            CloseNearest(EKind::Link, EKind::Cell);
            const QString address = ReadAddress(attributes, u"href");
            if (std::holds_alternative<std::monostate>(ReadNewsLink(address))) return;
            written += QStringLiteral(" href=\"%1\"").arg(LinkInPage(address).toHtmlEscaped());
            break;
        }
        case EKind::Item:
            CloseNearest(EKind::Item, EKind::List);
            work = ItemWork;
            break;
        case EKind::Inline:
            break;
        case EKind::Block:
        case EKind::Paragraph:
        case EKind::List:
            CloseNearest(EKind::Paragraph, EKind::Cell);
            unbroken_ = 0;
            break;
    }
    if (open_.size() < DeepestElement && !IsBetweenCells()) Open(*rule, written, work);
}

void TItemReader::OpenTablePart(const TRule& rule, const TItemAttributes& attributes) {
    if (tables_ == 0 || droppedTables_ > 0)  // not in a table that is shown: only separates the texts
        return AddText(rule.Kind == EKind::Row ? QStringLiteral("<br>") : QStringLiteral("&nbsp;"),
                       BreakWork);
    CloseNearest(rule.Kind, EKind::Table);
    if (rule.Kind == EKind::Row) {
        Open(rule, {}, ElementWork);
        open_.back().Given = attributes;
        return;
    }

    int columns = Span(attributes, u"colspan", MostColumns), rows = Span(attributes, u"rowspan", MostSpanned);
    if (spanned_ + columns * rows > MostSpanned) columns = rows = 1;
    if (columns * rows > 1) spanned_ += columns * rows;
    const auto row = Find(EKind::Row, EKind::Table);
    if (row && open_[*row].Columns + columns > MostColumns) CloseFrom(*row);
    if (!Find(EKind::Row, EKind::Table)) Open(*FindRule(QStringLiteral("tr")), {}, ElementWork);
    open_.back().Columns += columns;

    TItemAttributes all = attributes;
    all.Add(open_.back().Given);
    QString written = style_.Write(all);
    if (columns > 1) written += QStringLiteral(" colspan=\"%1\"").arg(columns);
    if (rows > 1) written += QStringLiteral(" rowspan=\"%1\"").arg(rows);
    Open(rule, written, CellWork);
    unbroken_ = 0;
}

void TItemReader::TakeEnd(const QString& name) {
    const TRule* rule = FindRule(name);
    if (rule == nullptr) return;
    switch (rule->Kind) {
        case EKind::Table:
            if (droppedTables_ > 0)
                --droppedTables_;
            else
                CloseNearest(EKind::Table, EKind::Table);
            return;
        case EKind::Row:
        case EKind::Cell:
            if (droppedTables_ == 0) CloseNearest(rule->Kind, EKind::Table);
            return;
        default:
            for (size_t depth = open_.size() - 1; depth > 0 && open_[depth].Kind < EKind::Table; --depth)
                if (open_[depth].Node.Tag == rule->Tag) return CloseFrom(depth);
    }
}

void TItemReader::Open(const TRule& rule, const QString& attributes, int work) {
    const int inTables = work * (1 + tables_);
    work_ += inTables;
    open_.push_back({{.Tag = rule.Tag, .Attributes = attributes}, rule.Kind, inTables});
}

std::optional<size_t> TItemReader::Find(EKind kind, EKind border) const {
    for (size_t depth = open_.size() - 1; depth > 0; --depth) {
        if (open_[depth].Kind == kind) return depth;
        if (open_[depth].Kind == border) break;
    }
    return {};
}

void TItemReader::CloseNearest(EKind kind, EKind border) {
    if (const auto depth = Find(kind, border)) CloseFrom(*depth);
}

void TItemReader::CloseFrom(size_t depth) {
    while (open_.size() > depth) {
        TOpen closed = std::move(open_.back());
        open_.pop_back();
        if (closed.Kind == EKind::Table) --tables_;
        if (closed.Node.Children.empty() && closed.Kind != EKind::Cell)
            work_ -= closed.Work;
        else
            open_.back().Node.Children.push_back(std::move(closed.Node));
    }
}

void Write(const TItemNode& node, QString& html) {
    if (!node.Tag.isEmpty()) html += u'<' + node.Tag + node.Attributes + u'>';
    html += node.Text;
    for (const TItemNode& child : node.Children)
        Write(child, html);
    if (!node.Tag.isEmpty()) html += QStringLiteral("</") + node.Tag + u'>';
}

}  // namespace

TItemNode ReadItemTree(const QString& text, const QColor& ground) {
    return TItemReader(text, ground).Read();
}

QString ToHtml(const TItemNode& node) {
    QString html;
    Write(node, html);
    return html;
}

}  // namespace news
