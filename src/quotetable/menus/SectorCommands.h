#pragma once

#include "quotetable/group/PriceGroup.h"

/// Commands for codes and sectors in the menu of a quote table's rows. "The code" is that of the selected
/// row.
namespace quotetable {

void AddToWatchList(TPriceGroup& group);
/// Lets the user choose a sector. `None` if he cancels.
TMarketHandle AskForSector(TPriceGroup& group);
void CopyCodeToSector(TPriceGroup& group, TMarketHandle target);
void MoveCodeToSector(TPriceGroup& group, TMarketHandle target);
/// Lets the user choose a sector, and notes it for the code (商品关联.dat).
void LinkSectorToCode(TPriceGroup& group);

/// Inserts codes that the user chooses before the code.
void AddCodes(TPriceGroup& group);
void EditSectors(TPriceGroup& group);
/// Asks the user, then deletes all codes of the sector, which aren't saved anywhere else.
void ClearSector(TPriceGroup& group);

/// Opens the editor of the user's spreads. A saved spread is added to "套利", and to the sector that is
/// shown.
void EditSpreadInstruments(TPriceGroup& group);

/// Saves codes and layouts of the shown market as a sector of the user.
void SaveAsSector(TPriceGroup& group);
void ExportCodeList(TPriceGroup& group);
void ImportCodeList(TPriceGroup& group);
/// Exports what the grid shows as text, web page or XML.
void ExportData(TPriceGroup& group);

}  // namespace quotetable
