#pragma once

#include <QStringList>

#include <functional>
#include <optional>
#include <vector>

#include "trading/OrderIdentity.h"
#include "trading/OrderTexts.h"

/// What the questions about orders look at again when they are answered, see foundation::AskAbout.
namespace tradedesk {

class ITradeDesk;
class TListPage;

/// For a question about orders that go out from these accounts of the counters, at once or later. The answer
/// says what has changed since this call: the day, so that the user has read old prices, or a login that was
/// lost; empty when nothing has. `getAtOnce`: whether what is armed would order at once, as a sentence, which
/// counts when it was empty before.
std::function<QString()> FollowOrder(ITradeDesk& desk, QStringList accounts,
                                     const std::function<QString()>& getAtOnce = {});

/// An order as its list has it now.
struct TListedOrder {
    trading::TOrderIdentity Identity;
    trading::TOrderWords Words;
    bool CanCancel = false;     // by its state
    bool IsCancelling = false;  // the server hasn't answered yet
};

/// Asks the user whether the order that he has chosen shall be cancelled, or tells him why it can't be.
/// `list` gives the orders of the page, as often as it is called. The answer is the order as it is listed
/// when he has said yes.
std::optional<TListedOrder> AskToCancel(const trading::TOrderIdentity& chosen,
                                        const std::function<std::vector<TListedOrder>()>& list,
                                        TListPage& page);

}  // namespace tradedesk
