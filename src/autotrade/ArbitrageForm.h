#pragma once

#include <QTimer>

#include <array>

#include "dialogs/FormVSkin.h"
#include "tradedesk/TradeDesk.h"
#include "trading/auto/ArmingChecks.h"

class QComboBox;
class QGridLayout;
class QLabel;
class QPushButton;

namespace tradedesk {
class TAccountBox;
class TContractPicker;
class TNumberBox;
}  // namespace tradedesk

namespace trading {
class TDataReceive;
}

namespace autotrade {

/// 套利宝: a spread of two legs, or of three as a butterfly, which the machine opens and closes at the
/// thresholds chosen here. Closing hides the window, so its settings stay.
class TfrmArbitrage : public dialogs::TFormVSkin {
    Q_OBJECT
public:
    TfrmArbitrage(tradedesk::ITradeDesk& desk, trading::TDataReceive& machine, QWidget* parent);

protected:
    void showEvent(QShowEvent* event) override;
    void hideEvent(QHideEvent* event) override;

private:
    struct TLeg {
        tradedesk::TAccountBox* Account;
        tradedesk::TContractPicker* Contract;
        QComboBox* Amount;
    };
    struct TThresholds {
        tradedesk::TNumberBox* Open;
        tradedesk::TNumberBox* Close;
    };

    QWidget* MakeKindRow();
    QWidget* MakeLegs();
    QWidget* MakeThresholds();
    TThresholds MakeThresholdFields(QGridLayout* grid, int row, const QString& name);

    bool IsButterfly() const;
    trading::ESpreadKind Kind() const;
    size_t LegCount() const { return IsButterfly() ? 3 : 2; }
    void ShowKind();
    void WatchLegs();
    std::optional<double> SpreadValue() const;
    void ShowSpread();

    void btnStartClick();
    /// What is missing, and where; the user was told.
    bool CheckInput();
    QWidget* FieldOf(const trading::TAutoRefusal& refusal) const;
    trading::TAutoEntry MakeEntry() const;
    /// Whether it would open as soon as it is armed, as a sentence; empty: not now.
    QString GetAtOnceText(const trading::TAutoEntry& entry) const;
    QString QuestionText(const trading::TAutoEntry& entry) const;

    tradedesk::ITradeDesk& desk_;
    trading::TDataReceive& machine_;
    QTimer tmrRefQuotedSpread;

    QPushButton* btnOx;
    QPushButton* btnBear;
    QPushButton* btnButterfly;
    QLabel* lblShowBearOx;
    QLabel* lblShowBuf;
    std::array<TLeg, 3> legs_;
    QLabel* edtShowQuotedSpread;
    TThresholds long_, short_;
    QPushButton* btnStart;
};

}  // namespace autotrade
