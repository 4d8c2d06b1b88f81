#pragma once

#include <QStringList>

#include <functional>
#include <utility>
#include <vector>

#include "platform/Background.h"
#include "trading/Common.h"

class QLabel;

namespace tradedesk {

using TMaximumKinds = std::vector<std::pair<trading::EBuySell, trading::EOpenClose>>;
/// Asks a server; on another thread, so it holds copies.
using TAskMaximum = std::function<trading::TTradeAnswer(trading::EBuySell, trading::EOpenClose)>;

/// How the account is asked for a contract at that price.
TAskMaximum MaximumQuestion(const trading::TCommon& account, const QString& code, const QString& price);

/// Asks in the background how much could be ordered of each kind: a number, or why the server gives none.
/// Empty where no answer came, and behind that one.
platform::TBackgroundTask AskMaxima(QObject* receiver, TAskMaximum ask, const TMaximumKinds& kinds,
                                    std::function<void(const QStringList&)> done);

/// Shows such an answer, which may be a sentence: it moves nothing beside it.
QLabel* MakeLargestLabel();
/// A long one as far as there is room, and whole as a hint.
void ShowLargest(QLabel& label, const QString& answer);

}  // namespace tradedesk
