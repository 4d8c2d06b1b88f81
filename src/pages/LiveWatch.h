#pragma once

#include <QTimer>

#include "datacenter/DataCenter.h"

namespace pages {

constexpr int StaleAlpha = 140;  // opacity of a title whose prices aren't updated

/// Tells a chart when the prices of its code aren't updated, because there is no connection to their server.
class TLiveWatch : public QObject {
    Q_OBJECT
public:
    explicit TLiveWatch(const datacenter::TMarketServices& services, QObject* parent = nullptr);

    void SetCode(const datacenter::TQuoteCode& code);
    bool IsLost() const { return seconds_ >= Patience; }

Q_SIGNALS:
    void Changed();

private:
    static constexpr int Patience = 3;  // seconds, as it takes a moment to subscribe a new code

    void Look();

    datacenter::TMarketServices services_;
    datacenter::TQuoteCode code_;
    bool wasKnown_ = false;  // before the exchange removed the code
    int seconds_ = 0;        // without present prices
    QTimer timer_;
};

}  // namespace pages
