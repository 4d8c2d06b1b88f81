#pragma once

#include "dialogs/FormVSkin.h"
#include "tradedesk/TradeDesk.h"

class QCheckBox;
class QLineEdit;
class QPushButton;
class QTreeWidget;
class QTreeWidgetItem;

namespace tradedesk {
class TContractPicker;
class TNumberBox;
class TPriceButtons;
}  // namespace tradedesk

namespace datacenter {
struct TQuoteCode;
}

namespace trading {
class TDataReceive;
class TPriceRules;
struct TPriceRule;
}  // namespace trading

namespace autotrade {

/// Asks the user before a price rule is armed for these accounts. For `asker` see
/// `foundation::AskAndRecheck`.
bool AskToArm(trading::TDataReceive& autoTrading, const QStringList& accounts,
              const datacenter::TQuoteCode& quoteCode, const trading::TPriceRule& rule, const QObject* asker);

/// The window 庄家控价, which adds price rules for the chosen accounts, and sets which percentage
/// of the volume at the best price each account orders.
class TfrmClientBanker : public dialogs::TFormVSkin {
    Q_OBJECT
public:
    TfrmClientBanker(tradedesk::ITradeDesk& desk, trading::TDataReceive& autoTrading, QWidget* parent);

private:
    QWidget* MakeQuotes();
    QWidget* MakeAccounts();
    QWidget* MakeShareBar();
    void FillAccounts();
    void PickAccount(const QTreeWidgetItem& row);
    void btnSaveHandCfgClick();
    void btnSaveClick();

    tradedesk::ITradeDesk& desk_;
    trading::TDataReceive& autoTrading_;
    trading::TPriceRules& rules_;

    tradedesk::TContractPicker* contract_;
    tradedesk::TPriceButtons* prices_;
    QLineEdit* edtPrice;
    QCheckBox* chkZD;
    QCheckBox* chkZK;
    QTreeWidget* lvUserList;
    QCheckBox* chkSelectALL;
    QLineEdit* edtMdifyUser;
    tradedesk::TNumberBox* edtper_Hand;
    QPushButton* btnSaveHandCfg;
    QPushButton* btnSave;
};

}  // namespace autotrade
