#pragma once

#include "tradedesk/OrderWindow.h"
#include "trading/auto/ArmingChecks.h"

class QComboBox;
class QDateEdit;
class QLabel;
class QTimeEdit;

namespace tradedesk {
class TOrderButton;
class TNumberBox;
}  // namespace tradedesk

namespace trading {
class TDataReceive;
}

namespace autotrade {

/// The window 交易师, for an order that is sent at once, or when its trigger price is reached. Either may
/// have a stop-loss and a take-profit level, at which the position is closed automatically.
class TfrmTrader : public tradedesk::TOrderWindow {
    Q_OBJECT
public:
    TfrmTrader(tradedesk::ITradeDesk& desk, trading::TDataReceive& autoTrading, QWidget* parent);

protected:
    QWidget& GetFirstField() const override;
    void EnableFields() override;
    void RefreshMaxima() override;
    void ForgetMaxima() override;

private:
    /// The fields for a level and for points that are added to it, with their check boxes.
    struct TLevelFields {
        QCheckBox* Switch;
        tradedesk::TNumberBox* Price;
        QCheckBox* OffsetSwitch;
        tradedesk::TNumberBox* Offset;
    };

    QWidget* MakeHead();
    QWidget* MakeLevels();
    QWidget* MakeImmediateGroup();
    QWidget* MakeTriggerGroup();
    TLevelFields MakeLevelFields(const QString& caption);

    void ContractChanged();
    void ShowMode();
    void FillTrackTypes();
    bool IsTrigger() const;
    /// The best price for an order on this side, as text; empty if there is none.
    QString BestPrice(trading::EBuySell side) const;

    void Place(trading::EBuySell side);
    QWidget* FieldOf(trading::EAutoField field) const;
    trading::TAutoEntry MakeEntry(trading::EBuySell side) const;
    /// A sentence if the order would be sent as soon as it is armed; else empty.
    QString GetAtOnceText(const trading::TAutoEntry& entry) const;
    QString QuestionText(const trading::TAutoEntry& entry) const;

    trading::TDataReceive& autoTrading_;

    QComboBox* cbbKP;
    QComboBox* cbbRunOpt;
    QLabel* lblCanK;
    QLabel* lblSellClose;  // long positions that can be closed
    QLabel* lblBuyClose;   // short ones
    TLevelFields stop_;
    TLevelFields profit_;

    QWidget* grpImmediately;
    tradedesk::TNumberBox* edtPrice;
    QString preset_;  // the price that unticking 使用叫买/卖价 has set
    QCheckBox* chkIsAskBid;
    QCheckBox* chkIsOffset;
    tradedesk::TNumberBox* edtPriceOffset;
    tradedesk::TOrderButton* btnBuy;
    tradedesk::TOrderButton* btnSell;

    QWidget* grpTouch;
    QComboBox* cbbBuyOrSell;
    QComboBox* cbbTrackType;
    tradedesk::TNumberBox* edtTriggerPrice;
    tradedesk::TNumberBox* edtExecutionPrice;
    QCheckBox* chkSeleExpired;
    QDateEdit* dtpExpiredDate;
    QTimeEdit* dtpExpiredTime;
    QCheckBox* chkSeleStartTime;
    QTimeEdit* dtpStratTime;
    QCheckBox* chkIsLocalTrigger;
    tradedesk::TOrderButton* btnTrigger;
};

}  // namespace autotrade
