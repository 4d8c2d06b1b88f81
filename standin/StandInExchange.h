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

/// 0 stands for any free port.
struct TPorts {
    quint16 Login = 0, Futures = 0, Stock = 0, Spot = 0;
};

/// The login server and the quote servers of an exchange, played on this machine's loopback address by the
/// event loop of the thread that made it. Only "demo" with the password "demo" may log in.
///
/// Times are the exchange's wall clock, eight hours east of UTC.
class StandInExchange : public QObject {
    Q_OBJECT
public:
    static constexpr TSec1900 ZoneSeconds = 8 * 3600;

    explicit StandInExchange(EMarketKind kind = EMarketKind::Zigzag, QObject* parent = nullptr);
    ~StandInExchange() override;

    /// False when a port is taken; nothing listens then.
    bool start(const TPorts& ports = {}, QString* error = nullptr);
    /// Ends every connection. `start(ports())` goes on at the same place.
    void stop();
    TPorts ports() const { return ports_; }

    /// Stops the clock there. From now on nothing moves until `advance`; connected terminals get their codes
    /// reset.
    void setNow(TSec1900 time);
    /// Lets the clock run from there, a second of the machine being `speed` seconds. Without a call it shows
    /// the real time.
    void run(TSec1900 from, double speed = 1);
    /// Pushes every change of that span, in order.
    void advance(int seconds);
    TSec1900 now() const { return utc_ + ZoneSeconds; }

    /// The server that the login answer names for news over HTTP; 0: none.
    void setNewsPort(quint16 port) { newsPort_ = port; }

    /// Ends the quote connections; terminals may come back at once.
    void dropConnections();
    void resetCode(const datacenter::TQuoteCode& code);
    /// Gives the code tables and the market list a new stamp and tells the terminals.
    void changeFiles();
    /// Every request waits that long before it is looked at. Pushes go on.
    void delayAnswers(int milliseconds);

    /// For load tests: adds that many codes to a market and tells the terminals. See TMarketBook.
    int setExtraCodes(int market, int count);
    void setTradeTime(int market, const datacenter::TProductTradeTime& times);

    /// What is traded, to compute expected numbers from.
    const TMarketBook& book() const { return book_; }

Q_SIGNALS:
    /// One line for a log: a login, or a terminal that broke the protocol.
    void noted(const QString& line);

private:
    void MoveTo(TSec1900 utc);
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
