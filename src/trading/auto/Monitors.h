#pragma once

#include "trading/auto/AutoSender.h"
#include "trading/auto/SpreadTrader.h"

/// The monitors that act when a quote changes. Each looks only at the entries with that code, and sends
/// orders through `TAutoSender` or `TSpreadTrader`.
namespace trading {

/// The prices of codes, by their number in `TAutoTables`. While a quote is handled, they are read only once
/// for each code, however many entries have it.
class TPassPrices {
public:
    TPassPrices(const IAutoPort& port, const TAutoTables& tables) : port_(port), tables_(tables) {}
    /// To be called before each quote is handled.
    void Begin() { ++pass_; }
    const TMarketPrices& Get(int code);

private:
    struct TSlot {
        quint64 Pass = 0;
        TMarketPrices Prices;
    };
    const IAutoPort& port_;
    const TAutoTables& tables_;
    quint64 pass_ = 0;
    std::vector<TSlot> slots_;
};

/// The price levels of an entry: reached at or below `Low`, and at or above `High`.
struct TLevel {
    qint64 Low, High;
    qint64 TLivePrices::*Price;
    int Id;  // an entry or an order, depending on the monitor
};

/// The levels of each code. They are collected again when an entry of the code has changed.
class TLevelTable {
public:
    /// The ids of the levels that these prices have reached. `add` collects the levels of an entry.
    std::vector<int> Find(const TAutoTables& tables, int code, const TLivePrices& prices,
                          const std::function<void(TEntryId entry, std::vector<TLevel>& levels)>& add);

private:
    struct TCode {
        quint64 Version = 0;
        std::vector<TLevel> Levels;
    };
    std::vector<TCode> codes_;
};

/// Closes the positions of orders and triggers at their stop or profit level: by the best bid what was
/// bought, by the best ask what was sold. If the last price has passed a stop and there is no such offer,
/// that is noted as well.
///
/// The user's own closing orders go first. Only the lots that they leave are closed at once, the rest when
/// they have ended.
class TStopProfitMonitor {
public:
    void Check(TAutoTables& tables, TAutoSender& sender, int code, const TLivePrices& prices);

private:
    TLevelTable levels_;
};

/// Sends waiting orders when the last price meets their condition, between start time and expiry. An order
/// whose own stop or profit level has been passed by then is given up.
class TtriggerMonitor {
public:
    void Check(TAutoTables& tables, TAutoSender& sender, int code, const TLivePrices& prices,
               const QDateTime& now);

private:
    TLevelTable levels_;
};

/// Opens or closes a spread when its value, from the last prices of its legs, has reached a threshold.
class TMonitorAritrage {
public:
    void Check(const TAutoTables& tables, TSpreadTrader& trader, int code, TPassPrices& prices);
};

}  // namespace trading
