#include "quotetable/menus/GridMenu.h"

#include <QActionGroup>

#include "quotetable/dialogs/CodeDisplay.h"
#include "quotetable/dialogs/DataTotalViewer.h"
#include "quotetable/dialogs/GridDisplayForm.h"
#include "quotetable/dialogs/Prompts.h"
#include "quotetable/dialogs/TitleOption.h"
#include "quotetable/menus/PriceUnitMenu.h"
#include "quotetable/menus/SectorCommands.h"
#include "quotetable/model/PriceTexts.h"

namespace quotetable {

namespace {

std::vector<TPriceMenuItemDef> GridMenuItemDefs() {
    const TPriceMenuItemDef line;
    const TPriceMenuItemDef subLine{.Level = 1};
    return {
        {0, TitleOptionCommand, PriceText(cUnitPriceTitleModeCaption)},
        {0, EditSectorsCommand, PriceText(cPriceCodeSet)},
        line,
        {0, AddCodesCommand, PriceText(cpriceCadeAdd)},
        {0, CodeDisplayCommand, PriceText(cpriceTreeCode)},
        {0, AddToWatchListCommand, PriceText(cpriceCodeAddtoDeafult)},
        {0, 0, PriceText(cpriceBkItem)},
        {1, CopyToCommand, PriceText(cpricecodeCopy)},
        {1, MoveToCommand, PriceText(cpricecodeMove)},
        {0, DeleteCodeCommand, PriceText(cpricecodeDelFromBK)},
        line,
        {0, 0, PriceText(cpricecodeInOrOut)},
        {1, SaveAsSectorCommand, PriceText(cpriceSave)},
        {1, ExportCodesCommand, PriceText(cpricecodelistout)},
        {1, ImportCodesCommand, PriceText(cpricecodelistIn)},
        {1, SaveTitleStyleCommand, PriceText(cpriceTitlePattenOut)},
        {1, LoadTitleStyleCommand, PriceText(cpriceTitlePattenIn)},
        subLine,
        {1, ExportDataCommand, PriceText(cpriceDateOut)},
        subLine,
        {1, LoadLookCommand, PriceText(cpriceloadDefualtColor)},
        {1, SaveLookCommand, PriceText(cpriceFreshDefualColor)},
        line,
        {0, MoveUpCommand, PriceText(cpriceUpMove)},
        {0, MoveDownCommand, PriceText(cpriceDownMove)},
        {0, StoreOrderCommand, PriceText(cpriceSavePresentOrder)},
        line,
        {0, 0, PriceText(cpriceOtherChoose)},
        {1, TotalsRowCommand, PriceText(cpriceHideQuickAccount)},
        {1, MarketBarCommand, PriceText(cpriceHideBklist)},
        {1, TitleTabsCommand, PriceText(cpriceHideTitlePatten)},
        {1, MarketTitleCommand, PriceText(CpriceHideBkTitlePattn)},
        subLine,
        {1, 0, PriceText(CpriceshowTime)},
        {2, SourceTimeCommand, PriceText(cpriceSourceShowTime)},
        {2, BeijingTimeCommand, PriceText(cpriceBjshowTime)},
        {1, TotalsSettingCommand, PriceText(cpriceAccountSet)},
        {1, 0, PriceText(cpricechangeAccountSet)},
        {2, PriceUnitsCommand, PriceText(cpriceStartAccount)},
        {2, FixedRatesCommand, PriceText(cpricepreferChoose)},
        {1, 0, PriceText(cpriceAutoMove)},
        {2, AutoScrollCommand, PriceText(cpriceAutoMoveStart)},
        {2, AutoScrollSettingCommand, PriceText(cpriceAutoMoveset)},
        line,
        {0, LinkSectorCommand, PriceText(cpriceLinkMarket)},
        {0, UnitConversionCommand, QStringLiteral("报价换算")},
        line,
        {0, RefreshCommand, PriceText(cpriceAllfresh)},
        {0, DisplaySettingsCommand, PriceText(cpriceindividuation)},
        {0, ArbitrageCommand, PriceText(cpriceTL)},
        {0, ClearSectorCommand, QStringLiteral("清空自定义市场")},
    };
}

}  // namespace

TGridMenu::TGridMenu(TPriceGroup& group) : QMenu(&group), group_(group), grid_(group.Grid()) {
    items_ = BuildMenuFromDefs(*this, GridMenuItemDefs(), [this](int command) { Run(command); });
    for (const EGridCommand command : {CopyToCommand, MoveToCommand, UnitConversionCommand})
        Item(command).setMenu(new QMenu(this));
    auto* timeZones = new QActionGroup(this);
    for (const EGridCommand command : {SourceTimeCommand, BeijingTimeCommand}) {
        Item(command).setCheckable(true);
        timeZones->addAction(&Item(command));
    }
    Item(AutoScrollCommand).setCheckable(true);
    ShowShortcut(Item(MoveUpCommand), Qt::CTRL | Qt::Key_Up);
    ShowShortcut(Item(MoveDownCommand), Qt::CTRL | Qt::Key_Down);
    ShowShortcut(Item(DeleteCodeCommand), Qt::Key_Delete);
}

// ---- Popup ----

void TGridMenu::PreparePopup(controls::TGridCell cell) {
    if (!grid_.GetMarket()) return;
    code_ = grid_.GetPriceCode(cell.Row);
    if (code_.IsEmpty() && grid_.HasMarkedRow()) code_ = grid_.GetPriceCode(grid_.Row());  // below the rows
    EnableItems();
    CaptionItems();
    FillSectors(CopyToCommand);
    FillSectors(MoveToCommand);
    FillPriceUnits(cell);
}

void TGridMenu::EnableItems() {
    const TMarketInfo& market = *grid_.GetMarket();
    const bool hasRows = grid_.CodeCount() > 0;
    const bool hasRow = hasRows && grid_.HasMarkedRow();
    const bool isUserSector = market.IsSector() && market.Id != ArbitrageSector;
    const auto enable = [this](bool on, std::initializer_list<EGridCommand> commands) {
        for (const EGridCommand command : commands)
            Item(command).setEnabled(on);
    };
    enable(hasRow && market.Name != PriceText(cDefaultCustomMarketName), {AddToWatchListCommand});
    enable(isUserSector, {ImportCodesCommand, EditSectorsCommand});
    enable(hasRow && grid_.CanDeleteRows(), {DeleteCodeCommand});
    enable(hasRow, {LinkSectorCommand});
    enable(isUserSector && hasRows && !market.Types.Grouped, {ClearSectorCommand, StoreOrderCommand});
    enable(hasRows, {SaveAsSectorCommand, ExportCodesCommand, ExportDataCommand});
    enable(market.Id != ArbitrageSector, {AddCodesCommand});
    const bool canMove = hasRow && !grid_.IsSorted();
    enable(canMove && grid_.Row() > 1, {MoveUpCommand});
    enable(canMove && grid_.Row() < grid_.CodeCount(), {MoveDownCommand});
    Item(MarketBarCommand).setVisible(!group_.IsFrozen());
    Item(ArbitrageCommand).setVisible(!group_.Model().Reminders.NoArbitrage);
}

void TGridMenu::CaptionItems() {
    const auto caption = [this](EGridCommand command, bool on, EPriceText whenOff, EPriceText whenOn) {
        Item(command).setText(PriceText(on ? whenOn : whenOff));
    };
    const QString obstacle = grid_.IsSorted() ? QStringLiteral("（已排序）") : QString();
    Item(MoveUpCommand).setText(PriceText(cpriceUpMove) + obstacle);
    Item(MoveDownCommand).setText(PriceText(cpriceDownMove) + obstacle);
    caption(MarketBarCommand, group_.IsMarketBarVisible(), cpriceshowBklist, cpriceHideBklist);
    caption(TotalsRowCommand, group_.IsTotalsRowVisible(), cpriceshowQuickAccount, cpriceHideQuickAccount);
    caption(TitleTabsCommand, group_.IsTitleModeTabsVisible(), cpriceshowTitlePatten, cpriceHideTitlePatten);
    caption(MarketTitleCommand, group_.IsMarketTitleVisible(), CpriceshowBkTitlePattn,
            CpriceHideBkTitlePattn);
    const TPriceUnitDB& units = group_.Model().PriceUnits;
    caption(PriceUnitsCommand, units.Enabled, cpricestartchangeAccountSet, cpricestopchangeAccountSet);
    caption(FixedRatesCommand, !units.UseFixedRates, cpricepreferChoose, cpricepreferChooseTwo);
    const bool inBeijing = grid_.GetTimeZone() == PriceText(cTimeZoneBJ);
    Item(inBeijing ? BeijingTimeCommand : SourceTimeCommand).setChecked(true);
    Item(AutoScrollCommand).setChecked(group_.GetAutoScroll().Enabled);
}

void TGridMenu::FillSectors(EGridCommand command) {
    const bool isMove = command == MoveToCommand;
    const TMarketInfo& shown = *grid_.GetMarket();
    QMenu& menu = *Item(command).menu();
    menu.clear();
    Item(command).setEnabled(grid_.CodeCount() > 0 && grid_.HasMarkedRow() &&
                             (!isMove || grid_.CanDeleteRows()));
    if (!Item(command).isEnabled()) return;
    for (const auto& market : group_.Model().Markets().GetMarkets()) {
        if (market->Id != CommonSector || market.get() == &shown) continue;
        menu.addAction(MenuText(market->Name), this, [this, isMove, target = market->Handle] {
            if (!SelectRow()) return;
            if (isMove)
                MoveCodeToSector(group_, target);
            else
                CopyCodeToSector(group_, target);
        });
    }
    const EPriceText others =
        isMove ? cMoveCodeToOtherMarketMenuCaptionId : cCopyCodeToOtherMarketMenuCaptionId;
    menu.addAction(PriceText(others), this, [this, isMove] {
        const TMarketHandle target = AskForSector(group_);
        if (!SelectRow()) return;
        if (isMove)
            MoveCodeToSector(group_, target);
        else
            CopyCodeToSector(group_, target);
    });
}

void TGridMenu::FillPriceUnits(controls::TGridCell cell) {
    QAction& item = Item(UnitConversionCommand);
    const int note =
        group_.Model().CodeMemos.FindNote(grid_.GetPriceCode(cell.Row), grid_.ColumnIdAt(cell.Col));
    item.setVisible(FillPriceUnitItems(*item.menu(), group_.Model(), note));
}

// ---- Commands ----

bool TGridMenu::SelectRow() {
    const int row = grid_.RowOfCode(code_);
    if (row > 0 && row != grid_.Row()) grid_.SetRow(row);
    return row > 0;
}

void TGridMenu::Run(int command) {
    if (!grid_.GetMarket()) return;
    const bool isForRow = command == AddToWatchListCommand || command == DeleteCodeCommand ||
                          command == MoveUpCommand || command == MoveDownCommand ||
                          command == LinkSectorCommand;
    if (!SelectRow() && isForRow) return;
    switch (command) {
        case EditSectorsCommand:
            return EditSectors(group_);
        case AddCodesCommand:
            return AddCodes(group_);
        case AddToWatchListCommand:
            return AddToWatchList(group_);
        case DeleteCodeCommand:
            return grid_.DeleteRow(grid_.Row());
        case CodeDisplayCommand:
            return ShowCodeDisplayDialog(group_.Model(), grid_.GetMarket()->Handle, &group_);
        case SaveAsSectorCommand:
            return SaveAsSector(group_);
        case ExportCodesCommand:
            return ExportCodeList(group_);
        case ImportCodesCommand:
            return ImportCodeList(group_);
        case ExportDataCommand:
            return ExportData(group_);
        case LinkSectorCommand:
            return LinkSectorToCode(group_);
        case ClearSectorCommand:
            return ClearSector(group_);
        case ArbitrageCommand:
            return EditSpreadInstruments(group_);
        case MoveUpCommand:
            return grid_.MoveRowUp();
        case MoveDownCommand:
            return grid_.MoveRowDown();
        case StoreOrderCommand:
            return grid_.StoreSectorOrder();
        case RefreshCommand:
            return grid_.InvalidateGrid();
        default:
            RunLayoutCommand(command);
            RunLookCommand(command);
    }
}

/// Runs the commands for columns and bars.
void TGridMenu::RunLayoutCommand(int command) {
    TPriceGlobalData& model = group_.Model();
    switch (command) {
        case TitleOptionCommand:
            return EditTitleModes(model, grid_.GetMarket()->Handle, &group_);
        case SaveTitleStyleCommand:
            return grid_.SaveTitleStyle();
        case LoadTitleStyleCommand:
            return grid_.LoadTitleStyle();
        case TotalsRowCommand:
            return group_.SetTotalsRowVisible(!group_.IsTotalsRowVisible());
        case MarketBarCommand:
            return group_.SetMarketBarVisible(!group_.IsMarketBarVisible());
        case TitleTabsCommand:
            return group_.SetTitleModeTabsVisible(!group_.IsTitleModeTabsVisible());
        case MarketTitleCommand:
            return group_.SetMarketTitleVisible(!group_.IsMarketTitleVisible());
        case TotalsSettingCommand:
            return ShowDataTotalViewer(model, &group_);
        default:
            return;
    }
}

void TGridMenu::RunLookCommand(int command) {
    TPriceGlobalData& model = group_.Model();
    TAutoScroll scroll = group_.GetAutoScroll();
    switch (command) {
        case LoadLookCommand: {
            if (!AskToLoadDefaultLook()) return;
            TGridSettings settings = grid_.GetSettings();
            LoadGridOptions(platform::TIniFile(model.GetSettingsFile()), settings);
            return grid_.SetSettings(settings);
        }
        case SaveLookCommand:
            model.SaveDefaults(
                [this](platform::TIniFile& file) { SaveGridOptions(file, grid_.GetSettings()); });
            return;
        case SourceTimeCommand:
            return grid_.SetTimeZone(PriceText(cTimeZoneServer));
        case BeijingTimeCommand:
            return grid_.SetTimeZone(PriceText(cTimeZoneBJ));
        case PriceUnitsCommand:
            model.PriceUnits.Enabled = !model.PriceUnits.Enabled;
            return model.RefreshViewersCode(nullptr);
        case FixedRatesCommand:
            model.PriceUnits.UseFixedRates = !model.PriceUnits.UseFixedRates;
            return model.RefreshViewersCode(nullptr);
        case AutoScrollCommand:
            scroll.Enabled = Item(AutoScrollCommand).isChecked();
            return group_.SetAutoScroll(scroll);
        case AutoScrollSettingCommand:
            if (ShowAutoScrollSetting(scroll, &group_)) group_.SetAutoScroll(scroll);
            return;
        case DisplaySettingsCommand:
            return ShowGridDisplayPropertyForm(grid_);
        default:
            return;
    }
}

}  // namespace quotetable
