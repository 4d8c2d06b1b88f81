#include "trading/OrderReport.h"

#include "foundation/Texts.h"
#include "trading/OrderIdentity.h"
#include "trading/OrderTexts.h"

namespace trading {

namespace {

constexpr qsizetype StateLetterPlace = 6;
enum EField : int {
    FieldState = 0,
    FieldOrderNo = 1,
    FieldAccount = 2,
    FieldCode = 3,
    FieldOpenClose = 4,
    FieldBuySell = 5,
    FieldQuantity = 7,
    FieldDealt = 8,
    FieldTime = 10,
    FieldDealPrice = 13
};

/// Reads a report of the first kind of counter: "100000p|12345|u1|BJ01|1|1|3520|5|2|0|093001|||3519.5|"
std::vector<TOrderReport> ParseFields(const QString& line) {
    QString text = line;
    const QStringList fields = text.remove(u' ').split(u'|');
    if (fields.size() <= FieldDealPrice || fields[FieldState].size() <= StateLetterPlace ||
        fields[FieldOrderNo].isEmpty())
        return {};
    TOrderReport report;
    report.OrderNo = fields[FieldOrderNo];
    report.Account = fields[FieldAccount];
    report.Code = fields[FieldCode];
    report.OpenClose = EOpenClose(fields[FieldOpenClose].toInt());
    report.BuySell = EBuySell(fields[FieldBuySell].toInt());
    report.Quantity = ReadLots(fields[FieldQuantity]).value_or(0);
    report.Time = ParseOrderTime(fields[FieldTime]);
    report.State = EntrustStateText(fields[FieldState].mid(StateLetterPlace, 1));
    report.Dealt = ReadLots(fields[FieldDealt]).value_or(0);
    report.DealPrice = fields[FieldDealPrice];
    return {report};
}

/// The text between two marks; empty when one of them is missing, so a cut line gives no half number.
QString Between(const QString& text, const QString& begin, const QString& end) {
    const qsizetype start = text.indexOf(begin);
    const qsizetype stop = start < 0 ? -1 : text.indexOf(end, start + begin.size());
    return stop < 0 ? QString() : text.mid(start + begin.size(), stop - start - begin.size()).trimmed();
}

/// Reads a report of the other kinds: "1WTH:12345,[成交回报],BJ01,买入,开仓,CJJG:3519.5,CJSL:5,KHH:u1,"
std::optional<TOrderReport> ParseWords(const QString& text) {
    TOrderReport report;
    report.OrderNo =
        foundation::ExtractDelimitedField(text.section(u',', 0, 0), 1, QStringLiteral(":")).trimmed();
    const QString event = Between(text, QStringLiteral("["), QStringLiteral("]"));
    if (report.OrderNo.isEmpty() || event.isEmpty()) return std::nullopt;
    const QString state = ReportStateText(event);
    // A refused cancel leaves the order as it was.
    const bool isCancelRefused =
        event.startsWith(QStringLiteral("撤单")) && event != QStringLiteral("撤单成功");
    if (!isCancelRefused && state != QStringLiteral("未知")) report.State = state;
    report.DealPrice = Between(text, QStringLiteral("CJJG:"), QStringLiteral(",CJSL"));
    report.Dealt = ReadLots(Between(text, QStringLiteral("CJSL:"), QStringLiteral(",KHH"))).value_or(0);
    if (report.Dealt == 0 && event.contains(QStringLiteral("回报"))) return std::nullopt;  // a cut line
    report.Account = Between(text, QStringLiteral("KHH:"), QStringLiteral(","));
    const QStringList order = text.section(QStringLiteral("],"), 1).split(u',');
    report.Code = order.value(0).trimmed();
    report.BuySell = ParseBuySell(order.value(1));
    report.OpenClose = ParseOpenClose(order.value(2));
    report.IsOneDeal = true;
    return report;
}

}  // namespace

std::vector<TOrderReport> ParseOrderReports(ECounterType type, const QString& line) {
    if (type == ECounterType::One) return ParseFields(line);
    std::vector<TOrderReport> reports;
    for (const QString& part : line.split(u'|', Qt::SkipEmptyParts))
        if (const auto report = ParseWords(part)) reports.push_back(*report);
    return reports;
}

QString ExtractOrderNo(ECounterType type, const QString& answer) {
    const qsizetype start = answer.indexOf(u'为') + 1;
    if (start == 0) return {};
    if (type != ECounterType::One) return answer.mid(start).trimmed();
    const qsizetype end = answer.indexOf(u'|', start);
    return end < 0 ? QString() : answer.mid(start, end - start).trimmed();
}

}  // namespace trading
