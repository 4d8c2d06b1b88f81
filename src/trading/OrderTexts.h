#pragma once

#include <QString>

#include <optional>

#include "trading/Sides.h"

/// Converts the numbers and letters in order data to the words of lists and messages, and back. A number
/// without a word becomes 未知.
namespace trading {

/// The state of an order, whatever word its server has for it.
enum class EOrderState {
    Unknown,  // an unknown word: the order may still be dealt
    Waiting,  // not at the exchange yet
    Reported,
    PartDealt,
    Dealt,
    Cancelling,
    PartCancelled,  // a cancel for the rest may still be under way
    Cancelled,
    Refused,
};

/// The texts by which questions and messages name an order, from the cells of its row.
struct TOrderWords {
    QString OrderNo, Code, BuySell, OpenClose, Price, Quantity;
};
QString OrderName(const TOrderWords& order);
QString CancelQuestion(const QString& account, const TOrderWords& order);

/// Says that an order whose answer was lost has been found in the counter's list, by what it orders.
QString FoundText(const QString& orderNo);

/// A server's answer with a full stop, to stand between other sentences.
QString AsSentence(const QString& answer);

QString BuySellText(EBuySell buySell);
QString OpenCloseText(EOpenClose openClose);
QString OrderModeText(const QString& mode);
QString YesNoText(bool yes);
/// State and kind of a price-control rule.
QString TriggerStateText(int state);
QString PriceLimitKindText(int kind);
QString AutoOrderStateText(int state);
QString ArbitrageKindText(int kind);

/// The words for the price that a trigger watches, and for its comparison.
inline const QString LastPriceText = QStringLiteral("最新价"), BidPriceText = QStringLiteral("买价"),
                     AskPriceText = QStringLiteral("卖价"), AtLeastText = QStringLiteral(">="),
                     AtMostText = QStringLiteral("<=");

/// The word for a state by its first letter; any other text is returned unchanged.
QString EntrustStateText(const QString& state);
/// The word that lists use for the state in a report.
QString ReportStateText(const QString& report);
/// Reads a state from a list's word, also behind a number or letter as in filters: "8 已报". A new word also
/// needs `ReportStateText`, and a look at how `TOrderLedger::ApplyReport` changes states.
EOrderState ReadOrderState(const QString& word);
/// Whether the order is done, by its state or because all of it was dealt or cancelled.
bool HasEnded(EOrderState state, qint64 quantity, qint64 dealt, qint64 cancelled);
/// Whether a server accepts a cancel for an order in this state.
bool CanBeCancelled(EOrderState state);

/// These two read the words back; None for any other text.
EBuySell ParseBuySell(const QString& text);
EOpenClose ParseOpenClose(const QString& text);

/// A quantity in a server's data as whole lots: some counters list 1500 lots as "1500.00" or "1,500".
std::optional<int> ReadLots(const QString& text);
/// A price in a server's data; 0 if there is none.
double ReadPrice(const QString& text);

/// The product's part of a trading code, before the first digit.
QString LeadingNonDigits(const QString& code);

}  // namespace trading
