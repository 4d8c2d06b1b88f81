#pragma once

#include "quotetable/group/PriceGroup.h"

/// What the menu of a quote table's rows does to codes and sectors. "The code" is that of the selected row.
namespace quotetable {

void AddToWatchList(TPriceGroup& group);
/// None when the user cancelled.
TMarketHandle AskForSector(TPriceGroup& group);
void CopyCodeToSector(TPriceGroup& group, TMarketHandle target);
void MoveCodeToSector(TPriceGroup& group, TMarketHandle target);
void LinkSectorToCode(TPriceGroup& group);

/// Chosen by the user, in front of the code.
void AddCodes(TPriceGroup& group);
void EditSectors(TPriceGroup& group);
/// After a question: the sector's codes stand nowhere else.
void ClearSector(TPriceGroup& group);

/// The editor of the user's spreads. What is saved there comes into "套利", and into the sector that is
/// shown.
void EditSpreadInstruments(TPriceGroup& group);

/// Codes and layouts of the shown market as a sector of the user.
void SaveAsSector(TPriceGroup& group);
void ExportCodeList(TPriceGroup& group);
void ImportCodeList(TPriceGroup& group);
/// What the grid shows, as text, web page or XML.
void ExportData(TPriceGroup& group);

}  // namespace quotetable
