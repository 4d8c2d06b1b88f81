#pragma once

#include "datacenter/DataCenter.h"

class QWidget;

namespace editors {

/// Lets the user choose where a parameter gets its data from. Returns the source as the catalogue writes it:
/// "82|0101_收盘价" for a code, "path|2" for a column of a file. The dialog begins with the present source.
/// Empty if the user cancelled.
QString PickCodeSource(datacenter::TMarketServices& services, const QString& present, QWidget* parent);
QString PickFileSource(const QString& present, QWidget* parent);

}  // namespace editors
