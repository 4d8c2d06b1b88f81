#include "tradedesk/AccountBox.h"

namespace tradedesk {

TAccountBox::TAccountBox(trading::TTradeSession& session, QWidget* parent) : QComboBox(parent) {
    setMinimumContentsLength(12);
    addItems(session.AccountNames());
    connect(&session, &trading::TTradeSession::AccountAdded, this,
            [this, &session] { addItem(session.AccountNames().last()); });
}

}  // namespace tradedesk
