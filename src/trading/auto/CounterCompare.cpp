#include "trading/auto/CounterCompare.h"

#include <algorithm>
#include <utility>

#include "trading/CounterHub.h"
#include "trading/OrderTexts.h"

namespace trading {

namespace {

constexpr qint64 SoonAgain = 15000;
constexpr int CellCode = 2, CellSide = 3, CellQuantity = 4;

/// The positions by code and side; nullopt if a row can't be read.
std::optional<TAutoTables::THoldings> ReadHoldings(const TAnswerTable& table) {
    if (table.Titles.isEmpty()) return std::nullopt;
    TAutoTables::THoldings holdings;
    std::vector<QStringList> rows = table.Rows;
    std::ranges::sort(rows);
    const auto [repeated, end] = std::ranges::unique(rows);  // equal rows are repetitions
    rows.erase(repeated, end);
    for (const QStringList& cells : rows) {
        const EBuySell side = ParseBuySell(cells.value(CellSide));
        const std::optional<int> quantity = ReadLots(cells.value(CellQuantity));
        if (quantity.value_or(-1) < 0 || side == EBuySell::None) return std::nullopt;
        holdings[{cells.value(CellCode), side}] += *quantity;
    }
    return holdings;
}

}  // namespace

TCounterCompare::TCounterCompare(IAutoPort& port, TOrderLedger& ledger, TAutoTables& tables,
                                 TOrderTracker& rules, TGetOthers others)
    : port_(port), ledger_(ledger), tables_(tables), rules_(rules), others_(std::move(others)) {}

bool TCounterCompare::TakeReport(const TOrderReport& report, qint64 arrivedAt) {
    const bool isSure = ledger_.TakeReport(report, arrivedAt, port_.Now());
    // After a closing deal the lists are needed, as the position may have been larger than known.
    return isSure && (report.Dealt == 0 || report.OpenClose == EOpenClose::Open);
}

bool TCounterCompare::TakeLists(const QString& account, const TCounterLists& lists) {
    const QDateTime now = port_.Now();
    const bool isSure =
        lists.Orders.Ok && ledger_.TakeList(port_.Type(), account, ParseAnswerTable(lists.Orders.Text),
                                            lists.OrdersAskedAt, port_.Clock(), now);
    if (lists.Orders.Ok) {
        TOrderTracker::TOthers others = others_();
        others.IsForeign = [this, isOthers = others.IsForeign](TLedgerId order, qint64 since) {
            return isOthers(order, since) || tables_.Orders().OwnerOf(order) != TOrderId::None ||
                   rules_.OwnerOf(order) != TOrderId::None;
        };
        for (TOrderTracker* const tracker : {&tables_.Orders(), &rules_})
            tracker->Compare(account, others, now);
    }
    const bool lacksAny = std::ranges::any_of(
        ledger_.GetLacked(), [&](TLedgerId order) { return ledger_.Get(order).Account == account; });
    return TakePositions(account, lists, isSure) && isSure && !lacksAny;
}

bool TCounterCompare::TakePositions(const QString& account, const TCounterLists& lists, bool isSure) {
    if (!port_.IsTrading() && !tables_.Codes().empty()) return true;
    const std::optional<TAutoTables::THoldings> holdings =
        lists.Positions.Ok ? ReadHoldings(ParseAnswerTable(lists.Positions.Text)) : std::nullopt;
    isSure = isSure && ledger_.DealtAt(account) + SlowestDeal <= lists.PositionsAskedAt;
    return holdings && tables_.TakePositions(account, *holdings, lists.PositionsAskedAt, isSure, port_.Now());
}

bool TCounterCompare::Tick() {
    const bool isTrading = port_.IsTrading(), wasTrading = std::exchange(wasTrading_, isTrading),
               opensSoon = port_.OpensSoon();
    // Lists are also loaded from time to time: a report counts at once only if an answer or list has
    // contained its order lately.
    const qint64 patience = isTrading && !wasTrading             ? 0
                            : opensSoon || tables_.IsUnsettled() ? SoonAgain
                                                                 : OrderNumberLifetime;
    if ((!isTrading && !opensSoon) || port_.Clock() < listedAt_ + patience) return true;
    listedAt_ = port_.Clock();
    return false;
}

}  // namespace trading
