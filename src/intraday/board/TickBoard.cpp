#include "intraday/board/TickBoard.h"

#include "controls/chart/ValuesList.h"
#include "datacenter/LiveRecords.h"
#include "foundation/Times.h"

namespace intraday {

using pages::TBoardTexts;
using pages::TBoardValue;

TTickDispForm::TTickDispForm(const datacenter::TCodeHandler& codes, QWidget* parent)
    : TValueBoard(parent), codes_(codes) {
    setFixedWidth(96);
}

void TTickDispForm::ApplyCode(const datacenter::TQuoteCode& code, const QString& node) {
    const QDomElement board = Settings.documentElement().firstChildElement(QStringLiteral("KBoard"));
    TakeLook(board);
    TakeRows(codes_.IsValidCode(code) ? FindItem(board.firstChildElement(node), codes_, code)
                                      : QDomElement());
}

void TTickDispForm::ShowTick(const datacenter::TQuoteCode& code, const datacenter::TTickRecord& tick,
                             quint32 volumeBefore, double reference, int timeShift) {
    if (!codes_.IsValidCode(code)) return;
    const TBoardTexts texts(codes_, code, reference);
    const QDateTime time = foundation::FromSec1900(tick.Time + quint32(timeShift));
    const double last = tick.Last;
    const bool isSpread = code.Market == datacenter::ArbitrageMarket;
    const auto bid = datacenter::BidOf(tick, isSpread), ask = datacenter::AskOf(tick, isSpread);
    const double volume = tick.Volume > volumeBefore ? tick.Volume - volumeBefore : 0;
    ShowValues({{QStringLiteral("Time"),
                 {time.toString(QStringLiteral("HH:mm:ss")), TBoardValue::EInk::Plain,
                  time.toString(QStringLiteral("yyyy-MM-dd"))}},
                {QStringLiteral("NewPrice"), texts.Price(last)},
                {QStringLiteral("BuyPrice"), texts.Price(bid.value_or(controls::NoValue))},
                {QStringLiteral("SellPrice"), texts.Price(ask.value_or(controls::NoValue))},
                {QStringLiteral("AVPrice"), texts.Price(last + tick.AverageOffset)},
                {QStringLiteral("AcceptVol"), texts.Volume(volume)},
                {QStringLiteral("AllAccept"), texts.Volume(tick.Volume)},
                {QStringLiteral("Hold"), texts.Volume(tick.OpenInterest)},
                {QStringLiteral("BuyVol"), texts.Volume(tick.BidVolume)},
                {QStringLiteral("SellVol"), texts.Volume(tick.AskVolume)},
                {QStringLiteral("Hsl"), texts.Turnover(volume, tick.OpenInterest)},
                {QStringLiteral("ZD"), texts.Change(last)},
                {QStringLiteral("ZDF"), texts.ChangePercent(last)}});
}

}  // namespace intraday
