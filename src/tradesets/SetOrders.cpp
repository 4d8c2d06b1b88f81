#include "tradesets/SetOrders.h"

#include <QMenu>
#include <QPointer>

#include "foundation/Dialogs.h"
#include "foundation/Times.h"
#include "tradedesk/OrderRows.h"

namespace tradesets {

namespace {
constexpr int WatchTime = 5000;
/// The server has orders that nobody placed here: of its stop orders, and of the user elsewhere.
constexpr int QuietTimes = 6;
}  // namespace

TSetOrders::TSetOrders(TSetAccount& account, const QStringList& titles,
                       std::function<TSetAccount::TRequest()> ask)
    : TSetList(account, titles, std::move(ask)) {
    SetKeyCells({OrderNo});
    List().SetRowColor([](const QStringList& cells) {
        return tradedesk::OrderColor(cells.value(State), cells.value(BuySell));
    });
    List().setToolTip(QStringLiteral("双击委托可以撤单"));
    SetMenu([this](QMenu& menu, const QStringList& row) {
        menu.addAction(QStringLiteral("撤单"), this, [this, row] { Cancel(row); })
            ->setEnabled(!row.isEmpty());
    });
    connect(&List(), &QTreeView::activated, this, [this] { Cancel(List().SelectedRow()); });
    connect(&account, &TSetAccount::OrderPlaced, this, &TSetOrders::AddPlaced);
    // Orders of an earlier run may live: the other lists need to hear of their deals.
    connect(&account, &TSetAccount::StateChanged, this, [this] {
        if (account_.IsLoggedIn() && !isVisible()) Refresh();
    });
    // Also an order without an answer may live.
    connect(&account, &TSetAccount::Acted, this, &TSetOrders::RefreshSoon);
    connect(&watch_, &QTimer::timeout, this, [this] {
        const bool isQuiet =
            std::ranges::all_of(rows_, [this](const QStringList& cells) { return HasEnded(cells); });
        quietTimes_ = isQuiet ? quietTimes_ + 1 : 0;
        if (quietTimes_ % QuietTimes == 0) Refresh();
    });
    watch_.start(WatchTime);
}

bool TSetOrders::HasEnded(const QStringList& cells) const {
    const int cancelled = account_.Set().CancelledCell;
    return trading::HasEnded(trading::ReadOrderState(cells[State]), cells[Quantity].toLongLong(),
                             cells[Dealt].toLongLong(), cancelled < 0 ? 0 : cells[cancelled].toLongLong());
}

bool TSetOrders::Take(const QString& account, const trading::TTradeAnswer& answer, qint64 askedAt) {
    if (askedAt < changedAt_) return false;
    const std::vector<QStringList> before = rows_;
    TSetList::Take(account, answer, askedAt);
    if (rows_ != before) Q_EMIT account_.Acted();
    return true;
}

void TSetOrders::Hide(const QSet<trading::EOrderState>& states) {
    hiddenStates_ = states;
    ShowRows();
}

void TSetOrders::ShowRows() {
    std::vector<QStringList> shown = rows_;
    const auto hidden = std::erase_if(shown, [this](const QStringList& cells) {
        return hiddenStates_.contains(trading::ReadOrderState(cells[State])) && HasEnded(cells);
    });
    for (QStringList& cells : shown)
        cells[Price] = tradedesk::OrderPriceText(account_.Desk(), cells[Code], cells[Price]);
    ShowCells(shown);
    Q_EMIT HiddenChanged(int(hidden));
}

void TSetOrders::AddPlaced(const trading::TPlacedOrder& order) {
    changedAt_ = trading::TCounterHub::Now();
    // An earlier day's order may have had the number. The next list follows in a moment.
    if (!order.OrderNo.isEmpty())
        std::erase_if(rows_, [&](const QStringList& cells) { return cells[OrderNo] == order.OrderNo; });
    rows_.insert(rows_.begin(),
                 QStringList{QStringLiteral("已报"), order.OrderNo, order.Code,
                             trading::BuySellText(order.BuySell), trading::OpenCloseText(order.OpenClose),
                             order.Price, QString::number(order.Quantity), QStringLiteral("0")} +
                     account_.Set().NewOrderCells(foundation::FromSec1900(foundation::BeijingNow())));
    ShowRows();
    PointTo(OrderNo, order.OrderNo);
}

bool TSetOrders::CanCancel(const QString& orderNo) const {
    const auto row =
        std::ranges::find_if(rows_, [&](const QStringList& cells) { return cells[OrderNo] == orderNo; });
    const bool waits = row != rows_.end() && trading::CanBeCancelled(trading::ReadOrderState((*row)[State]));
    if (cancelling_.contains(orderNo))
        foundation::GetDialogs().ShowMessage(QStringLiteral("正在撤单，请等待柜台答复"));
    else if (!waits || orderNo.isEmpty())
        foundation::GetDialogs().ShowMessage(QStringLiteral("该委托不能撤消"));
    else
        return true;
    return false;
}

void TSetOrders::Cancel(const QStringList& cells) {
    const QString orderNo = cells.value(OrderNo);
    if (cells.isEmpty() || !CanCancel(orderNo)) return;
    const trading::TOrderWords order{cells[OrderNo],   cells[Code],  cells[BuySell],
                                     cells[OpenClose], cells[Price], cells[Quantity]};
    const QPointer<TSetOrders> page(this);
    if (!foundation::GetDialogs().AskYesNo(trading::CancelQuestion(account_.Session().GetUser(), order),
                                           QStringLiteral("提示"), QStringLiteral("确定"),
                                           QStringLiteral("取消")) ||
        !page || !CanCancel(orderNo))  // it may have been dealt meanwhile
        return;
    cancelling_ += orderNo;
    account_.Act(
        QStringLiteral("撤单请求（%1）").arg(trading::OrderName(order)),
        [orderNo](const trading::TSetSession& session) { return session.CancelEntrust(orderNo); },
        [page, orderNo](const TSetAccount::TResult& result) {
            if (page) page->cancelling_ -= orderNo;
            if (page && result.Answer.Ok) page->SetCancelled(orderNo);
            foundation::GetDialogs().ShowMessage(result.Message);
        });
}

void TSetOrders::SetCancelled(const QString& orderNo) {
    changedAt_ = trading::TCounterHub::Now();
    for (QStringList& cells : rows_) {
        if (cells[OrderNo] != orderNo) continue;
        const trading::EOrderState state = trading::ReadOrderState(cells[State]);
        if (state == trading::EOrderState::Reported) cells[State] = QStringLiteral("已撤");
        if (state == trading::EOrderState::PartDealt) cells[State] = QStringLiteral("部撤");
        if (const int cancelled = account_.Set().CancelledCell; cancelled >= 0)
            cells[cancelled] = QString::number(cells[Quantity].toLongLong() - cells[Dealt].toLongLong());
    }
    ShowRows();
}

}  // namespace tradesets
