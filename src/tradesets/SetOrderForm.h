#pragma once

#include "tradedesk/OrderForm.h"
#include "tradesets/SetAccount.h"

namespace tradesets {

/// The order window of a page set.
class TSetOrderForm : public tradedesk::TOrderForm {
    Q_OBJECT
public:
    explicit TSetOrderForm(TSetAccount& account);

protected:
    tradedesk::TAskMaximum GetMaximumQuestion(const trading::TPlacedOrder& order) override;
    void Send(const trading::TPlacedOrder& order, TDone done) override;

    TSetAccount& account_;
};

}  // namespace tradesets
