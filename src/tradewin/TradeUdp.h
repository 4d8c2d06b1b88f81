#pragma once

#include <QSet>
#include <QTimer>
#include <QUdpSocket>

#include "pages/PageInterfaces.h"

namespace tradewin {

/// The datagram with a code's quote for the order program: 108 bytes, little-endian.
QByteArray BuildQuoteDatagram(const datacenter::TMarketServices& services,
                              const datacenter::TQuoteCode& code);

/// Sends the live quotes of one market to the separate order program on this computer: a code's at each of
/// its changes, and all of them once a second. 委托程序.ini names market and port.
class TotherTardeUdpData : public QObject,
                           public pages::TPageComponent,
                           public pages::INotification,
                           public pages::IPriceManagerPage {
    Q_OBJECT
public:
    explicit TotherTardeUdpData(datacenter::TMarketServices& services);

    /// The codes to subscribe to: all of the market.
    QList<datacenter::TQuoteCode> GetCodes() override { return codes_; }
    void OnRealHQ(const datacenter::TDailyHQ& change) override;
    void OnQuotesUpdated() override { SendAllCodes(); }
    void ReloadMarkets() override { LoadMarketCodes(); }
    qintptr Notify(QObject* sender, int code, quintptr data, quintptr param) override;

private:
    void LoadMarketCodes();
    /// Leaves out codes whose prices aren't live: a datagram has no time, so they would look live.
    void SendAllCodes();
    void Send(const datacenter::TQuoteCode& code);

    datacenter::TMarketServices& services_;
    quint16 port_;
    int BridgedMarket;
    QList<datacenter::TQuoteCode> codes_;
    QSet<datacenter::TQuoteCode> known_;  // the same as `codes_`, for lookups
    QUdpSocket socket_;
    QTimer ResendTimer;
};

}  // namespace tradewin
