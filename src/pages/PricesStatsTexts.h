#pragma once

#include <QString>

namespace pages {

/// Returns a text for the trade-statistics pages by its name, such as "TPricesStatsTag". The texts are in
/// User\PricesStatsConst.xml, which is read once; missing ones are added to the file.
QString PricesStatsText(const QString& name);

}  // namespace pages
