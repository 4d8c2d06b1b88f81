#pragma once

#include "platform/IniFile.h"

#include <QStringList>

namespace intraday {

/// Which lines and panes the intraday chart offers for a market: User\DailyZBSet.ini, a section for each of
/// them with market numbers as its keys.
class TIndicatorSet {
public:
    /// Reads the file. If it is missing, writes one with the lines and panes of the first markets.
    TIndicatorSet();

    bool HasKey(const QString& section, int market) const;
    /// The indicators that the lower pane may show; empty: all.
    QStringList LowerIndicators() const;

private:
    platform::TIniFile file_;
};

}  // namespace intraday
