#include "tradewin/CounterPages.h"

#include <QBoxLayout>
#include <QComboBox>
#include <QDateEdit>
#include <QHeaderView>
#include <QMenu>
#include <QPushButton>
#include <QSpinBox>

#include "controls/grid/ReportList.h"
#include "controls/skin/Theme.h"
#include "foundation/Dialogs.h"
#include "tradedesk/FieldBar.h"
#include "tradedesk/SendOrder.h"
#include "tradedesk/SideColors.h"
#include "trading/OrderTexts.h"

namespace tradewin {

using controls::TReportList;
using controls::TReportRow;
using trading::ECounterType;
using trading::TOrderList;

namespace {

constexpr int HoldCode = 2, HoldSide = 3, HoldAmount = 4;  // cells of a position as the counter sends them
constexpr int AskAgainWait = 1000;

QColor SideColor(const QString& side) {
    return side.contains(u'买') ? tradedesk::SideColors::Buy : tradedesk::SideColors::Sell;
}

QColor OrderColor(const TOrderList::TRow& row) {
    const QString state = row.Cell(TOrderList::State);
    if (state == QStringLiteral("废单")) return controls::theme::Accent;
    return state.contains(u'成') ? SideColor(row.Cell(TOrderList::BuySell)) : QColor();
}

/// The place of 买入 or 卖出 in a deal's cells differs from counter to counter.
int DealSideCell(ECounterType type) {
    constexpr int places[] = {2, 4, 3};
    return places[int(type)];
}

}  // namespace

TCounterPages::TCounterPages(tradedesk::ITradeDesk& desk, QWidget* parent) : QTabWidget(parent), desk_(desk) {
    setDocumentMode(true);
    setTabPosition(South);
    lvUTEntrust = AddList(QStringLiteral("委托查询"));
    lvUTAccept = AddList(QStringLiteral("成交查询"));
    lvUTHold = AddList(QStringLiteral("持仓查询"));
    addTab(MakeHistoryPage(), QStringLiteral("历史成交"));
    lvUTFund = AddList(QStringLiteral("资金查询"));
    lvUTHold->setToolTip(QStringLiteral("双击持仓可以平仓"));

    connect(this, &QTabWidget::currentChanged, this, &TCounterPages::Refresh);
    connect(lvUTEntrust, &QTreeView::activated, this, &TCounterPages::CancelEntrust);
    connect(lvUTHold, &QTreeView::activated, this, &TCounterPages::PickPosition);
    askAgain_.setSingleShot(true);
    askAgain_.setInterval(AskAgainWait);
    connect(&askAgain_, &QTimer::timeout, this,
            [this] { desk_.GetSession().Hub().CallBetweenRequests([this] { RefreshEntrusts(); }); });
}

TReportList* TCounterPages::AddList(const QString& title) {
    auto* list = new TReportList;
    list->setContextMenuPolicy(Qt::CustomContextMenu);
    connect(list, &QWidget::customContextMenuRequested, this,
            [this, list](const QPoint& position) { ShowMenu(*list, position); });
    addTab(list, title);
    return list;
}

QWidget* TCounterPages::MakeHistoryPage() {
    cbbCode = new QComboBox;
    cbbCode->addItem(QStringLiteral("全部"));
    cbbCode->setMinimumContentsLength(10);
    const QDate today = QDate::currentDate();
    dtpHisAccBe = tradedesk::MakeDateEdit(today.addDays(-10));
    dtpHisAccEnd = tradedesk::MakeDateEdit(today);
    edtSearchNum = new QSpinBox;
    edtSearchNum->setRange(1, 100000);
    edtSearchNum->setValue(100);
    btnQueryHisAccept = new QPushButton(QStringLiteral("查 询"));
    connect(btnQueryHisAccept, &QPushButton::clicked, this, &TCounterPages::QueryHistoryDeals);
    connect(&desk_.GetSession(), &trading::TTradeSession::AccountAdded, this, &TCounterPages::FillCodes);

    QHBoxLayout* const bar = tradedesk::MakeFieldBar({{QStringLiteral("合约："), cbbCode},
                                           {QStringLiteral("开始："), dtpHisAccBe},
                                           {QStringLiteral("结束："), dtpHisAccEnd},
                                           {QStringLiteral("数量："), edtSearchNum}},
                                          {btnQueryHisAccept});
    auto* page = new QWidget;
    auto* column = new QVBoxLayout(page);
    column->setContentsMargins(0, 0, 0, 0);
    column->setSpacing(0);
    column->addLayout(bar);
    lvUTHisAccept = new TReportList;
    column->addWidget(lvUTHisAccept, 1);
    return page;
}

void TCounterPages::FillCodes() {
    if (cbbCode->count() <= 1) cbbCode->addItems(desk_.GetSession().TradeCodes());
}

void TCounterPages::Refresh() {
    if (desk_.GetSession().Accounts().empty()) return;
    const ECounterType type = desk_.GetSession().Type();
    if (currentWidget() == lvUTEntrust) RefreshEntrusts();
    if (currentWidget() == lvUTAccept)
        FillList(
            *lvUTAccept, [](trading::TCommon& account) { return account.QueryTodayDeals(); },
            DealSideCell(type));
    if (currentWidget() == lvUTHold)
        FillList(
            *lvUTHold, [](trading::TCommon& account) { return account.QueryHoldings(); }, HoldSide);
    if (currentWidget() == lvUTFund)
        FillList(
            *lvUTFund, [](trading::TCommon& account) { return account.QueryFunds(); }, -1);
}

void TCounterPages::RefreshEntrusts() {
    askAgain_.stop();
    orders_.Clear();
    for (const trading::TTradeAccount& account : desk_.GetSession().Accounts()) {
        const qint64 askedAt = trading::TCounterHub::Now();
        const trading::TTradeAnswer answer = account.Common->QueryEntrusts();
        if (!answer.Ok) {
            desk_.ShowFailure(account.Name + u'-' + answer.Text);
            continue;
        }
        const trading::TAnswerTable table = trading::ParseAnswerTable(answer.Text);
        if (!lvUTEntrust->HasTitles()) lvUTEntrust->SetTitles(table.Titles);
        orders_.Append(account.Common->GetType(), table, askedAt, trading::TCounterHub::Now());
    }
    ShowOrders();
}

void TCounterPages::ShowOrders() {
    if (!lvUTEntrust->HasTitles()) lvUTEntrust->SetTitles(trading::DefaultOrderTitles());
    std::vector<TReportRow> rows;
    for (const TOrderList::TRow& row : orders_.Rows())
        rows.push_back({row.Cells, OrderColor(row)});
    lvUTEntrust->SetRows(std::move(rows), {TOrderList::OrderNo, TOrderList::Account});
}

void TCounterPages::FillList(TReportList& list, const TQuery& query, int sideCell) {
    std::vector<TReportRow> rows;
    for (const trading::TTradeAccount& account : desk_.GetSession().Accounts()) {
        const trading::TTradeAnswer answer = query(*account.Common);
        if (!answer.Ok) {
            desk_.ShowFailure(account.Name + u'-' + answer.Text);
            continue;
        }
        const trading::TAnswerTable table = trading::ParseAnswerTable(answer.Text);
        if (!list.HasTitles() && !table.Titles.isEmpty())
            list.SetTitles(QStringList(QStringLiteral("帐户")) + table.Titles);
        if (answer.Text.contains(QStringLiteral("没有成交"))) continue;
        for (const QStringList& cells : table.Rows)
            rows.push_back({QStringList(account.Name) + cells,
                            sideCell < 0 ? QColor() : SideColor(cells.value(sideCell))});
    }
    list.SetRows(std::move(rows), {0, 1 + HoldCode, 1 + HoldSide});
}

void TCounterPages::QueryHistoryDeals() {
    const QString code = cbbCode->currentIndex() > 0 ? cbbCode->currentText() : QString();
    const int begin = tradedesk::DateNumber(dtpHisAccBe->date()), end = tradedesk::DateNumber(dtpHisAccEnd->date());
    btnQueryHisAccept->setEnabled(false);
    FillList(
        *lvUTHisAccept,
        [&](trading::TCommon& account) {
            return account.QueryHistoryDeals(begin, end, edtSearchNum->value(), code);
        },
        desk_.GetSession().Type() == ECounterType::One ? 2 : 4);
    btnQueryHisAccept->setEnabled(true);
}

void TCounterPages::AddPlacedOrder(const trading::TPlacedOrder& order) {
    orders_.AddPlaced(desk_.GetSession().Type(), order, QTime::currentTime());
    ShowOrders();
}

void TCounterPages::ApplyReport(const trading::TCounterEvent& event) {
    bool changed = false;
    for (const trading::TOrderReport& report :
         trading::ParseOrderReports(desk_.GetSession().Type(), event.ResultStr)) {
        const TOrderList::EReport result = orders_.ApplyReport(report, event.ArrivedAt);
        changed |= result == TOrderList::EReport::Changed;
        if (result == TOrderList::EReport::Unsure) askAgain_.start();
    }
    if (changed) ShowOrders();
}

void TCounterPages::ShowMenu(TReportList& list, const QPoint& position) {
    QMenu menu;
    if (&list == lvUTEntrust)
        menu.addAction(QStringLiteral("撤单"), this, &TCounterPages::CancelEntrust)
            ->setEnabled(list.GetSelected() >= 0);
    menu.addAction(QStringLiteral("刷新"), this, &TCounterPages::Refresh);
    menu.exec(list.viewport()->mapToGlobal(position));
}

void TCounterPages::CancelEntrust() {
    foundation::IDialogs& dialogs = foundation::GetDialogs();
    const int selected = lvUTEntrust->GetSelected();
    if (selected < 0) return;
    // The list may change while the question is open; the order in question doesn't.
    const TOrderList::TRow asked = orders_.Rows()[selected];
    if (!dialogs.AskYesNo(QStringLiteral("你确认要撤消该委托吗？"), QStringLiteral("提示"),
                          QStringLiteral("确定"), QStringLiteral("取消")))
        return;
    const QString orderNo = asked.Cell(TOrderList::OrderNo), name = asked.Cell(TOrderList::Account);
    const auto now = std::ranges::find_if(orders_.Rows(), [&](const TOrderList::TRow& row) {
        return row.Cell(TOrderList::OrderNo) == orderNo && row.Cell(TOrderList::Account) == name;
    });
    if (orderNo.isEmpty() || now == orders_.Rows().end() || !TOrderList::CanCancel(*now))
        return dialogs.ShowMessage(QStringLiteral("该委托不能撤消"));
    const int account = trading::FindAccount(desk_.GetSession().AccountNames(), name);
    if (account < 0)
        return dialogs.ShowMessage(account == -2
                                       ? QStringLiteral("有几个已登录的帐户都符合“%1”，没有撤单。").arg(name)
                                       : QStringLiteral("帐户“%1”没有登录，没有撤单。").arg(name));

    const trading::TTradeAnswer answer = desk_.GetSession().Accounts()[account].Common->CancelOrder(
        QStringLiteral("A"), QString::number(trading::ParseBuySell(asked.Cell(TOrderList::BuySell))),
        QString::number(trading::ParseOpenClose(asked.Cell(TOrderList::OpenClose))), orderNo);
    if (answer.Text.contains(QStringLiteral("成功"))) {
        orders_.SetCancelled(orderNo, name);
        ShowOrders();
    }
    const QString result = tradedesk::GetResultText(answer, QStringLiteral("撤单请求"));
    desk_.AddLog(QStringLiteral("%1-撤单 %2: %3").arg(name, orderNo, result));
    dialogs.ShowMessage(result);
}

void TCounterPages::PickPosition() {
    const int selected = lvUTHold->GetSelected();
    if (selected < 0) return;
    const QStringList& cells = lvUTHold->Rows()[selected].Cells;
    const auto account = desk_.GetSession().AccountNames().indexOf(cells.value(0));
    if (account >= 0)
        Q_EMIT CloseWanted(int(account), cells.value(1 + HoldCode),
                           trading::ParseBuySell(cells.value(1 + HoldSide)), cells.value(1 + HoldAmount));
}

}  // namespace tradewin
