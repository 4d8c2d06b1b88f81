#pragma once

#include <QTimer>

#include "foundation/Dialogs.h"
#include "trading/auto/ArmingChecks.h"
#include "trading/auto/CounterWatch.h"
#include "trading/auto/OrderQueue.h"
#include "trading/auto/PositionAlerts.h"
#include "trading/auto/QuoteWatch.h"

namespace trading {

/// Automatic trading; the program has one such object. Windows arm entries here, and pages read the tables.
/// Quotes come in through `TQuoteWatch`, the counter's reports and lists through `TCounterWatch`, and orders
/// go out through `TOrderQueue`. User-interface thread.
///
/// The owner subscribes to the quotes of `GetCodes` after each `CodesChanged`, passes on every quote, and
/// calls `FindCodes` after the code tables have changed.
class TDataReceive : public QObject, private IAutoPort {
    Q_OBJECT
public:
    TDataReceive(TTradeSession& session, datacenter::TMarketServices& services, QObject* parent = nullptr);
    ~TDataReceive() override;

    /// Why the entry can't be armed now; nullopt if it can. Windows call this before they ask the user; `Arm`
    /// checks it again.
    std::optional<TAutoRefusal> GetRefusal(const TAutoEntry& entry) const;
    /// Arms the entry, and watches its codes from now on. An immediate order is sent at once, and `done` gets
    /// the counter's answer to show it, where it may open a window. Returns what `GetRefusal` returns.
    std::optional<TAutoRefusal> Arm(TAutoEntry entry, TAutoSender::TDone done = {});
    const TAutoTables& Tables() const { return tables_; }
    TPriceRules& Rules() { return rules_; }

    /// Beijing time, for start times and expiries.
    QDateTime Now() const override;
    TMarketPrices GetPrices(const datacenter::TQuoteCode& code) const override;
    /// Whether the position could be closed automatically now: its prices arrive, and the account is logged
    /// in.
    bool CanClose(const TAutoOrderRecord& position) const;
    /// The value to compare with a spread's thresholds, from the last prices; nullopt if one of them is
    /// missing.
    std::optional<double> GetSpreadValue(ESpreadKind kind, const QList<datacenter::TQuoteCode>& legs) const;

    /// Codes of everything that is armed.
    QList<datacenter::TQuoteCode> GetCodes() const { return quotes_.GetCodes(); }
    void OnRealHQ(const datacenter::TDailyHQ& change) { quotes_.OnRealHQ(change); }
    void OnQuotesUpdated() { quotes_.OnQuotesUpdated(); }
    void FindCodes() {
        quotes_.FindCodes();
        NoteChange();
    }

    /// A sentence on what stops when the program ends; empty if nothing is armed.
    QString GetEndWarning() const;

    /// Whether lists of orders or positions are being loaded from the counter.
    bool IsAsking() const { return counter_.IsAsking(); }

Q_SIGNALS:
    void CodesChanged();
    /// Rows of the tables or rules have changed. Emitted once for several changes in a row.
    void Changed();
    /// For the operation log.
    void Acted(const QString& text);
    /// Like `Acted`, but for the user as well. He may be typing, so it must not take the keyboard focus.
    void Warned(const QString& text, foundation::EMessageKind kind);
    /// An order was accepted, and belongs in today's orders. Reports on it come later.
    void OrderPlaced(const trading::TPlacedOrder& order);

private:
    QDate MarketDay(const datacenter::TQuoteCode& code) const override;
    /// Whether the market is open by its hours, and it is no holiday.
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
    void TellSent(const QString& text) override { TellUser(text, foundation::EMessageKind::Passing); }
    void Tell(const QString& text) override { TellUser(text, foundation::EMessageKind::UntilClosed); }
    void Warn(const QString& text) override { TellUser(text, foundation::EMessageKind::Urgent); }
    void AskCounter() override { counter_.Ask(); }
    bool IsTrading() const override { return quotes_.IsTrading(); }
    bool OpensSoon() const override;
    void CheckSoon() override;
    void NoteChange() override;

    void TellUser(const QString& text, foundation::EMessageKind kind);
    void Tick();
    void TakeAccounts();

    TTradeSession& session_;
    datacenter::TMarketServices& services_;
    const TTradeHours hours_;
    QTimer tick_, change_, check_;  // declared first, as the members below use them
    TOrderLedger ledger_;
    TAutoTables tables_;
    TAutoSender sender_;
    TPositionAlerts positionAlerts_;
    TSpreadTrader spreads_;
    TPriceRules rules_;
    TOrderQueue queue_;
    TCounterWatch counter_;
    TQuoteWatch quotes_;
    QSet<QString> lostLogins_;  // accounts whose lost login the user was told of
};

}  // namespace trading
