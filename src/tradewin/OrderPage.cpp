#include "tradewin/OrderPage.h"

#include "controls/skin/Theme.h"
#include "foundation/Times.h"
#include "tradedesk/OrderQuestions.h"
#include "tradedesk/OrderRows.h"
#include "tradedesk/SendOrder.h"
#include "trading/OrderTexts.h"

namespace tradewin {

namespace theme = controls::theme;
using trading::TOrderList;

namespace {

constexpr int LayoutWait = 50;
constexpr qint64 LongestAnswer = 20000;  // ms; an order was sent at most this long before its answer

std::vector<tradedesk::TListPage::TQuestion> Questions(trading::TTradeSession& session) {
    std::vector<tradedesk::TListPage::TQuestion> questions;
    for (const trading::TTradeAccount& account : session.Accounts())
        questions.push_back({account.Name, [common = *account.Common] { return common.QueryEntrusts(); }});
    return questions;
}

trading::TOrderWords Words(tradedesk::ITradeDesk& desk, const trading::TLedgerOrder& order) {
    const QStringList cells = order.GetCells();
    return {order.OrderNo,
            order.Code,
            trading::BuySellText(order.BuySell),
            trading::OpenCloseText(order.OpenClose),
            tradedesk::OrderPriceText(desk, order.Code, cells.value(TOrderList::Price)),
            cells.value(TOrderList::Quantity)};
}

}  // namespace

TOrderPage::TOrderPage(tradedesk::ITradeDesk& desk, QWidget* parent)
    : TListPage(
          desk, [&desk] { return Questions(desk.GetSession()); }, parent),
      desk_(desk),
      hours_(desk.GetServices().Codes),
      orders_(hours_, [this](trading::TLedgerId, int) {
          if (!show_.isActive()) show_.start(LayoutWait);  // one layout for reports that come together
      }) {
    isFollowed_ = true;
    SetKeyCells({TOrderList::OrderNo, TOrderList::Account});
    List().SetRowColor([](const QStringList& cells) {
        return tradedesk::OrderColor(cells.value(TOrderList::State), cells.value(TOrderList::BuySell));
    });
    show_.setSingleShot(true);
    connect(&show_, &QTimer::timeout, this, &TOrderPage::ShowRows);
    using controls::TReportList;
    for (const auto signal : {&TReportList::RowDoubleClicked, &TReportList::DeletePressed})
        connect(&List(), signal, this, [this] {
            if (const auto order = GetSelected()) Cancel(*order);
        });
}

void TOrderPage::TakeAccounts() {
    orders_.SetAccounts(desk_.GetSession().AccountNames());
}

bool TOrderPage::Take(const QString& account, const trading::TTradeAnswer& answer, qint64 askedAt) {
    trading::TAnswerTable table = trading::ParseAnswerTable(answer.Text);
    if (table.Titles.isEmpty() && table.Rows.empty()) table.Titles = trading::DefaultOrderTitles();  // a text
    // The default titles lack columns that the counter may have.
    const bool isFirst = !List().HasTitles() || List().Titles() == trading::DefaultOrderTitles();
    if (isFirst && !table.Titles.isEmpty() && table.Titles != List().Titles()) List().SetTitles(table.Titles);
    desk_.GetSession().Hub().NoteOrderNumbers(answer);
    TakeAccounts();
    return orders_.TakeList(desk_.GetSession().Type(), account, table, askedAt, trading::TCounterHub::Now(),
                            foundation::BeijingTime());
}

void TOrderPage::ShowRows() {
    show_.stop();
    if (!List().HasTitles()) List().SetTitles(trading::DefaultOrderTitles());
    std::vector<controls::TReportRow> rows;
    for (const trading::TLedgerId id : orders_.GetListed()) {
        const trading::TLedgerOrder& order = orders_.Get(id);
        QStringList cells = order.GetCells();
        for (const int place : {TOrderList::Price, TOrderList::DealPrice})
            if (place < cells.size())
                cells[place] = tradedesk::OrderPriceText(desk_, order.Code, cells[place]);
        rows.push_back({cells, IsOld(order.Account) ? theme::DimText : QColor()});
    }
    Show(std::move(rows));
}

void TOrderPage::AddPlacedOrder(const trading::TPlacedOrder& order) {
    TakeAccounts();
    const qint64 now = trading::TCounterHub::Now();
    if (order.OrderNo.isEmpty()) return ShowRows();
    const trading::TLedgerId id = orders_.Claim(order, now - LongestAnswer, now, foundation::BeijingTime());
    ShowRows();
    PointTo(orders_.Get(id).GetCells());
}

void TOrderPage::ApplyReport(const trading::TCounterEvent& event) {
    TakeAccounts();
    for (const trading::TOrderReport& report :
         trading::ParseOrderReports(desk_.GetSession().Type(), event.ResultStr))
        if (const bool isDeal = report.Dealt > 0;
            !orders_.TakeReport(report, event.ArrivedAt, foundation::BeijingTime()) ||
            (isDeal && List().Titles().size() > TOrderList::DealPrice + 1))
            RefreshSoon();  // only the list has the deal's fee and profit
}

std::optional<trading::TOrderIdentity> TOrderPage::GetSelected() {
    const QStringList cells = List().SelectedRow();
    for (const trading::TLedgerId id : orders_.GetListed()) {
        const trading::TLedgerOrder& order = orders_.Get(id);
        const QStringList own = order.GetCells();
        if (std::ranges::all_of(std::array{TOrderList::OrderNo, TOrderList::Account, TOrderList::Code,
                                           TOrderList::BuySell, TOrderList::Quantity, TOrderList::Time},
                                [&](int place) { return own.value(place) == cells.value(place); }))
            return order;
    }
    return std::nullopt;
}

void TOrderPage::Cancel(const trading::TOrderIdentity& chosen) {
    const auto list = [this] {
        std::vector<tradedesk::TListedOrder> orders;
        for (const trading::TLedgerId id : orders_.GetListed()) {
            const trading::TLedgerOrder& order = orders_.Get(id);
            orders.push_back({order, Words(desk_, order), order.CanCancel(),
                              cancelling_.contains({order.Account, order.OrderNo})});
        }
        return orders;
    };
    if (const auto order = tradedesk::AskToCancel(chosen, list, *this))
        SendCancel(order->Identity, trading::OrderName(order->Words));
}

void TOrderPage::SendCancel(const trading::TOrderIdentity& order, const QString& name) {
    trading::TTradeSession& session = desk_.GetSession();
    const auto account = std::ranges::find(session.Accounts(), order.Account, &trading::TTradeAccount::Name);
    if (account == session.Accounts().end()) return;
    cancelling_ += {order.Account, order.OrderNo};
    session.Hub().Post(
        session.Type(),
        [common = *account->Common, order] {
            return common.CancelOrder(QStringLiteral("A"), order.BuySell, order.OpenClose, order.OrderNo);
        },
        [page = QPointer(this), order, name](const trading::TTradeAnswer& answer) {
            if (!page) return;
            page->cancelling_ -= {order.Account, order.OrderNo};
            const bool isTaken = trading::SaysSuccess(answer.Text);
            if (isTaken) {
                page->orders_.NoteCancel(order, trading::TCounterHub::Now());
                page->ShowRows();
            } else {
                page->Refresh();
            }
            const QString what = QStringLiteral("撤单请求（帐户%1 %2）").arg(order.Account, name),
                          result = tradedesk::GetResultText(answer, what);
            page->desk_.AddLog(QStringLiteral("%1-撤单 %2: %3").arg(order.Account, name, result));
            tradedesk::TellResult(isTaken, tradedesk::NamedResult(what, result));
        });
}

}  // namespace tradewin
