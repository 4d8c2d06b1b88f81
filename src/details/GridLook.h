#pragma once

#include "details/OwnerDrawGrid.h"
#include "platform/IniFile.h"

namespace details {

/// The path of the settings file for the detail data window, in the User folder. If the file is missing, it
/// is first copied from the Private or the System folder.
QString GridLookFile();
/// Saves the file. An empty folder of the same name is removed first.
bool SaveGridFile(const platform::TIniFile& file, QString* error);

/// The look of one grid; its keys begin with the prefix.
TDataGridLook ReadGridLook(const platform::TIniFile& file, const char* prefix);
void WriteGridLook(platform::TIniFile& file, const char* prefix, const TDataGridLook& look);

/// Lets the user change the grid's look, and shows it at once. False if he cancels: nothing has changed.
bool AskGridLook(TOwnerDrawGrid& grid, const QString& title, QWidget* parent);

}  // namespace details
