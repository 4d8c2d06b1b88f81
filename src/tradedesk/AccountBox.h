#pragma once

#include <QComboBox>

#include "trading/TradeSession.h"

namespace tradedesk {

/// A combo box with the accounts that are logged in. Its indexes are those of `TTradeSession::Accounts`. New
/// logins are added to it; the first account is chosen.
class TAccountBox : public QComboBox {
    Q_OBJECT
public:
    explicit TAccountBox(trading::TTradeSession& session, QWidget* parent = nullptr);
};

}  // namespace tradedesk
