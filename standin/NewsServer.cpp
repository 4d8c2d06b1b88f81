#include "standin/NewsServer.h"

#include <algorithm>

#include "platform/Gbk.h"
#include "standin/Answers.h"

namespace standin {
namespace {

using datacenter::TNewsItem;

constexpr int ListPageSize = 50;
const QByteArray Html = "text/html; charset=gb2312", Plain = "text/plain; charset=gb2312";

/// The titles of a category, the newest first.
std::vector<TNewsItem> Titles(int category, TSec1900 now) {
    auto items = *datacenter::ReadRecords<TNewsItem>(AnswerNews(category, {2, -1, 1000}, now).Records);
    std::reverse(items.begin(), items.end());
    return items;
}

std::vector<TNewsItem> Matching(std::vector<TNewsItem> items, const QString& keyword) {
    std::erase_if(items, [&](const TNewsItem& item) { return !item.Title.contains(keyword); });
    return items;
}

std::vector<TNewsItem> PageOf(const std::vector<TNewsItem>& items, int page) {
    const auto first = std::min(items.size(), size_t(std::max(page, 0)) * ListPageSize);
    return {items.begin() + qsizetype(first),
            items.begin() + qsizetype(std::min(items.size(), first + ListPageSize))};
}

QString TimeText(const TNewsItem& item, const char* format) {
    return foundation::FromSec1900(item.Time).toString(QString::fromLatin1(format));
}

/// Answers "category@@50@@page@@" or "keyword@@type@@50@@page@@".
THttpReply AnswerTitles(const QList<QByteArray>& words, bool byKeyword, TSec1900 now) {
    const int category = words.value(byKeyword ? 1 : 0).toInt(),
              page = words.value(byKeyword ? 3 : 2).toInt();
    std::vector<TNewsItem> items = Titles(category, now);
    if (byKeyword) items = Matching(std::move(items), platform::FromGbk(words.value(0)));
    QString text = QString::number(items.size()) + QStringLiteral("\r\n");
    for (const TNewsItem& item : PageOf(items, page))
        text += QStringLiteral("%1@%2@@%3@%4\r\n")
                    .arg(item.Title, item.Key, TimeText(item, "yyyy-MM-dd"), TimeText(item, "HH:mm"));
    return {text.toUtf8(), "text/plain; charset=utf-8"};
}

THttpReply AnswerQuery(const QList<QByteArray>& words, TSec1900 now) {
    const std::vector<TNewsItem> items = Matching(Titles(-1, now), platform::FromGbk(words.value(0)));
    QString text = QString::number(items.size()) + QStringLiteral("@@");
    for (const TNewsItem& item : PageOf(items, words.value(3).toInt()))
        text += QStringLiteral("%1@@%2@@@@%3@@%4\r\n")
                    .arg(item.Title, item.Key, TimeText(item, "yyyyMMdd"), TimeText(item, "HHmmss"));
    return {platform::ToGbk(text), Plain};
}

THttpReply AnswerService(const THttpQuery& query, TSec1900 now) {
    const std::vector<TNewsItem> items = Titles(query.GetValue("news_type").toInt(), now);
    std::vector<TNewsItem> page = PageOf(items, query.GetValue("news_page").toInt());
    std::reverse(page.begin(), page.end());
    const auto text = [](const QString& value) { return platform::ToGbk(value).toBase64(); };
    QByteArray xml = "<r><Data>";
    for (const TNewsItem& item : page)
        xml += "<i newsId=\"" + text(item.Key) + "\" newsTime=\"" + text(TimeText(item, "yyyy-MM-dd HH:mm")) +
               "\" newsTitle=\"" + text(item.Title) + "\"/>";
    return {xml + "</Data><AddInfo RecCount=\"" + QByteArray::number(items.size()) + "\"/></r>", "text/xml"};
}

/// `host` is the address that the client used, for the links back to this server.
THttpReply AnswerItem(const QByteArray& key, const QByteArray& host, TSec1900 now) {
    const TSec1900 number = key.toUInt();
    for (const TNewsItem& item : Titles(-1, std::min(now, number * 600))) {
        if (item.Key.toLatin1() != key) continue;
        const auto link = [](const QByteArray& address, const QString& words) {
            return QStringLiteral("<a href=\"http://%1\">%2</a>").arg(QString::fromLatin1(address), words);
        };
        const QString text =
            QStringLiteral(
                "%1\r\n%2\r\n\r\n    "
                "交易所今日公布：主要产区到货正常，仓单数量与上周相比变化不大。有关品种见%3和%4。"
                "\r\n\r\n    详细数据请看%5；更多内容在%6。%7")
                .arg(item.Title, TimeText(item, "yyyy-MM-dd HH:mm"),
                     link("code" + QByteArray("1,cu03").toHex() + '/', QStringLiteral("铜03")),
                     link("code" + QByteArray("82,0101").toHex() + '/', QStringLiteral("果品一")),
                     link(host + "/report.pdf", QStringLiteral("周报")),
                     link(host + "/page.html", QStringLiteral("交易所网页")),
                     link("cmd" + QByteArray("1;2;3").toHex() + '/', QStringLiteral("[订阅]")));
        return {platform::ToGbk(text), Plain};
    }
    return {{}, Plain, 404};
}

QByteArray WebPage(const QString& title, const QString& body) {
    return platform::ToGbk(
        QStringLiteral(
            "<html><head><meta http-equiv=\"Content-Type\" content=\"text/html; "
            "charset=gb2312\"><title>%1</title>"
            "<style>:root{color-scheme:dark}body{background:#101010;color:#ddd;font-family:sans-serif;font-"
            "size:14px;margin:24px;"
            "line-height:1.8}h2{color:#ffd24a;font-weight:normal}td{padding:2px 24px 2px 0}"
            "iframe{border:0;width:100%;height:130px}</style></head><body><h2>%1</h2>%2</body></html>")
            .arg(title, body));
}

/// A PDF file with one line of text.
QByteArray Document() {
    const QByteArray line = "BT /F1 24 Tf 72 760 Td (Weekly report of the exchange) Tj ET";
    const QByteArrayList objects{
        "<</Type/Catalog/Pages 2 0 R>>", "<</Type/Pages/Kids[3 0 R]/Count 1>>",
        "<</Type/Page/Parent 2 0 R/MediaBox[0 0 595 842]/Contents 4 0 R/Resources<</Font<</F1 5 0 R>>>>>>",
        "<</Length " + QByteArray::number(line.size()) + ">>stream\n" + line + "\nendstream",
        "<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>"};
    QByteArray file = "%PDF-1.4\n", places = "0000000000 65535 f \n";
    for (qsizetype at = 0; at < objects.size(); ++at) {
        places += QByteArray::number(file.size()).rightJustified(10, '0') + " 00000 n \n";
        file += QByteArray::number(at + 1) + " 0 obj" + objects[at] + "endobj\n";
    }
    return file + "xref\n0 6\n" + places + "trailer<</Size 6/Root 1 0 R>>\nstartxref\n" +
           QByteArray::number(file.size()) + "\n%%EOF\n";
}

/// Answers "/f10/dir.txt" and "/f10/<topic>/<code>.htm".
THttpReply AnswerF10(const QByteArray& path) {
    static const QList<std::pair<QString, QByteArray>> topics{{QStringLiteral("交易提示"), "jycs"},
                                                              {QStringLiteral("品种概况"), "pzgk"},
                                                              {QStringLiteral("交割规则"), "jggz"},
                                                              {QStringLiteral("产区分布"), "cqfb"},
                                                              {QStringLiteral("库存报告"), "kcbg"}};
    if (path == "/f10/dir.txt") {
        QByteArray lines;
        for (const auto& [name, key] : topics)
            lines += platform::ToGbk(name) + '=' + key + "\r\n";
        return {lines, Plain};
    }
    const QList<QByteArray> parts = path.split('/');
    if (parts.size() != 4) return {{}, Html, 404};
    const QString code = QString::fromLatin1(parts[3].left(parts[3].lastIndexOf('.')));
    if (parts[2] == "frame")
        return {WebPage(QStringLiteral("提示"), QStringLiteral("资料每日收盘后更新。")), Html};
    QString name = QStringLiteral("资料");
    for (const auto& [title, key] : topics)
        if (key == parts[2]) name = title;
    return {WebPage(QStringLiteral("%1 %2").arg(code.toHtmlEscaped(), name),
                    QStringLiteral(
                        "<table><tr><td>代码</td><td>%1</td></tr><tr><td>交易单位</td><td>5吨/手</td></tr>"
                        "<tr><td>最后交易日</td><td>合约月份的15日</td></tr></table>"
                        "<iframe src=\"/f10/frame/%1.htm\"></iframe>")
                        .arg(code.toHtmlEscaped())),
            Html};
}

THttpReply Answer(const THttpQuery& query, TSec1900 now) {
    const QByteArray path = query.Target.split('?').first(), host = query.GetHeader("Host");
    if (path.startsWith("/f10/")) return AnswerF10(path);
    if (path == "/page.html")
        return {WebPage(QStringLiteral("农产品交易所"),
                        QStringLiteral("<p>公告、规则和统计资料。</p>").repeated(40)),
                Html};
    if (path == "/report.pdf") return {Document(), "application/pdf"};
    if (path == "/list" && query.Target.contains("action=get_data"))
        return AnswerItem(query.GetValue("id"), host, now);
    if (path == "/list") return AnswerService(query, now);

    const QByteArray question = QByteArray::fromPercentEncoding(query.Target.mid(2));
    const qsizetype equals = question.indexOf('=');
    const QByteArray name = question.left(equals), value = question.mid(equals + 1);
    const QList<QByteArray> words = QByteArray(value).replace("@@", "\n").split('\n');
    if (name == "query2" || name == "query1") return AnswerTitles(words, name == "query1", now);
    if (name == "Query1") return AnswerQuery(words, now);
    if (name == "id") return AnswerItem(value, host, now);
    return {{}, Html, 404};
}

}  // namespace

TNewsServer::TNewsServer(TSec1900 now)
    : now_(std::make_shared<std::atomic<TSec1900>>(now)),
      server_(HttpRules([now = now_](const THttpQuery& query) { return Answer(query, *now); })) {}

}  // namespace standin
