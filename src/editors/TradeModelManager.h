#pragma once

#include "editors/TradeModelEditor.h"

namespace controls {
class TReportList;
}

namespace editors {

/// The manager of the user's trading models. It saves each change.
class Ttrade_manage : public dialogs::TFormVSkin {
    Q_OBJECT
public:
    Ttrade_manage(datacenter::TMarketServices& services, QWidget* parent);

    void done(int result) override;

private:
    void ShowRows();
    void Changed();
    TTradeModels::TItem* Selected() const;
    void Toggle();
    void Button_newClick();
    void Button_editClick();
    void Button_deleteClick();

    TTradeModels& models_;
    TKTradeWin editor_;
    controls::TReportList* StringGrid1;
};

/// Opens the manager. The program has only one, which outlives the page that opened it.
void ShowTradeModels(datacenter::TMarketServices& services);

}  // namespace editors
