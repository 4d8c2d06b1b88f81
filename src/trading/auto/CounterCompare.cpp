#include "trading/auto/CounterCompare.h"

#include <algorithm>
#include <utility>

#include "trading/OrderTexts.h"
#include "trading/TradingDay.h"

namespace trading {

namespace {

/// A list may lack a deal that was reported so short before it was asked for.
constexpr qint64 SlowestDeal = 1000;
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
                                 TIsForeign isForeign)
    : port_(port),
      book_(book),
      tables_(tables),
      rules_(rules),
      isForeign_(std::move(isForeign)),
      date_(port.Now().date()),
      day_(TradingDay(port.Now())) {}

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
    if (lists.Orders.Ok)
        for (TOrderTracker* const tracker : {&tables_.Orders(), &rules_})
            tracker->Compare(account, [this](TBookId order, qint64 since) {
                return isForeign_(book_.Get(order).OrderNo, since) ||
                       tables_.Orders().OwnerOf(order) != TOrderId::None ||
                       rules_.OwnerOf(order) != TOrderId::None;
            });
    isSure = isSure && TakePositions(account, lists);
    TellNews();
    return isSure;
}

bool TCounterCompare::TakePositions(const QString& account, const TCounterLists& lists) {
    if (!port_.IsTrading() && !tables_.Codes().empty()) {
        isOwed_ = true;
        return true;
    }
    if (!lists.Positions.Ok || book_.DealtAt(account) + SlowestDeal > lists.PositionsAskedAt) return false;
    const std::optional<TAutoTables::THoldings> holdings =
        ReadHoldings(ParseAnswerTable(lists.Positions.Text));
    return holdings && tables_.TakePositions(account, *holdings, lists.PositionsAskedAt);
}

bool TCounterCompare::Tick() {
    const QDateTime now = port_.Now();
    TellNews();
    if (std::exchange(date_, now.date()) == now.date() && day_ == TradingDay(now)) return !IsListDue();
    Doubt();
    if (std::exchange(day_, TradingDay(now)) == day_) return false;
    tables_.EndDay(now);
    rules_.EndDay(now);
    return false;
}

bool TCounterCompare::IsListDue() {
    const bool isAgain = tables_.IsMissing() && port_.Clock() >= listedAt_ + LossReview;
    if (!(isOwed_ || isAgain) || !port_.IsTrading()) return false;
    isOwed_ = false;
    listedAt_ = port_.Clock();
    return true;
}

void TCounterCompare::TellNews() {
    // A deal that seems somebody else's may be the machine's.
    if (tables_.Orders().IsUnsure() || tables_.Orders().IsSending()) return;
    for (const TCoverNews& news : tables_.TakeNews()) {
        const QString what =
            QStringLiteral("自动交易：帐户%1 %2 %3").arg(news.Account, news.Code, BuySellText(news.Side));
        if (news.IsHalfSpread)
            port_.Warn(what +
                       QStringLiteral("：在别处平掉了%1手，其中有套利的一条腿。套利的其他腿仍在监控，但现在"
                                      "没有对冲，请注意。")
                           .arg(news.ByDeals));
        else if (news.ByDeals > 0)
            port_.Log(what + QStringLiteral("的持仓在别处平掉了%1手，这部分不再监控。").arg(news.ByDeals));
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
