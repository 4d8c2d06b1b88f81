#pragma once

#include <QTimer>

#include <deque>

#include "datacenter/DataCenter.h"
#include "trading/auto/Monitors.h"
#include "trading/auto/PriceRules.h"
#include "trading/TradeSession.h"

namespace trading {

/// Automatic trading as the program has it once: brings quotes, reports and answers to the monitors and the
/// price rules, and their orders to the counters. Windows arm things here, pages read the tables.
/// User-interface thread.
///
/// Whoever makes it connects CodesChanged to the quotes that are wanted, and hands every quote on.
class TDataReceive : public QObject, private IAutoPort {
    Q_OBJECT
public:
    TDataReceive(TTradeSession& session, datacenter::TMarketServices& services, QObject* parent = nullptr);
    ~TDataReceive() override;

    /// Why it can't be armed now, in a sentence for the user; empty when it can. For the window's own checks,
    /// before its question; Arm asks again.
    QString GetRefusal(const TAutoEntry& entry) const;
    /// An immediate order goes out at once, and `done` gets the counter's answer to show, where it may open a
    /// window; the others wait.
    /// Codes are watched from now on. The answer is that of GetRefusal.
    QString Arm(TAutoEntry entry, TAutoSender::TDone done = {});
    const TAutoTables& Tables() const { return tables_; }
    TPriceRules& Rules() { return rules_; }

    QStringList GetAccounts() const { return session_.AccountNames(); }
    /// The clock of start times and expiries.
    QDateTime Now() const override;
    /// The code's prices while it is live and trades.
    std::optional<TLivePrices> GetPrices(const datacenter::TQuoteCode& code) const override;
    /// What a spread's thresholds are compared with now.
    std::optional<double> GetSpreadValue(ESpreadKind kind, const QList<datacenter::TQuoteCode>& legs) const;

    /// Codes of everything that is armed.
    QList<datacenter::TQuoteCode> GetCodes() const;
    void OnRealHQ(const datacenter::TDailyHQ& change);
    void OnQuotesUpdated();

    /// What stops when the program ends, as a sentence; empty when nothing is armed. One line for each thing
    /// goes into the log.
    QString GetEndWarning();

    /// Lists of orders or positions are on their way from the counter.
    bool IsAsking() const { return asking_ > 0; }

Q_SIGNALS:
    void CodesChanged();
    /// Rows of the tables or rules have changed: after a burst, once.
    void Changed();
    /// For the operation log.
    void Acted(const QString& text);
    /// The same, and the user must read it at once. He may be typing: nothing may take his keys.
    void Warned(const QString& text);
    /// For today's orders; reports of the order come later.
    void OrderPlaced(const trading::TPlacedOrder& order);

private:
    ECounterType Type() const override { return session_.Type(); }
    void Send(const TPlacedOrder& order, std::function<void(const TTradeAnswer&)> done) override;
    void Placed(const TPlacedOrder& order) override;
    void Log(const QString& text) override;
    void Warn(const QString& text) override;
    void AskCounter() override;

    void SendNext();
    void TakeQuote(const datacenter::TQuoteCode& code);
    void Tick();
    void RunMonitors(const datacenter::TQuoteCode& code, const TLivePrices& prices);
    void RunMonitor(const QString& name, const std::function<void()>& check);
    void TakeAccounts();
    void TakeEvent(const TCounterEvent& event);
    void AskAccounts();
    void AskFailed(const QString& account, const QString& answer);
    /// For today's orders, or for the positions.
    void Ask(const QString& account, bool positions);
    void TakeOrders(const QString& account, const TAnswerTable& table, qint64 askedAt);
    void TakePositions(const QString& account, const TAnswerTable& table, qint64 askedAt);
    void AnnounceChange();
    void AnnounceCodes();

    TTradeSession& session_;
    datacenter::TMarketServices& services_;
    TAutoTables tables_;
    TAutoSender sender_;
    TPriceRules rules_;
    TPassPrices passPrices_;
    TStopProfitMonitor stops_;
    TtriggerMonitor triggers_;
    TMonitorAritrage spreads_;

    struct TWaiting {
        TPlacedOrder Order;
        std::function<void(const TTradeAnswer&)> Done;
        qint64 Since;
    };
    std::deque<TWaiting> waiting_;
    int sending_ = 0;
    QTimer ask_, tick_, change_;
    int asking_ = 0;
    QHash<QString, int> failures_;          // of each account's questions, in a row
    QList<datacenter::TQuoteCode> codes_;   // as they were announced
    QSet<datacenter::TQuoteCode> watched_;  // the same
};

}  // namespace trading
