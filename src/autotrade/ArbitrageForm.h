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

/// The window 套利宝, which arms a spread of two legs, or of three as a butterfly. It is opened and closed
/// automatically at the thresholds chosen here. Closing only hides the window, so it keeps its settings.
class TfrmArbitrage : public dialogs::TFormVSkin {
    Q_OBJECT
public:
    TfrmArbitrage(tradedesk::ITradeDesk& desk, trading::TDataReceive& autoTrading, QWidget* parent);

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
    /// Checks the input. If something is missing or wrong, tells the user, moves the focus there and returns
    /// false.
    bool CheckInput();
    QWidget* FieldOf(const trading::TAutoRefusal& refusal) const;
    trading::TAutoEntry MakeEntry() const;
    /// A sentence if the spread would be opened as soon as it is armed; else empty.
    QString GetAtOnceText(const trading::TAutoEntry& entry) const;
    QString QuestionText(const trading::TAutoEntry& entry) const;

    tradedesk::ITradeDesk& desk_;
    trading::TDataReceive& autoTrading_;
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
