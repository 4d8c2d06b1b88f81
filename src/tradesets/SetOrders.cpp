#include "tradesets/SetOrders.h"

#include <QMenu>
#include <QPointer>

#include "controls/skin/Theme.h"
#include "foundation/Dialogs.h"
#include "foundation/Times.h"
#include "trading/OrderTexts.h"

namespace tradesets {

namespace theme = controls::theme;

namespace {
constexpr int WatchTime = 5000;
}

TSetOrders::TSetOrders(TSetAccount& account, const QStringList& titles,
                       std::function<TSetAccount::TRequest()> ask)
    : TSetList(account, titles, std::move(ask)) {
    SetKeyCells({OrderNo});
    List().SetRowColor([](const QStringList& cells) {
        if (cells.value(State) == QStringLiteral("废单")) return theme::Accent;
        return cells.value(State).contains(u'成') ? theme::SideColor(cells.value(BuySell)) : QColor();
    });
    List().setToolTip(QStringLiteral("双击委托可以撤单"));
    SetMenu([this](QMenu& menu, const QStringList& row) {
        menu.addAction(QStringLiteral("撤单"), this, [this, row] { Cancel(row); })
            ->setEnabled(!row.isEmpty());
    });
    connect(&List(), &QTreeView::activated, this, [this] { Cancel(List().SelectedRow()); });
    connect(&account, &TSetAccount::OrderPlaced, this, &TSetOrders::AddPlaced);
    connect(&watch_, &QTimer::timeout, this, [this] {
        if (isVisible() && std::ranges::any_of(rows_, Waits)) Refresh();
    });
    watch_.start(WatchTime);
}

bool TSetOrders::Take(const QString& account, const trading::TTradeAnswer& answer, qint64 askedAt) {
    return askedAt >= changedAt_ && TSetList::Take(account, answer, askedAt);
}

void TSetOrders::AddPlaced(const trading::TPlacedOrder& order) {
    changedAt_ = trading::TCounterHub::Now();
    const auto isListed = [&](const QStringList& cells) { return cells[OrderNo] == order.OrderNo; };
    if (!order.OrderNo.isEmpty() && std::ranges::any_of(rows_, isListed)) return;
    rows_.insert(rows_.begin(),
                 QStringList{QStringLiteral("已报"), order.OrderNo, order.Code,
                             trading::BuySellText(order.BuySell), trading::OpenCloseText(order.OpenClose),
                             order.Price, QString::number(order.Quantity), QStringLiteral("0")} +
                     account_.Set().NewOrderCells(foundation::FromSec1900(foundation::BeijingNow())));
    ShowRows();
}

bool TSetOrders::Waits(const QStringList& cells) {
    return cells[State].contains(QStringLiteral("已报")) || cells[State].contains(QStringLiteral("部成"));
}

bool TSetOrders::CanCancel(const QString& orderNo) const {
    const auto row =
        std::ranges::find_if(rows_, [&](const QStringList& cells) { return cells[OrderNo] == orderNo; });
    const bool waits = row != rows_.end() && Waits(*row);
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
    const QString name =
        QStringLiteral("委托号%1 %2 %3%4 价格%5 数量%6")
            .arg(orderNo, cells[Code], cells[BuySell], cells[OpenClose], cells[Price], cells[Quantity]);
    const QPointer<TSetOrders> page(this);
    if (!foundation::GetDialogs().AskYesNo(QStringLiteral("你确认要撤消该委托吗？\r\n\r\n") + name,
                                           QStringLiteral("提示"), QStringLiteral("确定"),
                                           QStringLiteral("取消")) ||
        !page || !CanCancel(orderNo))  // it may have been dealt meanwhile
        return;
    cancelling_ += orderNo;
    account_.Act(
        QStringLiteral("撤单请求（%1）").arg(name),
        [orderNo](const trading::TSetSession& session) { return session.CancelEntrust(orderNo); },
        [page, orderNo](const TSetAccount::TResult& result) {
            if (page) page->cancelling_ -= orderNo;
            if (page && result.Answer.Ok) page->SetCancelled(orderNo);
            foundation::GetDialogs().ShowMessage(result.Text);
        });
}

void TSetOrders::SetCancelled(const QString& orderNo) {
    changedAt_ = trading::TCounterHub::Now();
    for (QStringList& cells : rows_) {
        if (cells[OrderNo] != orderNo) continue;
        if (cells[State].contains(QStringLiteral("已报"))) cells[State] = QStringLiteral("已撤");
        if (cells[State].contains(QStringLiteral("部成"))) cells[State] = QStringLiteral("部撤");
    }
    ShowRows();
}

}  // namespace tradesets
