#pragma once

#include "platform/PushChannel.h"

namespace tradeprog {

/// Quotes, order reports and notices that the trade server sends by itself, as lines: a kind, five digits,
/// the text.
class TPriceServer : public QObject {
    Q_OBJECT
public:
    TPriceServer(const platform::TServerAddress& server, QObject* parent = nullptr);

    void SetSubscription(const QString& text);

Q_SIGNALS:
    void Arrived(const QString& line);
    /// The connection stands again after a break, in which reports may have been missed.
    void Reconnected();
    void Failed(const QString& error);
    /// Nothing comes until `Reconnected`.
    void Lost();

private:
    platform::TPushChannel channel_;
    bool interrupted_ = false;
};

}  // namespace tradeprog
