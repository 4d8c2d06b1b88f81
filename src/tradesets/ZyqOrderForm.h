#pragma once

#include <QDate>

#include "tradesets/PageSetOrderForm.h"
#include "tradesets/ZyqStore.h"

class QComboBox;
class QGroupBox;

namespace tradedesk {
class TNumberBox;
}

namespace tradesets {

/// The order window for forward contracts. An order is sent or stored for later, on request with a trigger.
class TfrmZyqUT : public TPageSetOrderForm {
    Q_OBJECT
public:
    TfrmZyqUT(TPageSetAccount& account, std::shared_ptr<TZyqStore> store);

    void PresetClose(const QString& account, const QString& code, trading::EBuySell side,
                     const QString& amount) override;

protected:
    void showEvent(QShowEvent* event) override;
    bool PutAway(const trading::TPlacedOrder& order) override;
    bool PutsAway() const override;

private:
    void MakeTrigger();
    /// Removes a tick from an earlier day, also while the window stays open over night: the user would expect
    /// that his order goes out.
    void DropOldTicks();

    const std::shared_ptr<TZyqStore> store_;
    QDate tickedOn_;
    QCheckBox* chkAddToPre;
    QCheckBox* chkAddtoAuto;
    QGroupBox* grpAuto;
    QComboBox* cbbAutoTriggerPriceType;
    QComboBox* cbbAutoTriggerPriceMark;
    tradedesk::TNumberBox* edtAutoTriggerPrice;
    tradedesk::TNumberBox* edtAutoTriggerNum;
};

}  // namespace tradesets
