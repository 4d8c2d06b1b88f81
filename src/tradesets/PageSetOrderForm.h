#pragma once

#include <limits>

#include "tradedesk/OrderForm.h"
#include "tradesets/PageSetAccount.h"

namespace tradesets {

/// The order window of a page set.
class TPageSetOrderForm : public tradedesk::TOrderForm {
    Q_OBJECT
public:
    explicit TPageSetOrderForm(TPageSetAccount& account);

protected:
    QString GetServerName() const override { return account_.Set().Caption; }
    int GetLargestQuantity() const override { return std::numeric_limits<int>::max(); }
    QString GetWaitingText() const override;
    tradedesk::TAskMaximum GetMaximumQuestion(const trading::TPlacedOrder& order) override;
    std::function<QString()> Follow(const trading::TPlacedOrder&) override { return account_.Follow(); }
    void Send(const trading::TPlacedOrder& order, TDone done) override;

    TPageSetAccount& account_;

private:
    int sent_ = 0;
};

}  // namespace tradesets
