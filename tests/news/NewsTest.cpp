#include <gtest/gtest.h>

#include <QTextDocument>

#include "news/item/ItemTree.h"
#include "news/item/NewsLink.h"
#include "news/item/NewsText.h"
#include "news/list/NewsAnswers.h"
#include "news/RandomItems.h"
#include "news/web/F10Server.h"
#include "news/web/NewsServers.h"
#include "platform/Gbk.h"

namespace news {
namespace {

TEST(NewsAnswersTest, ReadsTheLinesOfTheExchange) {
    const QString lines =
        QStringLiteral("120\r\n标题@7@@2026-12-25@09:30\r\n坏行@8\r\n第二@http://x/9@@2026-12-25@09:20");
    auto titles = ReadTitleLines(lines);
    ASSERT_TRUE(titles && titles->Total == 120);
    ASSERT_EQ(titles->Rows.size(), 1u);  // a line without its end may be incomplete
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

/// The part of the page that comes from the item.
QString Page(const QString& item) {
    const QString html = NewsHtml(item, Qt::yellow, Qt::black);
    const qsizetype body = html.indexOf(u'>', html.indexOf(QStringLiteral("<body"))) + 1;
    return html.sliced(body).chopped(QStringLiteral("</body></html>").size());
}

TEST(NewsTextTest, TakesOverWhatAnItemMayShow) {
    const QString html = NewsHtml({}, Qt::yellow, Qt::black);
    EXPECT_TRUE(html.contains(QStringLiteral("#FFFF00")) &&
                html.contains(QStringLiteral("bgcolor=\"#000000\"")));
    const struct {
        const char *Item, *Page;
    } cases[] = {
        {"a  b<c & 3 < 4\r\n5", "a&nbsp;&nbsp;b&lt;c&nbsp;&amp;&nbsp;3&nbsp;&lt;&nbsp;4<br>5"},
        {"&lt;&#60;&#x3C;&#64976;&#0;&nbsp;&x", "&lt;&lt;&lt;&nbsp;&amp;x"},
        {"a<!-- <b> > -->b<!-- c", "ab&nbsp;c"},
        {"<o:p><form>a</form></o:p><script>if (a<b) c</script><style>d", "ad"},
        {"<STRONG>a</Strong><em>b<b>c</em>d</b>", "<b>a</b><i>b<b>c</b></i>d"},
        {"<font color=red size=+2>a</font><font color='#000'>b</font>",
         "<span style=\"color:#ff0000;font-size:20px;\">a</span><span>b</span>"},
        {"<p align=CENTER style='line-height:99%;font-size:9999px;color:RGB(0, 255,0)'>a<p>b",
         "<p align=\"center\" style=\"font-size:34px;color:#00ff00;\">a</p><p>b</p>"},
        {"<ul>\n<li>a\n<li>b</ul>c", "<ul><li>a<br></li><li>b</li></ul>c"},
        {"<table width=9 border=3>\n<thead><tr> <th rowspan=2>a<td colspan=0>b</tr>c</table>d",
         "<table border=\"1\" cellspacing=\"0\" cellpadding=\"4\"><tr><th rowspan=\"2\">a</th><td>b</td></tr>"
         "<tr><td>c</td></tr></table>d"},
        {"<a href=\"http://x/?a=1&amp;b=2\" onclick=\"y\">l k</a><a href='run.exe'>m</a>",
         "<a href=\"http://x/?a=1&amp;b=2\">l&nbsp;k</a>m"},
        {"<img src=http://x/a.png width=9999999><img src=http://x/b.png width=9><img "
         "src=\"file:///etc/x.png\">",
         "<img src=\"http://x/a.png\"><img src=\"http://x/b.png\" width=\"9\">"},
        {"</td></table></b>a<td>b", "a&nbsp;b"},
        {"<table><tr align=center><td>a<b:x>b<td align=right><table><td>c</table>d",
         "<table border=\"0\" cellspacing=\"0\" cellpadding=\"4\"><tr><td align=\"center\">ab</td><td "
         "align=\"right\">"
         "<table border=\"0\" cellspacing=\"0\" "
         "cellpadding=\"4\"><tr><td>c</td></tr></table>d</td></tr></table>"},
    };
    for (const auto& item : cases)
        EXPECT_EQ(Page(QString::fromUtf8(item.Item)), QString::fromUtf8(item.Page)) << item.Item;
}

/// Counts what the time for showing an item depends on.
struct TMeasure {
    int Letters = 0, Cells = 0, Pictures = 0, MostColumns = 0, DeepestTable = 0, Deepest = 0;

    void Take(const TItemNode& node, int tables = 0, int depth = 0) {
        tables += node.Tag == QStringLiteral("table");
        Letters += int(node.Text.size());
        Pictures += int(node.Text.count(QStringLiteral("<img")));
        Cells += node.Tag == QStringLiteral("td") || node.Tag == QStringLiteral("th");
        DeepestTable = std::max(DeepestTable, tables);
        Deepest = std::max(Deepest, depth);
        if (node.Tag == QStringLiteral("tr")) MostColumns = std::max(MostColumns, int(node.Children.size()));
        for (const TItemNode& child : node.Children)
            Take(child, tables, depth + 1);
    }
};

TEST(NewsTextTest, MakesASmallPageOfAnyItem) {
    TRandomItems items(7);
    for (int round = test::FuzzRounds(150); round > 0; --round) {
        const QString item = ReadItem(platform::ToGbk(items.Next()));
        TMeasure measure;
        measure.Take(ReadItemTree(item, Qt::black));
        const std::string start = item.left(100).toStdString();
        ASSERT_LT(measure.Letters, 400000) << start;
        ASSERT_LT(measure.Cells, 1100) << start;
        ASSERT_LT(measure.Pictures, 70) << start;
        ASSERT_LE(measure.MostColumns, 40) << start;
        ASSERT_LE(measure.DeepestTable, 4) << start;
        ASSERT_LE(measure.Deepest, 45) << start;
        QTextDocument page;  // has to handle every item
        page.setHtml(NewsHtml(item, Qt::yellow, Qt::black));
        page.setTextWidth(600);
        ASSERT_GT(page.size().height(), 0) << start;
    }
}

TEST(NewsTextTest, SaysWhereAnItemIsCut) {
    const QString rest = QStringLiteral("其余部分没有显示");
    EXPECT_FALSE(Page(QString(40000, u'字')).contains(rest));
    for (const QString& item :
         {QString(100000, u'字'), QStringLiteral("<b>x</b>").repeated(9000),
          QStringLiteral("<table><tr><td>x").repeated(9000), ReadItem(QByteArray(600 * 1024, '>') + "end")})
        EXPECT_TRUE(Page(item).contains(rest)) << item.left(20).toStdString();
    // An item without visible content isn't cut.
    EXPECT_EQ(Page(QStringLiteral("<b></b><x>").repeated(20000) + QStringLiteral("end")),
              QStringLiteral("end"));
}

TEST(NewsTextTest, FollowsLinksByWhatTheySay) {
    const auto link = [](const char* address) { return ReadNewsLink(QString::fromLatin1(address)); };
    EXPECT_EQ(std::get<datacenter::TQuoteCode>(link("http://code312C63753033/")),
              (datacenter::TQuoteCode{1, QStringLiteral("cu03")}));
    const TNewsLink command = link("http://cmd313B323B33/");
    ASSERT_TRUE(std::holds_alternative<TCommandLink>(command));
    EXPECT_EQ(std::get<TCommandLink>(command).Parameters, QStringLiteral("2;3"));
    // A link as it comes from a click in the page. Its text is too long for a host name.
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
