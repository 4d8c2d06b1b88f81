#include "autotrade/AutoPages.h"

#include <QMenu>

#include <algorithm>

#include "autotrade/BankerForm.h"
#include "controls/skin/Theme.h"
#include "foundation/Dialogs.h"
#include "tradedesk/SidePages.h"
#include "trading/auto/DataReceive.h"
#include "trading/OrderTexts.h"

namespace autotrade {

namespace theme = controls::theme;
using controls::TReportList;
using controls::TReportRow;
using trading::EAutoKind;
using trading::EAutoTable;
using trading::TAutoOrderRecord;

namespace {

constexpr int ExpiryTime = 1000;
constexpr EAutoTable Tables[] = {EAutoTable::Queued, EAutoTable::Sent, EAutoTable::Held, EAutoTable::Closed};
const QString TimeForm = QStringLiteral("yyyy-MM-dd HH:mm:ss");

QString Text(double price) {
    return trading::ShortPriceText(trading::ToUnits(price));
}

QString TimeText(const QDateTime& time) {
    return time.isValid() ? time.toString(TimeForm) : QString();
}

QStringList Titles(EAutoTable table, EAutoKind kind) {
    QString titles;
    switch (table) {
        case EAutoTable::Sent:
            titles = QStringLiteral(
                "帐户,交易所,合约,买卖方向,开平方式,委托数量,成交数量,委托价格,持仓均价,交易状态,委托号,"
                "委托时间");
            break;
        case EAutoTable::Held:
            titles = QStringLiteral("帐户,交易所,合约,买卖方向,持仓数量,持仓均价,委托号,持仓时间,自动平仓");
            break;
        case EAutoTable::Closed:
            titles = QStringLiteral("帐户,交易所,合约,买卖方向,平仓数量,平仓均价,委托号,平仓时间");
            break;
        case EAutoTable::Queued:
            titles = QStringLiteral("帐户,交易所,合约,买卖方向,开平方式,委托数量,");
            if (kind == EAutoKind::Spread)
                titles += QStringLiteral(
                    "交易状态,编号,提交时间,多头开仓价差,多头平仓价差,空头开仓价差,空头平仓价差,套利方式");
            else
                titles += QStringLiteral(
                    "委托价格,交易状态,编号,提交时间,是否设置止损,是否设置获利,止损价,获利价,止损偏移,"
                    "获利偏移,");
            if (kind == EAutoKind::Order)
                titles += QStringLiteral("使用买/卖价,使用偏移值,执行价格,价格偏移值");
            else if (kind == EAutoKind::Trigger)
                titles += QStringLiteral(
                    "追踪类型,是否设置过期,过期时间,触发价格,执行价格,是否本地启动,是否设置启动时间,"
                    "启动时间");
            break;
    }
    return titles.split(u',');
}

QString TrackText(trading::ETriggerKind track) {
    constexpr const char16_t* words[] = {u"自动", u"吊买", u"追买", u"吊卖", u"追卖"};
    return QString::fromUtf16(words[int(track)]);
}

/// The cells with an entry's settings, behind those that all kinds have.
QStringList SettingCells(const trading::TAutoEntry& entry) {
    using trading::YesNoText;
    if (entry.Kind == EAutoKind::Spread) {
        const trading::TSpreadRecord& spread = entry.Spread;
        QStringList levels{Text(spread.Open()), Text(spread.Close()), {}, {}};
        if (spread.Kind != trading::ESpreadKind::Bull) std::ranges::rotate(levels, levels.begin() + 2);
        return levels << trading::ArbitrageKindText(int(spread.Kind));
    }
    const trading::TAutoStopRecord& stop = entry.Stop;
    QStringList cells{
        YesNoText(stop.IsStop), YesNoText(stop.IsProfit),         Text(stop.StopPrice),
        Text(stop.ProfitPrice), QString::number(stop.StopOffset), QString::number(stop.ProfitOffset)};
    if (entry.Kind == EAutoKind::Order) {
        const trading::TAutoPriceRecord& price = entry.Price;
        return cells << YesNoText(price.IsBidAsk) << YesNoText(price.IsOffset) << Text(price.Price)
                     << QString::number(price.Offset);
    }
    const trading::TTriggerRecord& trigger = entry.Trigger;
    return cells << TrackText(trigger.Kind) << YesNoText(trigger.HasExpiry)
                 << (trigger.HasExpiry ? TimeText(trigger.Expiry) : QString()) << Text(trigger.TriggerPrice)
                 << Text(trigger.ExecutionPrice) << YesNoText(trigger.IsLocal) << YesNoText(trigger.HasStart)
                 << (trigger.HasStart ? TimeText(trigger.Start) : QString());
}

}  // namespace

TAutoLists::TAutoLists(trading::TDataReceive& autoTrading, EAutoKind kind, QWidget* parent)
    : QTabWidget(parent), autoTrading_(&autoTrading), kind_(kind) {
    setDocumentMode(true);
    setTabPosition(South);
    const QString captions[] = {QStringLiteral("合约查询"), QStringLiteral("委托查询"),
                                QStringLiteral("持仓查询"), QStringLiteral("已平仓查询")};
    for (size_t i = 0; i < std::size(Tables); ++i) {
        auto* list = new TReportList;
        const QStringList titles = Titles(Tables[i], kind);
        list->SetTitles(titles);
        list->SetRowColor([side = titles.indexOf(QStringLiteral("买卖方向"))](const QStringList& cells) {
            return theme::SideColor(cells.value(side));
        });
        addTab(list, captions[i]);
    }
    connect(this, &QTabWidget::currentChanged, this, &TAutoLists::Show);
    connect(autoTrading_, &trading::TDataReceive::Changed, this, &TAutoLists::Show);
    connect(&clock_, &QTimer::timeout, this, &TAutoLists::Show);
    if (kind == EAutoKind::Trigger) clock_.start(ExpiryTime);
}

void TAutoLists::showEvent(QShowEvent* event) {
    QTabWidget::showEvent(event);
    Show();
}

void TAutoLists::Show() {
    if (!autoTrading_ || !isVisible()) return;
    const EAutoTable table = Tables[currentIndex()];
    std::vector<TReportRow> rows;
    for (const TAutoOrderRecord& row : autoTrading_->Tables().GetRows(kind_, table, autoTrading_->Now()))
        rows.push_back({Cells(table, row)});
    auto* const list = static_cast<TReportList*>(currentWidget());
    const QStringList& titles = list->Titles();
    // Account, contract, side and number identify a row, but not the quantities, as they change.
    QList<int> keys{0, 2, 3};
    for (const QString& title : {QStringLiteral("编号"), QStringLiteral("委托号")})
        if (const qsizetype place = titles.indexOf(title); place >= 0) keys += int(place);
    list->SetRows(std::move(rows), keys);
}

QStringList TAutoLists::Cells(EAutoTable table, const TAutoOrderRecord& row) const {
    QStringList cells{row.Account, row.Market, row.TradeCode, trading::BuySellText(row.BuySell)};
    const QString state = trading::GetStateText(row), time = TimeText(row.Time);
    if (table == EAutoTable::Held || table == EAutoTable::Closed) {
        cells << QString::number(row.Filled) << Text(row.AveragePrice()) << row.OrderNo << time;
        if (table == EAutoTable::Held)
            cells += row.Watched == 0               ? QStringLiteral("不监控")
                     : !autoTrading_->CanClose(row) ? QStringLiteral("监控中断")
                                                    : QStringLiteral("监控%1手").arg(row.Watched);
        return cells;
    }
    cells << trading::OpenCloseText(row.OpenClose) << QString::number(row.Amount);
    if (table == EAutoTable::Sent)
        return cells << QString::number(row.Filled) << Text(row.Price) << Text(row.AveragePrice()) << state
                     << row.OrderNo << time;
    if (kind_ != EAutoKind::Spread) cells << Text(row.Price);
    cells << state << row.Link << time;
    const trading::TAutoEntry* const entry = autoTrading_->Tables().Find(row.Link);
    return entry ? cells + SettingCells(*entry) : cells;
}

QWidget* MakeTraderPages(trading::TDataReceive& autoTrading) {
    auto* pages = new tradedesk::TSidePages;
    pages->Add(QStringLiteral("立即\n执行"), new TAutoLists(autoTrading, EAutoKind::Order));
    pages->Add(QStringLiteral("本地\n触发"), new TAutoLists(autoTrading, EAutoKind::Trigger));
    return pages;
}

TBankerPages::TBankerPages(trading::TDataReceive& autoTrading, QWidget* parent)
    : QTabWidget(parent),
      autoTrading_(&autoTrading),
      lvBanker(new TReportList),
      lvBKEntrust(new TReportList) {
    setDocumentMode(true);
    setTabPosition(South);
    lvBanker->SetTitles(QStringLiteral("编号,状态,帐户,合约号,控价类型,触发价,委托号").split(u','));
    lvBanker->setContextMenuPolicy(Qt::CustomContextMenu);
    lvBKEntrust->SetTitles(
        QStringLiteral(
            "状态,委托号,帐户,合约号,开平方式,买卖方向,委托价格,委托数量,成交数量,撤销数量,委托时间")
            .split(u','));
    lvBKEntrust->SetRowColor(
        [](const QStringList& cells) { return theme::SideColor(cells.value(trading::TOrderList::BuySell)); });
    addTab(lvBanker, QStringLiteral("触发查询"));
    addTab(lvBKEntrust, QStringLiteral("委托查询"));
    connect(lvBanker, &QWidget::customContextMenuRequested, this, &TBankerPages::ShowMenu);
    connect(autoTrading_, &trading::TDataReceive::Changed, this, &TBankerPages::Show);
}

void TBankerPages::showEvent(QShowEvent* event) {
    QTabWidget::showEvent(event);
    Show();
}

void TBankerPages::Show() {
    if (!autoTrading_ || !isVisible()) return;
    std::vector<TReportRow> rules, orders;
    for (const trading::TPriceRule& rule : autoTrading_->Rules().Rules())
        if (autoTrading_->Rules().IsAccountLoggedIn(rule))
            rules.push_back({{rule.Id, trading::GetRuleStateText(rule.State), rule.Account, rule.Code,
                              trading::PriceLimitKindText(int(rule.Kind)), rule.Price, rule.EntrustSerial}});
    for (const QStringList& cells : autoTrading_->Rules().OrderRows())
        orders.push_back({cells});
    lvBanker->SetRows(std::move(rules), {0, 2});
    lvBKEntrust->SetRows(std::move(orders), {trading::TOrderList::OrderNo, trading::TOrderList::Account});
}

void TBankerPages::ShowMenu(const QPoint& position) {
    // Read before the menu opens, as the list may change meanwhile.
    const QStringList row = lvBanker->SelectedRow();
    if (row.isEmpty() || !autoTrading_) return;
    const QString key = row[2] + u'-' + row[0];
    const auto is = [&row](trading::ERuleState state) { return row[1] == trading::GetRuleStateText(state); };
    const bool isDisabled = is(trading::ERuleState::Disabled), hasEnded = is(trading::ERuleState::Ended);
    trading::TPriceRules& rules = autoTrading_->Rules();
    QMenu menu;
    QAction* const enabling = menu.addAction(QStringLiteral("启用"));
    enabling->setEnabled(isDisabled);
    menu.addAction(QStringLiteral("禁用"), this, [&] { rules.Disable(key); })
        ->setEnabled(!isDisabled && !hasEnded);
    menu.addAction(QStringLiteral("删除"), this, [&] { rules.Delete(key); })
        ->setEnabled(isDisabled || hasEnded);
    const QPointer<TBankerPages> pages(this);
    if (menu.exec(lvBanker->viewport()->mapToGlobal(position)) == enabling && pages && autoTrading_) {
        const std::vector<trading::TPriceRule>& all = rules.Rules();
        const auto rule = std::ranges::find(all, key, &trading::TPriceRule::Key);
        if (rule == all.end()) return;
        const trading::TPriceRule asked = *rule;
        // `autoTrading_` asks, and not these pages: if it is destroyed while the question is open, the answer
        // is no.
        if (AskToArm(*autoTrading_, {asked.Account}, asked.QuoteCode, asked, autoTrading_)) rules.Enable(key);
    }
    if (pages) Show();
}

}  // namespace autotrade
