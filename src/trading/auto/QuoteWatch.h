#pragma once

#include <QObject>

#include <map>
#include <optional>

#include "datacenter/DataCenter.h"
#include "trading/auto/Monitors.h"
#include "trading/auto/PriceRules.h"

namespace trading {

/// Passes quotes on to the monitors and price rules. Decides which codes are needed and when their prices
/// count, and tells the user when quotes are missing.
class TQuoteWatch : public QObject {
    Q_OBJECT
public:
    TQuoteWatch(datacenter::TMarketServices& services, IAutoPort& port, TAutoTables& tables,
                TAutoSender& sender, TSpreadTrader& spreadTrader, TPriceRules& rules);

    TMarketPrices GetPrices(const datacenter::TQuoteCode& code) const;
    /// The codes of everything that is armed.
    QList<datacenter::TQuoteCode> GetCodes() const;
    /// Whether one of these codes is traded now.
    bool IsTrading() const;
    /// Whether the code's prices are missing although it can be traded.
    bool IsLost(const datacenter::TQuoteCode& code) const { return watched_.value(code).IsLost; }
    /// Looks up the quote codes of all contracts again, as the exchange may have given them other numbers.
    /// Without one, nothing is done for a contract until it returns, which the user is told.
    void FindCodes();
    /// Emits `CodesChanged` if the codes are others than before.
    void AnnounceCodes();
    void OnRealHQ(const datacenter::TDailyHQ& change);
    /// Checks all codes. Also to be called regularly: a start time may come, or a new try be due, while no
    /// price moves.
    void OnQuotesUpdated();

Q_SIGNALS:
    void CodesChanged();
    /// The prices of at least one lost code have come back.
    void Found();

private:
    /// What decides whether a code's prices count.
    struct TWatched {
        std::optional<quint8> State;  // of its market, as it was last seen
        TLivePrices Break = {};       // the latest ones before the market opened
        qint64 OpenedAt = 0;
        qint64 LostAt = 0;  // when its prices stopped; 0: they didn't
        bool IsLost = false;
    };

    /// The quote codes of the contracts for which something is armed; empty for those without quotes.
    std::map<QString, datacenter::TQuoteCode> GetContracts() const;
    void FollowState(const datacenter::TQuoteCode& code, TWatched& watched);
    void TakeQuote(const datacenter::TQuoteCode& code);
    void RunMonitors(const datacenter::TQuoteCode& code, const TLivePrices& prices);
    void RunMonitor(const QString& name, const std::function<void()>& check);
    void TellLost();
    int CountLost() const;

    datacenter::TMarketServices& services_;
    IAutoPort& port_;
    TAutoTables& tables_;
    TAutoSender& sender_;
    TSpreadTrader& spreadTrader_;
    TPriceRules& rules_;
    TPassPrices passPrices_;
    TStopProfitMonitor stops_;
    TtriggerMonitor triggers_;
    TMonitorAritrage spreads_;
    QList<datacenter::TQuoteCode> codes_;  // as last announced by `CodesChanged`
    QHash<datacenter::TQuoteCode, TWatched> watched_;
    int toldLost_ = 0;
};

}  // namespace trading
