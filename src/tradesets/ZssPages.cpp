#include "tradesets/ZssPages.h"

#include <QBoxLayout>
#include <QPointer>
#include <QSet>

#include <algorithm>

#include "controls/skin/ColorCheckBox.h"
#include "dialogs/Warn.h"
#include "foundation/Texts.h"
#include "foundation/Times.h"
#include "tradedesk/SendOrder.h"
#include "tradesets/PageSetOrderForm.h"
#include "tradesets/PageSetOrders.h"
#include "tradesets/PageSetView.h"
#include "tradesets/StopPanel.h"
#include "trading/OrderTexts.h"
#include "trading/sets/ZssClient.h"

namespace tradesets {

using trading::TPageSetSession;
using trading::TPlacedOrder;

const QString ZssSection = QStringLiteral("ZssServer");

namespace {

constexpr TPageSetView::TPositionCells PositionCells{.Code = 0, .Side = 1, .Price = 5, .Amount = 2};

TPageSet ZssSet() {
    TPageSet set;
    set.Section = ZssSection;
    set.Caption = QStringLiteral("做市交易");
    set.Login = trading::ZssLogin;
    set.PlaceOrder = trading::ZssPlaceOrder;
    set.QueryMaxAmount = [](const TPageSetSession& session, const TPlacedOrder& order) {
        return trading::ZssQueryMaxAmount(session, order.Code, order.OpenClose, order.BuySell, order.Price);
    };
    set.QueryBill = trading::ZssQueryBill;
    set.NewOrderCells = [](const QDateTime& now) {
        return QStringList{now.toString(QStringLiteral("HHmmss")), now.toString(QStringLiteral("yyyyMMdd")),
                           QString()};
    };
    set.TimeCell = 8;
    set.TransferOwner = QStringLiteral("交易商");
    set.Directions = {QStringLiteral("从银行转入现货订货帐户"), QStringLiteral("从现货订货帐户转出到银行")};
    set.TransferCaption = QStringLiteral("发出转帐申请");
    return set;
}

/// The order window, with a check box for market orders.
class TfrmZssUT : public TPageSetOrderForm {
public:
    explicit TfrmZssUT(TPageSetAccount& account) : TPageSetOrderForm(account) {
        auto* chkUseSJ = new controls::TColorCheckBox(trading::MarketPriceText);
        extras_->addWidget(chkUseSJ);
        connect(chkUseSJ, &QCheckBox::toggled, this,
                [this](bool on) { SetMarketPrice(on ? trading::MarketPriceText : QString()); });
    }
};

/// The list of funds, with all amounts in one row. The answer has a row for each.
class TZssFunds : public TPageSetList {
public:
    using TPageSetList::TPageSetList;

protected:
    bool Take(const QString&, const trading::TTradeAnswer& answer, qint64) override {
        QStringList amounts;
        for (const QStringList& cells : trading::ParseAnswerTable(answer.Text).Rows)
            amounts += cells.value(1);
        rows_.clear();
        if (!amounts.isEmpty()) rows_.push_back(amounts);
        return true;
    }
};

auto Always(TPageSetAccount::TRequest request) {
    return [request = std::move(request)] { return request; };
}

void ShowResult(const TPageSetAccount::TResult& result) {
    tradedesk::TellResult(result.Answer.Ok, result.Message);
}

/// A sentence if the market has reached one of the prices, so that the server would close the position at
/// once; else empty.
QString GetAtOnceText(tradedesk::ITradeDesk& desk, const TStopPanel::TOrder& order) {
    const datacenter::TQuoteCode code = desk.QuoteCodeOfTradeCode(order.Code);
    const datacenter::TMarketServices& services = desk.GetServices();
    if (code.IsEmpty() || !services.Center.IsLive(code)) return {};
    const datacenter::TQuoteRecord& quote = *services.Prices.GetQuoteRecord(code);
    const qint32 best = (order.BuySell == trading::EBuySell::Buy ? quote.Ask : quote.Bid)[0].Price;
    const QString price = foundation::ScaledIntToText(best, services.Codes.GetPriceDecimals(code));
    const auto [low, high] = std::minmax({order.GainPrice.toDouble(), order.LossPrice.toDouble()});
    if (best == 0 || (price.toDouble() > low && price.toDouble() < high)) return {};
    return QStringLiteral("现在的价格是 %1，已经到了止盈价或止损价，会马上平仓！").arg(price);
}

QWidget* MakeHoldings(TPageSetView& pages) {
    TPageSetAccount& account = pages.Account();
    auto* lvZssHold =
        new TPageSetList(account, QStringLiteral("品 种,买卖,手数,挂单,可用,平均价格,盈   亏").split(u','),
                         Always(trading::ZssQueryHoldings));
    auto* stop = new TStopPanel({}, lvZssHold);
    lvZssHold->SetBar(stop->Bar());
    pages.OfferToClose(*lvZssHold, PositionCells, *stop);
    QObject::connect(stop, &TStopPanel::CodeChanged, lvZssHold, [&account, stop](const QString& text) {
        const datacenter::TQuoteCode code = account.Desk().QuoteCodeOfTradeCode(text);
        account.Desk().Watch(stop, code.IsEmpty() ? QList<datacenter::TQuoteCode>() : QList{code});
    });
    QObject::connect(stop, &TStopPanel::Wanted, lvZssHold, [&account, stop](const TStopPanel::TOrder& order) {
        const QString name = order.Name();
        QString question = QStringLiteral("帐户%1\r\n%2\r\n\r\n").arg(account.Session().GetUser(), name);
        if (const QString now = GetAtOnceText(account.Desk(), order); !now.isEmpty())
            question += now + QStringLiteral("\r\n\r\n");
        question +=
            QStringLiteral("有效期到%1。确定发出?")
                .arg(foundation::BeijingTime().date().addDays(1).toString(QStringLiteral("yyyy-MM-dd")));
        if (!dialogs::AskAndRecheck(question, account.Follow(), foundation::EAnswers::OkCancel,
                                    stop->GetFirstField()))
            return;
        stop->SetSending(true);
        account.Act(
            name,
            [order](const TPageSetSession& session) {
                return trading::ZssSetGainLoss(session, order.Code, order.Amount, order.BuySell,
                                               order.GainPrice, order.LossPrice);
            },
            [panel = QPointer(stop)](const TPageSetAccount::TResult& result) {
                if (panel) panel->SetSending(false);
                ShowResult(result);
            },
            QStringLiteral("止盈止损"));
    });
    return lvZssHold;
}

/// The list of stop orders, which the server watches and sends.
QWidget* MakeStops(TPageSetAccount& account) {
    enum ECell : int { No, Code, Side, Amount, Time, Loss, Gain, State };
    auto* lvZssGainLoss = new TPageSetList(
        account, QStringLiteral("序号,品 种,买卖,手 数,时 间,止损价,止盈价,状态").split(u','),
        Always(trading::ZssQueryGainLoss));
    lvZssGainLoss->SetSideCell(Side);
    lvZssGainLoss->SetKeyCells({No});
    lvZssGainLoss->List().setToolTip(QStringLiteral("双击可以撤销"));
    const auto describe = [](const QStringList& row) {
        return QStringLiteral("序号%1 %2 %3 数量%4 止盈价%5 止损价%6")
            .arg(row[No], row[Code], row[Side], row[Amount], row[Gain], row[Loss]);
    };
    const auto cancelling = std::make_shared<QSet<QString>>();  // numbers whose cancel isn't answered yet
    const auto cancel = [&account, lvZssGainLoss, describe, cancelling](const QStringList& chosen) {
        if (chosen.isEmpty()) return;
        // The server reuses numbers: this one may mean another stop order by now.
        const auto getChange = [&] {
            if (cancelling->contains(chosen[No])) return QStringLiteral("正在撤销，请等待柜台答复");
            if (const QString stale = lvZssGainLoss->GetStaleText(account.Session().GetUser());
                !stale.isEmpty())
                return stale;
            const std::vector<controls::TReportRow>& rows = lvZssGainLoss->List().Rows();
            const auto row = std::ranges::find(
                rows, chosen[No], [](const controls::TReportRow& shown) { return shown.Cells[No]; });
            return row == rows.end() ? QStringLiteral("没有撤销：该止盈止损单已经不在列表里")
                   : row->Cells != chosen ? QStringLiteral("没有撤销：这个序号现在是\r\n\r\n%1 %2")
                                                .arg(describe(row->Cells), row->Cells[State])
                                          : QString();
        };
        if (cancelling->contains(chosen[No])) return foundation::GetDialogs().ShowMessage(getChange());
        const QString name = describe(chosen);
        if (!foundation::AskAndRecheck(QStringLiteral("你确认要撤消该止盈止损单吗？\r\n\r\n帐户%1 %2")
                                           .arg(account.Session().GetUser(), name),
                                       getChange, foundation::EAnswers::OkCancel, lvZssGainLoss))
            return;
        const QString no = chosen[No];
        cancelling->insert(no);
        account.Act(
            QStringLiteral("撤销止盈止损单（%1）").arg(name),
            [no](const TPageSetSession& session) { return trading::ZssCancelGainLoss(session, no); },
            [cancelling, no](const TPageSetAccount::TResult& result) {
                cancelling->remove(no);
                ShowResult(result);
            },
            QStringLiteral("止盈止损"));
    };
    using controls::TReportList;
    for (const auto signal : {&TReportList::RowDoubleClicked, &TReportList::DeletePressed})
        QObject::connect(&lvZssGainLoss->List(), signal, lvZssGainLoss,
                         [lvZssGainLoss, cancel] { cancel(lvZssGainLoss->List().SelectedRow()); });
    return lvZssGainLoss;
}

}  // namespace

TPageSetView* MakeZssPages(tradedesk::ITradeDesk& desk) {
    auto owned = std::make_unique<TPageSetAccount>(desk, ZssSet());
    TPageSetAccount& account = *owned;
    auto* pages = new TPageSetView(std::move(owned), [&account] { return new TfrmZssUT(account); });

    const auto list = [&](const QString& titles, TPageSetAccount::TRequest ask) {
        return new TPageSetList(account, titles.split(u','), Always(std::move(ask)));
    };
    auto* lvZssAccept =
        list(QStringLiteral("成交日期,成交时间,品 种,买卖方向,开平方式,持仓均价,成交数量,委托号"),
             trading::ZssQueryTodayDeals);
    lvZssAccept->SetSideCell(3);
    pages->AddPage(
        QStringLiteral("委托查询"),
        new TPageSetOrders(account,
                           QStringLiteral("状态,委托号,品 种,买卖方向,开平方式,委托价格,委托数量,成交数量,"
                                          "委托时间,委托日期,委托地址")
                               .split(u','),
                           Always(trading::ZssQueryEntrusts)));
    pages->AddPage(QStringLiteral("成交查询"), lvZssAccept);
    pages->AddPage(QStringLiteral("持仓查询"), MakeHoldings(*pages));
    pages->AddHistory(QStringLiteral("申报号,品 种,买卖方向,开平方式,成交价格,成交数量,手续费用,平单盈亏,"
                                     "成交日期,成交时间")
                          .split(u','),
                      2, [](const QString& code, const QString& begin, const QString& end) {
                          return [=](const TPageSetSession& session) {
                              return trading::ZssQueryHistoryDeals(session, code, begin, end);
                          };
                      });
    pages->AddPage(
        QStringLiteral("资金查询"),
        new TZssFunds(account,
                      QStringLiteral("期初权益,可用资金,出入金,可取资金,持仓盈亏,平仓盈亏,持仓保证金,"
                                     "委托冻结金,帐户权益,成交手续费,隔夜费,风险率")
                          .split(u','),
                      Always(trading::ZssQueryFunds)));
    pages->AddPage(QStringLiteral("止盈止损"), MakeStops(account));
    pages->AddPage(QStringLiteral("交割额度"),
                   list(QStringLiteral("交割物品,提货编码,客户号,方向,重量,额度生成日"),
                        trading::ZssQueryDeliveryQuota));
    return pages;
}

}  // namespace tradesets
