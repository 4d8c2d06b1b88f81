#pragma once

#include "details/OwnerDrawGrid.h"
#include "platform/IniFile.h"

namespace details {

/// The settings file of the detail data window in the User folder. A missing one is first taken from the
/// Private or the System folder.
QString GridLookFile();
/// An empty folder that stands in the file's place is removed first.
bool SaveGridFile(const platform::TIniFile& file, QString* error);

/// The look of one grid; its keys begin with the prefix.
TDataGridLook ReadGridLook(const platform::TIniFile& file, const char* prefix);
void WriteGridLook(platform::TIniFile& file, const char* prefix, const TDataGridLook& look);

/// Lets the user change the grid's look, which shows at once. False: cancelled, and the grid is as before.
bool AskGridLook(TOwnerDrawGrid& grid, const QString& title, QWidget* parent);

}  // namespace details
