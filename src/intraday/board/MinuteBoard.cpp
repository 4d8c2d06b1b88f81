#include "intraday/board/MinuteBoard.h"

#include "controls/chart/ValuesList.h"
#include "foundation/Times.h"

namespace intraday {

using pages::TBoardTexts;
using pages::TBoardValue;
using pages::TBoardValues;

TDailyEGHintForm::TDailyEGHintForm(const datacenter::TCodeHandler& codes, QWidget* parent)
    : TValueBoard(parent), codes_(codes) {
    SetCompact(false);
}

void TDailyEGHintForm::SetCompact(bool compact) {
    compact_ = compact;
    Look.CaptionSize = compact ? 9 : 12;
    Look.ValueSize = compact ? 9 : 11;
    setFixedWidth(compact ? 66 : 96);
    FitHeight();
}

void TDailyEGHintForm::ApplyCode(const datacenter::TQuoteCode& code) {
    const QDomElement items = Settings.documentElement().firstChildElement(QStringLiteral("KBoard"));
    TakeItem(codes_.IsValidCode(code) ? FindItem(items, codes_, code) : QDomElement());
}

void TDailyEGHintForm::ShowMinute(const datacenter::TQuoteCode& code, const TDailyCARecord& minute,
                                  double reference, int timeShift) {
    if (!codes_.IsValidCode(code)) return;
    if (minute.Time == 0) return ShowValues({});  // not traded yet
    const TBoardTexts texts(codes_, code, reference);
    const QDateTime time = foundation::FromSec1900(minute.Time + quint32(timeShift));
    const QString date = time.toString(compact_ ? QStringLiteral("yy/MM/dd") : QStringLiteral("yyyy/MM/dd"));
    TBoardValues values{
        {QStringLiteral("Time"), {time.toString(QStringLiteral("HH:mm")), TBoardValue::EInk::Plain, date}}};
    if (controls::HasValue(minute.Last)) {
        values.insert({{QStringLiteral("NewPrice"), texts.Price(minute.Last)},
                       {QStringLiteral("BuyPrice"), texts.Price(minute.Bid)},
                       {QStringLiteral("SellPrice"), texts.Price(minute.Ask)},
                       {QStringLiteral("AVPrice"), texts.Price(minute.Average)},
                       {QStringLiteral("AcceptVol"), texts.Volume(minute.Volume)},
                       {QStringLiteral("Hold"), texts.Volume(minute.OpenInterest)},
                       {QStringLiteral("Hsl"), texts.Turnover(minute.Volume, minute.OpenInterest)},
                       {QStringLiteral("ZD"), texts.Change(minute.Last)},
                       {QStringLiteral("ZDF"), texts.ChangePercent(minute.Last)}});
    } else {
        for (const char* field : {"NewPrice", "BuyPrice", "SellPrice", "AVPrice", "ZD", "ZDF"})
            values.insert(QLatin1String(field), {QStringLiteral("--")});
    }
    ShowValues(values);
}

}  // namespace intraday
