#pragma once

#include <QStringList>

#include <functional>
#include <utility>
#include <vector>

#include "platform/Background.h"
#include "trading/Common.h"

namespace tradedesk {

using TMaximumKinds = std::vector<std::pair<trading::EBuySell, trading::EOpenClose>>;

/// Asks in the background how much the account could order of each kind at that price. An answer without a
/// number is empty, and so are those behind one that never came.
platform::TBackgroundTask AskMaxima(QObject* receiver, const trading::TCommon& account, const QString& code,
                                    const QString& price, const TMaximumKinds& kinds,
                                    std::function<void(const QStringList&)> done);

}  // namespace tradedesk
