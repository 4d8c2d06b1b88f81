#pragma once

#include <QComboBox>

#include "trading/TradeSession.h"

namespace tradedesk {

/// The accounts that are logged in, in the order of TTradeSession::Accounts, so that currentIndex is the
/// place there. It grows with the logins; the first one is chosen.
class TAccountBox : public QComboBox {
    Q_OBJECT
public:
    explicit TAccountBox(trading::TTradeSession& session, QWidget* parent = nullptr);
};

}  // namespace tradedesk
