#pragma once

#include <QTimer>

#include "platform/PushChannel.h"

namespace tradeprog {

/// Milliseconds.
struct TPushTimes {
    int Silence = 60000;   // then the connection may hang: a new one is tried
    int QuoteWait = 5000;  // until the new one has brought prices
};

/// Quotes, order reports and notices that the trade server sends by itself, as lines: a kind, five digits,
/// the text.
class TPriceServer : public QObject {
    Q_OBJECT
public:
    explicit TPriceServer(const platform::TServerAddress& server, const TPushTimes& times = {},
                          QObject* parent = nullptr);

    void SetSubscription(const QString& text);
    /// The program was held up: takes what has piled up meanwhile, and then begins anew.
    void PassPile() { pile_.start(); }

Q_SIGNALS:
    void Arrived(const QString& line);
    /// What comes from now on comes over another connection. A still market sends nothing, so the prices of
    /// before may hold: `Checked` follows when that must be known.
    void Renewing();
    void Checked();
    /// The connection stands again, and reports may have been missed. `wasLost`: the server was away.
    void Reconnected(bool wasLost);
    void Failed(const QString& error);

private:
    void Renew();
    void Lose(const QString& error);

    platform::TPushChannel channel_;
    QTimer silence_, check_, pile_;
    bool interrupted_ = false, lost_ = false;
};

}  // namespace tradeprog
