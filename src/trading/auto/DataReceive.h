#pragma once

#include <QTimer>

#include "foundation/Dialogs.h"
#include "trading/auto/ArmingChecks.h"
#include "trading/auto/CounterWatch.h"
#include "trading/auto/OrderQueue.h"
#include "trading/auto/PositionNews.h"
#include "trading/auto/QuoteWatch.h"

namespace trading {

/// Automatic trading as the program has it once. Windows arm things here, pages read the tables. Quotes come
/// in through TQuoteWatch, the counter's reports and lists through TCounterWatch, and orders go out through
/// TOrderQueue. User-interface thread.
///
/// Whoever makes it connects CodesChanged to the quotes that are wanted, and hands every quote on.
class TDataReceive : public QObject, private IAutoPort {
    Q_OBJECT
public:
    TDataReceive(TTradeSession& session, datacenter::TMarketServices& services, QObject* parent = nullptr);
    ~TDataReceive() override;

    /// Why it can't be armed now; nothing when it can. For the window's own checks, before its question; Arm
    /// asks again.
    std::optional<TAutoRefusal> GetRefusal(const TAutoEntry& entry) const;
    /// An immediate order goes out at once, and `done` gets the counter's answer to show, where it may open a
    /// window; the others wait.
    /// Codes are watched from now on. The answer is that of GetRefusal.
    std::optional<TAutoRefusal> Arm(TAutoEntry entry, TAutoSender::TDone done = {});
    const TAutoTables& Tables() const { return tables_; }
    TPriceRules& Rules() { return rules_; }

    /// The clock of start times and expiries.
    QDateTime Now() const override;
    TMarketPrices GetPrices(const datacenter::TQuoteCode& code) const override;
    /// Whether the machine could close the position now: it sees the prices, and the account is logged in.
    bool CanClose(const TAutoOrderRecord& position) const;
    /// What a spread's thresholds are compared with, by the last prices.
    std::optional<double> GetSpreadValue(ESpreadKind kind, const QList<datacenter::TQuoteCode>& legs) const;

    /// Codes of everything that is armed.
    QList<datacenter::TQuoteCode> GetCodes() const { return quotes_.GetCodes(); }
    void OnRealHQ(const datacenter::TDailyHQ& change) { quotes_.OnRealHQ(change); }
    void OnQuotesUpdated() { quotes_.OnQuotesUpdated(); }

    /// What stops when the program ends, as a sentence; empty when nothing is armed.
    QString GetEndWarning() const;

    /// Lists of orders or positions are on their way from the counter.
    bool IsAsking() const { return counter_.IsAsking(); }

Q_SIGNALS:
    void CodesChanged();
    /// Rows of the tables or rules have changed: after a burst, once.
    void Changed();
    /// For the operation log.
    void Acted(const QString& text);
    /// The same, and the user must read it at once. He may be typing: nothing may take his keys.
    void Warned(const QString& text, foundation::ENews news);
    /// For today's orders; reports of the order come later.
    void OrderPlaced(const trading::TPlacedOrder& order);

private:
    QDate MarketDay(const datacenter::TQuoteCode& code) const override;
    /// By the market's times, and no holiday.
    bool IsOpen(const QString& tradeCode) const override { return IsTrading() && hours_.IsOpen(tradeCode); }
    bool HasClosed(const QString& tradeCode, const QDateTime& since) const override {
        return hours_.HasClosed(tradeCode, since);
    }
    bool HasLapsed(const QString& tradeCode, const QDateTime& placed, const QDateTime& named) const override {
        return hours_.HasLapsed(tradeCode, placed, named);
    }
    qint64 Clock() const override { return TCounterHub::Now(); }
    ECounterType Type() const override { return session_.Type(); }
    bool CanTrade(const QString& account) const override { return queue_.GetRefusal(account).isEmpty(); }
    void Cancel(const TPlacedOrder& order, std::function<void(const TTradeAnswer&)> done) override;
    void Send(const TPlacedOrder& order, std::function<void(const TTradeAnswer&)> done) override;
    void Placed(const TPlacedOrder& order) override;
    void Log(const QString& text) override;
    void Tell(const QString& text) override { TellUser(text, foundation::ENews::UntilClosed); }
    void Warn(const QString& text) override { TellUser(text, foundation::ENews::Urgent); }
    void AskCounter() override { counter_.Ask(); }
    bool IsTrading() const override { return quotes_.IsTrading(); }
    bool OpensSoon() const override;
    void NoteChange() override;

    void TellUser(const QString& text, foundation::ENews news);
    void Tick();
    void TakeAccounts();

    TTradeSession& session_;
    datacenter::TMarketServices& services_;
    const TTradeHours hours_;
    QTimer tick_, change_;  // the rest makes use of them
    TOrderBook book_;
    TAutoTables tables_;
    TAutoSender sender_;
    TPositionNews news_;
    TSpreadTrader spreads_;
    TPriceRules rules_;
    TOrderQueue queue_;
    TCounterWatch counter_;
    TQuoteWatch quotes_;
    QSet<QString> lostLogins_;  // that the user was told of
};

}  // namespace trading
