#pragma once

#include <QObject>

#include <optional>

#include "datacenter/DataCenter.h"
#include "trading/auto/Monitors.h"
#include "trading/auto/PriceRules.h"

namespace trading {

/// The way of the quotes to the monitors and price rules: which codes are wanted, when their prices count,
/// and what the user must know while they don't.
class TQuoteWatch : public QObject {
    Q_OBJECT
public:
    TQuoteWatch(datacenter::TMarketServices& services, IAutoPort& port, TAutoTables& tables,
                TAutoSender& sender, TSpreadTrader& spreadTrader, TPriceRules& rules);

    TMarketPrices GetPrices(const datacenter::TQuoteCode& code) const;
    /// Of everything that is armed.
    QList<datacenter::TQuoteCode> GetCodes() const;
    /// Whether one of them is traded now.
    bool IsTrading() const;
    /// Its prices have been lost while it can be traded.
    bool IsLost(const datacenter::TQuoteCode& code) const { return watched_.value(code).IsLost; }
    /// Tells when they are others than before.
    void AnnounceCodes();
    void OnRealHQ(const datacenter::TDailyHQ& change);
    /// Also now and then: a start time comes, and what had to wait is due again, while no price moves.
    void OnQuotesUpdated();

Q_SIGNALS:
    void CodesChanged();
    /// Servers that were lost are back.
    void Found();

private:
    /// Whether a code's prices count.
    struct TWatched {
        std::optional<quint8> State;  // of its market, as it was last seen
        TLivePrices Break = {};       // the latest ones before the market opened
        qint64 OpenedAt = 0;
        qint64 LostAt = 0;  // 0: it isn't
        bool IsLost = false;
    };

    void FollowState(const datacenter::TQuoteCode& code, TWatched& watched);
    void TakeQuote(const datacenter::TQuoteCode& code);
    void RunMonitors(const datacenter::TQuoteCode& code, const TLivePrices& prices);
    void RunMonitor(const QString& name, const std::function<void()>& check);
    void TellLost();
    int CountBlind() const;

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
    QList<datacenter::TQuoteCode> codes_;  // as they were announced
    QHash<datacenter::TQuoteCode, TWatched> watched_;
    int toldBlind_ = 0;
};

}  // namespace trading
