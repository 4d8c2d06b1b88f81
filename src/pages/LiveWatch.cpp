#include "pages/LiveWatch.h"

namespace pages {

TLiveWatch::TLiveWatch(const datacenter::TMarketServices& services, QObject* parent)
    : QObject(parent), services_(services) {
    connect(&timer_, &QTimer::timeout, this, &TLiveWatch::Look);
    timer_.setInterval(1000);
}

void TLiveWatch::SetCode(const datacenter::TQuoteCode& code) {
    if (std::exchange(code_, code) == code) return;
    if (!IsLost()) seconds_ = 0;
    wasKnown_ = false;
    timer_.start();
}

void TLiveWatch::Look() {
    const bool wasLost = IsLost();
    const bool isKnown = services_.Codes.IsValidCode(code_);
    wasKnown_ |= isKnown;
    const bool isLive = isKnown ? services_.Center.IsLive(code_) : !wasKnown_;
    seconds_ = isLive ? 0 : std::min(seconds_ + 1, Patience);
    if (IsLost() != wasLost) Q_EMIT Changed();
}

}  // namespace pages
