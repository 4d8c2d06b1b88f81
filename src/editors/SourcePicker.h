#pragma once

#include "datacenter/DataCenter.h"

class QWidget;

namespace editors {

/// Where an indicator's parameter gets its data from, as the catalogue writes it: "82|0101_收盘价" for a
/// code, "path|2" for a column of a file. Both begin with the present source; empty when the user cancelled.
QString PickCodeSource(datacenter::TMarketServices& services, const QString& present, QWidget* parent);
QString PickFileSource(const QString& present, QWidget* parent);

}  // namespace editors
