#include "tradedesk/OrderQuestions.h"

#include <algorithm>

#include "foundation/Dialogs.h"
#include "tradedesk/ListPage.h"

namespace tradedesk {

namespace {

/// Milliseconds that the user needs to notice a message while he fills in an order.
constexpr qint64 ReactionTime = 1000;
const QString NotSentText = QStringLiteral("没有提交，请重新操作。\r\n\r\n");

/// Whether a listed order is the chosen one. One without a time was just placed, so it is a newer order than
/// a chosen one that has a time.
bool IsChosen(const TListedOrder& order, const trading::TOrderIdentity& chosen) {
    return trading::IsSameOrder(order.Identity, chosen) &&
           (order.Identity.Time.isValid() || !chosen.Time.isValid());
}

/// The chosen order, or else the order of the account that has its number now.
std::optional<TListedOrder> Find(const std::vector<TListedOrder>& orders,
                                 const trading::TOrderIdentity& chosen) {
    std::optional<TListedOrder> found;
    for (const TListedOrder& order : orders) {
        if (IsChosen(order, chosen)) return order;
        if (order.Identity.OrderNo == chosen.OrderNo && order.Identity.Account == chosen.Account)
            found = order;
    }
    return found;
}

}  // namespace

std::function<QString()> MakeOrderCheck(ITradeDesk& desk, QStringList accounts,
                                        const std::function<QString()>& getAtOnce) {
    const auto isLost = [&desk](const QString& name) {
        const std::vector<trading::TTradeAccount>& all = desk.GetSession().Accounts();
        const auto account = std::ranges::find(all, name, &trading::TTradeAccount::Name);
        return account != all.end() && account->IsLost;
    };
    accounts.removeIf(isLost);  // the counter refuses their orders anyway
    const bool mayWait = getAtOnce && getAtOnce().isEmpty();
    return [=, getNewDay = foundation::MakeDayCheck()] {
        const auto lost = std::ranges::find_if(accounts, isLost);
        const QString newDay = getNewDay();
        const QString change = !newDay.isEmpty() ? newDay
                               : lost != accounts.end() ? QStringLiteral("帐户%1的登录已经失效。").arg(*lost)
                               : mayWait                ? getAtOnce()
                                                        : QString();
        return change.isEmpty() ? change : NotSentText + change;
    };
}

std::function<QString()> MakeClosingCheck(ITradeDesk& desk, const trading::TPlacedOrder& order) {
    return [&hub = desk.GetSession().Hub(), order, getChange = MakeOrderCheck(desk, {order.Account}),
            since = trading::TCounterHub::Now() - ReactionTime] {
        const QString change = getChange();
        return change.isEmpty() && hub.IsClosedAutomatically(order, since)
                   ? NotSentText + QStringLiteral("自动交易刚才也在给这个持仓平仓，请先核对持仓。")
                   : change;
    };
}

std::optional<TListedOrder> AskToCancel(const trading::TOrderIdentity& chosen,
                                        const std::function<std::vector<TListedOrder>()>& list,
                                        TListPage& page) {
    std::optional<TListedOrder> order;
    const auto getRefusal = [&, askedAt = trading::TCounterHub::Now()] {
        order = Find(list(), chosen);
        if (const QString stale = page.GetStaleText(chosen.Account); !stale.isEmpty()) return stale;
        if (!order) return QStringLiteral("没有撤单：该委托已经不在列表里");
        if (!chosen.Time.isValid() && trading::TCounterHub::Now() > askedAt + trading::OrderNumberLifetime)
            return QStringLiteral("没有撤单：这个问题已经过时，请重新操作");
        if (!IsChosen(*order, chosen))
            return QStringLiteral("没有撤单：这个委托号现在是另一笔委托\r\n\r\n%1 %2")
                .arg(trading::OrderName(order->Words), order->Identity.Time.toString());
        if (order->IsCancelling) return QStringLiteral("正在撤单，请等待柜台答复");
        return order->CanCancel && !chosen.OrderNo.isEmpty() ? QString() : QStringLiteral("该委托不能撤消");
    };
    if (const QString refusal = getRefusal(); !refusal.isEmpty()) {
        foundation::GetDialogs().ShowMessage(refusal);
        return std::nullopt;
    }
    const QString question = trading::CancelQuestion(chosen.Account, order->Words);
    if (!foundation::AskAndRecheck(question, getRefusal, foundation::EAnswers::OkCancel, &page))
        return std::nullopt;
    return order;
}

}  // namespace tradedesk
