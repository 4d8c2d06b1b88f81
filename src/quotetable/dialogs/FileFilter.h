#pragma once

#include "quotetable/model/PriceTexts.h"

namespace quotetable {

/// "品种列表文件（.CDS）|*.CDS|所有文件（*.*）|*.*" as file dialogs take it:
/// "品种列表文件 (*.CDS);;所有文件 (*)".
QString FileFilter(EPriceText text);

}  // namespace quotetable
