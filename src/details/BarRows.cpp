#include "details/BarRows.h"

#include "datacenter/BarFolding.h"
#include "datacenter/TradingTimes.h"
#include "details/DetailTexts.h"
#include "foundation/Texts.h"

namespace details {

using datacenter::EPeriodKind;
using datacenter::TKLineBar;

namespace {

constexpr int ThousandsMarket = 53;

bool IsMinuteKind(EPeriodKind kind) {
    return kind == EPeriodKind::MinuteBars || kind == EPeriodKind::FiveMinuteBars;
}

qint32 PriceOf(const TKLineBar& bar, int field) {
    switch (field) {
        case 5:
            return bar.Open;
        case 7:
            return bar.High;
        case 8:
            return bar.Low;
        case 13:
            return bar.Average;
        default:
            return bar.Close;
    }
}

}  // namespace

pages::TDealText TBarRows::Cell(int row, int field) const {
    const TKLineBar& bar = At(row);
    switch (field) {
        case 3:
            return {TimeText(bar.Time), 3};
        case 36:
            return {texts_.Volume(bar.Volume)};
        case 11:
            return {texts_.Volume(bar.OpenInterest)};
        case 12:
            return {AmountText(bar.Amount)};
        default: {
            const qint32 price = PriceOf(bar, field);
            return {price ? texts_.Price(price).Text : QStringLiteral("0"), Color(row)};
        }
    }
}

int TBarRows::Color(int row) const {
    const TKLineBar& bar = At(row);
    if (bar.Close != bar.Open) return bar.Close > bar.Open ? 1 : 2;
    return row == 0 || bar.Open >= At(row - 1).Close ? 1 : 2;
}

QString TBarRows::TimeText(foundation::TSec1900 time) const {
    const bool isMinute = IsMinuteKind(period_.Kind);
    const foundation::TSec1900 shown =
        isMinute ? texts_.ToHomeZone(time)
                 : datacenter::GetTradingDayStart(services_.Codes, period_.Code, time);
    const int date = foundation::Sec1900ToYmd(shown);
    const QString day = QString::asprintf("%04d-%02d-%02d", date / 10000, date / 100 % 100, date % 100);
    return isMinute ? day + u' ' + texts_.Time(time - time % 60) : day;
}

QString TBarRows::AmountText(qint32 amount) const {
    if (period_.Code.Market == ThousandsMarket) return texts_.Volume(amount) + QStringLiteral(" K");
    if (services_.Codes.GetVolumeDecimals(period_.Code) > 0)
        return texts_.Volume(datacenter::ReadAmount(amount));
    QString text;
    return amount < 0 && foundation::FormatTenThousands(amount, text) ? text : QString::number(amount);
}

std::optional<double> TBarRows::Value(int row, int field) const {
    const TKLineBar& bar = At(row);
    switch (field) {
        case 3:
            return bar.Time;
        case 36:
            return bar.Volume;
        case 11:
            return bar.OpenInterest;
        case 12:
            return datacenter::ReadAmount(bar.Amount);
        default:
            return PriceOf(bar, field);
    }
}

int TBarRows::Group(int row) const {
    const foundation::TSec1900 time = At(row).Time;
    const int multiplier = period_.Multiplier, date = foundation::Sec1900ToYmd(time);
    const auto day = static_cast<int>(time / foundation::SecondsPerDay);
    switch (period_.Kind) {
        case EPeriodKind::MinuteBars:
            return multiplier <= 15 ? static_cast<int>(time / 3600) : day;
        case EPeriodKind::FiveMinuteBars:
            return multiplier <= 3 ? static_cast<int>(time / 3600) : day;
        case EPeriodKind::Day:
            return multiplier <= 1 ? day / 7 : multiplier <= 15 ? date / 100 : date / 10000;
        case EPeriodKind::Week:
        case EPeriodKind::Month:
            return date / 10000;
        default:
            return 1;
    }
}

QString PeriodCaption(EPeriodKind kind, int multiplier) {
    const auto counted = [multiplier](const char* name) {
        return (multiplier > 1 ? QString::number(multiplier) : QString()) + Text(name);
    };
    switch (kind) {
        case EPeriodKind::MinuteBars:
            return multiplier <= 1 ? Text("TDetailKLineDataOneMinLine") : counted("TDetailKLineDataMinLine");
        case EPeriodKind::FiveMinuteBars:
            return multiplier <= 1 ? Text("TDetailKLineDataFiveMinLine")
                                   : QString::number(5 * multiplier) + Text("TDetailKLineDataMinLine");
        case EPeriodKind::Day:
            return counted("TDetailKLineDataDailyLine");
        case EPeriodKind::Week:
            return counted("TDetailKLineDataWeeklyLine");
        case EPeriodKind::Month:
            return counted("TDetailKLineDataMonthlyLine");
        case EPeriodKind::Year:
            return counted("TDetailKLineDataYearlyLine");
        default:
            return {};
    }
}

}  // namespace details
