#pragma once

#include "tradedesk/OrderForm.h"

namespace tradewin {

/// The small order window for accounts at the counters.
class TfrmUsualTrans : public tradedesk::TOrderForm {
    Q_OBJECT
public:
    explicit TfrmUsualTrans(tradedesk::ITradeDesk& desk, QWidget* parent = nullptr);

protected:
    int GetLargestQuantity() const override { return trading::TCommon::LargestQuantity; }
    tradedesk::TAskMaximum GetMaximumQuestion(const trading::TPlacedOrder& order) override;
    std::function<QString()> Follow(const trading::TPlacedOrder& order) override;
    void Send(const trading::TPlacedOrder& order, TDone done) override;

private:
    int GetAccount(const trading::TPlacedOrder& order) const;
};

}  // namespace tradewin
