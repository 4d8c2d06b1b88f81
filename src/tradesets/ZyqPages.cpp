#include "tradesets/ZyqPages.h"

#include <QBoxLayout>
#include <QComboBox>
#include <QDateEdit>
#include <QLineEdit>
#include <QMenu>
#include <QPushButton>

#include "controls/DateEdit.h"
#include "dialogs/AskText.h"
#include "dialogs/Warn.h"
#include "foundation/Dialogs.h"
#include "tradedesk/FieldBar.h"
#include "tradedesk/SendOrder.h"
#include "tradedesk/SidePages.h"
#include "tradesets/KeptList.h"
#include "tradesets/PageSetView.h"
#include "tradesets/PreOrderPage.h"
#include "tradesets/StopPanel.h"
#include "tradesets/ZyqOrderForm.h"
#include "tradesets/ZyqOrdersPage.h"
#include "trading/OrderTexts.h"
#include "trading/sets/ZyqClient.h"

namespace tradesets {

using tradedesk::MakeFieldBar;
using trading::TPageSetSession;
using trading::TPlacedOrder;

const QString ZyqSection = QStringLiteral("ZyqServer");

namespace {

constexpr TPageSetView::TPositionCells PositionCells{.Code = 0, .Side = 1, .Price = 2, .Amount = 3},
    DetailCells{.Code = 0, .Side = 1, .Price = 5, .Amount = 4};

TPageSet ZyqSet() {
    TPageSet set;
    set.Section = ZyqSection;
    set.Caption = QStringLiteral("远期交易");
    set.Login = [](const TPageSetSession& session, const QString&) { return trading::ZyqLogin(session); };
    set.PlaceOrder = [](const TPageSetSession& session, const TPlacedOrder& order) {
        return trading::ZyqPlaceOrder(session, order);
    };
    set.QueryMaxAmount = [](const TPageSetSession& session, const TPlacedOrder& order) {
        return trading::ZyqQueryMaxAmount(session, order.Code, order.Price, order.BuySell, order.OpenClose);
    };
    set.QueryBill = trading::ZyqQueryBill;
    set.MostRows = trading::ZyqMostRows;
    set.NewOrderCells = [](const QDateTime& now) {
        return QStringList{QStringLiteral("0"),  QStringLiteral("--"),
                           QStringLiteral("--"), now.toString(QStringLiteral("HH:mm:ss")),
                           QStringLiteral("--"), QStringLiteral("--")};
    };
    set.TimeCell = 11;
    set.CancelledCell = 8;
    set.TransferOwner = QStringLiteral("帐户");
    set.Directions = {QStringLiteral("从银行帐户转入保证金帐户"),
                      QStringLiteral("从保证金帐户转出到银行帐户")};
    set.TransferCaption = QStringLiteral("发出转账申请");
    return set;
}

TPageSetList* MakeList(TPageSetAccount& account, const QString& titles, int sideCell,
                       TPageSetAccount::TRequest ask) {
    auto* list =
        new TPageSetList(account, titles.split(u','), [request = std::move(ask)] { return request; });
    if (sideCell >= 0) list->SetSideCell(sideCell);
    return list;
}

QWidget* Column(const QList<QLayout*>& bars, QWidget* page) {
    auto* area = new QWidget;
    auto* column = new QVBoxLayout(area);
    column->setContentsMargins(0, 0, 0, 0);
    column->setSpacing(0);
    for (QLayout* bar : bars)
        column->addLayout(bar);
    column->addWidget(page, 1);
    return area;
}

/// Two views of the same data: 立 is the summary, 本 has the details.
tradedesk::TSidePages* MakeTwoViews(TPageSetList* summary, TPageSetList* detail) {
    auto* views = new tradedesk::TSidePages;
    views->Add(QStringLiteral("立"), summary, QStringLiteral("汇总"));
    views->Add(QStringLiteral("本"), detail, QStringLiteral("明细"));
    return views;
}

QWidget* MakeDeals(TPageSetAccount& account) {
    return MakeTwoViews(
        MakeList(account, QStringLiteral("合约代码,买入,平均价,手数,卖出,平均价,手数"), -1,
                 [](const TPageSetSession& session) { return trading::ZyqQueryTodayDeals(session, true); }),
        MakeList(account, QStringLiteral("委托号,合约代码,买卖,转订,成交价,成交手数,成交日期,成交时间"), 2,
                 [](const TPageSetSession& session) { return trading::ZyqQueryTodayDeals(session, false); }));
}

/// The page that lists all applications for delivery.
const QString ApplicationsPage = QStringLiteral("交收信息 - 申报");

void ApplyDelivery(TPageSetAccount& account, const QStringList& position, const QString& name, int kind) {
    if (account.IsWaitingFor(ApplicationsPage))
        return foundation::GetDialogs().ShowMessage(QStringLiteral("上一笔交收申请还没有得到答复。"));
    const QString &code = position[PositionCells.Code], &side = position[PositionCells.Side];
    QString quantity;
    dialogs::AskText(
        account.Desk().GetWindow(), QStringLiteral("申请交收"),
        QStringLiteral("%1 %2 %3\n请输入申请交收数量").arg(name, code, side),
        [&, follow = account.Follow()](const QString& text) {
            if (const QString change = follow(); !change.isEmpty()) return change;
            bool isNumber = false;
            if (text.toInt(&isNumber) <= 0 || !isNumber) return QStringLiteral("输入数量有误！");
            quantity = text;
            return QString();
        },
        dialogs::ETextKind::Number);
    if (quantity.isEmpty()) return;
    account.Act(
        QStringLiteral("%1 %2 %3 数量%4").arg(name, code, side, quantity),
        [=](const TPageSetSession& session) {
            return trading::ZyqApplyDelivery(session, code, trading::ParseBuySell(side), quantity, kind);
        },
        [](const TPageSetAccount::TResult& result) {
            tradedesk::TellResult(result.Answer.Ok, result.Message);
        },
        ApplicationsPage);
}

QWidget* MakeHoldings(TPageSetView& pages, const std::shared_ptr<TZyqStore>& store) {
    TPageSetAccount& account = pages.Account();
    auto* ComboBoxHoldBuySell = new QComboBox;
    ComboBoxHoldBuySell->addItems({QStringLiteral("1 买入"), QStringLiteral("3 卖出")});
    ComboBoxHoldBuySell->setCurrentIndex(-1);
    QComboBox* const HoldCodes = MakeCodeBox(account);
    // The lists may refresh while a code is being typed. They use the last whole one until then, as a part of
    // a code would leave them empty.
    const auto wholeCode = std::make_shared<QString>();
    // The box itself corrects the case only after it has reported the Enter key.
    const auto takeCode = [=] {
        const QString text = HoldCodes->currentText().trimmed();
        const int item = HoldCodes->findText(text, Qt::MatchFixedString);
        *wholeCode = item < 0 ? text : HoldCodes->itemText(item);
    };
    const auto ask = [=](bool isSummary) {
        return [=]() -> TPageSetAccount::TRequest {
            if (!HoldCodes->hasFocus()) takeCode();
            return [=, code = *wholeCode, side = trading::EBuySell(ComboBoxHoldBuySell->currentIndex() + 1)](
                       const TPageSetSession& session) {
                return trading::ZyqQueryHoldings(session, code, side, isSummary);
            };
        };
    };
    auto* lvZyqHold_HZ = new TPageSetList(
        account,
        QStringLiteral("合约代码,买卖方向,成交价格,成交数量,转让挂单,订货可用,浮动盈亏,保证金").split(u','),
        ask(true));
    auto* lvZyqHold_MX = new TPageSetList(
        account,
        QStringLiteral("合约代码,买卖方向,当前手数,转让挂单,可用手数,成交价格,浮动盈亏,订货日期").split(u','),
        ask(false));
    lvZyqHold_MX->SetSideCell(PositionCells.Side);
    lvZyqHold_MX->SetKeyCells({DetailCells.Code, DetailCells.Side, DetailCells.Price,
                               7});  // without the profit, which changes all the time
    lvZyqHold_HZ->SetMenu([&account](QMenu& menu, const QStringList& row) {
        int kind = 0;
        for (const QString& name : {QStringLiteral("申请保证金交收"), QStringLiteral("申请中立仓交收"),
                                    QStringLiteral("申请抵顶仓交收")})
            menu.addAction(
                    name, &account,
                    [&account, row, name, number = ++kind] { ApplyDelivery(account, row, name, number); })
                ->setEnabled(!row.isEmpty());
    });
    auto* stop = new TStopPanel(QStringLiteral("只记在本机，不会自动发出"), lvZyqHold_HZ);
    pages.OfferToClose(*lvZyqHold_HZ, PositionCells, *stop);
    TPageSetView::FillByClick(*stop, lvZyqHold_MX->List(), DetailCells);
    QObject::connect(
        stop, &TStopPanel::Wanted, lvZyqHold_HZ, [&account, store, stop](const TStopPanel::TOrder& order) {
            dialogs::BeginNext(stop->GetFirstField());  // else the next Enter would add the order again
            store->AddStopOrder({account.Session().GetUser(), order.Code, QString::number(order.Amount),
                                 order.BuySell, order.GainPrice, order.LossPrice});
            foundation::GetDialogs().Tell(
                order.Name() + QStringLiteral("\r\n\r\n止损止盈单提交成功，它只记在本机，不会自动发出。"));
        });

    auto* ButtonQueryHold = new QPushButton(QStringLiteral("查询"));
    auto* ButtonQueryHoldAll = new QPushButton(QStringLiteral("查询全部"));
    auto* btnZyqQuickPC = new QPushButton(QStringLiteral("快捷反手"));
    btnZyqQuickPC->setToolTip(QStringLiteral("打开所选持仓的平仓窗口。只平仓，不反向开仓"));
    btnZyqQuickPC->setFocusPolicy(Qt::TabFocus);  // after a click, Enter would open it again
    const auto refresh = [=] {
        takeCode();
        lvZyqHold_HZ->RefreshForUser();
        lvZyqHold_MX->Refresh();
    };
    QObject::connect(ButtonQueryHold, &QPushButton::clicked, lvZyqHold_HZ, refresh);
    QObject::connect(HoldCodes->lineEdit(), &QLineEdit::returnPressed, lvZyqHold_HZ, refresh);
    QObject::connect(ButtonQueryHoldAll, &QPushButton::clicked, lvZyqHold_HZ, [=] {
        HoldCodes->setCurrentIndex(-1);
        HoldCodes->clearEditText();
        ComboBoxHoldBuySell->setCurrentIndex(-1);
        refresh();
    });
    QObject::connect(btnZyqQuickPC, &QPushButton::clicked, &pages, [&pages, lvZyqHold_HZ, lvZyqHold_MX] {
        const bool isDetail = lvZyqHold_MX->isVisible();
        TPageSetList& shown = isDetail ? *lvZyqHold_MX : *lvZyqHold_HZ;
        if (shown.List().SelectedRow().isEmpty())
            return foundation::GetDialogs().ShowMessage(QStringLiteral("请先点击要平仓的持仓"));
        pages.OpenToClose(shown, isDetail ? DetailCells : PositionCells);
    });
    return Column({MakeFieldBar({{QStringLiteral("买卖"), ComboBoxHoldBuySell},
                                 {QStringLiteral("合约编码"), HoldCodes}},
                                {ButtonQueryHold, ButtonQueryHoldAll, btnZyqQuickPC}),
                   stop->Bar()},
                  MakeTwoViews(lvZyqHold_HZ, lvZyqHold_MX));
}

QWidget* MakeDeliveryInfo(TPageSetAccount& account) {
    auto* views = new tradedesk::TSidePages;
    const auto add = [&](const QString& caption, const QString& titles, int sideCell, int table) {
        views->Add(caption, MakeList(account, titles, sideCell, [table](const TPageSetSession& session) {
                       return trading::ZyqQueryDeliveryPositions(session, table);
                   }));
    };
    add(QStringLiteral("汇总"), QStringLiteral("日期,合约代码,交收价格,多头总数,空头总数"), -1, 0);
    add(QStringLiteral("持仓"), QStringLiteral("合约代码,买入/卖出,剩保证金仓,剩抵顶仓,已申报数"), 1, 1);
    add(QStringLiteral("申报"), QStringLiteral("合约代码,买入/卖出,申报数量,可匹配数量,持仓类别"), 1, 2);
    return views;
}

QWidget* MakeDeliveries(TPageSetAccount& account) {
    QDateEdit* const date = controls::MakeDateEdit(0);
    QComboBox* const code = MakeCodeBox(account);
    auto* side = new QComboBox;
    side->addItems({QStringLiteral("买入"), QStringLiteral("卖出")});
    auto* kind = new QComboBox;
    kind->addItems({QStringLiteral("保证金仓"), QStringLiteral("中立仓"), QStringLiteral("抵顶仓")});
    auto* button = new QPushButton(QStringLiteral("查询"));
    auto* lvZyqDeliver = new TPageSetList(
        account,
        QStringLiteral("日期,合约代码,买入/卖出,持仓类别,申报数量,可匹配数量,交收价格,交收手续费")
            .split(u','),
        [=]() -> TPageSetAccount::TRequest {
            return
                [code = code->currentText().trimmed(), side = side->currentText(), kind = kind->currentText(),
                 day = QString::number(tradedesk::DateNumber(date->date()))](const TPageSetSession& session) {
                    return trading::ZyqQueryDeliveries(session, code, side, kind, day);
                };
        });
    lvZyqDeliver->SetSideCell(2);
    lvZyqDeliver->SetBar(MakeFieldBar({{QStringLiteral("日期"), date},
                                       {QStringLiteral("合约"), code},
                                       {QStringLiteral("买卖"), side},
                                       {QStringLiteral("委托类型"), kind}},
                                      {button}));
    lvZyqDeliver->AskBy(*button);
    return lvZyqDeliver;
}

QWidget* MakeStopList(TPageSetAccount& account, const std::shared_ptr<TZyqStore>& store) {
    auto* list = new TKeptList(
        QStringLiteral("状态,预备单号,合约号,买卖,止盈价,止损价,委托数量,委托时间,发出时间,处理结果,委托方式")
            .split(u','),
        3, [&account, store] {
            TKeptList::TRows rows;
            for (const TZyqStore::TStopOrder& order : store->StopOrdersOf(account.Session().GetUser()))
                rows.insert(
                    rows.begin(),
                    {order.Line.State, order.Line.Number, order.Code, trading::BuySellText(order.BuySell),
                     order.GainPrice, order.LossPrice, order.Quantity, order.Line.MadeAt, order.Line.DoneAt,
                     order.Line.Result, trading::OrderModeText(order.Mode)});
            return rows;
        });
    QObject::connect(store.get(), &TZyqStore::Changed, list, &TKeptList::ShowRows);
    return list;
}

QWidget* MakeAutoList(const std::shared_ptr<TZyqStore>& store) {
    auto* list = new TKeptList(
        QStringLiteral("状态,合约代码,买入\\卖出,订货\\转让,委托价格,委托数量,触发价类型,触发方式,触发价格,"
                       "设置触发次数,已触发次数,是否反转,错误原因,委托单号")
            .split(u','),
        2, [store] { return store->AutoOrders; },
        [store](const QStringList& row) {
            std::vector<QStringList>& orders = store->AutoOrders;
            if (const auto order = std::ranges::find(orders, row); order != orders.end()) orders.erase(order);
        });
    QObject::connect(store.get(), &TZyqStore::Changed, list, &TKeptList::ShowRows);
    return list;
}

}  // namespace

TPageSetView* MakeZyqPages(tradedesk::ITradeDesk& desk) {
    const auto store = std::make_shared<TZyqStore>();
    auto owned = std::make_unique<TPageSetAccount>(desk, ZyqSet());
    TPageSetAccount& account = *owned;
    auto* pages =
        new TPageSetView(std::move(owned), [&account, store] { return new TfrmZyqUT(account, store); });
    desk.AddEndWarning(store.get(), [store = store.get()] { return store->GetEndWarning(); });

    pages->AddPage(QStringLiteral("委托查询"), MakeZyqOrders(account));
    pages->AddPage(QStringLiteral("成交查询"), MakeDeals(account));
    pages->AddPage(QStringLiteral("持仓查询"), MakeHoldings(*pages, store));
    pages->AddHistory(QStringLiteral("成交日期,成交时间,合约代码,买卖,转订,成交价,成交手数,手续费,"
                                     "浮动转让盈亏,委托号")
                          .split(u','),
                      3, [](const QString& code, const QString& begin, const QString& end) {
                          return [=](const TPageSetSession& session) {
                              return trading::ZyqQueryHistoryDeals(session, code, begin, end);
                          };
                      });
    pages->AddPage(QStringLiteral("资金查询"),
                   MakeList(account,
                            QStringLiteral("上次余额,可用资金,订货保证金,当前余额,可取余额,当日浮动盈亏,"
                                           "当日转让盈亏,当天手续费,风险率,预付保证金,预付费用,当日交收费,"
                                           "当日交收额"),
                            -1, trading::ZyqQueryFunds));
    pages->AddPage(QStringLiteral("交收信息"), MakeDeliveryInfo(account));
    pages->AddPage(QStringLiteral("预埋单"), new TPreOrderPage(account, store));
    pages->AddPage(QStringLiteral("交收查询"), MakeDeliveries(account));
    pages->AddPage(QStringLiteral("止盈止损"), MakeStopList(account, store));
    pages->AddPage(QStringLiteral("自动单"), MakeAutoList(store));
    return pages;
}

}  // namespace tradesets
