#pragma once

#include <QByteArray>

#include "trading/auto/AutoRecords.h"

namespace trading {

enum class ERuleKind { None = 0, BuyBelow = 1, SellAbove = 2 };
enum class ERuleState {
    Armed = 0,
    Working = 1,
    Disabled = 2,
    Ended = 3,  // with its trading day; the file says Disabled
};

/// Holds a product's price: buys what is offered below the rule's price, or sells into bids above it.
struct TPriceRule {
    QString Account;
    QString Id;  // hhnnss of its making
    ERuleState State = ERuleState::Armed;
    QString Counter = {};            // host and port: the account's name may stand at another one too
    QString Market = {}, Code = {};  // product group, trading code
    ERuleKind Kind = ERuleKind::None;
    QString Price = {};                           // as typed
    QString EntrustSerial = QStringLiteral("0");  // number of the order that works for it
    int LastChkTime = 0;                          // hhnnss

    // What the file doesn't hold.
    QDate Day = {};            // that names the file
    QDateTime CheckedAt = {};  // LastChkTime with its day
    datacenter::TQuoteCode QuoteCode = {};

    QString Key() const { return Account + u'-' + Id; }
    /// It may send an order.
    bool IsOn() const { return State == ERuleState::Armed || State == ERuleState::Working; }
};

/// A file holds the rules of one day, a section for each.
std::vector<TPriceRule> ReadRules(const QByteArray& file, QDate day);
/// The file with the rules of that day as they are now, without those that were deleted.
QByteArray WriteRules(const QByteArray& file, QDate day, const std::vector<TPriceRule>& rules,
                      const QStringList& deletedKeys);

}  // namespace trading
