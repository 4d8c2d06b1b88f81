#pragma once

#include <QTimer>

#include "platform/PushChannel.h"

namespace tradeprog {

/// In milliseconds.
struct TPushTimes {
    int Silence = 60000;   // without a message: the connection may hang, and is replaced
    int QuoteWait = 5000;  // for a new connection to bring quotes, until `Checked`
};

/// The push connection, on which the trade server sends quotes, order reports and notices by itself. Each
/// line is a digit for the kind, five for the length, and the text.
class TPriceServer : public QObject {
    Q_OBJECT
public:
    explicit TPriceServer(const platform::TServerAddress& server, const TPushTimes& times = {},
                          QObject* parent = nullptr);

    void SetSubscription(const QString& text);
    /// To be called when the program was held up. Reads what has piled up, then replaces the connection.
    void PassBacklog() { backlog_.start(); }

Q_SIGNALS:
    void Arrived(const QString& line);
    /// The connection is being replaced. Older prices may still be valid, as a quiet market sends nothing.
    /// `Checked` follows when those that haven't come again must count as old.
    void Renewing();
    void Checked();
    /// There is a connection again, but reports may have been missed. `wasLost`: the server was unreachable,
    /// and not only silent.
    void Reconnected(bool wasLost);
    void Failed(const QString& error);

private:
    void Renew();
    void Lose(const QString& error);

    platform::TPushChannel channel_;
    QTimer silence_, check_, backlog_;
    bool interrupted_ = false, lost_ = false;
};

}  // namespace tradeprog
