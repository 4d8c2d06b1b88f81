#include "trading/auto/CounterCompare.h"

#include <algorithm>
#include <utility>

#include "trading/CounterHub.h"
#include "trading/OrderTexts.h"

namespace trading {

namespace {

constexpr qint64 LossReview = 15000;
constexpr int CellCode = 2, CellSide = 3, CellQuantity = 4;

/// By code and side; nothing when a row can't be read.
std::optional<TAutoTables::THoldings> ReadHoldings(const TAnswerTable& table) {
    if (table.Titles.isEmpty()) return std::nullopt;
    TAutoTables::THoldings holdings;
    std::vector<QStringList> rows = table.Rows;
    std::ranges::sort(rows);
    const auto [repeated, end] = std::ranges::unique(rows);  // rows have numbers: equal ones came twice
    rows.erase(repeated, end);
    for (const QStringList& cells : rows) {
        const EBuySell side = ParseBuySell(cells.value(CellSide));
        bool isNumber = false;
        const int quantity = cells.value(CellQuantity).toInt(&isNumber);
        if (!isNumber || quantity < 0 || side == EBuySell::None) return std::nullopt;
        holdings[{cells.value(CellCode), side}] += quantity;
    }
    return holdings;
}

}  // namespace

TCounterCompare::TCounterCompare(IAutoPort& port, TOrderBook& book, TAutoTables& tables, TOrderTracker& rules,
                                 TGetOthers others)
    : port_(port), book_(book), tables_(tables), rules_(rules), others_(std::move(others)) {}

bool TCounterCompare::TakeReport(const TOrderReport& report, qint64 arrivedAt) {
    const bool isSure = book_.TakeReport(report, arrivedAt, port_.Now());
    // What somebody closes may have been more than was known of.
    return isSure && (report.Dealt.value_or(0) == 0 || report.OpenClose == EOpenClose::Open);
}

bool TCounterCompare::TakeLists(const QString& account, const TCounterLists& lists) {
    const QDateTime now = port_.Now();
    bool isSure =
        lists.Orders.Ok && book_.TakeList(port_.Type(), account, ParseAnswerTable(lists.Orders.Text),
                                          lists.OrdersAskedAt, port_.Clock(), now);
    if (lists.Orders.Ok) {
        TOrderTracker::TOthers others = others_();
        others.IsForeign = [this, isOthers = others.IsForeign](TBookId order, qint64 since) {
            return isOthers(order, since) || tables_.Orders().OwnerOf(order) != TOrderId::None ||
                   rules_.OwnerOf(order) != TOrderId::None;
        };
        for (TOrderTracker* const tracker : {&tables_.Orders(), &rules_})
            tracker->Compare(account, others, now);
    }
    isSure = isSure && TakePositions(account, lists);
    TellNews();
    return isSure;
}

bool TCounterCompare::TakePositions(const QString& account, const TCounterLists& lists) {
    if (!port_.IsTrading() && !tables_.Codes().empty()) return true;
    if (!lists.Positions.Ok || book_.DealtAt(account) + SlowestDeal > lists.PositionsAskedAt) return false;
    const std::optional<TAutoTables::THoldings> holdings =
        ReadHoldings(ParseAnswerTable(lists.Positions.Text));
    return holdings && tables_.TakePositions(account, *holdings, lists.PositionsAskedAt, port_.Now());
}

bool TCounterCompare::Tick() {
    TellNews();
    const bool isTrading = port_.IsTrading(), wasTrading = std::exchange(wasTrading_, isTrading);
    // Now and then in any case: what a list has just named needs no other one when it deals.
    const qint64 patience = !wasTrading ? 0 : tables_.IsMissing() ? LossReview : NameLife;
    if (!isTrading || port_.Clock() < listedAt_ + patience) return true;
    listedAt_ = port_.Clock();
    return false;
}

void TCounterCompare::TellNews() {
    for (const TCoverNews& news : tables_.TakeNews(port_.Clock())) {
        const QString what =
            QStringLiteral("自动交易：帐户%1 %2 %3").arg(news.Account, news.Code, BuySellText(news.Side));
        if (news.ByDeals > 0)
            port_.Log(what + QStringLiteral("的持仓在别处平掉了%1手，这部分不再监控。").arg(news.ByDeals));
        if (news.Bound.value_or(0) > 0)
            port_.Warn(what +
                       QStringLiteral("：有%1手被还没有成交的平仓委托占用，到达止损价或获利价时柜台不会"
                                      "接受自动平仓。需要止损时请撤消那笔委托。")
                           .arg(*news.Bound));
        else if (news.Bound)
            port_.Warn(what + QStringLiteral("：占用持仓的平仓委托已经结束，剩下的持仓重新自动平仓。"));
        if (news.Behind > 0)
            port_.Log(what +
                      QStringLiteral("：柜台的持仓查询里还没有最后成交的%1手，仍然监控。").arg(news.Behind));
        if (news.ByLists > 0)
            port_.Warn(what + QStringLiteral("：柜台的持仓查询里少了%1手，没有找到平仓的成交。这部分不再自动"
                                             "平仓，请核对持仓。")
                                  .arg(news.ByLists));
        if (news.ByLists < 0)
            port_.Warn(
                what +
                QStringLiteral("：柜台的持仓查询里又有了先前少掉的%1手，已经恢复监控。").arg(-news.ByLists));
    }
}

}  // namespace trading
