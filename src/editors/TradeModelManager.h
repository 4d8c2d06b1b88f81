#pragma once

#include "editors/TradeModelEditor.h"

namespace controls {
class TReportList;
}

namespace editors {

/// The manager of the user's trading models; it writes them when it closes.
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

/// Opens the program's one manager, which outlives the page that wanted it.
void ShowTradeModels(datacenter::TMarketServices& services);

}  // namespace editors
