#pragma once

#include "trading/auto/SpreadTrader.h"

/// What fires when a quote changes. Each looks at the things of one code only, and acts through TAutoSender.
namespace trading {

/// Prices of the codes by their number in the tables, read once for each pass.
class TPassPrices {
public:
    TPassPrices(const IAutoPort& port, const TAutoTables& tables) : port_(port), tables_(tables) {}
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

/// Something that fires at or below one price, or at or above another.
struct TLevel {
    qint64 Low, High;
    qint64 TLivePrices::*Price;
    int Id;  // an entry or an order, as its monitor has it
};

/// The levels of each code, made anew when something of the code has changed.
class TLevelTable {
public:
    /// Those that the prices have reached.
    std::vector<int> Find(const TAutoTables& tables, int code, const TLivePrices& prices,
                          const std::function<void(TEntryId entry, std::vector<TLevel>& levels)>& add);

private:
    struct TCode {
        quint64 Version = 0;
        std::vector<TLevel> Levels;
    };
    std::vector<TCode> codes_;
};

/// Closes positions of orders and triggers at their stop or profit level: what was bought by the best bid,
/// what was sold by the best ask. Tells of a stop that the last price has passed while nobody offers one.
/// The user's own closing orders come first: what they leave is ordered, and the rest when they have ended.
class TStopProfitMonitor {
public:
    void Check(TAutoTables& tables, TAutoSender& sender, int code, const TLivePrices& prices);

private:
    TLevelTable levels_;
};

/// Sends waiting orders when the last price meets their condition within their times, unless their own stop
/// or profit has been passed by then.
class TtriggerMonitor {
public:
    void Check(TAutoTables& tables, TAutoSender& sender, int code, const TLivePrices& prices,
               const QDateTime& now);

private:
    TLevelTable levels_;
};

/// Fires when the value of a spread, by the last prices of its legs, has reached a threshold.
class TMonitorAritrage {
public:
    void Check(const TAutoTables& tables, TSpreadTrader& trader, int code, TPassPrices& prices);
};

}  // namespace trading
