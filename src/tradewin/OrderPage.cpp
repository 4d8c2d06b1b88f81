#include "tradewin/OrderPage.h"

#include "controls/skin/Theme.h"
#include "foundation/Dialogs.h"
#include "foundation/Times.h"
#include "tradedesk/OrderRows.h"
#include "tradedesk/SendOrder.h"
#include "trading/OrderTexts.h"

namespace tradewin {

namespace theme = controls::theme;
using trading::TOrderList;

namespace {

constexpr int LayoutWait = 50;

std::vector<tradedesk::TListPage::TQuestion> Questions(trading::TTradeSession& session) {
    std::vector<tradedesk::TListPage::TQuestion> questions;
    for (const trading::TTradeAccount& account : session.Accounts())
        questions.push_back({account.Name, [common = *account.Common] { return common.QueryEntrusts(); }});
    return questions;
}

trading::TOrderWords Words(const TOrderList::TRow& order) {
    return {order.Cell(TOrderList::OrderNo), order.Cell(TOrderList::Code),
            order.Cell(TOrderList::BuySell), order.Cell(TOrderList::OpenClose),
            order.Cell(TOrderList::Price),   order.Cell(TOrderList::Quantity)};
}

}  // namespace

TOrderPage::TOrderPage(tradedesk::ITradeDesk& desk, QWidget* parent)
    : TListPage(
          desk, [&desk] { return Questions(desk.GetSession()); }, parent),
      desk_(desk) {
    SetKeyCells({TOrderList::OrderNo, TOrderList::Account});
    List().SetRowColor([](const QStringList& cells) {
        return tradedesk::OrderColor(cells.value(TOrderList::State), cells.value(TOrderList::BuySell));
    });
    show_.setSingleShot(true);
    connect(&show_, &QTimer::timeout, this, &TOrderPage::ShowRows);
    connect(&List(), &QTreeView::activated, this, [this] { Cancel(List().SelectedRow()); });
}

bool TOrderPage::Take(const QString& account, const trading::TTradeAnswer& answer, qint64 askedAt) {
    const trading::TAnswerTable table = trading::ParseAnswerTable(answer.Text);
    if (!List().HasTitles() && !table.Titles.isEmpty()) List().SetTitles(table.Titles);
    desk_.GetSession().Hub().NameOrders(answer);
    return orders_.Replace(desk_.GetSession().Type(), account, table, askedAt, trading::TCounterHub::Now());
}

void TOrderPage::ShowRows() {
    show_.stop();
    if (!List().HasTitles()) List().SetTitles(trading::DefaultOrderTitles());
    std::vector<controls::TReportRow> rows;
    for (const TOrderList::TRow& row : orders_.Rows()) {
        QStringList cells = row.Cells;
        for (const int place : {TOrderList::Price, TOrderList::DealPrice})
            if (place < cells.size())
                cells[place] = tradedesk::OrderPriceText(desk_, row.Cell(TOrderList::Code), cells[place]);
        rows.push_back({cells, IsOld(row.Owner) ? theme::DimText : QColor()});
    }
    Show(std::move(rows));
}

void TOrderPage::AddPlacedOrder(const trading::TPlacedOrder& order) {
    orders_.AddPlaced(desk_.GetSession().Type(), order,
                      foundation::FromSec1900(foundation::BeijingNow()).time());
    ShowRows();
    PointTo(TOrderList::OrderNo, order.OrderNo);
}

void TOrderPage::ApplyReport(const trading::TCounterEvent& event) {
    const QStringList accounts = desk_.GetSession().AccountNames();
    for (const trading::TOrderReport& report :
         trading::ParseOrderReports(desk_.GetSession().Type(), event.ResultStr)) {
        const TOrderList::EReport result = orders_.ApplyReport(report, event.ArrivedAt);
        // A burst of reports costs one layout.
        if (result == TOrderList::EReport::Changed && !show_.isActive()) show_.start(LayoutWait);
        const bool isOurs = report.Account.isEmpty() || trading::FindAccount(accounts, report.Account) != -1;
        if (result == TOrderList::EReport::Unsure || (result == TOrderList::EReport::NoOrder && isOurs))
            RefreshSoon();
    }
}

const TOrderList::TRow* TOrderPage::Find(const QStringList& cells) const {
    const auto row = std::ranges::find_if(orders_.Rows(), [&](const TOrderList::TRow& candidate) {
        // An order of yesterday may have the same number, at another account.
        return std::ranges::all_of(std::array{TOrderList::OrderNo, TOrderList::Account, TOrderList::Code},
                                   [&](int place) { return candidate.Cell(place) == cells.value(place); });
    });
    return cells.value(TOrderList::OrderNo).isEmpty() || row == orders_.Rows().end() ? nullptr : &*row;
}

void TOrderPage::Cancel(const QStringList& cells) {
    if (cells.isEmpty()) return;
    foundation::IDialogs& dialogs = foundation::GetDialogs();
    const QString orderNo = cells.value(TOrderList::OrderNo);
    const auto canCancel = [&] {
        const TOrderList::TRow* const order = Find(cells);
        const bool can = order && TOrderList::CanCancel(*order);
        if (cancelling_.contains(orderNo))
            dialogs.ShowMessage(QStringLiteral("正在撤单，请等待柜台答复"));
        else if (!can)
            dialogs.ShowMessage(QStringLiteral("该委托不能撤消"));
        return can && !cancelling_.contains(orderNo);
    };
    if (!canCancel()) return;
    const TOrderList::TRow asked = *Find(cells);
    const QString name = trading::OrderName(Words(asked));
    const QPointer<TOrderPage> page(this);
    if (!dialogs.AskYesNo(trading::CancelQuestion(asked.Owner, Words(asked)), QStringLiteral("提示"),
                          QStringLiteral("确定"), QStringLiteral("取消")))
        return;
    if (page && canCancel()) SendCancel(asked, name);  // it may have been dealt meanwhile
}

void TOrderPage::SendCancel(const TOrderList::TRow& order, const QString& name) {
    trading::TTradeSession& session = desk_.GetSession();
    const auto account = std::ranges::find(session.Accounts(), order.Owner, &trading::TTradeAccount::Name);
    if (account == session.Accounts().end()) return;
    const QString orderNo = order.Cell(TOrderList::OrderNo);
    cancelling_ += orderNo;
    session.Hub().Post(
        session.Type(),
        [common = *account->Common, orderNo, side = trading::ParseBuySell(order.Cell(TOrderList::BuySell)),
         kind = trading::ParseOpenClose(order.Cell(TOrderList::OpenClose))] {
            return common.CancelOrder(QStringLiteral("A"), side, kind, orderNo);
        },
        [page = QPointer(this), order, orderNo, name](const trading::TTradeAnswer& answer) {
            if (!page) return;
            page->cancelling_ -= orderNo;
            if (answer.Text.contains(QStringLiteral("成功"))) {
                page->orders_.SetCancelled(orderNo, order.Owner);
                page->ShowRows();
            } else {
                page->Refresh();
            }
            const QString what = QStringLiteral("撤单请求（%1）").arg(name),
                          result = tradedesk::GetResultText(answer, what);
            page->desk_.AddLog(QStringLiteral("%1-撤单 %2: %3").arg(order.Owner, name, result));
            // Later: reports wait for the end of this call.
            QMetaObject::invokeMethod(
                page,
                [message = tradedesk::NamedResult(what, result)] {
                    foundation::GetDialogs().ShowMessage(message);
                },
                Qt::QueuedConnection);
        });
}

}  // namespace tradewin
