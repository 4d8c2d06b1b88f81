#pragma once

#include "quotetable/model/PriceTexts.h"

namespace quotetable {

/// Converts a filter like "品种列表文件（.CDS）|*.CDS|所有文件（*.*）|*.*" for file dialogs:
/// "品种列表文件 (*.CDS);;所有文件 (*)".
QString FileFilter(EPriceText text);

}  // namespace quotetable
