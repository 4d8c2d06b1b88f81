#pragma once

#include <QString>

namespace pages {

/// A text of the trade-statistics pages (User\PricesStatsConst.xml): "TPricesStatsTag", ... The file is read
/// at the first use and gets the texts that it lacks.
QString PricesStatsText(const QString& name);

}  // namespace pages
