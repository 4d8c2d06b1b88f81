#include "tradeprog/board/PriceTexts.h"

#include <QDateTime>

#include <array>
#include <cmath>

#include "foundation/Texts.h"
#include "foundation/Times.h"

namespace tradeprog::board {

namespace {

constexpr QColor Rise{255, 0, 0}, Unchanged{255, 255, 255}, Fall{0, 255, 0}, Plain{255, 255, 0};
constexpr qsizetype LongestTurnover = 7;
constexpr auto NoSource = TClientQuote::EField(-1);  // the server doesn't send this price
const QString Nothing = QStringLiteral("-");

enum class EKind : quint8 { None, Price, Quantity, Other };

struct TField {
    int Id;
    const char16_t* Title;
    EKind Kind = EKind::Other;
    TClientQuote::EField Source = TClientQuote::Code;
};

constexpr TField Fields[] = {
    {0, u"名  称"},
    {1, u"交易码"},
    {3, u"更新时间"},
    {4, u"前收", EKind::Price, NoSource},
    {5, u"开盘", EKind::Price, TClientQuote::Open},
    {6, u"前结", EKind::Price, TClientQuote::PrevSettlement},
    {7, u"最高", EKind::Price, TClientQuote::High},
    {8, u"最低", EKind::Price, TClientQuote::Low},
    {9, u"最新", EKind::Price, TClientQuote::Last},
    {10, u"成交量", EKind::Quantity, TClientQuote::Volume},
    {11, u"持货量", EKind::Quantity, TClientQuote::OpenInterest},
    {12, u"总额"},
    {13, u"均价", EKind::Price, TClientQuote::Average},
    {14, u"买价", EKind::Price, TClientQuote::Bid1},
    {15, u"买量", EKind::Quantity, TClientQuote::BidVolume1},
    {16, u"卖价", EKind::Price, TClientQuote::Ask1},
    {17, u"卖量", EKind::Quantity, TClientQuote::AskVolume1},
    {18, u"买二价", EKind::Price, TClientQuote::Bid2},
    {19, u"买二量", EKind::Quantity, TClientQuote::BidVolume2},
    {20, u"卖二价", EKind::Price, TClientQuote::Ask2},
    {21, u"卖二量", EKind::Quantity, TClientQuote::AskVolume2},
    {22, u"买三价", EKind::Price, TClientQuote::Bid3},
    {23, u"买三量", EKind::Quantity, TClientQuote::BidVolume3},
    {24, u"卖三价", EKind::Price, TClientQuote::Ask3},
    {25, u"卖三量", EKind::Quantity, TClientQuote::AskVolume3},
    {26, u"买四价", EKind::Price, TClientQuote::Bid4},
    {27, u"买四量", EKind::Quantity, TClientQuote::BidVolume4},
    {28, u"卖四价", EKind::Price, TClientQuote::Ask4},
    {29, u"卖四量", EKind::Quantity, TClientQuote::AskVolume4},
    {30, u"买五价", EKind::Price, TClientQuote::Bid5},
    {31, u"买五量", EKind::Quantity, TClientQuote::BidVolume5},
    {32, u"卖五价", EKind::Price, TClientQuote::Ask5},
    {33, u"卖五量", EKind::Quantity, TClientQuote::AskVolume5},
    {34, u"涨停价", EKind::Price, TClientQuote::LimitUp},
    {35, u"跌停价", EKind::Price, TClientQuote::LimitDown},
    {36, u"现手", EKind::None},
    {37, u"涨跌"},
    {38, u"幅度"},
    {39, u"换手"},
    {40, u"仓差", EKind::None},
    {41, u"今开", EKind::None},
    {42, u"今平", EKind::None},
    {43, u"委比"},
    {44, u"委差"},
    {46, u"买盘", EKind::None},
    {47, u"卖盘", EKind::None},
    {48, u"前持仓", EKind::None},
    {49, u"买卖价"},
    {50, u"买卖量"},
    {51, u"振幅", EKind::None},
    {52, u"现开仓", EKind::None},
    {53, u"现平仓", EKind::None},
};

const TField* Find(int id) {
    static const auto byId = [] {
        std::array<const TField*, FieldCount> fields{};
        for (const TField& field : Fields)
            fields[size_t(field.Id)] = &field;
        return fields;
    }();
    return id >= 0 && id < FieldCount ? byId[size_t(id)] : nullptr;
}

QString General(double value) {
    return QString::number(value, 'g', 15);
}

QString Percent(double value) {
    return foundation::FixedText(value, 2) + u'%';
}

/// The change from the previous settlement price, absolute or in percent, written like in the terminal's
/// quote table.
QString ChangeText(const TClientQuote& quote, bool isShare) {
    const int decimals = quote.Decimals();
    const auto scaled = [&](TClientQuote::EField field) {
        return std::llround(quote.Number(field) * foundation::PowerOf10(decimals));
    };
    const qint64 reference = scaled(TClientQuote::PrevSettlement),
                 change = scaled(TClientQuote::Last) - reference;
    if (change == 0) return QStringLiteral("→");
    const qint64 size = std::abs(change);
    return (change > 0 ? u'▲' : u'▼') + (isShare ? Percent(double(size) * 100.0 / double(reference))
                                                 : foundation::ScaledIntToText(size, decimals));
}

/// The volumes of all bids minus those of all asks, and the sum of both.
std::pair<qint64, qint64> Balance(const TClientQuote& quote) {
    constexpr TClientQuote::EField bids[] = {TClientQuote::BidVolume1, TClientQuote::BidVolume2,
                                             TClientQuote::BidVolume3, TClientQuote::BidVolume4,
                                             TClientQuote::BidVolume5};
    constexpr TClientQuote::EField asks[] = {TClientQuote::AskVolume1, TClientQuote::AskVolume2,
                                             TClientQuote::AskVolume3, TClientQuote::AskVolume4,
                                             TClientQuote::AskVolume5};
    qint64 bid = 0, ask = 0;
    for (const auto field : bids)
        bid += quote.Count(field);
    for (const auto field : asks)
        ask += quote.Count(field);
    return {bid - ask, bid + ask};
}

}  // namespace

QString FieldTitle(int field) {
    const TField* const known = Find(field);
    return known ? QString::fromUtf16(known->Title) : QString();
}

TFieldText FormatQuoteField(int id, const TClientQuote& quote) {
    const TField* const field = Find(id);
    if (!field || field->Kind == EKind::None) return {Nothing, Plain};
    const double reference = quote.Number(TClientQuote::PrevSettlement);
    const auto against = [&](double value) {
        return value > reference ? Rise : value < reference ? Fall : Unchanged;
    };
    if (field->Kind == EKind::Price) {
        const double price = quote.Number(field->Source);
        return {price == 0 ? Nothing : General(price), against(price)};
    }
    if (field->Kind == EKind::Quantity) {
        const qint64 quantity = quote.Count(field->Source);
        return {quantity == 0 ? Nothing : QString::number(quantity), Plain};
    }

    const double last = quote.Number(TClientQuote::Last);
    switch (id) {
        case FieldTime:
            return {foundation::FromSec1900(quote.ArrivedAt()).toString(QStringLiteral("HH:mm:ss")), Plain};
        case 12: {
            const double amount = quote.Number(TClientQuote::Amount);
            return {amount == 0 ? Nothing : General(amount), Plain};
        }
        case 37:
        case 38: {
            if (reference <= 0 || last <= 0) return {Nothing, Unchanged};
            return {ChangeText(quote, id == 38), against(last)};
        }
        case 39: {
            const qint64 held = quote.Count(TClientQuote::OpenInterest);
            const QString text =
                held == 0 ? Nothing : Percent(double(quote.Count(TClientQuote::Volume)) * 100 / double(held));
            return {text.size() > LongestTurnover ? Nothing : text, Plain};
        }
        case 43:
        case 44: {
            const auto [difference, total] = Balance(quote);
            const QColor color = difference > 0 ? Rise : difference < 0 ? Fall : Unchanged;
            if (difference == 0) return {Nothing, color};
            return {
                id == 44 ? QString::number(difference) : Percent(double(difference) * 100 / double(total)),
                color};
        }
        case 49: {
            const double bid = quote.Number(TClientQuote::Bid1), ask = quote.Number(TClientQuote::Ask1);
            return {bid == 0 && ask == 0 ? Nothing : General(bid) + u'-' + General(ask), against(bid)};
        }
        case 50: {
            const qint64 bid = quote.Count(TClientQuote::BidVolume1),
                         ask = quote.Count(TClientQuote::AskVolume1);
            return {bid == 0 && ask == 0 ? Nothing : QStringLiteral("%1-%2").arg(bid).arg(ask), Plain};
        }
        default:
            return {Nothing, Plain};
    }
}

}  // namespace tradeprog::board
