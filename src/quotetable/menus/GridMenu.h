#pragma once

#include "quotetable/group/PriceGroup.h"
#include "quotetable/menus/MenuTable.h"

namespace quotetable {

enum EGridCommand : int {
    AddToWatchListCommand = 2025,
    LinkSectorCommand = 2027,
    BeijingTimeCommand = 2028,
    SourceTimeCommand = 2029,
    PriceUnitsCommand = 2030,
    FixedRatesCommand = 2031,
    UnitConversionCommand = 2032,
    TitleOptionCommand = 3025,
    EditSectorsCommand = 3026,
    AddCodesCommand = 3027,
    DeleteCodeCommand = 3028,
    SaveAsSectorCommand = 3029,
    ExportCodesCommand = 3030,
    ImportCodesCommand = 3031,
    StoreOrderCommand = 3032,
    MarketBarCommand = 3033,
    LoadTitleStyleCommand = 3034,
    SaveTitleStyleCommand = 3035,
    TotalsRowCommand = 3036,
    ExportDataCommand = 3037,
    CopyToCommand = 3038,
    MoveToCommand = 3039,
    SaveLookCommand = 3040,
    TitleTabsCommand = 3041,
    MarketTitleCommand = 3042,
    LoadLookCommand = 3043,
    AutoScrollCommand = 3044,
    AutoScrollSettingCommand = 3045,
    CodeDisplayCommand = 3046,
    MoveUpCommand = 4025,
    MoveDownCommand = 4026,
    RefreshCommand = 4027,
    DisplaySettingsCommand = 4028,
    TotalsSettingCommand = 4029,
    ArbitrageCommand = 7025,
    ClearSectorCommand = 7036,
};

/// The menu of a quote table's rows. Commands about sectors are in SectorCommands.h.
class TGridMenu : public QMenu {
public:
    explicit TGridMenu(TPriceGroup& group);

    /// Updates all entries for the present market, row and cell.
    void PreparePopup(controls::TGridCell cell);
    QAction& Item(EGridCommand command) const { return *items_.value(command); }

private:
    void EnableItems();
    void CaptionItems();
    void FillSectors(EGridCommand command);
    void FillPriceUnits(controls::TGridCell cell);

    /// Selects the row for which the menu was opened. False if it is gone: rows may change meanwhile.
    bool SelectRow();
    void Run(int command);
    void RunLayoutCommand(int command);
    void RunLookCommand(int command);

    TPriceGroup& group_;
    TPriceGrid& grid_;
    TPriceCode code_;  // on which the menu was opened
    TCommandItems items_;
};

}  // namespace quotetable
