#pragma once

#include <QElapsedTimer>
#include <QObject>
#include <QTcpServer>
#include <QTimer>

#include <memory>
#include <vector>

#include "standin/MarketBook.h"

class QTcpSocket;

namespace standin {

class TQuoteServer;

/// Port numbers. 0 means any free port.
struct TPorts {
    quint16 Login = 0, Futures = 0, Stock = 0, Spot = 0;
};

/// The login server and the quote servers of an exchange, on this computer's loopback address. They run in
/// the event loop of the thread that created this object. Only "demo" with the password "demo" can log in.
///
/// All times are the exchange's local time, eight hours ahead of UTC.
class StandInExchange : public QObject {
    Q_OBJECT
public:
    static constexpr TSec1900 ZoneSeconds = 8 * 3600;

    explicit StandInExchange(EMarketKind kind = EMarketKind::Zigzag, QObject* parent = nullptr);
    ~StandInExchange() override;

    /// Returns false if a port is taken; then no server listens.
    bool start(const TPorts& ports = {}, QString* error = nullptr);
    /// Closes every connection. `start(ports())` starts again on the same ports.
    void stop();
    TPorts ports() const { return ports_; }

    /// Sets the clock and stops it: from now on only `advance` moves it. Connected terminals are told to
    /// load the history of their codes again.
    void setNow(TSec1900 time);
    /// Sets the clock and lets it run `speed` times as fast as real time. Before the first call, the clock
    /// shows the real time.
    void run(TSec1900 from, double speed = 1);
    /// Moves the clock and pushes every change of that time, in order.
    void advance(int seconds);
    TSec1900 now() const { return utc_ + ZoneSeconds; }

    /// Sets the port that the login answer names for news over HTTP; 0 for none.
    void setNewsPort(quint16 port) { newsPort_ = port; }

    /// Closes the quote connections. Terminals may reconnect at once.
    void dropConnections();
    void resetCode(const datacenter::TQuoteCode& code);
    /// Gives the code tables and the market list a new stamp, and tells the terminals to load them again.
    void changeFiles();
    /// Changes codes, price units or contracts, as `TMarketBook::ChangeCodes` does, and tells the terminals.
    /// Without `isTold`, they are told by the next `changeFiles`; the list must keep its length until then.
    void changeCodes(const std::function<void(std::vector<TInstrument>&)>& change, bool isTold = true);
    /// Delays the answer to every request. Pushes aren't delayed.
    void delayAnswers(int milliseconds);

    /// For load tests: gives a market that many extra codes and tells the terminals. See
    /// `TMarketBook::SetExtraCodes`.
    int setExtraCodes(int market, int count);
    void setTradeTime(int market, const datacenter::TProductTradeTime& times);

    /// What is traded, for computing expected values.
    const TMarketBook& book() const { return book_; }

Q_SIGNALS:
    /// Emitted with a line for the log: a login, or a terminal that broke the protocol.
    void noted(const QString& line);

private:
    void MoveTo(TSec1900 utc);
    void TellChange();
    void TakeLogin();
    void AnswerLogin(QTcpSocket& socket, const QByteArray& request);
    QByteArray LoginDocument(const QString& user, bool accepted) const;

    TMarketBook book_;
    TSec1900 utc_ = 0;
    TSec1900 runFrom_ = 0;  // UTC
    double speed_ = 1;
    QElapsedTimer running_;
    QTimer tick_;
    TPorts ports_;
    int delay_ = 0;
    quint16 newsPort_ = 0;
    QTcpServer login_;
    std::vector<std::unique_ptr<TQuoteServer>> servers_;  // by server kind: futures, stock, spot
};

}  // namespace standin
