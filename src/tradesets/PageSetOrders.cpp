#include "tradesets/PageSetOrders.h"

#include <QMenu>
#include <QPointer>

#include <array>

#include "foundation/Times.h"
#include "tradedesk/OrderQuestions.h"
#include "tradedesk/OrderRows.h"
#include "tradedesk/SendOrder.h"

namespace tradesets {

namespace {
/// While no order is working, only each sixth timeout loads the list. The server may still have new orders,
/// from its own stop orders or from the user elsewhere.
constexpr int QuietTimes = 6;

int LotsIn(const QStringList& cells, int place) {
    return trading::ReadLots(cells[place]).value_or(0);
}
}  // namespace

TPageSetOrders::TPageSetOrders(TPageSetAccount& account, const QStringList& titles,
                               std::function<TPageSetAccount::TRequest()> ask)
    : TPageSetList(account, titles, std::move(ask)) {
    SetKeyCells({OrderNo});
    List().SetRowColor([](const QStringList& cells) {
        return tradedesk::OrderColor(cells.value(State), cells.value(BuySell));
    });
    List().setToolTip(QStringLiteral("双击委托可以撤单"));
    SetMenu([this](QMenu& menu, const QStringList& row) {
        const auto order = row.isEmpty() ? trading::TOrderIdentity() : GetIdentity(row);
        menu.addAction(QStringLiteral("撤单"), this, [this, order] { Cancel(order); })
            ->setEnabled(!row.isEmpty());
    });
    using controls::TReportList;
    for (const auto signal : {&TReportList::RowDoubleClicked, &TReportList::DeletePressed})
        connect(&List(), signal, this, [this] {
            if (const QStringList row = List().SelectedRow(); !row.isEmpty()) Cancel(GetIdentity(row));
        });
    connect(&account, &TPageSetAccount::NextSent, this, &TPageSetOrders::ShowRows);
    connect(&account, &TPageSetAccount::OrderPlaced, this, &TPageSetOrders::AddPlaced);
    // Orders of an earlier run may still be working. So the list is also loaded while it is hidden, as it
    // makes the other lists follow their deals.
    isFollowed_ = true;
    connect(&account, &TPageSetAccount::StateChanged, this, [this] {
        if (account_.IsLoggedIn() && !isVisible()) Refresh();
    });
    // An order without an answer may be working, too.
    connect(&account, &TPageSetAccount::Acted, this, &TPageSetOrders::RefreshSoon);
}

void TPageSetOrders::AskNowAndThen() {
    const bool isQuiet =
        std::ranges::all_of(rows_, [this](const QStringList& cells) { return HasEnded(cells); });
    quietTimes_ = isQuiet ? quietTimes_ + 1 : 0;
    if (quietTimes_ % QuietTimes == 0) Refresh();
}

bool TPageSetOrders::HasEnded(const QStringList& cells) const {
    const int cancelled = account_.Set().CancelledCell;
    return trading::HasEnded(trading::ReadOrderState(cells[State]), LotsIn(cells, Quantity),
                             LotsIn(cells, Dealt), cancelled < 0 ? 0 : LotsIn(cells, cancelled));
}

bool TPageSetOrders::IsSameOrder(const QStringList& a, const QStringList& b) {
    return std::ranges::all_of(std::array{OrderNo, Code, BuySell, OpenClose, Quantity},
                               [&](ECell cell) { return a[cell] == b[cell]; });
}

bool TPageSetOrders::Take(const QString& account, const trading::TTradeAnswer& answer, qint64 askedAt) {
    const std::vector<QStringList> before = rows_;
    TPageSetList::Take(account, answer, askedAt);
    // The list may not know yet what was done here since then.
    for (auto change = changed_.begin(); change != changed_.end();)
        change = change.value() <= askedAt ? changed_.erase(change) : std::next(change);
    for (const QStringList& cells : before) {
        if (!changed_.contains(cells[OrderNo])) continue;
        const auto row =
            std::ranges::find(rows_, cells[OrderNo], [](const auto& row) { return row[OrderNo]; });
        if (row == rows_.end())
            rows_.insert(rows_.begin(), cells);
        else if (!IsSameOrder(*row, cells))
            *row = cells;
        else if (HasEnded(cells))
            MarkCancelled(*row);
    }
    unlisted_.removeIf([this](const QString& orderNo) { return !changed_.contains(orderNo); });
    if (rows_ != before) Q_EMIT account_.Acted();
    return changed_.isEmpty();
}

void TPageSetOrders::Hide(const QSet<trading::EOrderState>& states) {
    hiddenStates_ = states;
    ShowRows();
}

void TPageSetOrders::ShowRows() {
    std::vector<QStringList> shown = rows_;
    const auto hidden = std::erase_if(shown, [this](const QStringList& cells) {
        return hiddenStates_.contains(trading::ReadOrderState(cells[State])) && HasEnded(cells);
    });
    for (QStringList& cells : shown) {
        cells[Price] = tradedesk::OrderPriceText(account_.Desk(), cells[Code], cells[Price]);
        if (account_.IsHeldBack(cancelling_.value(cells[OrderNo])))
            cells[State] += QStringLiteral("（撤单还没有发出）");
    }
    ShowCells(shown);
    Q_EMIT HiddenChanged(int(hidden));
}

void TPageSetOrders::AddPlaced(const trading::TPlacedOrder& order) {
    changed_[order.OrderNo] = trading::TCounterHub::Now();
    // An earlier day's order may have had the same number. The next list follows in a moment.
    if (!order.OrderNo.isEmpty())
        std::erase_if(rows_, [&](const QStringList& cells) { return cells[OrderNo] == order.OrderNo; });
    unlisted_ += order.OrderNo;
    rows_.insert(rows_.begin(),
                 QStringList{QStringLiteral("已报"), order.OrderNo, order.Code,
                             trading::BuySellText(order.BuySell), trading::OpenCloseText(order.OpenClose),
                             order.Price, QString::number(order.Quantity), QStringLiteral("0")} +
                     account_.Set().NewOrderCells(foundation::BeijingTime()));
    ShowRows();
    PointTo(rows_.front());
}

trading::TOrderIdentity TPageSetOrders::GetIdentity(const QStringList& cells) const {
    // Until the server lists the order, the time in its row is from this computer's clock.
    const QTime time = unlisted_.contains(cells[OrderNo])
                           ? QTime()
                           : trading::ParseOrderTime(cells.value(account_.Set().TimeCell));
    return {cells[OrderNo],
            account_.Session().GetUser(),
            cells[Code],
            trading::ParseBuySell(cells[BuySell]),
            trading::ParseOpenClose(cells[OpenClose]),
            LotsIn(cells, Quantity),
            time};
}

void TPageSetOrders::Cancel(const trading::TOrderIdentity& chosen) {
    const auto list = [this] {
        std::vector<tradedesk::TListedOrder> orders;
        for (const QStringList& cells : rows_)
            orders.push_back({GetIdentity(cells),
                              {cells[OrderNo], cells[Code], cells[BuySell], cells[OpenClose], cells[Price],
                               cells[Quantity]},
                              trading::CanBeCancelled(trading::ReadOrderState(cells[State])),
                              cancelling_.contains(cells[OrderNo])});
        return orders;
    };
    const auto order = tradedesk::AskToCancel(chosen, list, *this);
    if (!order) return;
    const QString orderNo = chosen.OrderNo;
    cancelling_[orderNo] =
        account_.CancelOrder(orderNo, QStringLiteral("撤单请求（%1）").arg(trading::OrderName(order->Words)),
                             [page = QPointer(this), orderNo](const TPageSetAccount::TResult& result) {
                                 if (page) page->cancelling_.remove(orderNo);
                                 if (page && result.Answer.Ok) page->SetCancelled(orderNo);
                                 tradedesk::TellResult(result.Answer.Ok, result.Message);
                             });
    ShowRows();
}

void TPageSetOrders::MarkCancelled(QStringList& cells) const {
    const trading::EOrderState state = trading::ReadOrderState(cells[State]);
    if (state == trading::EOrderState::Reported) cells[State] = QStringLiteral("已撤");
    if (state == trading::EOrderState::PartDealt) cells[State] = QStringLiteral("部撤");
    if (const int cancelled = account_.Set().CancelledCell; cancelled >= 0)
        cells[cancelled] = QString::number(LotsIn(cells, Quantity) - LotsIn(cells, Dealt));
}

void TPageSetOrders::SetCancelled(const QString& orderNo) {
    changed_[orderNo] = trading::TCounterHub::Now();
    for (QStringList& cells : rows_)
        if (cells[OrderNo] == orderNo) MarkCancelled(cells);
    ShowRows();
}

}  // namespace tradesets
