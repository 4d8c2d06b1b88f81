#include <gtest/gtest.h>

#include <QElapsedTimer>
#include <QTextDocument>

#include "news/item/NewsText.h"
#include "news/list/NewsAnswers.h"
#include "news/NewsServers.h"
#include "news/web/F10Server.h"
#include "platform/Gbk.h"

namespace news {
namespace {

TEST(NewsAnswersTest, ReadsTheLinesOfTheExchange) {
    const QString lines =
        QStringLiteral("120\r\n标题@7@@2026-12-25@09:30\r\n坏行@8\r\n第二@http://x/9@@2026-12-25@09:20");
    auto titles = ReadTitleLines(lines);
    ASSERT_TRUE(titles && titles->Total == 120);
    ASSERT_EQ(titles->Rows.size(), 1u);  // a line without its end may be half a line
    EXPECT_EQ(titles->Rows[0].Time, QStringLiteral("2026-12-25  09:30"));
    titles = ReadTitleLines(lines + QStringLiteral("\r\n"));
    EXPECT_EQ(titles->Rows.size(), 2u);
    EXPECT_EQ(titles->Rows[1].Key, QStringLiteral("http://x/9"));
    EXPECT_FALSE(ReadTitleLines(QStringLiteral("<html>")));
    EXPECT_FALSE(ReadTitleLines({}));
}

TEST(NewsAnswersTest, ReadsKeywordAnswers) {
    const auto titles = ReadQueryAnswer(QStringLiteral(
        "3@@铜@@1@@@@20261225@@93005\r\n短@@2@@x@@20261225\n月@@3@@x@@1@@1\n长@@4@@x@@202612251@@1"));
    ASSERT_TRUE(titles && titles->Rows.size() == 1);
    EXPECT_EQ(titles->Rows[0].Time, QStringLiteral("2026-12-25 09:30"));
    EXPECT_FALSE(ReadQueryAnswer(QStringLiteral("-1")));
    EXPECT_EQ(ReadQueryAnswer(QStringLiteral("0@@"))->Total, 0);
    EXPECT_TRUE(ReadQueryAnswer(QStringLiteral("anything"))->Rows.empty());
    TNewsSettings settings;
    settings.QueryHost = QStringLiteral("q");
    EXPECT_EQ(QueryAddress(settings, QStringLiteral("铜"), 0), "http://q:9090/?Query1=%cd%ad@@-1@@50@@0@@");
}

TEST(NewsTextTest, KeepsTheItemsTagsAndItsLayout) {
    const QString html =
        NewsHtml(QStringLiteral("a  b<c & 3 < 4\r\n<a href=\"http://x/ y\">l k</a>"), Qt::yellow, Qt::black);
    EXPECT_TRUE(
        html.contains(QStringLiteral("a&nbsp;&nbsp;b&lt;c&nbsp;&&nbsp;3&nbsp;&lt;&nbsp;4<br><a "
                                     "href=\"http://x/ y\">l&nbsp;k</a></body>")))
        << html.toStdString();
    EXPECT_TRUE(html.contains(QStringLiteral("#FFFF00")) &&
                html.contains(QStringLiteral("bgcolor=\"#000000\"")));
}

TEST(NewsTextTest, LaysOutAnyItemQuickly) {
    const auto nested = [](const char* open, const char* close, int depth) {
        return QString::fromLatin1(open).repeated(depth) + QStringLiteral("end") +
               QString::fromLatin1(close).repeated(depth);
    };
    const QString items[] = {
        nested("<table><tr><td>", "</td></tr></table>", 3000),
        nested("<table><tr><td>a</td><td>", "</td></tr></table>", 26),
        nested("<div><ul><li>", "</li></ul></div>", 3000),
        QStringLiteral("<br>").repeated(100000) + QStringLiteral("end"),
        nested("<table><tr><td>", "</td></tr></table>", 8).repeated(1500),
        QStringLiteral("<ul>") + QStringLiteral("<li>a").repeated(50000) + QStringLiteral("end"),
        QStringLiteral("<!--").repeated(100000) + QStringLiteral("end"),
        QStringLiteral("<table><tr><td colspan=\"999999999\">end</td></tr></table>"),
        ReadItem(QByteArray(5 * 1024 * 1024, 'x')) + QStringLiteral("end"),
        QStringLiteral("word ").repeated(100000) + QStringLiteral("end"),
    };
    for (const QString& item : items) {
        QElapsedTimer time;
        time.start();
        QTextDocument page;
        page.setHtml(NewsHtml(item, Qt::yellow, Qt::black));
        page.setTextWidth(600);
        EXPECT_GT(page.size().height(), 0);
        EXPECT_LT(time.elapsed(), 8000) << item.first(30).toStdString();
        EXPECT_TRUE(page.toPlainText().remove(QChar(0x200B)).trimmed().endsWith(QStringLiteral("end")))
            << item.first(30).toStdString();
    }
    EXPECT_TRUE(ReadItem(QByteArray(600 * 1024, 'x')).startsWith(QStringLiteral("（内容过长")));
    EXPECT_TRUE(NewsHtml(QStringLiteral("a<!-- <b> > -->b"), Qt::yellow, Qt::black)
                    .contains(QStringLiteral(">ab</body>")));
}

TEST(NewsTextTest, FollowsLinksByWhatTheySay) {
    const auto link = [](const char* address) { return ReadNewsLink(QString::fromLatin1(address)); };
    EXPECT_EQ(std::get<datacenter::TQuoteCode>(link("http://code312C63753033/")),
              (datacenter::TQuoteCode{1, QStringLiteral("cu03")}));
    const TNewsLink command = link("http://cmd313B323B33/");
    ASSERT_TRUE(std::holds_alternative<TCommandLink>(command));
    EXPECT_EQ(std::get<TCommandLink>(command).Parameters, QStringLiteral("2;3"));
    // As a click in the item's page gives it: too long for a host.
    const QString words = QStringLiteral("订阅;").repeated(20);
    const QString page = NewsHtml(QStringLiteral("<a href=\"http://cmd%1/\">x</a>")
                                      .arg(QString::fromLatin1(platform::ToGbk(words).toHex())),
                                  Qt::yellow, Qt::black);
    const QUrl clicked(page.section(u'"', -2, -2));
    const TNewsLink longCommand = ReadNewsLink(clicked.toString());
    ASSERT_TRUE(std::holds_alternative<TCommandLink>(longCommand)) << page.toStdString();
    EXPECT_EQ(std::get<TCommandLink>(longCommand).Command, QStringLiteral("订阅"));
    EXPECT_TRUE(std::holds_alternative<TDocumentLink>(link("http://x/a.pdf")));
    EXPECT_TRUE(std::holds_alternative<TPageLink>(link("https://x/a.html")));
    for (const char* nothing : {"http://code313/", "http://codeXY/", "http://code3132", "http://code2C61/",
                                "http://cmd3/", "file:///etc/passwd", "javascript:alert(1)", "run.exe"})
        EXPECT_TRUE(std::holds_alternative<std::monostate>(link(nothing))) << nothing;
}

TEST(F10ServerTest, NamesThePageOfATopic) {
    const QList<TF10Topic> topics = ReadTopics(QStringLiteral("甲=a\r\n\r\n乙=b=c\nnothing"));
    ASSERT_EQ(topics.size(), 2);
    EXPECT_EQ(topics[1].Key, QStringLiteral("b=c"));
    const TF10Server server{QStringLiteral("http://h/f"), QStringLiteral(".htm")};
    EXPECT_EQ(F10PageAddress(server, QStringLiteral("a"), QStringLiteral("600000")),
              QStringLiteral("http://h/f/a/600000.htm"));
    EXPECT_EQ(F10PageAddress(server, {}, QStringLiteral("../x")), QStringLiteral("http://h/f//..%2Fx.htm"));
}

}  // namespace
}  // namespace news
