#include "tradewin/CounterPages.h"

#include <QBoxLayout>
#include <QComboBox>
#include <QDateEdit>
#include <QMenu>
#include <QPushButton>

#include "controls/DateEdit.h"
#include "controls/skin/Theme.h"
#include "controls/WholeNumberBox.h"
#include "tradedesk/FieldBar.h"
#include "tradewin/OrderPage.h"
#include "trading/OrderTexts.h"

namespace tradewin {

using trading::ECounterType;
using trading::TCommon;

namespace {
/// Cells in the row of a position, which begins with the account.
constexpr int HoldCode = 3, HoldSide = 4, HoldAmount = 5;
constexpr int ReportWait = 5000;
constexpr int HearingTimes = 12;  // ticks from one refresh to the next while reports come
}  // namespace

TCounterPages::TCounterPages(tradedesk::ITradeDesk& desk, QWidget* parent) : QTabWidget(parent), desk_(desk) {
    setDocumentMode(true);
    setTabPosition(South);
    const auto always = [](auto query) { return [query] { return TQuery(query); }; };
    lvUTEntrust = new TOrderPage(desk);
    lvUTAccept = MakeList(always([](const TCommon& account) { return account.QueryTodayDeals(); }), [this] {
        constexpr int places[] = {2, 4, 3};
        return places[int(desk_.GetSession().Type())];
    });
    lvUTHold = MakeList(always([](const TCommon& account) { return account.QueryHoldings(); }),
                        [] { return HoldSide - 1; });
    lvUTFund = MakeList(always([](const TCommon& account) { return account.QueryFunds(); }));
    MakeHistoryPage();
    AddList(lvUTEntrust, QStringLiteral("委托查询"));
    AddList(lvUTAccept, QStringLiteral("成交查询"));
    AddList(lvUTHold, QStringLiteral("持仓查询"));
    lvUTHisAccept->setWindowTitle(QStringLiteral("历史成交"));
    addTab(lvUTHisAccept, lvUTHisAccept->windowTitle());
    AddList(lvUTFund, QStringLiteral("资金查询"));
    lvUTHold->SetKeyCells({0, HoldCode, HoldSide});
    lvUTHold->List().setToolTip(QStringLiteral("双击持仓可以平仓"));

    connect(&watch_, &QTimer::timeout, this, &TCounterPages::AskNowAndThen);
    watch_.start(ReportWait);
    connect(this, &QTabWidget::currentChanged, this, &TCounterPages::Refresh);
    connect(&lvUTHold->List(), &controls::TReportList::RowDoubleClicked, this, &TCounterPages::PickPosition);
}

tradedesk::TListPage* TCounterPages::MakeList(std::function<TQuery()> query, std::function<int()> sideCell,
                                              std::function<int()> mostRows) {
    auto* page = new TListPage(desk_, [this, query = std::move(query), mostRows = std::move(mostRows)] {
        std::vector<TListPage::TQuestion> questions;
        for (const trading::TTradeAccount& account : desk_.GetSession().Accounts())
            questions.push_back({account.Name,
                                 [ask = query(), common = *account.Common] { return ask(common); },
                                 mostRows ? mostRows() : 0});
        return questions;
    });
    if (sideCell)
        page->List().SetRowColor([sideCell = std::move(sideCell)](const QStringList& cells) {
            return controls::theme::SideColor(cells.value(1 + sideCell()));
        });
    return page;
}

void TCounterPages::AddList(TListPage* page, const QString& title) {
    connect(&page->List(), &QWidget::customContextMenuRequested, this,
            [this, page](const QPoint& position) { ShowMenu(*page, position); });
    page->setWindowTitle(title);
    addTab(page, title);
}

void TCounterPages::MakeHistoryPage() {
    cbbCode = new QComboBox;
    cbbCode->setInputMethodHints(Qt::ImhLatinOnly);
    cbbCode->addItem(QStringLiteral("全部"));
    cbbCode->setMinimumContentsLength(10);
    dtpHisAccBe = controls::MakeDateEdit(10);
    dtpHisAccEnd = controls::MakeDateEdit(0);
    edtSearchNum = new controls::TWholeNumberBox;
    edtSearchNum->setRange(1, 9999999);
    edtSearchNum->setValue(100);
    btnQueryHisAccept = new QPushButton(QStringLiteral("查 询"));
    lvUTHisAccept = MakeList(
        [this] {
            return [begin = tradedesk::DateNumber(dtpHisAccBe->date()),
                    end = tradedesk::DateNumber(dtpHisAccEnd->date()), count = edtSearchNum->value(),
                    code = cbbCode->currentIndex() > 0 ? cbbCode->currentText() : QString()](
                       const TCommon& account) { return account.QueryHistoryDeals(begin, end, count, code); };
        },
        [this] { return desk_.GetSession().Type() == ECounterType::One ? 2 : 4; },
        [this] { return edtSearchNum->value(); });
    lvUTHisAccept->SetBar(tradedesk::MakeFieldBar({{QStringLiteral("合约："), cbbCode},
                                                   {QStringLiteral("开始："), dtpHisAccBe},
                                                   {QStringLiteral("结束："), dtpHisAccEnd},
                                                   {QStringLiteral("数量："), edtSearchNum}},
                                                  {btnQueryHisAccept}));
    connect(btnQueryHisAccept, &QPushButton::clicked, this, [this] {
        if (desk_.GetSession().Accounts().empty() || !tradedesk::CheckDays(*dtpHisAccBe, *dtpHisAccEnd))
            return;
        btnQueryHisAccept->setEnabled(false);
        lvUTHisAccept->Refresh();
    });
    connect(lvUTHisAccept, &TListPage::Answered, btnQueryHisAccept,
            [this] { btnQueryHisAccept->setEnabled(true); });
    for (const auto signal : {&trading::TTradeSession::AccountAdded, &trading::TTradeSession::CodesChanged})
        connect(&desk_.GetSession(), signal, this, &TCounterPages::FillCodes);
}

void TCounterPages::FillCodes() {
    const QString code = cbbCode->currentText();
    while (cbbCode->count() > 1)
        cbbCode->removeItem(1);
    cbbCode->addItems(desk_.GetSession().TradeCodes());
    cbbCode->setCurrentText(code);
}

void TCounterPages::Refresh() {
    if (currentWidget() != lvUTHisAccept) static_cast<TListPage*>(currentWidget())->Refresh();
}

void TCounterPages::AskNowAndThen() {
    const bool hasPrices = currentWidget() == lvUTHold || currentWidget() == lvUTFund;
    hearingTimes_ = !hasPrices && desk_.GetSession().Hub().HearsReports() ? hearingTimes_ + 1 : 0;
    if (isVisible() && hearingTimes_ % HearingTimes == 0) Refresh();
}

void TCounterPages::ApplyReport(const trading::TCounterEvent& event) {
    lvUTEntrust->ApplyReport(event);
    // Reports are on orders only, so the other lists are loaded again.
    auto* const shown = static_cast<TListPage*>(currentWidget());
    if (shown != lvUTEntrust && shown != lvUTHisAccept && shown->isVisible()) shown->RefreshSoon();
}

void TCounterPages::ShowMenu(TListPage& page, const QPoint& position) {
    QMenu menu;
    if (&page == lvUTEntrust) {
        // Read now, as the selection may change while the menu is open.
        const auto order = lvUTEntrust->GetSelected();
        menu.addAction(QStringLiteral("撤单"), lvUTEntrust, [this, order] { lvUTEntrust->Cancel(*order); })
            ->setEnabled(order.has_value());
    }
    menu.addAction(QStringLiteral("刷新"), &page, &TListPage::Refresh);
    menu.exec(page.List().viewport()->mapToGlobal(position));
}

void TCounterPages::PickPosition() {
    const QStringList cells = lvUTHold->List().SelectedRow();
    if (cells.isEmpty()) return;
    if (desk_.GetSession().AccountNames().contains(cells[0]))
        Q_EMIT CloseWanted(cells[0], cells.value(HoldCode), trading::ParseBuySell(cells.value(HoldSide)),
                           cells.value(HoldAmount));
}

}  // namespace tradewin
