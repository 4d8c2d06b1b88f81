#include "news/list/NewsPart.h"

#include "foundation/Times.h"
#include "news/convert/Big5.h"
#include "news/web/NewsServers.h"

namespace news {
namespace {

constexpr int AskInterval = 60000;
constexpr int TickerLines = 20;

}  // namespace

TNewsPart::TNewsPart(pages::IPartHost& host) : host_(host), reader_(host.GetServices()) {
    host.AddListener(this);
    connect(&reader_, &TNewsReader::CodeWanted, this, [this](const datacenter::TQuoteCode& code) {
        if (host_.GetServices().Codes.IsValidCode(code))
            host_.GetMainForm().OpenCodeInView(reader_.GetWindow(), code);
    });
    connect(&timer_, &QTimer::timeout, this, &TNewsPart::AskTitles);
    timer_.start(AskInterval);
    AskTitles();
}

void TNewsPart::AskTitles() {
    host_.GetServices().Center.RequestNews(this, AllNews, {2, -1, TickerLines});
}

qintptr TNewsPart::Notify(QObject*, int code, quintptr data, quintptr param) {
    if (code != pages::NC_HISDATA || pages::NC_HISDATA.Data(data) != datacenter::EPeriodKind::News) return 0;
    const datacenter::THisEventParam& answer = *pages::NC_HISDATA.Param(param);
    if (answer.Requester != this) return 0;
    const bool traditional = host_.GetMainForm().GetNewsBig5();
    QList<pages::TTickerLine> lines;
    for (const datacenter::TNewsItem& item :
         host_.GetServices().Center.GetHisData(answer.Id, answer.Request).News) {
        const QDateTime time = foundation::FromSec1900(item.Time);
        const bool isOfToday = time.date() == foundation::BeijingTime().date();
        lines.prepend({QStringLiteral("%1  %2").arg(
                           time.toString(isOfToday ? QStringLiteral("HH:mm") : QStringLiteral("MM-dd HH:mm")),
                           traditional ? ToTraditional(item.Title) : item.Title),
                       item.Key});
    }
    if (lines.isEmpty()) return 0;  // the ticker keeps its old titles
    host_.GetMainForm().SetTicker(lines, [this](const QString& key) { reader_.Open(key, AllNews); });
    if (newest_ != std::exchange(newest_, lines.first().Key)) host_.GetMainForm().Broadcast(NC_NEW_TITLES);
    return 0;
}

}  // namespace news
