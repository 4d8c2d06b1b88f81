#pragma once

#include <QDateTime>

namespace datacenter {
struct TProductTradeTime;
}

/// Two ways to say to which day a moment belongs; times are Beijing's.
namespace trading {

/// The counters': after the afternoon's close the next day begins, with its night session. What follows a
/// Friday's close belongs to the Monday. Order numbers begin anew then, and nothing undealt lives on.
QDate TradingDay(const QDateTime& moment);

/// A market's, by its sessions: one that goes on behind midnight still belongs to the day before, and after
/// the last close the next day that trades begins.
QDate MarketDay(const datacenter::TProductTradeTime& times, const QDateTime& moment);

}  // namespace trading
