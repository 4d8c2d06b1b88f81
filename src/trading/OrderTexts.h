#pragma once

#include <QString>

#include "trading/Sides.h"

/// The words of lists and confirmations for the numbers and letters of orders, and back. A number without a
/// word reads 未知.
namespace trading {

/// What has become of an order, whatever word its server has for it.
enum class EOrderState {
    Unknown,  // a word that nobody knows: it may still deal
    Waiting,  // not at the exchange yet
    Reported,
    PartDealt,
    Dealt,
    Cancelling,
    PartCancelled,  // the cancel may be on its way for the rest
    Cancelled,
    Refused,
};

/// An order as a question or message names it, from the cells of its row.
struct TOrderWords {
    QString OrderNo, Code, BuySell, OpenClose, Price, Quantity;
};
QString OrderName(const TOrderWords& order);
QString CancelQuestion(const QString& account, const TOrderWords& order);

/// A server's answer between other sentences: with its full stop.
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

/// What a trigger compares with its price, and how.
inline const QString LastPriceText = QStringLiteral("最新价"), BidPriceText = QStringLiteral("买价"),
                     AskPriceText = QStringLiteral("卖价"), AtLeastText = QStringLiteral(">="),
                     AtMostText = QStringLiteral("<=");

/// By the first letter; any other text comes back as it is.
QString EntrustStateText(const QString& state);
/// The list's word for the text of a report.
QString ReportStateText(const QString& report);
/// Reads the word of a list, also behind a number or letter as filters have it: "8 已报".
EOrderState ReadOrderState(const QString& word);
/// Nothing more comes for the order: by its state, or because all of it was dealt or cancelled.
bool HasEnded(EOrderState state, qint64 quantity, qint64 dealt, qint64 cancelled);
/// Its server would take a cancel for it.
bool CanBeCancelled(EOrderState state);

/// None for any other text.
EBuySell ParseBuySell(const QString& text);
EOpenClose ParseOpenClose(const QString& text);

/// The product's prefix of a trading code: what stands before its first digit.
QString LeadingNonDigits(const QString& code);

}  // namespace trading
