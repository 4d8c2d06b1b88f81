#pragma once

#include <QByteArray>

#include "trading/auto/AutoRecords.h"

namespace trading {

enum class ERuleKind { None = 0, BuyBelow = 1, SellAbove = 2 };
enum class ERuleState {
    Armed = 0,
    Working = 1,
    Disabled = 2,
    Ended = 3,  // its trading day is over; stored as `Disabled`
};

/// A rule that supports or limits a product's price: it buys what is offered below the rule's price, or sells
/// to bids above it.
struct TPriceRule {
    QString Account;
    QString Id;  // the time at which it was made, hhmmss
    ERuleState State = ERuleState::Armed;
    QString Counter = {};            // host and port, as another counter may have an account of this name
    QString Market = {}, Code = {};  // product group, trading code
    ERuleKind Kind = ERuleKind::None;
    QString Price = {};                           // as typed
    QString EntrustSerial = QStringLiteral("0");  // number of its working order; "0": none
    int LastChkTime = 0;                          // when it last sent an order, hhmmss

    // Not stored in the file:
    QDate Day = {};            // trading day, which is the file's name
    QDateTime CheckedAt = {};  // LastChkTime with its day
    datacenter::TQuoteCode QuoteCode = {};

    QString Key() const { return Account + u'-' + Id; }
    /// Whether the rule may send orders.
    bool IsOn() const { return State == ERuleState::Armed || State == ERuleState::Working; }
};

/// Reads the rules of one day from its file, which has a section for each.
std::vector<TPriceRule> ReadRules(const QByteArray& file, QDate day);
/// The file's new content, with that day's rules written into it and the deleted ones removed. Its other
/// sections stay.
QByteArray WriteRules(const QByteArray& file, QDate day, const std::vector<TPriceRule>& rules,
                      const QStringList& deletedKeys);

}  // namespace trading
