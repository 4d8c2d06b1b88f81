#pragma once

#include <QTimer>

#include "datacenter/DataCenter.h"

namespace pages {

constexpr int StaleAlpha = 140;  // of a title whose prices stand still

/// Tells a chart when the prices of its code stand still because their server is away.
class TLiveWatch : public QObject {
    Q_OBJECT
public:
    explicit TLiveWatch(const datacenter::TMarketServices& services, QObject* parent = nullptr);

    void SetCode(const datacenter::TQuoteCode& code);
    bool IsLost() const { return seconds_ >= Patience; }

Q_SIGNALS:
    void Changed();

private:
    static constexpr int Patience = 3;  // a new code needs a moment to be subscribed

    void Look();

    datacenter::TMarketServices services_;
    datacenter::TQuoteCode code_;
    int seconds_ = 0;  // without current prices
    QTimer timer_;
};

}  // namespace pages
