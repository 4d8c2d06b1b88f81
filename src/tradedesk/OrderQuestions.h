#pragma once

#include <QStringList>

#include <functional>
#include <optional>
#include <vector>

#include "trading/OrderIdentity.h"
#include "trading/OrderList.h"
#include "trading/OrderTexts.h"

/// Checks whether something has changed while a question about an order was open; see
/// `foundation::AskAndRecheck`.
namespace tradedesk {

class ITradeDesk;
class TListPage;

/// Returns a check for a question about orders from these accounts. It says what has changed since this call:
/// the day, so that the user has read old prices, or a login that was lost; empty if nothing has.
///
/// `getAtOnce` returns a sentence if armed orders would be sent at once, as their condition is met already.
/// That is a change, too, unless it was so before.
std::function<QString()> MakeOrderCheck(ITradeDesk& desk, QStringList accounts,
                                        const std::function<QString()>& getAtOnce = {});
/// The same for an order that leaves after the question. If it closes lots, it is also a change that
/// automatic trading has just closed some of the position, for example as a stop was reached.
std::function<QString()> MakeClosingCheck(ITradeDesk& desk, const trading::TPlacedOrder& order);

/// An order as its list has it now.
struct TListedOrder {
    trading::TOrderIdentity Identity;
    trading::TOrderWords Words;
    bool CanCancel = false;     // by its state
    bool IsCancelling = false;  // the server hasn't answered the cancel yet
};

/// Asks the user whether to cancel the chosen order, or tells him why it can't be cancelled. `list` returns
/// the orders of the page, and is called again after his answer. Returns the order as it is listed then, or
/// nullopt for no.
std::optional<TListedOrder> AskToCancel(const trading::TOrderIdentity& chosen,
                                        const std::function<std::vector<TListedOrder>()>& list,
                                        TListPage& page);

}  // namespace tradedesk
