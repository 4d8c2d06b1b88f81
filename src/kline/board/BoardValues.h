#pragma once

#include "datacenter/DataCenter.h"

#include <QDomElement>
#include <QHash>

namespace kline {

/// What the value board says of one bar, by the keys of its rows.
struct TBoardValue {
    enum EKind { Plain, Up, Down, Marked };
    QString Text;
    EKind Kind = Plain;
};
using TBoardValues = QHash<QString, TBoardValue>;

/// `previousClose` and `basis` are prices as users read them. Empty for an unknown code.
TBoardValues MakeBoardValues(const datacenter::TMarketServices& services, const datacenter::TQuoteCode& code,
                             datacenter::EPeriodKind kind, const datacenter::TKLineBar& bar,
                             double previousClose, double basis);

struct TBoardRow {
    QString Caption;
    QString Key;
};
/// The rows that a settings file has for the code: those of its market and kind, of its market, of a range of
/// markets, or the common ones.
std::vector<TBoardRow> FindBoardRows(const QDomElement& settings, const QString& section, int market,
                                     int kind);

}  // namespace kline
