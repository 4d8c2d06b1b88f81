#pragma once

#include "support/RandomText.h"

/// Random news items with as many errors as possible: tags in any order with numbers of any size, elements
/// repeated thousands of times, and damaged pages.
namespace news {

class TRandomItems {
public:
    explicit TRandomItems(unsigned seed) : random_(seed) {}

    QString Next() {
        if (given_ < int(std::size(Slow))) return Repeated(Slow[given_++]);
        switch (random_.Number(4)) {
            case 0:
                return Piece().repeated(1 + random_.Number(20000)).left(1 + random_.Number(300000));
            case 1:
                return random_.Damaged(Pieces(300));
            case 2:
                return Nested();
            default:
                return Pieces(random_.Number(4000));
        }
    }

private:
    struct TRepeated {
        const char *Before, *Piece;
        int Times;
    };
    /// Each of these once blocked a window for many seconds or crashed the program.
    static constexpr TRepeated Slow[] = {
        {"<table>", "<td><thead>", 3000},
        {"<table cellpadding=99999999><tr><td>", "word ", 100},
        {"<p style=\"line-height:99999999%\">", "word<br>", 100},
        {"", "<img src=\"http://127.0.0.1:1/x.png\">", 20000},
        {"<table>", "<tr><td rowspan=99>x</td></tr>", 3000},
        {"<table>", "<td rowspan=99 colspan=99>x</td>", 3000},
        {"", "<table><tr><td>a</td><td>", 26},
        {"", "<ul><li>", 3000},
    };
    static QString Repeated(const TRepeated& item) {
        return QString::fromLatin1(item.Before) + QString::fromLatin1(item.Piece).repeated(item.Times);
    }

    QString Piece() {
        static const QStringView names[] = {
            u"b",  u"font",  u"span", u"a",     u"p",     u"div", u"h1", u"pre",     u"ul",     u"li",
            u"ol", u"table", u"tr",   u"td",    u"th",    u"br",  u"hr", u"img",     u"script", u"o:p",
            u"dl", u"thead", u"sub",  u"style", u"tbody", u"big", u"i",  u"caption", u"center", u"form"};
        static const QStringView attributes[] = {u"cellpadding",
                                                 u"colspan",
                                                 u"rowspan",
                                                 u"width",
                                                 u"border",
                                                 u"size",
                                                 u"style=\"font-size:%1px;line-height:%1%;margin:%1px\" x",
                                                 u"style=\"color:rgb(%1,0,%1)\" face",
                                                 u"src=\"http://h/%1.png\" height",
                                                 u"href=\"http://h/%1.pdf\" align"};
        static const QStringView texts[] = {u"主要产区到货正常，",
                                            u"word ",
                                            u"\r\n",
                                            u"x",
                                            u"&nbsp;",
                                            u"&#64976;",
                                            u"&#x1F600;",
                                            u"<!--",
                                            u"-->",
                                            u"<",
                                            u">",
                                            u"\"",
                                            u"한국어",
                                            u"עברית"};
        const int kind = random_.Number(10);
        if (kind < 3) return random_.OneOf(texts).toString();
        const QString name = random_.OneOf(names).toString();
        if (kind < 6) return QStringLiteral("</") + name + u'>';
        static const int numbers[] = {0, 1, 2, 7, 99, 3000, 99999999, -1};
        const QString number = QString::number(random_.OneOf(numbers));
        return u'<' + name + u' ' +
               random_.OneOf(attributes).toString().replace(QStringLiteral("%1"), number) + u'=' + number +
               u'>';
    }
    QString Pieces(int count) {
        QString text;
        while (count-- > 0)
            text += Piece();
        return text;
    }
    QString Nested() {
        static const QStringView open[] = {u"<table><tr><td>",
                                           u"<td><thead>",
                                           u"<table border=1><td>a<td>",
                                           u"<ul><li>",
                                           u"<div><font size=7>a",
                                           u"<b><i>",
                                           u"<blockquote>a",
                                           u"<table>"};
        return random_.OneOf(open).toString().repeated(random_.Number(5000)) + Pieces(20);
    }

    test::TRandomText random_;
    int given_ = 0;
};

}  // namespace news
