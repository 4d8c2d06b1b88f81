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
/// Asks a server for the largest quantity that can be ordered. Runs on another thread, so it holds copies.
using TAskMaximum = std::function<trading::TTradeAnswer(trading::EBuySell, trading::EOpenClose)>;

/// The request for the largest quantity of a contract at this price.
TAskMaximum MaximumQuestion(const trading::TCommon& account, const QString& code, const QString& price);

/// Asks in the background for the largest quantity of each kind: a number, or the server's reason for giving
/// none. The first request without an answer is the last one; its text and the following ones are empty.
platform::TBackgroundTask AskMaxima(QObject* receiver, TAskMaximum ask, const TMaximumKinds& kinds,
                                    std::function<void(const QStringList&)> done);

/// A label for an answer of `AskMaxima`, which may be a sentence: it never widens the window.
QLabel* MakeLargestLabel();
/// Shows an answer of `AskMaxima`; a long one is cut off, and whole in the tool tip.
void ShowLargest(QLabel& label, const QString& answer);

}  // namespace tradedesk
